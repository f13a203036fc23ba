import type { ReceiptKind } from '../../../common/enums';
import type { Filter } from '../../../common/filter';
import { invoiceReceiptRights, type ReceiptAction, receiptRights } from '../../../common/receipt-rights';
import type { BusinessContext } from '../../http/calls';
import { notAllowed } from '../../http/refusal';
import { allowedReceipts, findReceipt, kindOf, type Receipt } from './receipt';

type Rights = Pick<BusinessContext, 'can'>;

/**
 * Whether a member may do that with a receipt: by the rights of its type, or by those of its invoice, which never let
 * it be deleted.
 */
export function mayReceipt(
  { can }: Rights,
  row: Pick<Receipt, 'isPayment' | 'receiptType2' | 'invoice'>,
  action: ReceiptAction,
) {
  const kind = kindOf(row);
  if (can(...receiptRights(kind, row.receiptType2, action))) return true;
  return !!row.invoice && action !== 'Delete' && can(...invoiceReceiptRights(kind, row.invoice.invoiceType, action));
}

/** The receipt, if the member may do that with it; refused otherwise. */
export function allowedReceipt(
  context: BusinessContext,
  kind: ReceiptKind,
  id: number,
  action: ReceiptAction,
): Receipt {
  const row = findReceipt(context, kind, id);
  if (!mayReceipt(context, row, action)) throw notAllowed();
  return row;
}

/** The same filter, for calls that are refused when the member may see none at all. */
export function receiptsToShow(context: Rights, kind: ReceiptKind, action: 'View' | 'Print' = 'View'): Filter {
  const filter = allowedReceipts(context, kind, action);
  if (!filter) throw notAllowed();
  return filter;
}
