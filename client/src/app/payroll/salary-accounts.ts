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
 * The accounts of a new payroll: those of the latest one, for they may have been renamed, chosen by hand or left out. The
 * first payroll finds them by their names.
 */
export function createSetting(accounts: Account[], latest = settingByNames(accounts)): SalarySetting {
  const playing = (role: AccountType) => accounts.find(({ accountType }) => accountType === role) ?? null;
  return Object.assign(new SalarySetting(), latest, {
    oppositeSideAccountDebit: latest.oppositeSideAccountDebit ?? playing(AccountType.AccountsReceivable),
    oppositeSideAccountCredit: latest.oppositeSideAccountCredit ?? playing(AccountType.AccountsPayable),
  });
}

/** What is found by its name in either language. */
function settingByNames(accounts: Account[]): SalarySetting {
  const named = (key: Key) => accounts.find(({ name }) => payroll[key].includes(name)) ?? null;
  return Object.assign(new SalarySetting(), {
    items: earnings.flatMap((key) => named(key) ?? []),
    employerPortionOfInsuranceAccount: named('EmployerPortionOfInsurance'),
    insurancePayableAccount: named('InsurancePayable'),
    payrollTaxesPayableAccount: named('PayrollTaxesPayable'),
    employeesLoanAccount: asLoanAccount(named('EmployeesLoan')),
  });
}
