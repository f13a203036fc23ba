/*
 * Two reports on approved invoices: what each sale or sales return earned, and the sums of one
 * invoice type for each contact. Both take their condition from `approved`, run a single query
 * with it, then read the briefs of the contacts found and put them in place of the ids. Each has
 * one function that makes its rows, which serves the call as well as print and export, so a change
 * to a figure reaches all of them. Money is rounded after the query, not in it.
 */
import type { Body } from '../../../../common/calls/described';
import { InvoiceType } from '../../../../common/enums';
import { invoiceKinds } from '../../../../common/invoice-kinds';
import { currencyPrecision } from '../../../../common/localization/currency-precision';
import { round } from '../../../../common/money';
import { Permission } from '../../../../common/permission';
import { invoiceStates } from '../../../../common/reports/invoice-lines';
import { packRows, unpackRows } from '../../../../common/reports/packed-rows';
import { type YearContext, yearQuery } from '../../../http/calls';
import { PackedAnswer } from '../../../http/file-answer';
import { contact } from '../../../kinds/contact';
import { countedProjects } from '../../../kinds/project';
import { theBooks } from '../../../kinds/warehouse';
import { defineTable, gridRows, periodOf } from '../../../print/define-table';
import { table } from '../../../print/table';
import { amountOf } from '../../../store/units';
import { settledAtHome } from '../../invoices/invoice';
import { onWire } from '../cards/card';
import { scopeOf } from '../report';
import { approved, inHome, stateSql } from './approved';

/**
 * The pieces of SQL for the profit when projects play no part; `earnedInProjects` has the same
 * keys, so the query can take either. total() gives 0 and not null for an invoice without stock
 * moves. The plus before warehouseId keeps SQLite from using an index on that column.
 */
const earned = {
  from: 'invoice t',
  amount: 't.homeAmount - t.homeDiscount + t.homeOther',
  cost: `(SELECT total(cost) FROM stockMove WHERE sourceId = t.id AND +warehouseId = ${theBooks})`,
  grouped: '',
};
/**
 * The numbered ?1 lets one bound list of projects serve in several places. It has to be the first
 * value bound: SQLite numbers a plain ? after the highest number so far, so those of the WHERE
 * clause begin at ?2.
 */
const counted = 'IN (SELECT value FROM json_each(?1))';
/**
 * An invoice without a project counts as project 0. The comparison yields 1 or 0, so it can be
 * multiplied below: additions of 50 count as 50 or as nothing.
 */
const isOwnProject = `ifnull(t.projectId, 0) ${counted}`;
/** The same in some projects: an invoice's lines there, and its additions and deductions if its own is one of them. */
const earnedInProjects: typeof earned = {
  from: `invoice t LEFT JOIN "invoice.items" AS line
    ON line.ownerId = t.id AND coalesce(line.projectId, t.projectId, 0) ${counted}`,
  amount: `total(line.homeAmount - line.homeDiscount) + t.homeOther * (${isOwnProject})`,
  cost: `(SELECT total(cost) FROM stockMove
    WHERE sourceId = t.id AND +warehouseId = ${theBooks} AND +projectId ${counted})`,
  grouped: `GROUP BY t.id HAVING count(line.id) > 0 OR (t.homeOther <> 0 AND ${isOwnProject})`,
};

/** What each sale earned over the cost of its goods; a return takes that back. Tax and freight are no part of it. */
function invoiceProfit(context: YearContext, body: Body<'report/getInvoiceProfit'>) {
  const { currency } = context.business;
  const types = [InvoiceType.Sales, InvoiceType.SalesReturn];
  const { projectId, ...period } = scopeOf(context, body);
  const projects = countedProjects(context, projectId);
  // The asked project is replaced by 0, because `approved` would compare it with the invoice's own
  // project here. An invoice of project 5 with one line for project 7 must still be found when 7
  // is asked; the join and the HAVING of `earnedInProjects` do that narrowing.
  const { text, values } = approved(context, types, { ...period, projectId: 0 }, { contactId: body.contactId });
  const sql = projects === null ? earned : earnedInProjects;
  type Stored = Record<'id' | 'contactId' | 'state' | 'amount' | 'cost', number> &
    Record<'number' | 'dateTime', string> & { invoiceType: InvoiceType };
  // The projects go before the other values so that they become ?1. Without projects nothing is
  // put there, since `earned` has no ?1 and the plain marks then count from 1.
  const found = context.db.all<Stored>(
    `SELECT t.id, t.invoiceType, t.number, t.dateTime, t.contactId, ${stateSql} AS state,
       ${sql.amount} AS amount, ${sql.cost} AS cost
     FROM ${sql.from} WHERE ${text} ${sql.grouped} ORDER BY t.dateTime, t.id`,
    ...(projects === null ? [] : [projects]),
    ...values,
  );
  const contacts = contact.briefs(
    context,
    found.map(({ contactId }) => contactId),
    ['code', 'displayName'],
  );
  const precision = currencyPrecision(currency);
  return found.map(({ id, invoiceType, number, dateTime, contactId, state, amount, cost: units }) => {
    // Makes the figures of a return negative, so that a sum over the rows takes it off the sales:
    // a return of 500 whose goods cost 300 shows -500, -300 and a profit of -200.
    const signed = (value: number) => round(invoiceType === InvoiceType.Sales ? value : -value, precision);
    // The summed cost is in the store's units, so it is converted before it can be subtracted from
    // the amount.
    const cost = amountOf(units, currency);
    // The percentage comes from the figures before they get their sign, so the return of 500 shows
    // 40 and not -40. An amount of 0 gives 0 without a division.
    return {
      id,
      invoiceType,
      number,
      dateTime: onWire(dateTime),
      contact: contacts.get(contactId)!,
      state,
      amount: signed(amount),
      cost: signed(cost),
      profit: signed(amount - cost),
      percent: amount && round((100 * (amount - cost)) / amount, 2),
    };
  });
}

yearQuery(
  'report/getInvoiceProfit',
  Permission.Reports_36,
  (context, body) => new PackedAnswer(packRows(invoiceProfit(context, body)), unpackRows),
);

defineTable(['print/invoiceProfit', 'export/invoiceProfit'], Permission.Reports_36, (context, body) =>
  table({
    title: 'Invoice-Profit',
    about: [body.contactId ? contact.get(context, body.contactId).displayName : '', ...periodOf(context, body)],
    rows: gridRows(invoiceProfit(context, body), body.gridOptions),
    columns: {
      Number: { code: (row) => row.number },
      Date: { date: (row) => row.dateTime },
      Type: { message: (row) => invoiceKinds[row.invoiceType].title },
      Contact: { text: (row) => row.contact.displayName },
      Amount: { amount: (row) => row.amount, sum: true },
      'Cost-Of-Goods': { amount: (row) => row.cost, sum: true },
      Profit: { amount: (row) => row.profit, sum: true },
      Percent: { number: (row) => row.percent },
      Status: { message: (row) => invoiceStates[row.state] },
    },
  }),
);

/**
 * The figures that are rounded as money; the count of invoices is not among them. The type of the
 * query's rows is built from these names too, so a new sum needs its name here as well as in the
 * SELECT.
 */
const amounts = [
  'amount',
  'discount',
  'tax',
  'others',
  'totalAmount',
  'paidAmount',
  'byInstallments',
  'returned',
  'remaining',
] as const;

/** The invoices of one type summed up for each contact, in the order of the contacts' codes. */
function summaryByContact(context: YearContext, body: Body<'report/getInvoiceSummaryByContact'>) {
  // Here the asked project does go into the condition, so an invoice counts whole or not at all by
  // its own project, whatever projects its lines name.
  const { text, values } = approved(context, [body.invoiceType], scopeOf(context, body));
  const { paid, byInstallments, returned, remaining } = settledAtHome('t');
  // `others` is what the named figures leave of the total: amount 1000, discount 100, tax 90 and
  // total 1040 give 1040 - 1000 + 100 - 90 = 50. CROSS JOIN makes SQLite keep the order of the
  // tables: first the sums, then the contact of each for the sorting.
  const sums = context.db.all<Record<(typeof amounts)[number] | 'id' | 'count', number>>(
    `SELECT sums.* FROM (
       SELECT t.contactId AS id, count(*) AS count, total(homeAmount) AS amount, total(homeDiscount) AS discount,
         total(homeTax) AS tax, total(homeTotal - homeAmount + homeDiscount - homeTax) AS others,
         total(homeTotal) AS totalAmount, total(${paid}) AS paidAmount,
         total(${byInstallments}) AS byInstallments, total(${returned}) AS returned, total(${remaining}) AS remaining
       FROM invoice t WHERE ${text} GROUP BY +t.contactId
     ) AS sums CROSS JOIN contact ON contact.id = sums.id ORDER BY contact.codeFolded`,
    ...values,
  );
  const contacts = contact.briefs(
    context,
    sums.map(({ id }) => id),
    ['code', 'displayName'],
  );
  return inHome(context, sums, ...amounts).map(({ id, ...row }) => ({ contact: contacts.get(id)!, ...row }));
}

yearQuery('report/getInvoiceSummaryByContact', Permission.Reports_37, summaryByContact);

defineTable(
  ['print/invoiceSummaryByContact', 'export/invoiceSummaryByContact'],
  Permission.Reports_37,
  (context, body) => {
    // Kept apart from the rows shown, because the optional columns are decided by all contacts and
    // not by what `gridRows` gives back.
    const all = summaryByContact(context, body);
    return table({
      title: 'Invoice-Summary-By-Contact',
      about: [{ message: invoiceKinds[body.invoiceType as InvoiceType].title }, ...periodOf(context, body)],
      rows: gridRows(all, body.gridOptions),
      columns: {
        Code: { code: (row) => row.contact.code },
        Contact: { text: (row) => row.contact.displayName },
        'Invoice-Count': { number: (row) => row.count },
        Amount: { amount: (row) => row.amount },
        Discount: { amount: (row) => row.discount },
        Tax: { amount: (row) => row.tax },
        // A setting may name a column that was there for an invoice, an agreement or a return which has just gone.
        'Freight-And-Others': (body.tableSetting || all.some((row) => row.others)) && { amount: (row) => row.others },
        'Total-Amount': { amount: (row) => row.totalAmount },
        Paid: { amount: (row) => row.paidAmount },
        'By-Installments': (body.tableSetting || all.some((row) => row.byInstallments)) && {
          amount: (row) => row.byInstallments,
        },
        Returned: (body.tableSetting || all.some((row) => row.returned)) && {
          title: 'Taken-Off-For-Returns',
          amount: (row) => row.returned,
        },
        Rest: { amount: (row) => row.remaining },
      },
    });
  },
);
