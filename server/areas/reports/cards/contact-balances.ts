import { CategoryType, DetailType, TransactionType } from '../../../../common/enums';
import { currencyPrecision } from '../../../../common/localization/currency-precision';
import { sum } from '../../../../common/money';
import { Permission } from '../../../../common/permission';
import {
  isInBalanceView,
  netBalance,
  type PackedBalances,
  unpackBalances,
} from '../../../../common/reports/contact-balances';
import { balanceOf } from '../../../../common/reports/contact-card';
import { yearQuery } from '../../../http/calls';
import { WrittenAnswer } from '../../../http/file-answer';
import { isOwnBalance, readChart } from '../../../kinds/account';
import { category } from '../../../kinds/category';
import { contact } from '../../../kinds/contact';
import { signedAmount } from '../../../ledger/faults';
import { inDocumentRange, inScope, type ReportScope, type Sides } from '../../../ledger/reports';
import { defineTable, gridRows } from '../../../print/define-table';
import { table } from '../../../print/table';
import type { Sql } from '../../../records/query';
import { amountOf } from '../../../store/units';
import { narrowedBy, scopeOf } from '../report';
import { type CardReader, cardScope, type Period, wholeYear } from './card';

type Asked = Period & Pick<ReportScope, 'documentRange'>;

/** The accounts whose lines make a contact's balance, as a list for `json_each`. */
export function contactAccounts({ db }: CardReader): string {
  const own = readChart(db).filter((account) => account.detailType === DetailType.Contact && isOwnBalance(account));
  return JSON.stringify(own.map(({ id }) => id));
}

/**
 * SQL: for each contact, in whole units, what was booked in the period and what is `owed` at its end, below zero to a
 * creditor. For the whole year it reads the sums that the books keep; these also name holders of money.
 */
function contactSums(reader: CardReader, { documentRange, ...period }: Asked): Sql {
  const { year } = reader;
  const scope = { ...cardScope(reader, period), start: year.startDate, documentRange };
  const isWhole =
    period.start <= year.startDate && period.end >= year.endDate && !period.projectId && !scope.projectIds;
  if (isWhole && inDocumentRange(documentRange).sql.length === 0) {
    return {
      text: 'SELECT detailId AS id, debit, credit, balance AS owed FROM recordBalance WHERE year = ? AND accountId = 0',
      values: [year.number],
    };
  }
  const { sql, values } = inScope(scope);
  const side = (type: TransactionType) => `sum(iif(line.type = ${type} AND document.dateTime >= ?, line.amount, 0))`;
  return {
    text: `SELECT line.detailId AS id, ${side(TransactionType.Debit)} AS debit, ${side(TransactionType.Credit)} AS credit,
        sum(${signedAmount}) AS owed
      FROM document CROSS JOIN journalLine AS line ON line.documentId = document.id
      WHERE ${sql.join(' AND ')} AND +line.accountId IN (SELECT value FROM json_each(?)) GROUP BY +line.detailId`,
    values: [period.start, period.start, ...values, contactAccounts(reader)],
  };
}

/** Every contact that the member may see, by code, with its turnover and balance, as the JSON of `PackedBalances`. */
function debtorsCreditors(reader: CardReader, asked: Asked): Buffer {
  const sums = contactSums(reader, asked);
  const { text, values } = contact.where(reader);
  const columns = 'id, code, displayName, phone, mobile, isVendor, isCustomer, isShareHolder, categoryId';
  // The rows come as the bytes of one text: the driver would take longer to hand over so many rows than the query to
  // find them.
  const { rows } = reader.db.get<{ rows: Uint8Array }>(
    `SELECT CAST(json_group_array(json_array(${columns}, ifnull(debit, 0), ifnull(credit, 0), ifnull(-owed, 0))) AS BLOB) AS rows
     FROM (SELECT t.${columns}, debit, credit, owed FROM contact t LEFT JOIN (${sums.text}) AS sums ON sums.id = t.id
       WHERE ${text} ORDER BY t.codeFolded)`,
    ...sums.values,
    ...values,
  )!;
  const categories = category
    .all(reader, ['type', '=', CategoryType.Contact])
    .map(({ id, name, path }) => ({ id, name, path }));
  const unit = 10 ** currencyPrecision(reader.business.currency);
  const head = `{"categories":${JSON.stringify(categories)},"unit":${unit},"rows":`;
  return Buffer.concat([Buffer.from(head), rows, Buffer.from('}')]);
}

/** SQL: `contactSums`, for only the contacts who owe (1) or are owed (2). */
export function owingSums(reader: CardReader, period: Period, type: number): Sql {
  const { text, values } = contactSums(reader, period);
  const holders = ['bank', 'cash', 'pettyCash'].map((holder) => `SELECT id FROM ${holder}`).join(' UNION ALL ');
  return { text: `SELECT * FROM (${text}) WHERE owed ${type === 1 ? '>' : '<'} 0 AND id NOT IN (${holders})`, values };
}

/** The contacts with the largest balances among those that the member may see, and the sum of all. */
export function owing(reader: CardReader, period: Period, type: number, count = 0) {
  const { db, business } = reader;
  const sums = owingSums(reader, period, type);
  const { text, values: limits } = contact.where(reader);
  const seen = contact.isLimited(reader) ? `id IN (SELECT t.id FROM contact t WHERE ${text})` : '1';
  const ask = <T>(columns: string, end = '') =>
    db.all<T>(`SELECT ${columns} FROM (${sums.text}) WHERE ${seen} ${end}`, ...sums.values, ...limits);
  const [all] = ask<{ count: number; sum: number }>('count(*) AS count, ifnull(sum(owed), 0) AS sum');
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
  (context, body) => new WrittenAnswer(debtorsCreditors(context, scopeOf(context, body))),
);

yearQuery('report/getDebtorsCreditorsSummary', Permission.Reports_21, (context, { type, count }) => {
  const { rows, ...all } = owing(context, wholeYear(context), type, count);
  const contacts = contact.rows(
    context,
    rows.map(({ id }) => id),
  );
  return { list: rows.map(({ id, ...row }) => ({ contact: contacts.get(id)!, ...row })), ...all };
});

defineTable(['print/debtorsCreditors', 'export/debtorsCreditors'], Permission.Reports_21, (context, body) => {
  const all = unpackBalances(JSON.parse(String(debtorsCreditors(context, scopeOf(context, body)))) as PackedBalances);
  const rows = gridRows(
    all.filter((row) => isInBalanceView(row, body.type)),
    body.gridOptions,
  );
  const total = (side: keyof Sides) =>
    sum(
      rows.map((row) => row[side]),
      currencyPrecision(context.business.currency),
    );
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
        message: ({ balance, balanceType }) =>
          !balance ? '' : balanceType === TransactionType.Debit ? 'Debit-Short' : 'Credit-Short',
        running: true,
      },
    },
    total: { ...rows[0], debit: total('debit'), credit: total('credit'), ...netBalance(rows) },
  });
});
