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

/** The accounts of a new payroll, found by their names in either language. */
export function createSetting(accounts: Account[]): SalarySetting {
  const named = (key: Key) => accounts.find(({ name }) => payroll[key].includes(name)) ?? null;
  const playing = (role: AccountType) => accounts.find(({ accountType }) => accountType === role) ?? null;
  return Object.assign(new SalarySetting(), {
    items: earnings.flatMap((key) => named(key) ?? []),
    employerPortionOfInsuranceAccount: named('EmployerPortionOfInsurance'),
    insurancePayableAccount: named('InsurancePayable'),
    payrollTaxesPayableAccount: named('PayrollTaxesPayable'),
    employeesLoanAccount: asLoanAccount(named('EmployeesLoan')),
    oppositeSideAccountDebit: playing(AccountType.AccountsReceivable),
    oppositeSideAccountCredit: playing(AccountType.AccountsPayable),
  });
}
