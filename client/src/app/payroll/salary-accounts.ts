import { AccountType, DetailType } from '@common/enums';
import { payroll } from '@common/texts/payroll';
import type { Account } from '@core/models/account';
import { SalarySetting } from '@core/models/salary-document';

type Key = keyof typeof payroll;

const earnings: Key[] = [
  'Wages',
  'Overtime',
  'OvernightAllowance',
  'ShiftWorkAllowance',
  'MissionAllowance',
  'HouseholdAllowance',
  'ChildrenAllowance',
  'Bonus',
  'SeveranceCompensation',
  'OtherAllowances',
  'EmployerPaidLeave',
];

/** The account, if it can hold loans: a loan is owed by somebody. */
export const asLoanAccount = (account: Account | null) => (account?.detailType === DetailType.Contact ? account : null);

/**
 * The accounts of a new payroll: those of the latest one, for they may have been renamed, merged or chosen by hand, and
 * what else is found by its name in either language.
 */
export function createSetting(accounts: Account[], latest = new SalarySetting()): SalarySetting {
  const named = (key: Key) => accounts.find(({ name }) => payroll[key].includes(name)) ?? null;
  const playing = (role: AccountType) => accounts.find(({ accountType }) => accountType === role) ?? null;
  const others = earnings.flatMap((key) => named(key) ?? []);
  return Object.assign(new SalarySetting(), {
    items: [...latest.items, ...others.filter(({ id }) => !latest.accounts.some((one) => one.id === id))],
    deductions: latest.deductions,
    employerPortionOfInsuranceAccount: latest.employerPortionOfInsuranceAccount ?? named('EmployerPortionOfInsurance'),
    insurancePayableAccount: latest.insurancePayableAccount ?? named('InsurancePayable'),
    payrollTaxesPayableAccount: latest.payrollTaxesPayableAccount ?? named('PayrollTaxesPayable'),
    employeesLoanAccount: latest.employeesLoanAccount ?? asLoanAccount(named('EmployeesLoan')),
    oppositeSideAccountDebit: latest.oppositeSideAccountDebit ?? playing(AccountType.AccountsReceivable),
    oppositeSideAccountCredit: latest.oppositeSideAccountCredit ?? playing(AccountType.AccountsPayable),
  });
}
