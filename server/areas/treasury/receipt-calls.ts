/*
 * Registers the calls that read, list, save and delete receipts and payments. One loop makes the
 * same set of calls for both, so that only the kind, the paths and the view right differ. A record
 * asked for by itself passes `allowedReceipt`, lists are narrowed by `receiptsToShow`, and rows
 * bound for the editor go through `forEditor` last. Outside the loop stand the folders for
 * attachments, the tie to moved document lines, a repair that posts the entries again, and a
 * search for references used twice.
 */
import { idList, loadOptions } from '../../../common/calls/parts';
import { Type } from '../../../common/calls/schema';
import { DocumentType, ReceiptKind, ReceiptType } from '../../../common/enums';
import { fold } from '../../../common/fold';
import { invoiceKinds } from '../../../common/invoice-kinds';
import { Permission } from '../../../common/permission';
import { yearAction, type YearContext, yearQuery, yearRead } from '../../http/calls';
import { notAllowed } from '../../http/refusal';
import { followMoves } from '../../ledger/document-lines';
import { post } from '../../ledger/posting';
import { attachable } from '../../records/attachable';
import { anyRecord } from '../../records/define-record';
import { deleteTogether } from '../../records/all-or-none';
import { bodyOf } from '../../records/read-fields';
import { titleOf } from '../../records/record-kind';
import type { Marked } from '../../records/state-mark';
import { tellAlso } from '../../records/told';
import { historyOf } from '../../store/action-log';
import { invoice } from '../invoices/invoice';
import { defineRepair } from '../settings/updater';
import { idByNumber } from './numbering';
import { allowedReceipts, kindOf, ofKind, receipt, type Receipt, receiptsOfInvoice } from './receipt';
import { allowedReceipt, mayReceipt, receiptsToShow } from './receipt-access';
import { receiptEntry } from './receipt-entry';
import { itemsPage } from './receipt-items';
import { followMove } from './receipt-moves';
import { receiptRequested, takeReceipt } from './receipt-request';
import { deleteReceipt } from './receipt-save';

attachable(receipt, {
  type: 'Receipt',
  noteKey: 'receipt-',
  by: 'id',
  // The folder takes the enum member's own name, so renaming a member of `ReceiptType` would
  // change the folder too. Records of type Unknown are told apart by their direction instead.
  folder: ({ isPayment, receiptType2 }) => {
    if (receiptType2 !== ReceiptType.Unknown) return ReceiptType[receiptType2];
    return isPayment ? 'Pay-Other' : 'Receive-Other';
  },
});

const idOf = ({ params }: YearContext) => Number(params['id']);

/** The receipt as its editor needs it: with what is open of its invoice, also for who may not view that. */
function forEditor(context: YearContext, row: Receipt & Marked): Receipt {
  // The two amounts serve someone who can still change the record. Where it is partly closed or
  // may not be saved by this member, the row goes out without this step.
  if (!row.isPartlyClosed && mayReceipt(context, row, 'Save')) tellAlso(row.invoice, 'remaining', 'toPay');
  return row;
}

/**
 * The id in the third entry's path is that of an invoice; the other paths take a receipt's.
 */
const sides = [
  [ReceiptKind.Receipt, 'receipt', 'receipt/getInvoiceReceipts/:id', Permission.Receipt_View],
  [ReceiptKind.Payment, 'payment', 'payment/getInvoicePayments/:id', Permission.Payment_View],
] as const;

for (const [kind, area, ofInvoice, view] of sides) {
  const shown = (context: YearContext, id: number) => forEditor(context, allowedReceipt(context, kind, id, 'View'));
  yearRead(`${area}/get/:id`, view, (context) => shown(context, idOf(context)));
  // Only the id is needed, yet it comes by way of `shown`, so that the check for viewing the
  // record runs before its log is read.
  yearRead(`${area}/history/:id`, view, (context) => historyOf(context.db, shown(context, idOf(context)).id));
  yearQuery(`${area}/findByNumber`, view, Type.Object({ number: Type.Integer() }), (context, { number }) =>
    shown(context, idByNumber(context, receipt, number, ofKind(kind))),
  );
  yearQuery(`${area}/list`, view, loadOptions, (context, body) =>
    receipt.page(context, body, receiptsToShow(context, kind)),
  );
  yearQuery(`${area}/itemsList`, view, loadOptions, (context, body) =>
    itemsPage(context, body, receiptsToShow(context, kind)),
  );
  // The receipts of an invoice are shown in the invoice's view, and to whoever records its money.
  yearRead(ofInvoice, view, (context) => {
    const row = invoice.get(context, idOf(context));
    const { rights } = invoiceKinds[row.invoiceType];
    if (!context.can(rights.view) && !context.can(rights.receipt)) throw notAllowed();
    // An invoice's receipts come back regardless of direction, so the filter keeps payments out of
    // the receipts' path and the other way round.
    return receiptsOfInvoice(context, row)
      .filter((one) => kindOf(one) === kind)
      .map((one) => forEditor(context, one));
  });

  yearAction(`${area}/save`, null, anyRecord, (context, body) => {
    return forEditor(context, takeReceipt(context, kind, bodyOf(body)));
  });
  yearAction(`${area}/delete`, null, idList, (context, ids) => {
    // With ids 5 and 8, where 8 was paid from 5, only 5 is left to delete, as 8 goes with it. With
    // 8 alone, its source isn't in the list and 8 stays. A receipt that isn't found counts as
    // having source 0, so its id is still put to `allowedReceipt`.
    const sourceOf = (id: number) =>
      context.db.get<{ paidFrom: number }>('SELECT paidFrom FROM receipt WHERE id = ?', id)?.paidFrom ?? 0;
    deleteTogether(
      context,
      // A payment that has settled an invoice out of another one goes with that.
      ids.filter((id) => !ids.includes(sourceOf(id))),
      (id) => allowedReceipt(context, kind, id, 'Delete'),
      titleOf,
      (old) => {
        // Listeners get null where a new record would stand. They run before the delete, so one
        // that throws keeps the receipt from being deleted.
        receiptRequested.forEach((listener) => listener(context, context.query, null, old));
        deleteReceipt(context, old);
      },
    );
  });
}

followMoves([DocumentType.Receipt, DocumentType.Payment], receipt, followMove);

defineRepair('updater/updateReceipts', (context) => {
  const scope = { ...context, member: null };
  // Receipts come before payments: a payment spends a cheque at the value that the cheque's receipt gave it.
  for (const { id } of receipt.all(scope, null, [{ selector: 'isPayment' }])) {
    const row = receipt.get(scope, id);
    // The entry is worked out afresh from the stored receipt and posted with the id of the
    // document it has already. A row without a document would throw here.
    post(scope, receiptEntry(scope, row), row.document!.id);
  }
});

/** Whether another receipt or payment has the reference. */
yearQuery('receipt/checkDuplicate', null, (context, { referenceNumber, currentReceiptId }) => {
  if (!sides.some(([kind]) => allowedReceipts(context, kind, 'Save'))) throw notAllowed();
  // Both sides are compared in folded form, and the typed reference is trimmed first. Lines of the
  // receipt being edited are left out by their owner, so a reference repeated within that one
  // receipt doesn't count.
  return !!context.db.get(
    `SELECT 1 FROM "receipt.transactions" WHERE referenceFolded = ? AND referenceFolded <> '' AND ownerId <> ? LIMIT 1`,
    fold(referenceNumber.trim()),
    currentReceiptId,
  );
});
