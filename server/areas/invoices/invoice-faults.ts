/*
 * Registers, when the module is loaded, the checks that hold stored invoices against what they
 * follow from. Totals and rests are worked out again in code from the rows, while documents and
 * stock moves are compared within SQL. Each check answers a list of complaints, and an empty list
 * means that the books agree.
 */
import { InvoiceStatus, InvoiceType, ProductType } from '../../../common/enums';
import { invoiceTotals } from '../../../common/invoice-arithmetic';
import { invoiceKinds, invoiceTypes } from '../../../common/invoice-kinds';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { theBooks } from '../../kinds/warehouse';
import { addBookedRecords, addInvariant, breaches } from '../../ledger/faults';
import { type Invoice, restOf } from './invoice';

const isApproved = `status = ${InvoiceStatus.Approved}`;
addBookedRecords(
  'invoice',
  invoiceTypes.map((type) => invoiceKinds[type].documentType),
  isApproved,
);

addInvariant(function totals({ db }) {
  const rows = db.all<Omit<Invoice, 'items' | 'others'> & { items: string; others: string }>(
    `SELECT id, invoiceType, status, currency, freight, others, totalAmount, paidAmount, remaining, paid, markedPaid, covered,
       (SELECT json_group_array(json_object('quantity', quantity, 'unitPrice', unitPrice, 'discount', discount, 'tax', tax))
        FROM "invoice.items" WHERE ownerId = invoice.id) AS items
     FROM invoice`,
  );
  // A string adds one complaint and an empty array adds none. An invoice with a wrong total is
  // reported for that alone, since its rest is not compared any more.
  return rows.flatMap((row) => {
    const priced = { freight: row.freight, items: JSON.parse(row.items), others: JSON.parse(row.others) };
    const { total } = invoiceTotals(priced, currencyPrecision(row.currency));
    const { remaining, paid } = restOf(row);
    if (total !== row.totalAmount) return `the total of invoice ${row.id} does not follow from its lines`;
    return remaining === row.remaining && paid === Boolean(row.paid) ? [] : `invoice ${row.id} has a wrong rest`;
  });
});

// Journal amounts are whole numbers of the smallest unit: with two decimals, 12.34 is compared as
// 1234. IS NOT also reports an approved invoice without any journal line, where <> would give NULL
// and pass it over. The moves are compared with EXCEPT in both directions, since one direction
// alone would miss either a row without its move or a move without its row. Quantities lose their
// sign and are rounded to five places first.
addInvariant(({ db, business }) => [
  ...breaches(
    db,
    'invoice whose document does not begin with its total',
    `SELECT id FROM invoice WHERE ${isApproved} AND invoiceType <> ${InvoiceType.Wastage} AND totalAmount > 0
       AND round(homeTotal * ?) IS NOT (SELECT amount FROM journalLine WHERE documentId = invoice.documentId ORDER BY id LIMIT 1)`,
    10 ** currencyPrecision(business.currency),
  ),
  // Only the open year is checked: whether a product's stock is kept may have changed since earlier years.
  ...breaches(
    db,
    'invoice whose moves are not those of its lines',
    `WITH open AS (SELECT id FROM invoice WHERE year IN (SELECT number FROM financialYear WHERE closed = 0)),
       called AS (
         SELECT ownerId, position, productId, tradedOn, round(mainQuantity, 5) FROM "invoice.items"
         JOIN product ON product.id = productId
         WHERE ownerId IN open AND tradedOn IS NOT NULL AND trackQuantity AND productType = ${ProductType.Product}),
       moved AS (
         SELECT sourceId, line, productId, date, round(abs(quantity), 5) FROM stockMove
         WHERE sourceId IN open AND warehouseId = ${theBooks})
     SELECT * FROM (SELECT * FROM called EXCEPT SELECT * FROM moved)
     UNION ALL SELECT * FROM (SELECT * FROM moved EXCEPT SELECT * FROM called)`,
  ),
]);
