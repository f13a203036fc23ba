/*
 * Sums up the approved trade in each product beside what was returned of it, for sales and for
 * purchases, as a full list, a list of the leading products and a table to print or export.
 * `sumProducts` reads unrounded sums, from stored ones where nothing narrows the invoices and from
 * the invoice lines otherwise. `byProduct` then rounds them, works out the net figures and adds
 * what is shown of each product. The loop at the end registers the same calls for both sides.
 */
import { InvoiceType } from '../../../../common/enums';
import { round } from '../../../../common/money';
import { Permission } from '../../../../common/permission';
import { type YearContext, yearQuery } from '../../../http/calls';
import { product } from '../../../kinds/product';
import { defineTable, gridRows, periodOf } from '../../../print/define-table';
import { table } from '../../../print/table';
import type { Sql } from '../../../records/query';
import { rowsWhileUnchanged } from '../../../records/unchanged';
import { productSum, seesAllInvoices } from '../../invoices/sums';
import { salesman } from '../../masterdata/salesman';
import type { Period } from '../cards/card';
import { askedPeriod, scopeOf } from '../report';
import { approved, inHome, withLines } from './approved';

type Asked = Period & { salesmanId?: number };
type Figure = 'quantity' | 'amount' | 'returnQuantity' | 'returnAmount';

type Sums = Record<Figure | 'id', number>;

/**
 * How much of each product was traded and how much came back, by the products' codes: in the main unit, after discounts
 * and without tax.
 */
function sumProducts(
  context: YearContext,
  [type, returnType]: readonly InvoiceType[],
  { salesmanId, ...period }: Asked,
): Sums[] {
  // FILTER lets one pass over the rows yield trade and returns side by side. total() gives 0 where
  // a product has no rows of a type, so the later subtraction meets no null.
  const summed = (figure: string, of: InvoiceType) => `total(${figure}) FILTER (WHERE invoiceType = ${of})`;
  // Both sources below must deliver invoiceType, productId, quantity, amount and count, for this
  // query builds on those names. HAVING drops a product whose counts add up to 0; one read from
  // the lines passes, as each line counts 1.
  const sums = ({ text, values }: Sql) =>
    rowsWhileUnchanged<Sums>(
      context.db,
      `SELECT sums.* FROM (
         SELECT productId AS id, ${summed('quantity', type)} AS quantity, ${summed('amount', type)} AS amount,
           ${summed('quantity', returnType)} AS returnQuantity, ${summed('amount', returnType)} AS returnAmount
         FROM (${text}) GROUP BY productId HAVING total(count) > 0
       ) AS sums CROSS JOIN product ON product.id = sums.id ORDER BY product.codeFolded`,
      ...values,
    );
  // The query on the stored sums has no condition for a salesman, a project or a member's limits,
  // so it may run only when none of them applies. A new way of narrowing has to be added to this
  // test too, or this path would ignore it.
  if (!salesmanId && !period.projectId && seesAllInvoices(context)) {
    const text = `SELECT * FROM ${productSum.name} WHERE invoiceType IN (${type}, ${returnType}) AND tradedOn BETWEEN ? AND ?`;
    return sums({ text, values: [period.start, period.end] });
  }
  // With `lines` the condition names `line`, so the query must read from `withLines`. A line's own
  // project then counts before the invoice's.
  const { text, values } = approved(context, [type, returnType], period, { lines: true, salesmanId });
  return sums({
    text: `SELECT t.invoiceType, +line.productId AS productId, line.mainQuantity AS quantity,
      line.homeAmount - line.homeDiscount AS amount, 1 AS count FROM ${withLines} WHERE ${text}`,
    values,
  });
}

function byProduct(context: YearContext, sums: Sums[]) {
  const products = product.briefs(
    context,
    sums.map(({ id }) => id),
    ['code', 'name', 'productCode', 'productType', 'mainUnit', 'category'],
  );
  // `inHome` has rounded the amounts in the given rows by now, so the net amount is a difference
  // of rounded figures. The net quantity comes from unrounded ones and is rounded itself: 10.5
  // less 2.25 gives 8.25.
  return inHome(context, sums, 'amount', 'returnAmount').map(
    ({ id, quantity, returnQuantity, amount, returnAmount }) => ({
      product: products.get(id)!,
      quantity: round(quantity, 4),
      amount,
      returnQuantity: round(returnQuantity, 4),
      returnAmount,
      netQuantity: round(quantity - returnQuantity, 4),
      netAmount: round(amount - returnAmount, 4),
    }),
  );
}

/** This is the most that is answered of the leading products; no tile can show more. */
const mostLeading = 100;

// The first type is the trade and the second its return; `sumProducts` tells them apart by
// position alone.
for (const [name, printed, title, right, types] of [
  ['Sales', 'salesByProduct', 'Sales-By-Product', Permission.Reports_31, [InvoiceType.Sales, InvoiceType.SalesReturn]],
  [
    'Purchase',
    'purchaseByProduct',
    'Purchase-By-Product',
    Permission.Reports_32,
    [InvoiceType.Bill, InvoiceType.PurchaseReturn],
  ],
] as const) {
  // The scope is spread last, so its values win over those of the same name in the body.
  yearQuery(`report/get${name}ByProduct`, right, (context, body) =>
    byProduct(context, sumProducts(context, types, { ...body, ...scopeOf(context, body) })),
  );

  yearQuery(`report/getTop${name}ByProduct`, right, (context, body) => {
    const [figure, returned] = body.byAmount
      ? (['amount', 'returnAmount'] as const)
      : (['quantity', 'returnQuantity'] as const);
    // Rounding removes the dust of binary fractions: 0.1 + 0.2 less a return of 0.3 leaves a tiny
    // positive rest, which becomes 0 and so fails the filter below.
    const net = (row: Sums) => round(row[figure] - row[returned], 4);
    // filter gives a new array, so the sort leaves the order of the one it came from alone. The
    // cut comes before `byProduct`, which then reads the briefs of these products only.
    const leading = sumProducts(context, types, askedPeriod(context, body))
      .filter((row) => net(row) > 0)
      .sort((a, b) => net(b) - net(a))
      .slice(0, mostLeading);
    return byProduct(context, leading);
  });

  defineTable([`print/${printed}`, `export/${printed}`], right, (context, body) => {
    const sums = sumProducts(context, types, { ...body, ...scopeOf(context, body) });
    // Type 0 is in each of these pairs and so keeps all rows; 1 or 2 keeps the products of just
    // that type.
    const rows = byProduct(context, sums).filter((row) => [0, row.product.productType].includes(body.type));
    return table({
      title,
      about: [
        body.salesmanId ? salesman.get(context, body.salesmanId).name : '',
        ...periodOf(context, body),
        { message: (['', 'Products', 'Services'] as const)[body.type] },
      ],
      rows: gridRows(rows, body.gridOptions),
      columns: {
        Code: { code: (row) => row.product.code },
        'Product-Code': { code: (row) => row.product.productCode },
        Category: { text: (row) => row.product.category?.path },
        Name: { text: (row) => row.product.name },
        Unit: { text: (row) => row.product.mainUnit, onlySheet: true },
        Quantity: { number: (row) => row.quantity, sum: true },
        Amount: { amount: (row) => row.amount, sum: true },
        'Return-Quantity': { number: (row) => row.returnQuantity, sum: true },
        'Return-Amount': { amount: (row) => row.returnAmount, sum: true },
        'Net-Quantity': { number: (row) => row.netQuantity, sum: true },
        'Net-Amount': { amount: (row) => row.netAmount, sum: true },
      },
    });
  });
}
