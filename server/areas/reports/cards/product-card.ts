/*
 * Gathers what the invoices, the books and the warehouses hold of one product over a period, and
 * answers it as a card. Trade comes from invoice lines, the opening balance and stock counts from
 * `stockMove`; both take the shape of `Line`, are merged by `inOrder` and pass through
 * `withRecords`, which withholds what the member may not see. The queries share numbered values,
 * so the SQL fragments and the functions that list those values must change together. Warehouse
 * moves and serial numbers are read apart, with checks of their own.
 */
import { DocumentType, InvoiceType, WarehouseReceiptType } from '../../../../common/enums';
import { currencyPrecision } from '../../../../common/localization/currency-precision';
import { round } from '../../../../common/money';
import { Permission } from '../../../../common/permission';
import { type PackedRows, packRows, unpackRows } from '../../../../common/reports/packed-rows';
import { isIncoming, ProductCardEntryType } from '../../../../common/reports/product-card';
import { yearQuery } from '../../../http/calls';
import { PackedAnswer } from '../../../http/file-answer';
import { contact } from '../../../kinds/contact';
import { product } from '../../../kinds/product';
import { countedProjects } from '../../../kinds/project';
import { isTracked } from '../../../kinds/tracking';
import { theBooks, warehouse } from '../../../kinds/warehouse';
import { addDays } from '../../../ledger/periods';
import { MoveKind, moveOrder } from '../../../stock/moves';
import { amountOf } from '../../../store/units';
import { document } from '../../documents/document';
import { type Invoice, invoice } from '../../invoices/invoice';
import { isReported } from '../../invoices/reported-invoices';
import { warehouseReceipt } from '../../warehouse/receipt';
import { stockTaking } from '../../warehouse/stock-taking';
import { scopeOf } from '../report';
import { accountsOf, type CardReader, onWire, type Period } from './card';

const Entry = ProductCardEntryType;
const entryTypes = {
  [InvoiceType.Sales]: Entry.Sales,
  [InvoiceType.Bill]: Entry.Bill,
  [InvoiceType.SalesReturn]: Entry.SalesReturn,
  [InvoiceType.PurchaseReturn]: Entry.PurchaseReturn,
  [InvoiceType.Wastage]: Entry.Wastage,
};

/** A line of an invoice, or a move of stock without an invoice. */
interface Line {
  /**
   * Kept as the database holds it, so that days of invoices and of stock moves compare as text in
   * `inOrder`; `withRecords` turns it into the form that is sent.
   */
  day: string;
  type: ProductCardEntryType;
  invoiceType: InvoiceType | null;
  /**
   * The id of the invoice or of the stock count; 0 for an opening balance and for what was
   * carried.
   */
  sourceId: number;
  contactId: number | null;
  /**
   * The sign doesn't tell the direction: `withRecords` puts it under in or out by
   * `isIncoming(type)`.
   */
  quantity: number;
  amount: number;
  /**
   * Null marks a line without an invoice, and `withRecords` then takes `sourceId` for the id of a
   * stock count.
   */
  invoice: InvoiceBrief | null;
  document: { id: number; number: number } | null;
}

/**
 * Gives both the type of a brief and the fields that `serialNumbers` asks for. `invoiceLines`
 * names the same columns by hand in its query and its mapping, so a new field has to be added
 * there too.
 */
const shownOfInvoice = [
  'number',
  'reference',
  'dateTime',
  'contactTitle',
  'invoiceType',
  'warehouseReceiptStatus',
] as const;
type InvoiceBrief = Pick<Invoice, (typeof shownOfInvoice)[number] | 'id'>;

/** The values ?1 to ?5 of the queries below. */
const valuesOf = ({ year }: CardReader, productId: number, { start, end, projectId }: Period) =>
  [productId, year.number, start, end, projectId] as const;
/**
 * A project of 0 means all of them, and one below zero means moves without a project: for -1,
 * max(-1, 0) gives 0, which such moves carry. For 4, the moves of project 4 remain.
 */
const ofProduct = 'move.productId = ?1 AND move.year = ?2 AND (?5 = 0 OR move.projectId = max(?5, 0))';
/**
 * `warehouseItems` reads the other warehouses, whose ids are greater; mixing the two would count
 * the same goods twice.
 */
const inBooks = `${ofProduct} AND move.warehouseId = ${theBooks}`;

/** The same with ?6, by which `told` leaves out amounts that belong to projects closed to the member. */
const valuesWithProjects = (reader: CardReader, productId: number, period: Period) =>
  [...valuesOf(reader, productId, period), countedProjects(reader, period.projectId)] as const;
/**
 * With ?6 null each amount stands. Otherwise ?6 is a JSON list of project ids: for `[3]`, an
 * amount of project 5 becomes 0 while its row and quantity stay, so that stock still adds up.
 */
const told = (amount: string, project = 'move.projectId') =>
  `iif(?6 IS NULL OR ${project} IN (SELECT value FROM json_each(?6)), ${amount}, 0)`;

/** Services and goods without stock make no moves, so trade is read from the invoices. Amounts are net, without tax. */
function invoiceLines(reader: CardReader, productId: number, period: Period, drafts: boolean): Line[] {
  // Drafts are lines without a `tradedOn`, but the invoice's own date must lie in the period for
  // both kinds. A line's project goes before that of its invoice: for project 4, a line without a
  // project counts if its invoice has 4, and one of project 5 on that invoice doesn't. With -1,
  // lines remain where neither has one. INDEXED BY makes SQLite refuse the statement if it can't
  // use the index, and CROSS JOIN keeps the lines as the outer loop.
  const traded = drafts ? 'line.tradedOn IS NULL' : 'line.tradedOn BETWEEN ?3 AND ?4';
  // The query reads the invoices too: to look up ten thousand of them afterwards would take as long again.
  const lines = reader.db.all<
    InvoiceBrief & Record<'documentId' | 'documentNumber' | 'contactId' | 'quantity' | 'amount', number>
  >(
    `SELECT t.id, t.number, t.reference, t.dateTime, t.contactTitle, t.invoiceType, t.warehouseReceiptStatus, t.documentId,
       (SELECT document.number FROM document WHERE id = t.documentId) AS documentNumber, t.contactId,
       line.mainQuantity AS quantity, ${told('line.homeAmount - line.homeDiscount', 'coalesce(line.projectId, t.projectId, 0)')} AS amount
     FROM "invoice.items" AS line INDEXED BY lineTraded CROSS JOIN invoice t ON t.id = line.ownerId
     WHERE line.productId = ?1 AND ${traded} AND t.year = ?2 AND t.dateTime BETWEEN ?3 AND ?4
       AND ?5 IN (0, coalesce(line.projectId, t.projectId, -1)) ORDER BY t.dateTime, t.id, line.position`,
    ...valuesWithProjects(reader, productId, period),
  );
  // Subtracting the discount can leave a binary remainder: 0.3 - 0.1 gives 0.19999999999999998,
  // which becomes 0.2 at two decimals.
  const precision = currencyPrecision(reader.business.currency);
  return lines.map(({ id, dateTime, invoiceType, documentId, contactId, quantity, amount, ...row }) => ({
    day: dateTime!,
    type: entryTypes[invoiceType],
    invoiceType,
    sourceId: id,
    contactId,
    quantity,
    amount: round(amount, precision),
    invoice: {
      id,
      number: row.number,
      reference: row.reference,
      dateTime: onWire(dateTime!),
      contactTitle: row.contactTitle,
      invoiceType,
      warehouseReceiptStatus: row.warehouseReceiptStatus,
    },
    document: documentId ? { id: documentId, number: row.documentNumber } : null,
  }));
}

/** The opening balance and stock counts, valued at cost, after a line for what was carried from the days before. */
function otherLines(reader: CardReader, productId: number, period: Period): Line[] {
  const { db, business } = reader;
  const values = valuesWithProjects(reader, productId, period);
  type Move = Pick<Line, 'day' | 'type' | 'sourceId' | 'quantity' | 'amount'> & { documentId: number | null };
  // An aggregate without GROUP BY gives a row even when nothing matches, so HAVING keeps a product
  // without earlier moves from getting an empty opening line. Arrivals add their cost and
  // departures take theirs off, less the corrections: 500 in and 200 out with no correction carry
  // 300. If the period ends before it starts, the earlier of the two days is the limit.
  const carried = db.all<Move>(
    `SELECT ${Entry.Opening} AS type, total(quantity) AS quantity,
       sum(${told('iif(quantity > 0, cost, -cost) - correction')}) AS amount
     FROM stockMove AS move WHERE ${inBooks} AND date < min(?3, ?4) HAVING count(*) > 0`,
    ...values,
  );
  // By their sources first, which stand in the index: of ten thousand moves nearly all are those of invoices.
  const moves = db.all<Move>(
    `SELECT date AS day, sourceId, abs(quantity) AS quantity, ${told('cost')} AS amount,
       CASE kind WHEN ${MoveKind.Opening} THEN ${Entry.Opening} WHEN ${MoveKind.Surplus} THEN ${Entry.InventoryAdjustmentIn}
         ELSE ${Entry.InventoryAdjustmentOut} END AS type,
       iif(sourceId, (SELECT documentId FROM stockTaking WHERE id = move.sourceId), (
         SELECT id FROM document WHERE year = ?2 AND dateTime = move.date AND type = ${DocumentType.Opening})) AS documentId
     FROM stockMove AS move WHERE ${inBooks} AND date BETWEEN ?3 AND ?4
       AND sourceId IN (SELECT 0 UNION ALL SELECT id FROM stockTaking)
       AND kind IN (${MoveKind.Opening}, ${MoveKind.Surplus}, ${MoveKind.Shortage}) ORDER BY ${moveOrder}`,
    ...values,
  );
  // A stock count's move leads to the document of that count; a move with source 0 leads to the
  // year's opening document of the same date.
  const documents = document.briefs(
    reader,
    moves.map(({ documentId }) => documentId),
    ['number'],
  );
  // What was carried is dated a day before the period, so that it sorts ahead of all that happened
  // within it: a period from 1 March 2024 carries on 29 February. Its quantity keeps its sign,
  // while the moves tell theirs as absolute values.
  return [
    ...carried.map((line) => ({ ...line, day: addDays(period.start, -1), sourceId: 0, documentId: null })),
    ...moves,
  ].map(({ documentId, ...line }) => ({
    ...line,
    invoiceType: null,
    contactId: null,
    amount: amountOf(line.amount, business.currency),
    invoice: null,
    document: documents.get(documentId!) ?? null,
  }));
}

/** The order in which stock is costed: within a day the opening, then bills, then the rest. */
function inOrder(a: Line, b: Line): number {
  // Types numbered from `Sales` upwards share one rank, and those below it keep their own order.
  // Lines that tie on day, rank and source stay as they were, since the sort is stable, so the
  // lines of one invoice keep their positions.
  const rank = ({ type }: Line) => Math.min(type, Entry.Sales);
  return Number(a.day > b.day) - Number(a.day < b.day) || rank(a) - rank(b) || a.sourceId - b.sourceId;
}

/** The ids of the open year's invoices that the member may know of. */
function seenInvoices(reader: CardReader, rows: InvoiceBrief[]): Set<number> {
  // An invoice has to pass two checks: its type must be reported to the member, and `seen` must
  // let the invoice itself through.
  const ids = rows.filter(({ invoiceType }) => isReported(reader, invoiceType)).map(({ id }) => id);
  return invoice.seen({ ...reader, year: null }, ids);
}

/**
 * Adds the invoices to their lines. Where the member may not see one, only the quantity is told, for the stock must add
 * up.
 */
function withRecords(reader: CardReader, lines: Line[]) {
  const invoices = seenInvoices(
    reader,
    lines.flatMap((line) => line.invoice ?? []),
  );
  const counts = stockTaking.briefs(
    reader,
    lines.map((line) => (line.invoice ? 0 : line.sourceId)),
    ['number', 'warehouse'],
  );
  // Contacts are checked before their names are read, so a closed one has no entry in `contacts`
  // and its line gets null.
  const seen = contact.seen(
    reader,
    lines.map(({ contactId }) => contactId ?? 0),
  );
  const contacts = contact.briefs(reader, seen, ['code', 'displayName']);
  return lines.map(({ day, type, invoiceType, sourceId, contactId, quantity, amount, invoice, document }) => {
    // Lines without an invoice are never hidden here. A hidden line of 3 pieces for 900 keeps its
    // day, type and 3 pieces, but tells an amount of 0 and neither invoice, document nor contact.
    const hidden = !!invoice && !invoices.has(sourceId);
    return {
      type,
      invoiceType,
      quantity,
      amount: hidden ? 0 : amount,
      quantityIn: isIncoming(type) ? quantity : 0,
      quantityOut: isIncoming(type) ? 0 : quantity,
      balance: 0,
      dateTime: onWire(day),
      invoice: hidden ? null : invoice,
      stockTaking: counts.get(sourceId) ?? null,
      document: hidden ? null : document,
      contact: (!hidden && contacts.get(contactId!)) || null,
    };
  });
}

/**
 * What moved in the member's warehouses, after what each held before. A transfer stands once, in the warehouse that it
 * left.
 */
function warehouseItems(reader: CardReader, productId: number, period: Period) {
  type Move = Record<'warehouseId' | 'sourceId' | 'quantity', number> & { day: string };
  // No amounts are told here, so these queries do without ?6.
  const values = valuesOf(reader, productId, period);
  const inWarehouses = `FROM stockMove AS move WHERE ${ofProduct} AND warehouseId > ${theBooks}`;
  // Grouped by warehouse, no row arises where nothing moved, so no HAVING is needed. Arrivals by
  // transfer do count here, or the warehouse that received them would start too low.
  const carried = reader.db
    .all<Move>(
      `SELECT warehouseId, total(quantity) AS quantity ${inWarehouses} AND date < min(?3, ?4) GROUP BY 1`,
      ...values,
    )
    .map((move) => ({ ...move, sourceId: 0, day: addDays(period.start, -1) }));
  const moves = reader.db.all<Move>(
    `SELECT warehouseId, sourceId, quantity, date AS day ${inWarehouses} AND date BETWEEN ?3 AND ?4
       AND kind <> ${MoveKind.TransferIn} ORDER BY date, rank, sourceId, line`,
    ...values,
  );
  const sources = moves.map(({ sourceId }) => sourceId);
  type Receipt = Record<'id' | 'number' | 'invoiceId' | 'destinationId', number> & {
    notes: string;
    receiptType: WarehouseReceiptType;
  };
  // The ids go in as one JSON value, so their number can't exceed SQLite's limit on bound
  // parameters.
  const found = reader.db.all<Receipt>(
    `SELECT id, number, notes, receiptType, ifnull(invoiceId, 0) AS invoiceId, ifnull(destinationWarehouseId, 0) AS destinationId
     FROM ${warehouseReceipt.name} WHERE id IN (SELECT value FROM json_each(?))`,
    JSON.stringify(sources),
  );
  const receipts = new Map(found.map((row) => [row.id, row]));
  const seen = warehouseReceipt.seen({ ...reader, year: null }, [...receipts.keys()]);
  const counts = stockTaking.briefs(reader, sources, ['number', 'notes']);
  // A warehouse that isn't listed for the reader becomes null in an item. The filter at the end
  // drops an item if both its places are null, so a transfer from an unlisted warehouse into a
  // listed one still shows.
  const places = new Map(warehouse.all(reader).map(({ id, name }) => [id, { id, name }]));
  return [...carried, ...moves]
    .map(({ warehouseId, sourceId, quantity, day }) => {
      // A move with neither a receipt nor a count is told as an opening balance. Quantities with a
      // source lose their sign: a count's -3 is told as 3 with `stockTakingIn` false, while a
      // carried -2 stays -2.
      const [receipt, count] = [receipts.get(sourceId), counts.get(sourceId)];
      return {
        dateTime: onWire(day),
        warehouseReceiptId: receipt?.id ?? 0,
        stockTakingId: count?.id ?? 0,
        invoiceId: receipt?.invoiceId ?? 0,
        receiptType: count ? (0 as const) : (receipt?.receiptType ?? WarehouseReceiptType.OpeningBalance),
        number: (receipt ?? count)?.number ?? 0,
        // The quantity alone is told of a receipt that is closed to the member: the stock must add up.
        notes: (receipt && !seen.has(receipt.id) ? null : (receipt ?? count)?.notes) ?? '',
        quantity: sourceId ? Math.abs(quantity) : quantity,
        stockTakingIn: !!count && quantity > 0,
        warehouse: places.get(warehouseId) ?? null,
        destinationWarehouse: places.get(receipt?.destinationId ?? 0) ?? null,
      };
    })
    .filter((item) => item.warehouse || item.destinationWarehouse);
}

/** Each arrival and departure of a serial number; an arrival is `used` once the number has left again. */
function serialNumbers(reader: CardReader, productId: number, period: Period) {
  // `lead` looks at the next step of the same serial number, so changes of +1, -1, +1 give `used`
  // 1, 0, 0. It runs in the inner query, before the period is applied, so a number that left after
  // the period's end still counts as used. The price is the move's cost per piece: 900 for 3 gives
  // 300.
  const steps = reader.db.all<{ serial: string; sourceId: number; used: number; price: number }>(
    `SELECT serial, sourceId, used, ${told('cost / abs(quantity)')} AS price FROM (
       SELECT serial, move.*, ifnull(lead(change) OVER (PARTITION BY serial ORDER BY ${moveOrder}), 0) < 0 AS used
       FROM stockSerial AS step JOIN stockMove AS move ON move.id = moveId WHERE step.year = ?2 AND step.productId = ?1
     ) AS move WHERE ${ofProduct} AND date BETWEEN ?3 AND ?4 ORDER BY ${moveOrder}, serial`,
    ...valuesWithProjects(reader, productId, period),
  );
  const invoices = invoice.briefs(
    reader,
    steps.map(({ sourceId }) => sourceId),
    shownOfInvoice,
  );
  const seen = seenInvoices(reader, [...invoices.values()]);
  // Unlike the transactions, a step whose invoice the member may not see is left out altogether.
  // Steps with source 0 stay as the opening balance.
  return steps
    .filter(({ sourceId }) => !sourceId || seen.has(sourceId))
    .map(({ serial, sourceId, used, price }) => ({
      serial,
      used: !!used,
      price: amountOf(Math.round(price), reader.business.currency),
      openingBalance: !sourceId,
      invoice: invoices.get(sourceId) ?? null,
      // A serial number that came with the opening balance counts as bought.
      invoiceType: invoices.get(sourceId)?.invoiceType ?? InvoiceType.Bill,
    }));
}

/** All that the books hold of a product. Quantities are in its main unit. */
export function productCard(reader: CardReader, productId: number, period: Period) {
  const row = product.get(reader, productId);
  // Only tracked products have stock moves to add.
  const lines = [
    ...(isTracked(row) ? otherLines(reader, productId, period) : []),
    ...invoiceLines(reader, productId, period, false),
  ];
  // `withRecords` empties the invoice of a hidden line, so the filter on drafts removes those that
  // are closed to the member. A draft has moved no stock, so its quantity needn't be told.
  return {
    product: row,
    transactions: withRecords(reader, lines.sort(inOrder)),
    draftInvoices: withRecords(reader, invoiceLines(reader, productId, period, true)).filter((line) => line.invoice),
    warehouseItems: warehouseItems(reader, productId, period),
    otherAccounts: accountsOf(reader, productId).map(({ id, name }) => ({ id, name })),
    serialNumbers: serialNumbers(reader, productId, period),
  };
}

// The transactions travel packed and the rest of the card as it is. The second function undoes
// `packRows`, so the two must change together.
yearQuery('report/getProductCard', Permission.Reports_42, (context, body) => {
  const { transactions, ...card } = productCard(context, body.productId, scopeOf(context, body));
  return new PackedAnswer(
    { ...card, transactions: packRows(transactions) },
    (packed: { transactions: PackedRows }) => ({ ...packed, transactions: unpackRows(packed.transactions) }),
  );
});
