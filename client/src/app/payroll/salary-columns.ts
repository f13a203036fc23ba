/*
 * Turns a payroll setting into the columns of its grid. The accounts of the setting give one
 * column apiece, while the fixed amounts appear only if the setting uses them. The page builds its
 * columns, its sums and its check for lost amounts from this one result.
 */
import { madeText } from '@common/localization/message';
import type { NumberFormat } from '@common/localization/translator';
import type { Account } from '@core/models/account';
import { amountKey, type FixedAmount, type SalaryRow, type SalarySetting } from '@core/models/salary-document';
import type { EditableColumn } from '@shared/editable-grid/editable-column';

type Column = EditableColumn<SalaryRow>;

/** The columns of a payroll: the employee, what is earned, what is held back, and what is left. */
export function salaryColumns(setting: SalarySetting, format: NumberFormat): Column[] {
  // The `number` type also matters outside the grid: the page picks the columns to sum by it.
  const amount = (dataField: string, caption: Message, tone: string): Column => ({
    dataField,
    caption,
    format,
    width: 150,
    allowEditing: true,
    dataType: 'number',
    cssClass: `salary-${tone}`,
  });
  // The field is made of the account's id, such as `acc_2`, so renaming an account changes the
  // caption but not the column.
  const on = (accounts: Account[], tone: string) =>
    accounts.map((one) => amount(amountKey(one), madeText(one.name), tone));
  // Gives a list of one or none, so that an unused amount vanishes when it is spread.
  const fixed = (field: FixedAmount, caption: Message, tone = 'held') =>
    setting.uses(field) ? [amount(field, caption, tone)] : [];
  return [
    {
      dataField: 'contact',
      caption: 'Contact',
      minWidth: 200,
      fixed: true,
      allowEditing: true,
      searchColumns: ['contact.code', 'contact.displayName'],
      // A waiting row has no contact yet.
      calculateDisplayValue: ({ contact }) => contact?.displayName ?? '',
    },
    { dataField: 'note', caption: 'Note', width: 100, allowEditing: true },
    ...on(setting.items, 'earned'),
    ...fixed('employerPortionOfInsurance', 'EmployerPortionOfInsurance', 'employer'),
    ...fixed('employeePortionOfInsurance', 'EmployeePortionOfInsurance'),
    ...fixed('loan', 'EmployeesLoan'),
    ...fixed('tax', 'Tax'),
    ...on(setting.deductions, 'held'),
    { ...amount('total', 'Sum', 'total'), allowEditing: false, fixed: true, fixedPosition: 'end' },
  ];
}
