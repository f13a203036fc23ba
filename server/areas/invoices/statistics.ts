/*
 * Answers the figures shown beside the invoice lists: how many invoices each tab holds, what a
 * span of days comes to, the balance of each day, and how many of each product some invoices hold.
 * The span figures come from `approvedSums`, which reads stored sums or the invoices themselves,
 * depending on what the member may see. `getStats` then corrects them by a live query, since
 * returns and later payments aren't in the sums. Amounts are rounded at the very end, after all
 * adding and subtracting.
 */
import type { Body } from '../../../common/calls/described';
import { InvoiceStatus, type InvoiceType } from '../../../common/enums';
import { type Filter, joinFilters } from '../../../common/filter';
import { invoiceKinds, invoiceTypes } from '../../../common/invoice-kinds';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { round } from '../../../common/money';
import { readDay } from '../../../common/wire-date';
import { type YearContext, yearQuery, yearRead } from '../../http/calls';
import { notAllowed, Refusal } from '../../http/refusal';
import { product } from '../../kinds/product';
import { project } from '../../kinds/project';
import type { Sql } from '../../records/query';
import { rowsWhileUnchanged } from '../../records/unchanged';
import { datedBetween, invoice, isOfEarlier, settledAtHome } from './invoice';
import { approvedSums } from './sums';

/**
 * `columns` and `groups` go into the SQL as they stand, so they must be texts of the code and
 * never input; only `values` are bound. Without `groups` there is no GROUP BY, and an aggregate
 * gives exactly one row.
 */
function summed<T>(context: YearContext, columns: string, { text, values }: Sql, groups = ''): T[] {
  return context.db.all<T>(
    `SELECT ${columns} FROM invoice t WHERE ${text} ${groups && `GROUP BY ${groups}`}`,
    ...values,
  );
}

/** Sums up the approved invoices between two days that the member may see: of one project, of all (0) or of none (-1). */
function sumApproved<T extends object>(
  context: YearContext,
  type: InvoiceType,
  { projectId, ...days }: Body<'sales/getStats'>,
  columns: string,
  groups = '',
): T[] {
  // `sumSettledElsewhere` reads the same days without checking them, so it may only run after this
  // check has passed.
  const [start, end] = [readDay(days.start), readDay(days.end)];
  if (!start || !end) throw new Refusal('Invalid-Data');
  // A project that is closed to the member has its figures, and not 0.
  if (projectId > 0) project.get(context, projectId);
  const { text, values } = approvedSums(context, [type], start, end);
  // The sums hold 0 for no project, which is turned into -1 here. So 0 matches every row, -1 those
  // without a project, and 7 only project 7. `projectId` is bound last because its placeholder
  // stands behind those of `text`.
  return rowsWhileUnchanged<T>(
    context.db,
    `SELECT ${columns} FROM ${text} WHERE ? IN (0, iif(projectId = 0, -1, projectId)) ${groups}`,
    ...values,
    projectId,
  );
}

/**
 * What returned goods take off the rest of the same invoices, and what has come since their year was closed. That changes with
 * other records, so no sum of it is stored.
 */
function sumSettledElsewhere(context: YearContext, type: InvoiceType, { projectId, ...days }: Body<'sales/getStats'>) {
  // Only approved invoices that aren't paid yet count here.
  const open = joinFilters(['invoiceType', '=', type], ['status', '=', InvoiceStatus.Approved], ['paid', '=', false]);
  const { text, values } = datedBetween(context, readDay(days.start)!, readDay(days.end)!, open);
  const { returned, paidSince } = settledAtHome('t');
  // Here a missing project is NULL, not 0 as in the sums, hence `ifnull`. The last condition
  // limits the work to invoices of earlier years and those that have, or are, a return. `total`
  // gives 0 over no rows, so there is always one row to take.
  const [sums] = rowsWhileUnchanged<{ returned: number; paidSince: number }>(
    context.db,
    `SELECT total(${returned}) AS returned, total(${paidSince}) AS paidSince FROM invoice t
     WHERE ${text} AND ? IN (0, ifnull(t.projectId, -1))
       AND (${isOfEarlier('t')} OR t.returned OR t.returnOf > 0 OR EXISTS (SELECT 1 FROM invoice AS back WHERE back.returnOf = t.id))`,
    ...values,
    projectId,
  );
  return sums;
}

const inHome = ({ business }: YearContext, amount: number) => round(amount, currencyPrecision(business.currency));

for (const type of invoiceTypes) {
  const { area } = invoiceKinds[type];
  const view = invoiceKinds[type].rights.view;
  const ofType: Filter = ['invoiceType', '=', type];

  /** How many invoices each tab of the list holds. */
  yearRead(`${area}/getStatusStats`, view, (context) => {
    type Group = Record<'status' | 'paid' | 'returned' | 'count', number>;
    const states = 'status, paid, returned';
    // One grouped query serves the tabs; each then adds up the groups that fit it. With 2 drafts,
    // 5 approved and unpaid, 3 paid, and 1 both paid and returned, `count` is 11, `approved` 5,
    // `paid` 3 and `returned` 1.
    const groups = summed<Group>(context, `${states}, count(*) AS count`, invoice.where(context, ofType), states);
    const count = (holds: (group: Group) => unknown) =>
      groups.filter(holds).reduce((all, group) => all + group.count, 0);
    // The tag isn't among the grouped columns, so it takes a query of its own, and its invoices
    // are counted in the other tabs as well.
    const tagged = invoice.where(context, joinFilters(ofType, ['tag', '>', '']));
    const [{ api }] = summed<{ api: number }>(context, 'count(*) AS api', tagged);
    return {
      count: count(() => true),
      draft: count(({ status }) => status === InvoiceStatus.Draft),
      approved: count(({ status, paid, returned }) => status === InvoiceStatus.Approved && !paid && !returned),
      paid: count(({ paid, returned }) => paid && !returned),
      returned: count(({ returned }) => returned),
      api,
    };
  });

  yearQuery(`${area}/getStats`, view, (context, body) => {
    // Each name is both a column of the sums and a member of the result. Over no invoices the
    // figures are 0 and `last` is null.
    const figures = ['count', 'total', 'paid', 'remaining', 'byInstallments'] as const;
    const [{ count, total, last, ...settled }] = sumApproved<
      Record<(typeof figures)[number], number> & { last: string | null }
    >(
      context,
      type,
      body,
      `${figures.map((figure) => `total(${figure}) AS ${figure}`).join(', ')}, max(dateTime) AS last`,
    );
    const { returned, paidSince } = sumSettledElsewhere(context, type, body);
    // With 300 paid, 700 remaining, 100 returned and 200 paid since, it tells 500 paid and 400
    // remaining. Without invoices `average` stays 0 instead of dividing by zero.
    return {
      count,
      total: inHome(context, total),
      paid: inHome(context, settled.paid + paidSince),
      remaining: inHome(context, settled.remaining - returned - paidSince),
      returned: inHome(context, returned),
      byInstallments: inHome(context, settled.byInstallments),
      average: count && inHome(context, total / count),
      lastDate: last && `${last}T00:00:00`,
    };
  });

  // The sums are also kept apart by project and salesman, so a day may have several rows to add
  // up. Days without invoices are left out.
  yearQuery(`${area}/getBalanceByDay`, view, (context, body) =>
    sumApproved<{ dateTime: string; total: number }>(
      context,
      type,
      body,
      'dateTime, total(total) AS total',
      'GROUP BY dateTime ORDER BY dateTime',
    ).map(({ dateTime, total }) => ({ date: `${dateTime}T00:00:00`, balance: inHome(context, total) })),
  );
}

/** How many of each product some invoices have together, in its main unit, in the order of the products' codes. */
export function productsCount(context: YearContext, ids: number[]) {
  // Bound as one JSON text, the ids need a single placeholder however many there are, and both
  // queries can share `lines`.
  const seen = JSON.stringify([...invoice.seen(context, ids)]);
  const lines =
    'FROM "invoice.items" AS line JOIN product ON product.id = productId WHERE ownerId IN (SELECT value FROM json_each(?))';
  const types = context.db.all<{ invoiceType: InvoiceType }>(`SELECT DISTINCT invoiceType ${lines}`, seen);
  // One type that the member may not view refuses the whole call, rather than leaving its lines
  // out.
  if (types.some(({ invoiceType }) => !context.can(invoiceKinds[invoiceType].rights.view))) throw notAllowed();
  const counts = context.db.all<{ id: number; quantity: number }>(
    `SELECT productId AS id, total(mainQuantity) AS quantity ${lines} GROUP BY productId ORDER BY product.code`,
    seen,
  );
  const products = product.rows(
    context,
    counts.map(({ id }) => id),
  );
  // Going through `counts` keeps the order by code. Rounding drops what adding fractions leaves
  // behind: 0.1 + 0.2 becomes 0.3.
  return counts.map(({ id, quantity }) => ({ id, product: products.get(id)!, quantity: round(quantity, 4) }));
}
// No right is named because it depends on the invoices' types, which `productsCount` checks
// itself.
yearQuery('report/invoiceProductsCount', null, productsCount);
