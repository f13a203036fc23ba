import { ReceiptKind, type ReceiptType } from '../../../common/enums';
import { invoiceKinds } from '../../../common/invoice-kinds';
import { invoiceReceiptRights, receiptRights } from '../../../common/receipt-rights';
import { madeText } from '../../../common/localization/message';
import type { YearContext } from '../../http/calls';
import { notAllowed, refuse } from '../../http/refusal';
import { bodyOf, idIn } from '../../records/read-fields';
import { compares } from '../../records/state-mark';
import { lastSave, saverSince } from '../../store/action-log';
import { keepOutcome, markOf, outcomeOf } from '../../store/request-marks';
import { invoice } from '../invoices/invoice';
import { askIfRecorded } from './money-lines';
import { receipt, type Receipt } from './receipt';
import { allowedReceipt, grantedTo, refuseAccountsOfOthers, refuseGivenAway } from './receipt-access';
import { deleteReceipt, saveReceipt } from './receipt-save';

/**
 * The right to a stored record follows from how it is stored, not from the request. A new one for an invoice needs the
 * invoice's right.
 */
function demandSave(context: YearContext, kind: ReceiptKind, body: Record<string, unknown>): Receipt | null {
  const id = receipt.idIn(context, body);
  if (id > 0) return allowedReceipt(context, kind, id, 'Save');
  const invoiceId = idIn(body['invoice']);
  const rights =
    invoiceId > 0
      ? invoiceReceiptRights(kind, invoice.get(context, invoiceId).invoiceType, 'Save')
      : receiptRights(kind, (body['receiptType2'] ?? 0) as ReceiptType, 'Save');
  if (!context.can(...rights)) throw notAllowed();
  return null;
}

/**
 * Listeners that are called in the same transaction after a request has saved a receipt or payment, or before it deletes
 * one, to do what else it asks for, or to ask first. They are told what will be stored and what was. A request that is
 * sent again comes here again.
 */
export const receiptRequested: ((
  context: YearContext,
  request: Record<string, unknown>,
  row: Receipt | null,
  old: Receipt | null,
) => void)[] = [];

/** Saves the receipt or payment that a request sends, if the member may do so. */
export function takeReceipt(context: YearContext, kind: ReceiptKind, body: Record<string, unknown>): Receipt {
  const old = demandSave(context, kind, body);
  return context.db.transaction(() => {
    const row = saveReceipt(context, kind, body);
    refuseAccountsOfOthers(context, row, old);
    refuseGivenAway(context, row, old);
    receipt.update(context.db, row.id, { grantedTo: grantedTo(context, row, old) });
    // An instalment is paid only once, and several of one amount may be paid on one day.
    if (!old && !body['installment']) askIfRecorded(context, body, row.document!.id);
    receiptRequested.forEach((listener) => listener(context, body, row, old));
    return row;
  });
}

/**
 * Saves the money that comes with an invoice, if any does: both are saved, or neither. Where an earlier try with the same
 * mark, whose answer was lost, has brought other money, that is given up.
 */
export function takePayment(context: YearContext, id: number, sent: Record<string, unknown>): Receipt | null {
  const area = 'payment of invoice';
  const { openAmount, asksFirst } = sent;
  const payment = sent['payment']
    ? { ...bodyOf(sent['payment']), id: 0, invoice: { id }, openAmount, asksFirst }
    : null;
  const { db } = context;
  const lost = outcomeOf<{ id: number; entry: number }>(db, area, sent)?.outcome;
  const isOther = lost && !(payment && receipt.idIn(context, payment) === lost.id);
  if (isOther && receipt.rows(context, [lost.id]).size) {
    const saver = saverSince(db, lost.id, lost.entry);
    refuse(saver !== null && compares(sent['stateMark']) && madeText(`Saved-Meanwhile-${saver}`));
    deleteReceipt(context, receipt.get(context, lost.id));
  }
  if (!payment) return null;
  const { isPayment } = invoiceKinds[invoice.get(context, id).invoiceType];
  const taken = takeReceipt(context, isPayment ? ReceiptKind.Payment : ReceiptKind.Receipt, payment);
  if (markOf(sent)) keepOutcome(db, area, sent, { id: taken.id, entry: lastSave(db, taken.id) });
  return taken;
}
