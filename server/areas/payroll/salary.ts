import { idList } from '../../../common/calls/parts';
import { ActionType, DetailType, DocumentType, TransactionType } from '../../../common/enums';
import { groupBy } from '../../../common/group-by';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { round, sum } from '../../../common/money';
import { Permission } from '../../../common/permission';
import { type Member, yearAction, yearQuery, yearRead } from '../../http/calls';
import { holds } from '../../http/context';
import { refuse } from '../../http/refusal';
import { account, type Account } from '../../kinds/account';
import { contact } from '../../kinds/contact';
import { project } from '../../kinds/project';
import { followMoves } from '../../ledger/document-lines';
import { addBookedRecords } from '../../ledger/faults';
import { balanceAccounts } from '../../ledger/contact-changes';
import { type EntryLine, post, readLines, unpost } from '../../ledger/posting';
import { attachable } from '../../records/attachable';
import { anyRecord } from '../../records/define-record';
import { askFirst, fieldFault, textOf } from '../../records/faults';
import { day, flag, lines, link, linkTo, list, number, type ReadScope, type Row, text } from '../../records/fields';
import { oneOf } from '../../records/limits';
import { namesOf } from '../../records/former-names';
import { bodyOf, idIn, readFields } from '../../records/read-fields';
import { RecordKind } from '../../records/record-kind';
import type { Marked } from '../../records/state-mark';
import { nextId } from '../../store/book';
import type { Database } from '../../store/database';
import { amountOf } from '../../store/units';
import { listed, translators } from '../../texts';
import { addOrigin, document } from '../documents/document';
import type { BookScope } from '../treasury/money-lines';
import { itemPlace, refuseUnfit } from '../treasury/places';

const money = (label: MessageKey) => number(0, { range: [0, 1e15], label });
const fixedAmounts = ['employerPortionOfInsurance', 'employeePortionOfInsurance', 'loan', 'tax'] as const;

/** A payroll has one account for each of these purposes. */
const singleAccounts = {
  employerPortionOfInsuranceAccount: link(account, { label: 'EmployerPortionOfInsurance' }),
  insurancePayableAccount: link(account, { label: 'InsurancePayable' }),
  payrollTaxesPayableAccount: link(account, { label: 'PayrollTaxesPayable' }),
  employeesLoanAccount: link(account, { label: 'EmployeesLoan' }),
  oppositeSideAccountDebit: link(account, { label: 'Salary-Owed-Account' }),
  oppositeSideAccountCredit: link(account, { label: 'Salary-Payable-Account' }),
};
type Single = keyof typeof singleAccounts;

/** Salaries concern only those who write them, so there is no right to read them alone. */
export const salaryRight = Permission.Salary_Save;

/** Whether payrolls are closed to a member. Businesses without any are spared what follows from that, which takes time. */
const areClosed = (member: Member, db: Database) => !holds(member, salaryRight) && !!db.get('SELECT 1 FROM salary');

/**
 * The accounts on which somebody's wages stand, for who may not read payrolls: on one person also a sum is the wage itself.
 * What he owes and is owed stays open, for all who deal with him go by that.
 */
export function closedWages({ db, member }: ReadScope, contactId: number): number[] {
  if (!member || !areClosed(member, db)) return [];
  const found = db.all<{ id: number }>(
    `SELECT DISTINCT accountId AS id FROM journalLine CROSS JOIN document ON document.id = documentId
     WHERE detailId = ? AND document.type = ${DocumentType.Salary}
       AND accountId NOT IN (SELECT value FROM json_each(?))`,
    contactId,
    JSON.stringify(balanceAccounts(db)),
  );
  return found.map(({ id }) => id);
}

/** Payrolls. Each has accounts of its own, which are its columns. */
export const salary = new RecordKind('salary', {
  rights: { view: salaryRight, save: salaryRight, delete: Permission.Salary_Delete },
  notFound: 'Record-Not-Found',
  yearly: true,
  // As a limit, the right also closes their documents, and with these the lines in reports.
  limit: (member, { db }) => (areClosed(member, db) ? oneOf([]) : null),
  /** A payroll has the history of its document. */
  log: ({ document, description }, scope, verb) => scope.log(ActionType[`Document${verb}`], document!.id, description),
  loggedAs: ({ document }) => document!.id,
  fields: {
    year: number(0, { own: true }),
    dateTime: day({ required: true, label: 'Date' }),
    description: text(200),
    project: link(project),
    document: link(document, { own: true, loose: true }),
    ...singleAccounts,
    columns: lines({ account: link(account, { required: true }), isDeduction: flag() }),
    rows: lines({
      contact: link(contact, { required: true }),
      /**
       * The amounts stand in the order of the columns and don't name their accounts, for accounts may be merged. Where one
       * of a deduction became one of the pay, what was deducted is below zero.
       */
      cells: list({ amount: number(0, { range: [-1e15, 1e15], label: 'Amount' }) }),
      employerPortionOfInsurance: money('EmployerPortionOfInsurance'),
      employeePortionOfInsurance: money('EmployeePortionOfInsurance'),
      loan: money('EmployeesLoan'),
      tax: money('Tax'),
      note: text(200),
    }),
  },
  indexes: [['year', 'dateTime']],
});
export type Salary = Row<typeof salary.fields>;
export type SalaryRow = Salary['rows'][number];

function listOf(value: unknown): unknown[] {
  refuse(!Array.isArray(value ?? []) && 'Invalid-Data');
  return (value ?? []) as unknown[];
}

/** A payroll as its page sends it, to be saved or printed. */
export function readSalary(scope: BookScope, request: unknown, old: Salary | null = null): Salary {
  const body = bodyOf(request);
  const setting = bodyOf(body['setting'] ?? {});
  const columns = [false, true].flatMap((isDeduction) =>
    listOf(setting[isDeduction ? 'deductions' : 'items']).map((one) => ({ account: { id: idIn(one) }, isDeduction })),
  );
  refuse(
    (columns.length > 100 || new Set(columns.map((one) => one.account.id)).size < columns.length) && 'Invalid-Data',
  );
  const rows = listOf(body['rows']).map((row) => {
    const amounts = bodyOf(bodyOf(row)['amounts'] ?? {});
    return { ...bodyOf(row), cells: columns.map((column) => ({ amount: amounts[column.account.id] })) };
  });
  const [read] = readFields(salary.fields, [{ ...body, ...setting, columns, rows }], scope, old);
  const precision = currencyPrecision(scope.business.currency);
  for (const row of read.rows) {
    for (const cell of row.cells) cell.amount = round(cell.amount, precision);
    for (const field of fixedAmounts) row[field] = round(row[field], precision);
  }
  return { ...read, id: old?.id ?? 0, year: scope.year.number };
}

/** A row's amounts with their accounts. */
export const amountsOf = ({ columns }: Salary, { cells }: SalaryRow) =>
  columns.map(({ account, isDeduction }, place) => ({ account: account!, isDeduction, amount: cells[place].amount }));

/** What the employee is paid; below zero when he or she owes more. */
export function netPay(payroll: Salary, row: SalaryRow, currency: string): number {
  const signed = amountsOf(payroll, row).map(({ isDeduction, amount }) => (isDeduction ? -amount : amount));
  return sum([...signed, -row.employeePortionOfInsurance, -row.tax, -row.loan], currencyPrecision(currency));
}

const describe = ({ description }: Salary, name: string, note: string) =>
  [description, name, note].filter((part) => part).join(' - ');

/** Finds the names by which a stored payroll calls its employees in the books: somebody may have been renamed since. */
function writtenNames({ db }: BookScope, old: Salary | null): (employee: NonNullable<SalaryRow['contact']>) => string {
  const written = new Set(old?.document && readLines(db, old.document.id).map(({ description }) => description));
  // Employees may have been merged, so that one stands there twice.
  const rows = groupBy(old?.rows ?? [], ({ contact }) => contact!.id);
  return ({ id, displayName: name }) => {
    const isWritten = (one: string) => rows.get(id)!.some(({ note }) => written.has(describe(old!, one, note)));
    return !rows.has(id) || isWritten(name) ? name : (namesOf(db, { id, name }).find(isWritten) ?? name);
  };
}

/** Each row balances by itself. */
function linesOf(scope: BookScope, payroll: Salary, row: SalaryRow, name: string): EntryLine[] {
  const { Debit, Credit } = TransactionType;
  const { currency } = scope.business;
  const description = describe(payroll, name, row.note);
  const line = (type: TransactionType, on: Account | Single, amount: number): EntryLine[] => {
    if (!amount) return [];
    const chosen = typeof on === 'string' ? payroll[on] : on;
    if (chosen) return [{ ...itemPlace(scope, chosen, row.contact), type, amount, description, isChosen: true }];
    throw fieldFault(scope.language, 'Validation-Required-Select', singleAccounts[on as Single].options.label!);
  };
  const insurance = sum([row.employerPortionOfInsurance, row.employeePortionOfInsurance], currencyPrecision(currency));
  const net = netPay(payroll, row, currency);
  const onSide = (type: TransactionType) =>
    amountsOf(payroll, row).flatMap((one) =>
      one.isDeduction === (type === Credit) ? line(type, one.account, one.amount) : [],
    );
  return [
    ...onSide(Debit),
    ...line(Debit, 'employerPortionOfInsuranceAccount', row.employerPortionOfInsurance),
    ...line(Debit, 'oppositeSideAccountDebit', Math.max(-net, 0)),
    ...onSide(Credit),
    ...line(Credit, 'insurancePayableAccount', insurance),
    ...line(Credit, 'payrollTaxesPayableAccount', row.tax),
    ...line(Credit, 'employeesLoanAccount', row.loan),
    ...line(Credit, 'oppositeSideAccountCredit', Math.max(net, 0)),
  ];
}

/** Names the employees who don't owe as much of a loan as a payroll takes back: it may be a copy of last month's. */
function findPaidLoans(scope: BookScope, row: Salary, old: Salary | null): string {
  const { db, business, language } = scope;
  const { currency } = business;
  const takenFrom = (id: number, payroll: Salary | null) =>
    sum(
      (payroll?.rows ?? []).flatMap(({ contact, loan }) => (contact!.id === id ? loan : [])),
      currencyPrecision(currency),
    );
  const employees = new Map(row.rows.map(({ contact }) => [contact!.id, contact!]));
  const found = [...employees.values()].flatMap((employee) => {
    const loan = takenFrom(employee.id, row);
    if (loan <= takenFrom(employee.id, old)) return [];
    const { accountId, detailId } = itemPlace(scope, row.employeesLoanAccount!, employee);
    // On the employee's own account a loan stands among wages and all else.
    if (balanceAccounts(db).includes(accountId)) return [];
    const { left } = db.get<{ left: number }>(
      `SELECT total(iif(type = ${TransactionType.Debit}, amount, -amount)) AS left FROM journalLine
       WHERE accountId = ? AND detailId = ?`,
      accountId,
      detailId ?? 0,
    )!;
    if (!detailId || left >= 0) return [];
    const owed = Math.max(sum([amountOf(left, currency), loan], currencyPrecision(currency)), 0);
    const text = translators[language].formatCurrency(owed, { currency });
    return textOf(language, 'Salary-Loan-Is-Paid-Back', employee.displayName, text, row.employeesLoanAccount!.name);
  });
  return found.join('\n');
}

/** Names the employees who have come to stand in several rows: their month may have been entered twice. */
function findRepeated({ language }: BookScope, row: Salary, old: Salary | null): string {
  const rowsOf = (id: number, payroll: Salary | null) =>
    payroll?.rows.filter(({ contact }) => contact!.id === id) ?? [];
  const repeated = row.rows.flatMap((one) => {
    const { id, displayName } = one.contact!;
    const all = rowsOf(id, row);
    return all[1] === one && all.length > rowsOf(id, old).length ? displayName : [];
  });
  return repeated.length > 0 ? textOf(language, 'Salary-Employee-Repeated', listed(language, repeated)) : '';
}

/** Names the employees of a new payroll who stand in an earlier one of the same words: somebody may have been quicker. */
function findRecorded({ db, language }: BookScope, { year, description, rows }: Salary): string {
  const sql = `SELECT contactId FROM "salary.rows" JOIN salary ON salary.id = ownerId WHERE year = ? AND description = ?`;
  const known = new Set(db.all<{ contactId: number }>(sql, year, description).map(({ contactId }) => contactId));
  const names = new Set(rows.flatMap(({ contact }) => (known.has(contact!.id) ? contact!.displayName : [])));
  return names.size > 0 ? textOf(language, 'Salary-Is-Recorded', description, listed(language, [...names])) : '';
}

export function saveSalary(scope: BookScope, request: unknown): Salary {
  const { db, language } = scope;
  const store = (body: Record<string, unknown>, old: Salary | null) => {
    const row = { ...readSalary(scope, body, old), id: old?.id ?? nextId(db) };
    const { description } = row;
    if (!description) throw fieldFault(language, 'Validation-Required', 'Description');
    refuse(row.rows.length === 0 && 'Salary-Needs-Rows');
    const nameOf = writtenNames(scope, old);
    const lines = row.rows.flatMap((one) => {
      const own = linesOf(scope, row, one, nameOf(one.contact!));
      refuse(own.length === 0 && 'Salary-Row-Needs-Amount');
      return own;
    });
    const entry = {
      date: row.dateTime!.slice(0, 10),
      description,
      sourceId: row.id,
      projectId: row.project?.id,
      lines,
    };
    row.document = linkTo({ id: post(scope, { type: DocumentType.Salary, ...entry }, old?.document?.id) });
    askFirst(body, () =>
      [findRepeated(scope, row, old), old ? '' : findRecorded(scope, row), findPaidLoans(scope, row, old)]
        .filter((question) => question)
        .join('\n'),
    );
    salary.write(db, row, scope.user.id);
    return { row };
  };
  return salary.get(scope, salary.saveBy(scope, request, store));
}

const headOf = ({ id, stateMark, dateTime, description, project, document }: Salary & Marked) => ({
  id,
  stateMark,
  dateTime,
  description,
  project,
  document: { id: document!.id, number: document!.number },
});

/** A payroll as it is answered. Columns whose accounts were merged meanwhile become one. */
function shown(payroll: Salary & Marked) {
  const columns = payroll.columns.filter(
    (column, place, all) => place === all.findIndex((other) => other.account!.id === column.account!.id),
  );
  const accounts = (deducted: boolean) => columns.flatMap((one) => (one.isDeduction === deducted ? [one.account] : []));
  const singles = Object.keys(singleAccounts).map((field) => [field, payroll[field as Single]]);
  const rows = payroll.rows.map((row) => {
    const amounts: Record<number, number> = {};
    for (const { account, isDeduction, amount } of amountsOf(payroll, row)) {
      const sameSide = columns.some((one) => one.account!.id === account.id && one.isDeduction === isDeduction);
      amounts[account.id] = (amounts[account.id] ?? 0) + (sameSide ? amount : -amount);
    }
    return { ...row, cells: undefined, amounts };
  });
  const setting = { items: accounts(false), deductions: accounts(true), ...Object.fromEntries(singles) };
  return { ...headOf(payroll), setting, rows };
}

addBookedRecords('salary', [DocumentType.Salary]);
followMoves([DocumentType.Salary], salary, (scope, row, from, to) => {
  const target = account.get(scope, to.accountId);
  refuseUnfit(scope, target, [DetailType.Contact]);
  // One account holds for all employees, and what is booked on it is theirs.
  const isOther = (contactId: number) => row.rows.some(({ contact }) => contactId > 0 && contact!.id !== contactId);
  refuse((isOther(from.detailId) || isOther(to.detailId)) && 'Lines-Follow-Record');
  const renamed = (one: Account | null) => (one?.id === from.accountId ? target : one);
  for (const column of row.columns) column.account = renamed(column.account);
  for (const single of Object.keys(singleAccounts) as Single[]) row[single] = renamed(row[single]);
});
addOrigin(DocumentType.Salary, salary, ({ can }, id) => (can(salaryRight) ? { type: 'salary', id } : null));
attachable(salary, { type: 'Salary', noteKey: 'salary-', by: 'id' });

yearRead('salary/get/:id', salaryRight, (context) => shown(salary.get(context, Number(context.params['id']))));
yearQuery('salary/list', salaryRight, anyRecord, (context) =>
  salary.all(context, null, [{ selector: 'dateTime', desc: true }]).map(headOf),
);
yearAction('salary/save', salaryRight, anyRecord, (context, body) => shown(saveSalary(context, body)));
yearAction(
  'salary/delete',
  Permission.Salary_Delete,
  idList,
  (context, ids) =>
    context.db.transaction(() => {
      for (const id of new Set(ids)) {
        const row = salary.get(context, id);
        unpost(context.db, row.document!.id);
        salary.erase(context.db, row);
        salary.log(context, row, 'Delete');
      }
    }),
  { loggedAs: (context, ids) => [...salary.rows(context, ids).values()].map(({ document }) => document!.id) },
);
