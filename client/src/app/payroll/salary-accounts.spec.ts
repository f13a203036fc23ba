/*
 * Checks how the accounts of a payroll are chosen and what follows from them. The first two tests
 * run `createSetting` and read the result through `salaryColumns`, since the order of the columns
 * shows both which accounts were found and where they went. The last one changes the setting under
 * a filled payroll and looks at what is summed and sent.
 */
import { DetailType } from '@common/enums';
import { payroll } from '@common/texts/payroll';
import { Account } from '@core/models/account';
import { SalaryDocument, SalarySetting } from '@core/models/salary-document';
import { expect, it } from 'vitest';
import { createSetting } from './salary-accounts';
import { salaryColumns } from './salary-columns';

const fieldsOf = (setting: SalarySetting) => salaryColumns(setting, '0').map(({ dataField }) => dataField);

it('finds its accounts by their names in either language, and a loan account only if it is kept by contact', () => {
  // The ids follow the places: overtime is 1 and wages 2. The expected `acc_2` before `acc_1`
  // shows that the order of the earnings counts, not that of the chart.
  const chart = [payroll.Overtime[1], payroll.Wages[0], payroll.InsurancePayable[1], payroll.EmployeesLoan[0]].map(
    (name, place) => new Account({ id: place + 1, name, detailType: DetailType.Nothing }),
  );
  const found = ['contact', 'note', 'acc_2', 'acc_1', 'employeePortionOfInsurance'];
  expect(fieldsOf(createSetting(chart))).toEqual([...found, 'total']);
  chart[3].detailType = DetailType.Contact;
  expect(fieldsOf(createSetting(chart))).toEqual([...found, 'loan', 'total']);
});

it('goes on with the accounts of the latest payroll alone, whatever they are called by now', () => {
  // `Bonus` would be found by its name, but the latest payroll lacks it, so `acc_2` must not
  // appear. The overtime account stays a deduction, whatever its name says.
  const [wages, bonus, renamed, advance, payable, owed] = [
    payroll.Wages[0],
    payroll.Bonus[0],
    'Extra hours',
    payroll.Overtime[0],
    'Salaries payable',
    'Tax of salaries',
  ].map((name, place) => new Account({ id: place + 1, name }));
  const latest = new SalarySetting({
    items: [renamed, wages],
    deductions: [advance],
    payrollTaxesPayableAccount: owed,
    oppositeSideAccountCredit: payable,
  });
  const setting = createSetting([wages, bonus, renamed, advance, payable, owed], latest);
  expect(fieldsOf(setting)).toEqual(['contact', 'note', 'acc_3', 'acc_1', 'tax', 'acc_4', 'total']);
  expect(setting.oppositeSideAccountCredit).toEqual(payable);
});

it('sums and sends what the setting has columns for, and brings back the amounts of an account that returns', () => {
  const all = { items: [{ id: 1 }, { id: 2 }], deductions: [{ id: 3 }], insurancePayableAccount: { id: 4 } };
  const fixed = { tax: 100, employeePortionOfInsurance: 50, loan: 30, employerPortionOfInsurance: 70 };
  const salary = new SalaryDocument({
    setting: all,
    rows: [
      { contact: { id: 9 }, amounts: { 1: 900, 2: 100 }, ...fixed },
      { amounts: { 1: 5 } },
      { contact: { id: 8 } },
    ],
  });
  // The salary is 900 + 100 = 1000. Tax 100, insurance 50 and loan 30 leave 820; the employer's 70
  // is not held back from the employee.
  const [row] = salary.rows;
  expect([row.salary, row.total]).toEqual([1000, 820]);

  // Account 2 goes and account 3 is sent as 0. Only the employee's insurance stays, for its
  // account is still set. The rows without a contact or without an amount are not sent.
  salary.setting = new SalarySetting({ ...all, items: [{ id: 1 }] });
  salary.update();
  expect(salary.toIdObject().rows).toEqual([
    {
      contact: { id: 9 },
      amounts: { 1: 900, 3: 0 },
      note: '',
      ...fixed,
      tax: 0,
      loan: 0,
      employerPortionOfInsurance: 0,
    },
  ]);
  // The 100 of account 2 was left out of the sums but kept in the row, so it counts again.
  salary.setting = new SalarySetting(all);
  salary.update();
  expect(row.salary).toBe(1000);
});
