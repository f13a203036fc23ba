/*
 * Prints a payroll as a table, exports it, and makes pay slips of it. Each of the three requests
 * carries the whole payroll, which `readSalary` checks and rounds as it does before saving;
 * nothing is stored on the way. Table and export share `payrollTable` and differ only in the
 * account columns they put into it: the table gathers accounts into a few, the export gives each
 * its own. The slips are built by `paySlip`, but take the net pay from the same `netPay`.
 */
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { madeText } from '../../../common/localization/message';
import { sum } from '../../../common/money';
import { earningColumns } from '../../../common/print/table-columns';
import { type YearContext, yearQuery } from '../../http/calls';
import { defineExport, definePrint } from '../../print/define-table';
import { facts, heading, inWords, panel, totals } from '../../print/form-blocks';
import { type Form, formPdf, formTable } from '../../print/forms';
import { beside } from '../../print/pieces';
import { type Column, type Columns, table } from '../../print/table';
import { textOf } from '../../records/faults';
import { amountsOf, netPay, readSalary, type Salary, salaryRight, type SalaryRow } from './salary';

/* A payroll is printed as it stands on the screen, saved or not. */

const summed = (amount: (row: SalaryRow) => number): Column<SalaryRow> => ({ amount, sum: true });

/**
 * The caller's account columns go between the employee and the fixed amounts. The employer's
 * portion of insurance is no part of the net pay before it: `netPay` takes off only the employee's
 * portion, tax and loan.
 */
function payrollTable({ business }: YearContext, payroll: Salary, amounts: Columns<SalaryRow>) {
  return table({
    title: 'Payroll-List',
    about: [payroll.description, { date: payroll.dateTime }],
    rows: payroll.rows,
    columns: {
      Code: { code: (row) => row.contact!.code },
      Employee: { text: (row) => row.contact!.displayName },
      ...amounts,
      EmployeePortionOfInsurance: summed((row) => row.employeePortionOfInsurance),
      Tax: summed((row) => row.tax),
      EmployeesLoan: summed((row) => row.loan),
      'Net-Pay': summed((row) => netPay(payroll, row, business.currency)),
      EmployerPortionOfInsurance: summed((row) => row.employerPortionOfInsurance),
      Note: { text: (row) => row.note },
    },
  });
}

// Paper has no room for a column for every account: the first two earnings have their own, and the others are summed.
definePrint('print/salary', salaryRight, (context, { salary }) => {
  const payroll = readSalary(context, salary);
  // An account that is itself called so is among the others.
  const others = textOf(context.language, 'OtherAllowances');
  const earnings = payroll.columns.filter(({ account, isDeduction }) => !isDeduction && account?.name !== others);
  // With fewer earnings than columns, a place has no account; no amount matches its column, which
  // then shows 0 in each row.
  const usual = earningColumns.map((key, place) => ({ key, account: earnings[place]?.account }));
  // Each amount falls into exactly one column, so none is lost or counted twice. With earnings of
  // 1,000, 200 and 50 on three accounts, the first two keep their own columns and the 50 goes to
  // `OtherAllowances`.
  const columnOf = ({ account, isDeduction }: ReturnType<typeof amountsOf>[number]) =>
    isDeduction ? 'Salary-Deductions' : (usual.find((one) => one.account?.id === account.id)?.key ?? 'OtherAllowances');
  const under = (key: string) =>
    summed((row) =>
      sum(
        amountsOf(payroll, row).map((one) => (columnOf(one) === key ? one.amount : 0)),
        currencyPrecision(context.business.currency),
      ),
    );
  const named = usual.map(({ key, account }) => [key, { ...under(key), title: account?.name }]);
  const summedUp = ['OtherAllowances', 'Salary-Deductions'].map((key) => [key, under(key)]);
  return payrollTable(context, payroll, Object.fromEntries([...named, ...summedUp]));
});

defineExport('export/salary', salaryRight, (context, { salary }) => {
  const payroll = readSalary(context, salary);
  // Cells don't name their account and are matched by place, so the columns mustn't be filtered or
  // sorted before this. The prefix keeps them in the payroll's order: JavaScript would move bare
  // numeric keys to the front, by ascending id.
  const columns = payroll.columns.map(({ account }, place) => [
    `acc_${account!.id}`,
    { ...summed((row) => row.cells[place].amount), title: account!.name },
  ]);
  return payrollTable(context, payroll, Object.fromEntries(columns));
});

function paySlip(
  { business, language }: YearContext,
  payroll: Salary,
  row: SalaryRow,
  title: string,
  note: boolean,
): Form {
  // Insurance, tax and loan are no cells of the row, so they take the shape of a deduction line to
  // stand in one table with the accounts.
  const heldBack = (key: MessageKey, amount: number) => ({ name: textOf(language, key), isDeduction: true, amount });
  // The employer's portion is left out, as it takes nothing from the pay. Earnings of 1,000 and
  // 200 with 50, 100 and 30 held back make five lines.
  const lines = [
    ...amountsOf(payroll, row).map(({ account, ...line }) => ({ ...line, name: account.name })),
    heldBack('EmployeePortionOfInsurance', row.employeePortionOfInsurance),
    heldBack('Tax', row.tax),
    heldBack('EmployeesLoan', row.loan),
  ].filter(({ amount }) => amount !== 0);
  type Line = (typeof lines)[number];
  // On the side where a line doesn't belong it counts as 0. For those five lines the columns add
  // up to 1,200 and 180, which leaves a net pay of 1,020.
  const side = (deducted: boolean): Column<Line> => ({
    amount: ({ isDeduction, amount }) => (isDeduction === deducted ? amount : 0),
    sum: true,
    blankZero: true,
    width: 40,
  });
  const { code, displayName, nationalCode } = row.contact!;
  const net = netPay(payroll, row, business.currency);
  const who = facts([
    ['Name', displayName, true],
    ['Code', { code }],
    ['National-Code', { code: nationalCode }],
  ]);
  // A net pay below zero isn't written in words; zero still is.
  const words = facts([net >= 0 && ['Amount-In-Words', inWords(net)], note && ['Note', row.note]]);
  return {
    title: 'Pay-Slip',
    facts: [['Date', { date: payroll.dateTime }]],
    body: [
      panel('Employee', who),
      heading(madeText(title || payroll.description), business.currency),
      formTable<Line>({
        rows: lines,
        columns: {
          Description: { text: ({ name }) => name, width: 110 },
          'Salary-Earnings': side(false),
          'Salary-Deductions': side(true),
        },
      }),
    ],
    closing: [
      beside(
        [
          ['1*', words],
          ['1*', totals([['Net-Pay', { amount: net }, true]])],
        ],
        6,
      ),
    ],
    signatures: ['Employee', 'Accountant'],
  };
}

/** A slip for each employee; with `idList`, only for those contacts. */
yearQuery('print/payroll', salaryRight, (context, { salary, idList, paperSize, title, showNote }) => {
  const payroll = readSalary(context, salary);
  // An empty `idList` stands for everybody. Slips keep the order of the rows, and somebody who
  // stands in two rows gets two.
  const rows = payroll.rows.filter(({ contact }) => idList.length === 0 || idList.includes(contact!.id));
  return formPdf(
    context,
    rows.map((row) => paySlip(context, payroll, row, title, showNote)),
    { paperSize },
  );
});
