import { DocumentType, ReceiptTransactionType, TransactionType } from '../../../common/enums';
import { contact } from '../../kinds/contact';
import { renameCheck } from '../../ledger/posting';
import { askFirst, textOf } from '../../records/faults';
import { namesOf } from '../../records/former-names';
import { bodyOf } from '../../records/read-fields';
import { check, type Check, checkMoved, titleOf } from './check';
import type { BookScope } from './money-lines';
import type { Receipt, ReceiptItem } from './receipt';

type Party = NonNullable<ReceiptItem['contact']>;

/** Whom the money of a receipt or payment is from or for: the first contact. */
const partyOf = ({ items }: Receipt) => items.find((item) => item.contact);

/** Whether a cheque names a contact; a payee is a text, which keeps the name of its day. */
const isOf = ({ db }: BookScope, { paidCheck, payee, payer }: Check, { id, displayName: name }: Party) =>
  paidCheck ? namesOf(db, { id, name }).includes(payee) : payer?.id === id;

/** Whether a record names an item's contact, or the account of one without a contact. */
const isIn = ({ items }: Receipt, { contact: party, account }: ReceiptItem) =>
  items.some((item) => (party ? item.contact?.id === party.id : item.account!.id === account!.id));

/**
 * Asks before a contact or an account leaves a record whose cheque was returned: the return has booked the cheque's amount
 * there, and it stays.
 */
export function askOfReturned(scope: BookScope, row: Receipt, old: Receipt, request: Record<string, unknown>): void {
  const left = old.items.filter((item) => !isIn(row, item));
  for (const { type, check: stored } of old.transactions) {
    if (!stored || !row.transactions.some((one) => one.type === type && one.check?.id === stored.id)) continue;
    const named = left.find((item) => isBookedBack(scope, stored, old, item));
    if (!named) continue;
    const name = named.contact?.displayName ?? named.account!.name;
    askFirst(request, () => textOf(scope.language, 'Returned-Check-Stays-Booked', stored.number, name));
  }
}

/** Whether the return of a cheque has turned round what its record had booked for an item. */
function isBookedBack(
  { db }: BookScope,
  { id }: Check,
  { isPayment }: Receipt,
  { contact: party, account }: ReceiptItem,
) {
  const sql = `SELECT 1 FROM document JOIN journalLine AS line ON documentId = document.id
    WHERE sourceId = ? AND sourceId > 0 AND document.type IN (?, ?) AND line.type = ? AND checkId = 0
      AND ${party ? 'detailId' : 'accountId'} = ?`;
  const side = isPayment ? TransactionType.Credit : TransactionType.Debit;
  const { RefundPaidCheck, RefundReceivedCheck } = DocumentType;
  return !!db.get(sql, id, RefundPaidCheck, RefundReceivedCheck, side, (party ?? account!).id);
}

/**
 * Lets the cheques that a record has brought follow when its contact is corrected: they came from the right one all
 * along, whatever was done with them since. A payer or payee that somebody has given by hand stays. So does one whom a
 * return or a locked document names, of which the request may ask first, but only until the cheque's next state.
 */
export function followParty(scope: BookScope, row: Receipt, old: Receipt, request: Record<string, unknown>): void {
  const [from, to] = [old, row].map(partyOf);
  // Other rows may have come ahead of the same contact.
  if (!from || !to || isIn(row, from)) return;
  const sent = request['transactions'] as Record<string, unknown>[];
  row.transactions.forEach((transaction, place) => {
    const { type, check: own } = transaction;
    const stored = old.transactions.find((one) => one.type === type && one.check?.id === own?.id)?.check;
    if (!stored || type === ReceiptTransactionType.SpendCheck) return;
    if (![stored, own!].every((one) => isOf(scope, one, from.contact!)) || bodyOf(sent[place]['check'])['isNamed'])
      return;
    if (isBookedBack(scope, stored, old, from)) return check.update(scope.db, stored.id, { isBehind: true });
    const fixed = rename(scope, own!, to.contact!.id, old.document?.id);
    const texts = () => [stored.number, from.contact!.displayName, fixed!.number] as const;
    if (fixed) askFirst(request, () => textOf(scope.language, 'Locked-Check-Keeps-Name', ...texts()));
    transaction.check = check.rows(scope, [stored.id]).get(stored.id)!;
  });
}

/** Gives a cheque the name of another contact, in its documents too. One that is locked prevents it, and is answered. */
function rename(scope: BookScope, row: Check, party: number, exceptDocument = 0) {
  const booked = documentsNaming(scope, row, exceptDocument);
  const fixed = booked.find(({ locked }) => locked);
  const { nationalCode: payeeNationalId, displayName: payee } = contact.rows(scope, [party]).get(party)!;
  const name = row.paidCheck ? { payee, payeeNationalId } : { payer: { id: party } as Check['payer'] };
  check.update(scope.db, row.id, fixed ? { isBehind: true } : { ...name, isBehind: false });
  if (fixed) return fixed;
  const [from, to] = [row, check.rows(scope, [row.id]).get(row.id)!].map((one) => ({
    id: one.payer?.id ?? 0,
    name: one.payer?.displayName ?? one.payee,
  }));
  const titles = (from.id ? namesOf(scope.db, from) : [from.name]).map((name) => titleOf(row.number, name));
  for (const { id } of booked)
    renameCheck(scope.db, id, row.id, { id: from.id, titles }, { id: to.id, title: titleOf(row.number, to.name) });
  return null;
}

/**
 * The contact whom the record that brought a cheque names by now, where the cheque still bears the name of an earlier one.
 */
const partyNow = ({ db }: BookScope, { id, firstId, isBehind }: Check) =>
  isBehind &&
  db.get<{ contactId: number }>(
    `SELECT contactId FROM "receipt.items" WHERE ownerId = (SELECT sourceId FROM "check" WHERE id = ?) AND contactId > 0
     ORDER BY position`,
    firstId || id,
  )?.contactId;

/** The contact who owes a received cheque again when it is returned. */
export const debtorOf = (scope: BookScope, row: Check): number => partyNow(scope, row) || row.payer!.id;

checkMoved.push((scope, row) => {
  const party = partyNow(scope, row);
  // What the year has opened with stays as the year before has closed it.
  if (party && !row.firstId) rename(scope, row, party);
});

/** The documents of what was done with a cheque since its record brought it. */
const documentsNaming = ({ db }: BookScope, { id }: Check, ownDocument: number) =>
  db.all<{ id: number; number: number; locked: number }>(
    `SELECT id, number, locked FROM document WHERE id <> ?2 AND id IN (
       SELECT id FROM document WHERE sourceId = ?1 AND sourceId > 0
       UNION SELECT documentId FROM journalLine WHERE checkId = ?1 AND checkId > 0)`,
    id,
    ownDocument,
  );
