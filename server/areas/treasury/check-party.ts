import { ReceiptTransactionType } from '../../../common/enums';
import { contact } from '../../kinds/contact';
import { renameCheck } from '../../ledger/posting';
import { askFirst, textOf } from '../../records/faults';
import { bodyOf } from '../../records/read-fields';
import { check, type Check } from './check';
import { nameOf } from './check-steps';
import type { BookScope } from './money-lines';
import type { Receipt } from './receipt';

type Party = { id: number; displayName: string };

/** Whom the money of a receipt or payment is from or for: the first contact. */
const partyOf = ({ items }: Receipt): Party | undefined => items.find((item) => item.contact)?.contact ?? undefined;

const isOf = ({ paidCheck, payee, payer }: Check, party: Party) =>
  paidCheck ? payee === party.displayName : payer?.id === party.id;

const isIn = ({ items }: Receipt, party: Party) => items.some((item) => item.contact?.id === party.id);

/**
 * Asks before a contact leaves a record whose cheque was passed on to him and taken back: he stays the one who is owed for
 * it.
 */
export function askOfTakenBack(scope: BookScope, row: Receipt, old: Receipt, request: Record<string, unknown>): void {
  const left = old.items.flatMap(({ contact: party }) => (party && !isIn(row, party) ? [party] : []));
  for (const { type, check: stored } of old.transactions) {
    const isKept = row.transactions.some((one) => one.type === type && one.check?.id === stored?.id);
    if (type !== ReceiptTransactionType.SpendCheck || !stored || !isKept) continue;
    const owed = left.find((party) => bookedFor(scope, stored, party, old.document!.id).some(({ isOwed }) => isOwed));
    if (!owed) continue;
    askFirst(request, () => textOf(scope.language, 'Taken-Back-Check-Stays-Owed', stored.number, owed.displayName));
  }
}

/**
 * Lets the cheques that a record has brought follow when its contact is corrected: they came from the right one all
 * along, whatever was done with them since. A payer or payee that somebody has given by hand stays, and so does one whom
 * a return has booked; of that the request may ask first.
 */
export function followParty(scope: BookScope, row: Receipt, old: Receipt, request: Record<string, unknown>): void {
  const [before, now] = [old, row].map(partyOf);
  // Other rows may have come ahead of the same contact.
  if (!before || !now || isIn(row, before)) return;
  const sent = request['transactions'] as Record<string, unknown>[];
  row.transactions.forEach((transaction, place) => {
    const { type, check: own } = transaction;
    const stored = old.transactions.find((one) => one.type === type && one.check?.id === own?.id)?.check;
    if (!stored || type === ReceiptTransactionType.SpendCheck) return;
    const booked = bookedFor(scope, stored, before, old.document!.id);
    if (![stored, own!].every((one) => isOf(one, before)) || bodyOf(sent[place]['check'])['isNamed']) return;
    const fixed = booked.find(({ locked, isOwed }) => locked || isOwed);
    if (fixed) {
      const key = fixed.isOwed ? 'Returned-Check-Keeps-Name' : 'Locked-Check-Keeps-Name';
      askFirst(request, () => textOf(scope.language, key, stored.number, before.displayName, fixed.number));
      return;
    }
    const { nationalCode: payeeNationalId, displayName: payee } = contact.rows(scope, [now.id]).get(now.id)!;
    check.update(scope.db, stored.id, stored.paidCheck ? { payee, payeeNationalId } : { payer: now as Check['payer'] });
    transaction.check = check.rows(scope, [stored.id]).get(stored.id)!;
    const names = [
      { ...before, name: nameOf(own!) },
      { ...now, name: nameOf(transaction.check) },
    ] as const;
    for (const { id } of booked) renameCheck(scope.db, id, stored.id, ...names);
  });
}

/** The documents of what was done with a cheque since its record brought it, and whether they let the contact owe it. */
const bookedFor = ({ db }: BookScope, { id }: Check, party: Party, ownDocument: number) =>
  db.all<{ id: number; number: number; locked: number; isOwed: number }>(
    `SELECT id, number, locked, sourceId = ?1 AND EXISTS (
       SELECT 1 FROM journalLine WHERE documentId = document.id AND detailId = ?2 AND checkId = 0) AS isOwed
     FROM document WHERE id <> ?3 AND id IN (
       SELECT id FROM document WHERE sourceId = ?1 AND sourceId > 0
       UNION SELECT documentId FROM journalLine WHERE checkId = ?1 AND checkId > 0)`,
    id,
    party.id,
    ownDocument,
  );
