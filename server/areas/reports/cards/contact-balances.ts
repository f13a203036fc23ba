/*
 * Sums each contact's debit, credit and net in SQL, and turns the sums into the grid, the summary
 * and the printed table of debtors and creditors. `contactSums` is the base and picks between
 * stored sums and journal lines. `debtorsCreditors` joins it to the contacts, so one without
 * bookings shows with zeros, while `owingSums` and what builds on it start from the sums and leave
 * the settled out. In SQL `owed` is above zero for a debtor; the rows answered carry it negated.
 * Parameters are positional, so wherever a text is wrapped its values must keep the order of the
 * placeholders.
 */
import { CategoryType, DetailType, TransactionType } from '../../../../common/enums';
import { currencyPrecision } from '../../../../common/localization/currency-precision';
import { type LoadOptions, renameFields } from '../../../../common/filter';
import { sum } from '../../../../common/money';
import { Permission } from '../../../../common/permission';
import { netBalance, type PackedBalances, unpackBalances } from '../../../../common/reports/contact-balances';
import { balanceOf } from '../../../../common/reports/contact-card';
import { yearQuery } from '../../../http/calls';
import { PackedAnswer } from '../../../http/file-answer';
import { balanceAccounts } from '../../../kinds/account';
import { category } from '../../../kinds/category';
import { contact } from '../../../kinds/contact';
import { signedAmount } from '../../../ledger/faults';
import { inDocumentRange, inScope, type ReportScope, type Sides } from '../../../ledger/reports';
import { defineTable, gridLoadOptions } from '../../../print/define-table';
import { table } from '../../../print/table';
import { number } from '../../../records/fields';
import { allOf, filterSql, type Sql, sortSql } from '../../../records/query';
import { amountOf } from '../../../store/units';
import { openInRange } from '../../documents/document';
import { narrowedBy, scopeOf } from '../report';
import { type CardReader, cardScope, type Period, wholeYear } from './card';

type Asked = Period & Pick<ReportScope, 'documentRange'>;

/** The accounts whose lines make a contact's balance, as a list for `json_each`. */
export const contactAccounts = ({ db }: CardReader) => JSON.stringify([...balanceAccounts(db, DetailType.Contact)]);

/**
 * SQL: for each contact, in whole units, what was booked in the period and what is `owed` at its end, below zero to a
 * creditor. For the whole year it reads the sums that the books keep; these also name holders of money.
 */
function contactSums(reader: CardReader, { documentRange, ...period }: Asked): Sql {
  const { year } = reader;
  // The start is moved back to the year's first day, for `owed` must count what came before the
  // period. With 100 debited in February and 30 credited in March, a period of March gives debit
  // 0, credit 30 and `owed` 70.
  const scope = {
    ...cardScope(reader, period),
    start: year.startDate,
    documentRange,
    open: openInRange(reader, documentRange),
  };
  // The stored sums are kept by year and know no dates, so they serve only when the period covers
  // the whole year and neither a single project nor a range of documents narrows it.
  const isWholeYear = period.start <= year.startDate && period.end >= year.endDate;
  if (isWholeYear && !period.projectId && inDocumentRange(documentRange).sql.length === 0) {
    // A scope limited to some projects can't use the contact's ready total, so its sums are added
    // up from those projects alone.
    if (scope.projectIds) {
      return {
        text: `SELECT CAST(detailId AS INTEGER) AS id, total(debit) AS debit, total(credit) AS credit, total(debit - credit) AS owed
          FROM projectBalance WHERE year = ? AND projectId IN (SELECT value FROM json_each(?))
            AND accountId IN (SELECT value FROM json_each(?)) GROUP BY detailId`,
        values: [year.number, JSON.stringify(scope.projectIds), contactAccounts(reader)],
      };
    }
    return {
      text: 'SELECT detailId AS id, debit, credit, balance AS owed FROM recordBalance WHERE year = ? AND accountId = 0',
      values: [year.number],
    };
  }
  const { sql, values } = inScope(scope);
  // Each call leaves one `?` for the first day that counts, which is why `period.start` stands
  // twice at the head of the values, before those of the scope.
  const side = (type: TransactionType) => `sum(iif(line.type = ${type} AND document.dateTime >= ?, line.amount, 0))`;
  // In SQLite, CROSS JOIN fixes the order, documents first and then their lines, and the unary
  // plus keeps an index on that column from being used for the term.
  return {
    text: `SELECT line.detailId AS id, ${side(TransactionType.Debit)} AS debit, ${side(TransactionType.Credit)} AS credit,
        sum(${signedAmount}) AS owed
      FROM document CROSS JOIN journalLine AS line ON line.documentId = document.id
      WHERE ${sql.join(' AND ')} AND +line.accountId IN (SELECT value FROM json_each(?)) GROUP BY +line.detailId`,
    values: [period.start, period.start, ...values, contactAccounts(reader)],
  };
}

/** What the grid may filter and sort by: a contact's fields, and its figures in the period in place of the year's. */
const shown = { ...contact.fields, debit: number(), credit: number(), balance: number() };
/**
 * Only a leading prefix goes, in any case of letters: `Contact.code` becomes `code`, as the
 * queried table has its columns side by side.
 */
const inContact = (field: string) => field.replace(/^contact\./i, '');

/** The contacts of a view, by their balance: all, debtors, creditors, the settled. */
const views = ['1', 'owed > 0', 'owed < 0', 'owed = 0'];

interface Wanted {
  /**
   * A place in `views`: 2 keeps those with `owed < 0`. Null counts as 0, and a number outside the
   * list also shows all.
   */
  view?: number | null;
  loadOptions?: LoadOptions | null;
}

/**
 * The contacts that the member may see, with their turnover and balance, by code unless the options say otherwise: the
 * JSON of `PackedBalances`.
 */
function debtorsCreditors(reader: CardReader, asked: Asked, { view, loadOptions }: Wanted = {}): Buffer {
  const { db, business } = reader;
  // Without `take` the limit becomes -1, which SQLite reads as no limit.
  const { filter, sort, skip, take, requireTotalCount } = loadOptions ?? {};
  const unit = 10 ** currencyPrecision(business.currency);
  const sums = contactSums(reader, asked);
  const kind = { name: contact.name, fields: shown };
  const found = allOf([
    contact.where(reader),
    filterSql(kind, 't', filter && renameFields(filter, inContact), reader),
    { text: views[view ?? 0] ?? '1', values: [] },
  ]);
  // The code always comes last, so it orders the contacts when no sort is asked and settles ties
  // between equal figures when one is.
  const byCode = [...(sort ?? []), { selector: 'code' }].map((item) => ({
    ...item,
    selector: inContact(item.selector),
  }));
  const order = sortSql(kind, 't', byCode, reader);
  // Gives a figure twice: in whole units for the answer, and as a decimal for filters and sorting.
  // With a unit of 100, 12345 is also 123.45; the `.0` matters, since SQLite would divide two
  // integers to 123.
  const figure = (units: string, name: string) => `${units} AS ${name}Units, ${units} / ${unit}.0 AS ${name}`;
  // The balance is absolute here, so a filter on it finds debtors and creditors alike. This text
  // goes into the query twice, for the rows and for the totals, and so `found.values` are bound
  // twice.
  const from = `FROM (
      SELECT contact.*, ifnull(owed, 0) AS owed, ${figure('ifnull(sums.debit, 0)', 'debit')},
        ${figure('ifnull(sums.credit, 0)', 'credit')}, abs(ifnull(owed, 0)) / ${unit}.0 AS balance
      FROM contact LEFT JOIN sums ON sums.id = contact.id
    ) t WHERE ${found.text}`;

  // Each row is an array without names, so this order, followed by the three figures, is the
  // format that `unpackBalances` has to read.
  const columns = 'id, code, displayName, phone, mobile, isVendor, isCustomer, isShareHolder, categoryId';
  // The rows come as the bytes of one text: the driver would take longer to hand over so many rows than the query to
  // find them.
  const { rows, all } = db.get<{ rows: Uint8Array; all: string }>(
    `WITH sums AS (${sums.text}) SELECT
       (SELECT CAST(json_group_array(json_array(${columns}, debitUnits, creditUnits, -owed)) AS BLOB)
        FROM (SELECT * ${from} ORDER BY ${order.text} LIMIT ? OFFSET ?)) AS rows,
       iif(?, (SELECT json_array(count(*), total(debitUnits), total(creditUnits), -total(owed)) ${from}), '[]') AS "all"`,
    ...sums.values,
    ...found.values,
    ...order.values,
    take ?? -1,
    skip ?? 0,
    Number(!!requireTotalCount),
    ...found.values,
  )!;
  const categories = category
    .all(reader, ['type', '=', CategoryType.Contact])
    .map(({ id, name, path }) => ({ id, name, path }));
  // `all` and `rows` are JSON already and are joined in as they are; stringifying them again would
  // turn them into quoted text.
  const head = `{"categories":${JSON.stringify(categories)},"unit":${unit},"all":${all},"rows":`;
  return Buffer.concat([Buffer.from(head), rows, Buffer.from('}')]);
}

/** SQL: `contactSums`, for only the contacts who owe (1), are owed (2) or either (0). */
export function owingSums(reader: CardReader, period: Period, type: number): Sql {
  const { text, values } = contactSums(reader, period);
  // These are left out by id because the sums may name them too. `debtorsCreditors` needs no such
  // list, as its join starts from the contacts.
  const holders = ['bank', 'cash', 'pettyCash'].map((holder) => `SELECT id FROM ${holder}`).join(' UNION ALL ');
  return { text: `SELECT * FROM (${text}) WHERE owed ${['<>', '>', '<'][type]} 0 AND id NOT IN (${holders})`, values };
}

/** SQL: `owingSums`, for only the contacts that the member may see. */
function seenSums(reader: CardReader, period: Period, type: number): Sql {
  const sums = owingSums(reader, period, type);
  if (!contact.isLimited(reader)) return sums;
  const { text, values } = contact.where(reader);
  // The inner text stands first, so its values come before those of the contact filter.
  return {
    text: `SELECT * FROM (${sums.text}) WHERE id IN (SELECT t.id FROM contact t WHERE ${text})`,
    values: [...sums.values, ...values],
  };
}

/** How many owe and how many are owed, and what they come to. */
export function debtsIn(reader: CardReader, period: Period) {
  const { text, values } = seenSums(reader, period, 0);
  // The first column is 1 or 0, and with zero balances gone 0 can only mean a creditor. Owed sums
  // of 500, 200 and -300 give two debtors with 700 and one creditor with 300.
  const found = reader.db.all<{ owes: number; count: number; sum: number }>(
    `SELECT owed > 0 AS owes, count(*) AS count, abs(sum(owed)) AS sum FROM (${text}) GROUP BY 1`,
    ...values,
  );
  const [debtors, creditors] = [1, 0].map((owes) => {
    // A side without contacts has no group in the result, hence the zeros.
    const { count, sum } = found.find((row) => row.owes === owes) ?? { count: 0, sum: 0 };
    return { count, sum: amountOf(sum, reader.business.currency) };
  });
  return { debtors, creditors };
}

/** The contacts with the largest balances among those that the member may see, and the sum of all. */
function owing(reader: CardReader, period: Period, type: number, count: number) {
  const { db, business } = reader;
  const { text, values } = seenSums(reader, period, type);
  const ask = <T>(columns: string, end = '') => db.all<T>(`SELECT ${columns} FROM (${text}) ${end}`, ...values);
  const [all] = ask<{ count: number; sum: number }>('count(*) AS count, ifnull(sum(owed), 0) AS sum');
  // Creditors are below zero, so ascending order puts the largest first: -900 before -50. The
  // limit touches only the list; the count and sum are asked without it.
  const order = `ORDER BY owed ${type === 1 ? 'DESC' : ''} LIMIT ${Math.trunc(count)}`;
  const amount = (units: number) => amountOf(units, business.currency);
  return {
    rows: ask<Sides & { id: number; owed: number }>('*', order).map(({ id, debit, credit, owed }) => ({
      id,
      debit: amount(debit),
      credit: amount(credit),
      ...balanceOf(amount(-owed)),
    })),
    count: all.count,
    sum: amount(Math.abs(all.sum)),
  };
}

yearQuery(
  'report/getDebtorsCreditors',
  Permission.Reports_21,
  (context, body) =>
    new PackedAnswer(debtorsCreditors(context, scopeOf(context, body), body), (packed: PackedBalances) => {
      const page = unpackBalances(packed);
      return body.loadOptions ? page : page.data;
    }),
);

yearQuery('report/getDebtorsCreditorsSummary', Permission.Reports_21, (context, { type, count }) => {
  const { rows, ...all } = owing(context, wholeYear(context), type, count);
  const contacts = contact.rows(
    context,
    rows.map(({ id }) => id),
  );
  // Mapping over `rows` keeps the order by balance, whatever order the contacts were read in.
  return { list: rows.map(({ id, ...row }) => ({ contact: contacts.get(id)!, ...row })), ...all };
});

defineTable(['print/debtorsCreditors', 'export/debtorsCreditors'], Permission.Reports_21, (context, body) => {
  const wanted = { view: body.type, loadOptions: gridLoadOptions(body.gridOptions) };
  const found = debtorsCreditors(context, scopeOf(context, body), wanted);
  const { data: rows } = unpackBalances(JSON.parse(String(found)) as PackedBalances);
  // Adds the decimal amounts of one side at the currency's precision, for the total line.
  const total = (side: keyof Sides) =>
    sum(
      rows.map((row) => row[side]),
      currencyPrecision(context.business.currency),
    );
  // Type 1 is titled for debtors and 2 for creditors. Types 0 and 3 find no title of their own and
  // share the last one, so 3 is told apart by the words in `about`.
  return table({
    title: (['Debtors', 'Creditors'] as const)[body.type - 1] ?? 'Debtors-Creditors',
    about: [...narrowedBy(context, body), { message: body.type === 3 ? 'Zero-Balance' : '' }],
    rows,
    columns: {
      Code: { code: (row) => row.contact.code },
      Category: { text: (row) => row.contact.category?.path },
      Name: { text: (row) => row.contact.displayName },
      Phone: { code: (row) => row.contact.phone },
      Mobile: { code: (row) => row.contact.mobile },
      Debit: { amount: (row) => row.debit, sum: true },
      Credit: { amount: (row) => row.credit, sum: true },
      Balance: { amount: (row) => row.balance, running: true },
      'Balance-Type': {
        // Zero is tested first, because a settled contact still carries a balance type.
        message: ({ balance, balanceType }) =>
          !balance ? 'Zero-Short' : balanceType === TransactionType.Debit ? 'Debit-Short' : 'Credit-Short',
        running: true,
      },
    },
    total: { ...rows[0], debit: total('debit'), credit: total('credit'), ...netBalance(rows) },
  });
});
