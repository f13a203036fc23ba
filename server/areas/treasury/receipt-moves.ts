/*
 * Carries a move of document lines back into the receipt that booked them. Items come first, then
 * transactions; each is matched by the place its line is booked to, and a match is changed in
 * `row` itself. Last, `followParty` gets the row as it was and as it is now, for the cheques.
 */
import { DetailType, ReceiptTransactionType } from '../../../common/enums';
import { refuse } from '../../http/refusal';
import { account } from '../../kinds/account';
import type { MovedPlace } from '../../ledger/document-lines';
import { detailKinds } from '../../ledger/rules';
import type { SaveScope } from '../../records/saving';
import { followParty } from './check-party';
import type { BookScope, Place } from './money-lines';
import { itemPlace, refuseUnfit } from './places';
import type { Receipt } from './receipt';
import { placeOf } from './receipt-entry';

const { Contact, Bank, Cash, PettyCash } = DetailType;

/** Lines of a receipt's document move: where the receipt names their account or sub-account, it names the new one. */
export function followMove(scope: SaveScope, row: Receipt, from: MovedPlace, to: MovedPlace): void {
  const target = account.get(scope, to.accountId);
  // The items are copied one by one because the loop below changes them in place. A copy of the
  // row alone would share them, and the old state would show the new contacts.
  const old = { ...row, items: row.items.map((item) => ({ ...item })) };
  const kind = detailKinds.find(({ detailType }) => detailType === target.detailType);
  const detail = kind && to.detailId > 0 ? { [kind.member]: { id: to.detailId } } : null;
  // A move without a sub-account takes in the whole account: from 12/0 matches 12/5 and 12/6,
  // while from 12/5 matches only 12/5.
  const isMoved = ({ accountId, detailId = 0 }: Place) =>
    accountId === from.accountId && (from.detailId <= 0 || detailId === from.detailId);

  for (const item of row.items) {
    if (!isMoved(itemPlace(scope, item.account!, item.contact))) continue;
    refuseUnfit(scope, target, [Contact]);
    // Who has paid an invoice is told by the invoice.
    refuse(row.invoice && detail && to.detailId !== item.contact!.id && 'Lines-Follow-Record');
    Object.assign(item, { account: target }, detail);
  }
  for (const transaction of row.transactions) {
    if (transaction.check || !isMoved(placeOf(scope as BookScope, row, transaction))) continue;
    refuseUnfit(scope, target, [Contact, Bank, Cash, PettyCash]);
    // If the new account has sub-accounts but the move names none, the present holder stays.
    // Otherwise all four are emptied, and `detail`, assigned after them, fills in the new one.
    const others = kind && !detail ? null : { contact: null, bank: null, cash: null, pettyCash: null };
    if (transaction.account || transaction.contact) {
      // Left as Contact, the transaction would make `placeOf` read the id of a contact that is
      // emptied below.
      if (target.detailType !== Contact) transaction.type = ReceiptTransactionType.Account;
      transaction.account = target;
    } else refuse(target.id !== from.accountId && 'Lines-Follow-Record');
    Object.assign(transaction, others, detail);
  }
  // The document isn't written anew, so the lines of its cheques follow where they stand.
  followParty(scope as BookScope, row, { ...old, document: null }, { transactions: row.transactions });
}
