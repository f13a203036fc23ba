/*
 * Fills the action log for a company whose records were written without one. Rows of each kind are
 * turned into entries with an action, a title and a made-up time, then sorted by time and written
 * in one transaction. The records must all exist before this runs, as it reads them back from the
 * books.
 */
import { ActionType, DocumentType, InvoiceType, ReceiptKind } from '../../common/enums';
import { toWireDateTime } from '../../common/wire-date';
import { document } from '../areas/documents/document';
import { documentAggregation } from '../areas/documents/document-aggregation';
import { agreement } from '../areas/installments/agreement';
import { invoice } from '../areas/invoices/invoice';
import { salesman } from '../areas/masterdata/salesman';
import { moneyTransfer } from '../areas/treasury/money-transfer';
import { kindOf, receipt } from '../areas/treasury/receipt';
import { warehouseReceipt } from '../areas/warehouse/receipt';
import { stockTaking } from '../areas/warehouse/stock-taking';
import { bank } from '../kinds/bank';
import { cash } from '../kinds/cash';
import { contact } from '../kinds/contact';
import { pettyCash } from '../kinds/petty-cash';
import { product } from '../kinds/product';
import { project } from '../kinds/project';
import { warehouse } from '../kinds/warehouse';
import { type RecordKind, titleOf } from '../records/record-kind';
import { writeLog } from '../store/action-log';
import { clock } from '../store/clock';
import type { StockBooks } from '../stock/replay';

/** What saving a record is called in the log; without a name it was written by another record. */
const kinds: [kind: RecordKind, nameOf: (row: any) => string | undefined][] = [
  [contact, () => 'Contact'],
  [product, () => 'Product'],
  [bank, () => 'Bank'],
  [cash, () => 'Cash'],
  [pettyCash, () => 'PettyCash'],
  [project, () => 'Project'],
  [salesman, () => 'Salesman'],
  [warehouse, () => 'Warehouse'],
  [invoice, ({ invoiceType }) => InvoiceType[invoiceType]],
  [receipt, (row) => ReceiptKind[kindOf(row)]],
  [moneyTransfer, () => 'MoneyTransfer'],
  [warehouseReceipt, () => 'WarehouseReceipt'],
  [stockTaking, () => 'StockTaking'],
  [agreement, () => 'InstallmentAgreement'],
  [documentAggregation, () => 'DocumentAggregation'],
  [
    document,
    ({ isManual, type }) =>
      isManual || type === DocumentType.Salary
        ? 'Document'
        : type === DocumentType.Opening
          ? 'OpeningBalance'
          : undefined,
  ],
];

/** Who wrote each record, on its day and in the hours of work that have passed, as if the company had been kept by hand. */
export function addHistory(
  books: StockBooks,
  user: { id: number; name: string },
  now = toWireDateTime(clock.now()),
): void {
  const written = kinds.flatMap(([kind, nameOf]) =>
    kind.all({ ...books, member: null }).flatMap((row) => {
      // A name without a matching `…Save` member gives undefined, and the row is dropped below.
      // This is also how documents written by other records are left out.
      const action = ActionType[`${nameOf(row)}Save` as keyof typeof ActionType];
      // Records that carry no date, such as master data, count as written on the first day of the
      // year.
      const day = String(row['dateTime'] ?? books.year.startDate).slice(0, 10);
      // The id picks one of the 540 minutes from 08:00 to 16:59, so the same record gets the same
      // time on every run. Id 1234 leaves 154, which makes 634 minutes or 10:34.
      const minutes = 8 * 60 + (row.id % 540);
      const time = [Math.floor(minutes / 60), minutes % 60].map((part) => String(part).padStart(2, '0')).join(':');
      return action ? { action, id: row.id, text: titleOf(row), at: `${day}T${time}:00` } : [];
    }),
  );
  // Kinds were read one after another, so without the sort the log would be written kind by kind.
  written.sort((a, b) => a.at.localeCompare(b.at));
  books.db.transaction(() => {
    // Times are compared as text, which works while `now` has the same form as `at`. What would
    // lie in the future is written as `now`.
    for (const { action, id, text, at } of written) writeLog(books.db, user, action, id, text, at < now ? at : now);
  });
}
