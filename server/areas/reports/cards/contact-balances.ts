import { CategoryType, DetailType, TransactionType } from '../../../../common/enums';
import { currencyPrecision } from '../../../../common/localization/currency-precision';
import { sum } from '../../../../common/money';
import { Permission } from '../../../../common/permission';
import {
  isInBalanceView,
  netBalance,
  type PackedBalances,
  type PackedContact,
  unpackBalances,
} from '../../../../common/reports/contact-balances';
import { balanceOf } from '../../../../common/reports/contact-card';
import { yearQuery } from '../../../http/calls';
import { Type } from '../../../http/schema';
import { isOwnBalance, readChart } from '../../../ledger/accounts';
import { inDocumentRange, inScope, type ReportScope, type Sides } from '../../../ledger/reports';
import { amountOf } from '../../../ledger/units';
import { defineTable, gridOptions, gridRows } from '../../../print/define-table';
import { table } from '../../../print/table';
import { category } from '../../masterdata/category';
import { contact } from '../../masterdata/contact';
import { narrowedBy, rangeBody, scopeOf } from '../report';
import { type CardReader, cardScope, type Period, wholeYear } from './card';

type Asked = Period & Pick<ReportScope, 'documentRange'>;

/** The accounts whose lines make a contact's balance, as a list for `json_each`. */
export function contactAccounts({ db }: CardReader): string {
  const own = readChart(db).filter((account) => account.detailType === DetailType.Contact && isOwnBalance(account));
  return JSON.stringify(own.map(({ id }) => id));
}

/** In whole units: what was booked in the period, and the balance at its end, which is below zero for who owes. */
type Sums = Sides & { balance: number };

/** By contact, with what came before the period. The whole year stands ready in the books' summary. */
function sumContacts(reader: CardReader, { documentRange, ...period }: Asked): Map<number, Sums> {
  const { db, year } = reader;
  const scope = { ...cardScope(reader, period), start: year.startDate, documentRange };
  const isWhole =
    period.start <= year.startDate && period.end >= year.endDate && !period.projectId && !scope.projectIds;
  const { sql, values } = inScope(scope);
  const side = (type: TransactionType) => `sum(iif(line.type = ${type} AND document.dateTime >= ?, line.amount, 0))`;
  const rows =
    isWhole && inDocumentRange(documentRange).sql.length === 0
      ? db.all<Sums & { id: number }>(
          `SELECT detailId AS id, debit, credit, credit - debit AS balance FROM recordBalance
           WHERE year = ? AND accountId = 0 AND EXISTS (SELECT 1 FROM contact WHERE id = detailId)`,
          year.number,
        )
      : db.all<Sums & { id: number }>(
          `SELECT line.detailId AS id, ${side(TransactionType.Debit)} AS debit, ${side(TransactionType.Credit)} AS credit,
             sum(iif(line.type = ${TransactionType.Credit}, line.amount, -line.amount)) AS balance
           FROM document CROSS JOIN journalLine AS line ON line.documentId = document.id
           WHERE ${sql.join(' AND ')} AND +line.accountId IN (SELECT value FROM json_each(?)) GROUP BY +line.detailId`,
          period.start,
          period.start,
          ...values,
          contactAccounts(reader),
        );
  return new Map(rows.map((row) => [row.id, row]));
}

/** Every contact that the member may see, by code, with its turnover and its balance. */
function debtorsCreditors(reader: CardReader, asked: Asked): PackedBalances {
  const { db, business } = reader;
  const sums = sumContacts(reader, asked);
  const { text, values } = contact.where(reader);
  const columns = 'id, code, displayName, phone, mobile, isVendor, isCustomer, isShareHolder, categoryId';
  // As one text: the driver takes longer to hand over so many rows than the query to find them.
  const { list } = db.get<{ list: string }>(
    `SELECT json_group_array(json_array(${columns})) AS list
     FROM (SELECT ${columns} FROM contact t WHERE ${text} ORDER BY t.codeFolded)`,
    ...values,
  )!;
  const amount = (units = 0) => units && amountOf(units, business.currency);
  return {
    categories: category
      .all(reader, ['type', '=', CategoryType.Contact])
      .map(({ id, name, path }) => ({ id, name, path })),
    rows: (JSON.parse(list) as PackedContact[]).map((row) => [
      ...row,
      amount(sums.get(row[0])?.debit),
      amount(sums.get(row[0])?.credit),
      amount(sums.get(row[0])?.balance),
    ]),
  };
}

/** The debtors and the creditors, each with the largest balance first, and what they come to. */
export function owing(reader: CardReader, period: Period) {
  const sums = sumContacts(reader, period);
  const all = [...contact.seen(reader, [...sums.keys()])].map((id) => {
    const { debit, credit, balance } = sums.get(id)!;
    const amount = (units: number) => amountOf(units, reader.business.currency);
    return { id, debit: amount(debit), credit: amount(credit), ...balanceOf(amount(balance)) };
  });
  return [1, 2].map((view) => {
    const rows = all.filter((row) => isInBalanceView(row, view)).sort((a, b) => b.balance - a.balance);
    const balances = rows.map(({ balance }) => balance);
    return { rows, count: rows.length, sum: sum(balances, currencyPrecision(reader.business.currency)) };
  });
}

yearQuery('report/getDebtorsCreditors', Permission.Reports_21, Type.Object(rangeBody), (context, body) =>
  debtorsCreditors(context, scopeOf(context, body)),
);

yearQuery(
  'report/getDebtorsCreditorsSummary',
  Permission.Reports_21,
  Type.Object({ type: Type.Integer({ minimum: 1, maximum: 2 }), count: Type.Integer({ minimum: 0, maximum: 1000 }) }),
  (context, { type, count }) => {
    const { rows, ...all } = owing(context, wholeYear(context))[type - 1];
    const leading = rows.slice(0, count);
    const contacts = contact.rows(
      context,
      leading.map(({ id }) => id),
    );
    return { list: leading.map(({ id, ...row }) => ({ contact: contacts.get(id)!, ...row })), ...all };
  },
);

defineTable(
  'debtorsCreditors',
  { right: Permission.Reports_21, body: { ...rangeBody, type: Type.Integer(), gridOptions } },
  (context, body) => {
    const all = unpackBalances(debtorsCreditors(context, scopeOf(context, body)));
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
      title: ['Debtors', 'Creditors'][body.type - 1] ?? 'Debtors-Creditors',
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
  },
);
