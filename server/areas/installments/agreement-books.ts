import { AccountType, DocumentType, InstallmentPaymentMethod, TransactionType } from '../../../common/enums';
import { projectOf } from '../../../common/installments';
import { refuse } from '../../http/refusal';
import { moveAgain } from '../../ledger/moved-lines';
import { type OwnWords, ownWords, phrase } from '../../ledger/own-words';
import { dayIn } from '../../ledger/periods';
import { type EntryLine, post, roleLines, unpost } from '../../ledger/posting';
import { textOf } from '../../records/faults';
import { nameIn } from '../../records/former-names';
import { check, type Check, checkPlace, hasMovedOn, writeCheck } from '../treasury/check';
import { refuseLateArrival } from '../treasury/check-days';
import type { WholeBooks } from '../treasury/money-lines';
import { type Agreement, installment, type Installment, invoicesOf, nameOf } from './agreement';

/* What agreements book. The loan itself stands on the contact already, by invoices or by the payment that lent it. */

type Document = Agreement['document'];

/** Writes a document anew, or takes it away when nothing is left to book. */
function write(scope: WholeBooks, row: Agreement, old: Document, date: string, words: OwnWords, lines: EntryLine[]) {
  if (!lines.some(({ amount }) => amount !== 0)) return erase(scope, old);
  // All of it belongs where it began, whatever project the invoices have gone to since.
  const sql = 'SELECT projectId FROM document WHERE id = ?';
  const begun = row.document && scope.db.get<{ projectId: number | null }>(sql, row.document.id);
  const projectId = begun ? (begun.projectId ?? undefined) : projectOf(invoicesOf(row))?.id;
  const entry = { type: DocumentType.Installment, date, description: words, sourceId: row.id, projectId, lines };
  return { id: post(scope, entry, old?.id) } as Document;
}

export function erase({ db }: WholeBooks, document: Document): null {
  if (document) unpost(db, document.id);
  return null;
}

/** The day on which the agreement's cheques come in: its own, or the nearest one of the open year. */
const arrival = ({ year }: WholeBooks, { date }: Agreement) => dayIn(year, date!.slice(0, 10));
const startDay = (scope: WholeBooks, row: Agreement) => arrival(scope, row).slice(0, 10);

/** Refuses an agreement whose interest belongs to a later year than the open one. */
export const refuseOfLaterYear = ({ year }: Pick<WholeBooks, 'year'>, { date }: Agreement): void =>
  refuse(date!.slice(0, 10) > year.endDate && 'Agreement-Begins-After-Year');

/** The agreement's cheques in the open year. */
const checksOf = (scope: WholeBooks, { id }: Agreement): Check[] =>
  check.all(scope, ['agreementId', '=', id], [{ selector: 'installmentNumber' }]);

function writeFace(scope: WholeBooks, row: Agreement, item: Installment, old: Check | null): void {
  refuse(!item.checkNumber && textOf(scope.language, 'Installment-Needs-Check-Number', item.number));
  const face = { number: item.checkNumber, sayyad: item.checkSayyad, date: item.date, amount: item.amount };
  const sent = { ...face, payer: row.contact, payerBank: item.checkBank, payerBankBranch: item.checkBranch };
  const own = { sourceType: DocumentType.Installment, sourceId: row.id, receiptDate: arrival(scope, row) };
  // A cheque that was handed on to this year came with its opening balance.
  const isHandedOn = old && row.startedIn !== scope.year.number;
  const { sourceType, sourceId, receiptDate } = isHandedOn ? old : own;
  const named = { agreementId: row.id, installmentNumber: item.number };
  const bringing = { paidCheck: false, currency: row.currency, sourceType, sourceId, receiptDate };
  writeCheck(scope, sent, { ...bringing, ...named }, old);
}

/** Makes a cheque for each instalment of an agreement that is paid by cheques. */
export function takeChecks(scope: WholeBooks, row: Agreement): void {
  if (row.paymentMethod !== InstallmentPaymentMethod.Check) return;
  for (const item of row.items) writeFace(scope, row, item, null);
}

/**
 * After an agreement was saved, its cheques follow the changed instalments and its day. One that has moved on can't follow
 * its instalment, nor come in after that.
 */
export function rewriteChecks(scope: WholeBooks, row: Agreement, before: Agreement): void {
  const faceOf = (item: Installment) =>
    JSON.stringify([item.date, item.checkNumber, item.checkSayyad, item.checkBank, item.checkBranch]);
  const isMoved = row.date !== before.date && row.startedIn === scope.year.number;
  for (const old of checksOf(scope, row)) {
    const place = old.installmentNumber - 1;
    if (!hasMovedOn(scope.db, old)) {
      writeFace(scope, row, row.items[place], old);
      continue;
    }
    refuse(faceOf(row.items[place]) !== faceOf(before.items[place]) && movedOn(scope, old));
    if (!isMoved) continue;
    refuseLateArrival(scope, old, startDay(scope, row));
    check.update(scope.db, old.id, { receiptDate: arrival(scope, row) });
  }
}

/** While a year is deleted, the instalments say again what their cheques of the years before say. */
export function readChecks(scope: WholeBooks, row: Agreement): void {
  const ofAllYears = { ...scope, year: null };
  for (const one of check.all(ofAllYears, ['agreementId', '=', row.id], [{ selector: 'id' }])) {
    if (one.year === scope.year.number) continue;
    const { number: checkNumber, sayyad: checkSayyad, payerBank: checkBank, payerBankBranch: checkBranch, date } = one;
    const face = { checkNumber, checkSayyad, checkBank, checkBranch, date };
    const item = row.items[one.installmentNumber - 1];
    installment.update(scope.db, item.id, face);
    Object.assign(item, face);
  }
}

const movedOn = ({ language }: WholeBooks, { installmentNumber }: Check) =>
  textOf(language, 'Installment-Check-Has-Moved-On', installmentNumber);

export function dropChecks(scope: WholeBooks, row: Agreement): void {
  for (const old of checksOf(scope, row)) {
    refuse(hasMovedOn(scope.db, old) && movedOn(scope, old));
    check.erase(scope.db, old);
  }
}

/** What the agreement's document calls it: its contact by the name that it had then. */
function writtenName({ db }: WholeBooks, row: Agreement): OwnWords {
  const { id, displayName: name } = row.contact!;
  const displayName = nameIn(db, row.document?.description ?? '', { id, name });
  return nameOf({ ...row, contact: { ...row.contact!, displayName } });
}

/** The interest becomes the contact's debt, and its cheques take the debt's place. */
export function bookStart(scope: WholeBooks, row: Agreement): Document {
  const { debit, credit } = roleLines(scope.db);
  const onContact = { detailId: row.contact!.id };
  const name = writtenName(scope, row);
  const checkLines = checksOf(scope, row).flatMap((one): EntryLine[] => {
    const description = phrase`${ownWords('Check-Named', one.number)} - ${name}`;
    return [
      { ...checkPlace(scope.db, one), type: TransactionType.Debit, amount: one.amount, description },
      credit(AccountType.AccountsReceivable, one.amount, { ...onContact, description }),
    ];
  });
  return write(scope, row, row.document, startDay(scope, row), name, [
    debit(AccountType.AccountsReceivable, row.interest, onContact),
    credit(AccountType.InstallmentRevenue, row.interest),
    ...checkLines,
  ]);
}

/** Books what the contact no longer owes when the agreement ends early. */
export function bookEnd(scope: WholeBooks, row: Agreement, title: Message, date: string, waived: number): Document {
  const { debit, credit } = roleLines(scope.db);
  const lines = [
    debit(AccountType.InstallmentRevenue, waived),
    credit(AccountType.AccountsReceivable, waived, { detailId: row.contact!.id }),
  ];
  // The interest may have been moved to other accounts since it was booked.
  const moved = moveAgain(scope.db, row.document?.id ?? 0, lines);
  return write(scope, row, row.endDocument, date.slice(0, 10), phrase`${ownWords(title)}: ${nameOf(row)}`, moved);
}
