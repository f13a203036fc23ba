import {
  ActionType,
  CheckStatus,
  DocumentType,
  InstallmentAgreementStatus,
  ReceiptKind,
  ReceiptType,
} from '../../../common/enums';
import type { Filter } from '../../../common/filter';
import {
  agreementStatusTexts,
  isSettledEarly,
  prepaidOf,
  restOf,
  unearnedInterest,
} from '../../../common/installments';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { round, sum } from '../../../common/money';
import { refuse } from '../../http/refusal';
import { todayIn } from '../../ledger/periods';
import { refuseOutsideYear } from '../../ledger/posting';
import { unlimited } from '../../records/fields';
import { yearDeleting } from '../../records/year-events';
import type { Database } from '../../store/database';
import { invoice, invoiceListeners, settle } from '../invoices/invoice';
import { check, type Check, checkMoved, wasReturned } from '../treasury/check';
import { sentence, type WholeBooks } from '../treasury/money-lines';
import { receipt, type Receipt } from '../treasury/receipt';
import { receiptDeleting, receiptSaved, saveReceipt } from '../treasury/receipt-save';
import {
  agreement,
  type Agreement,
  findAgreement,
  installment,
  type Installment,
  invoicesOf,
  isCovered,
  nameOf,
  receivedFor,
  recount,
} from './agreement';
import { bookEnd, bookStart, dropChecks, erase, readChecks, refuseOfLaterYear, takeChecks } from './agreement-books';
import { hasPayments, refuseUnfitInvoices } from './agreement-save';

/* How an agreement is run. All of it happens in the caller's transaction, and checks no rights. */

const { Draft, InProgress, Canceled, Settled } = InstallmentAgreementStatus;
const running = {
  status: InProgress,
  endedIn: 0,
  settledDate: null,
  settledFor: null,
  canceledDate: null,
  endDocument: null,
};
const unpaid = { paid: false, payDate: null, paidIn: 0, paidByCheck: false, paidBySurplusOf: 0 };

/** Stores an agreement in another state, counts its instalments anew and lets its invoices follow. */
function change(scope: WholeBooks, row: Agreement, changes: Partial<Agreement> = {}): void {
  agreement.update(scope.db, row.id, { status: row.status, ...changes });
  Object.assign(row, changes, recount(scope.db, row.id));
  for (const { id } of invoicesOf(row)) {
    const { covered } = scope.db.get<{ covered: number }>(`SELECT ${isCovered('?')} AS covered`, id)!;
    settle(scope, id, { covered: covered === 1 });
  }
}

function log(
  scope: WholeBooks,
  row: Agreement,
  what: string = sentence(scope, agreementStatusTexts[row.status]),
): void {
  scope.log(ActionType.InstallmentAgreementAction, row.id, `${nameOf(row)(scope.language)}: ${what}`);
}

function demand(row: Agreement, ...states: InstallmentAgreementStatus[]): void {
  refuse(!states.includes(row.status) && 'Agreement-State-Has-Changed');
}

/** Sets the interest that is waived of each instalment: its receipts may pay it then, or no longer. */
function waive(scope: WholeBooks, row: Agreement, shares: readonly number[] = []): void {
  row.items.forEach((item, place) => {
    const waived = shares[place] ?? 0;
    if (item.waived === waived) return;
    item.waived = waived;
    const changes = { waived, ...(goesByReceipts(item) && byReceipts(scope, item, item.paidBySurplusOf)) };
    installment.update(scope.db, item.id, changes);
    Object.assign(item, changes);
  });
}

/** Whether an agreement can run again: what its end has booked in a closed year stays. */
export const mayReopen = ({ year }: Pick<WholeBooks, 'year'>, { endDocument, endedIn }: Agreement) =>
  !endDocument || endedIn === year.number;

/** Takes back what the agreement's end has booked. That it had ended in an earlier year is kept. */
function reopened(scope: WholeBooks, row: Agreement) {
  refuse(!mayReopen(scope, row) && 'Agreement-Ended-In-Closed-Year');
  erase(scope, row.endDocument);
  waive(scope, row);
  const { status, endedIn, settledDate, settledFor, canceledDate, earlierEnds } = row;
  const reopenedIn = scope.year.number;
  const end = { reopenedIn, status, endedIn, settledDate, settledFor, canceledDate };
  return { ...running, earlierEnds: endedIn && endedIn !== reopenedIn ? [...earlierEnds, end] : earlierEnds };
}

/** Notes how much of the loan is owed by each invoice. */
function takeOn({ db }: WholeBooks, row: Agreement): void {
  for (const { id, totalAmount, ...rest } of invoicesOf(row)) {
    const owed = sum([totalAmount, -prepaidOf(rest)], currencyPrecision(row.currency));
    db.run(
      'UPDATE "installmentAgreement.invoices" SET takenOn = ? WHERE ownerId = ? AND invoiceId = ?',
      owed,
      row.id,
      id,
    );
  }
}

/**
 * Lets an agreement cover its invoices from now on. While it didn't, they may have been paid, changed or taken by another
 * one.
 */
function coverInvoices(scope: WholeBooks, row: Agreement): void {
  if (row.status === InProgress || row.status === Settled || row.paidAmount !== 0) return;
  refuseUnfitInvoices(scope, row);
  if (row.status === Draft) takeOn(scope, row);
}

export function putInProgress(scope: WholeBooks, row: Agreement): void {
  demand(row, Draft, Canceled, Settled);
  coverInvoices(scope, row);
  if (row.status === Draft) {
    refuseOfLaterYear(scope, row);
    takeChecks(scope, row);
    change(scope, row, { status: InProgress, startedIn: scope.year.number, document: bookStart(scope, row) });
  } else {
    change(scope, row, reopened(scope, row));
    followSurplus(scope, row);
  }
  log(scope, row);
}

/** Takes all that it has booked out of the books. */
function unbook(scope: WholeBooks, row: Agreement): void {
  refuse(hasPayments(row) && 'Agreement-Has-Payments');
  refuse(row.year !== scope.year.number && 'Agreement-Of-Closed-Year');
  dropChecks(scope, row);
  change(scope, row, { ...reopened(scope, row), status: Draft, startedIn: 0, document: erase(scope, row.document) });
}

export function makeDraft(scope: WholeBooks, row: Agreement): void {
  demand(row, InProgress);
  unbook(scope, row);
  log(scope, row);
}

export function deleteAgreement(scope: WholeBooks, row: Agreement): void {
  unbook(scope, row);
  scope.db.run('DELETE FROM installment WHERE agreementId = ?', row.id);
  agreement.erase(scope.db, row);
  agreement.log(scope, row, 'Delete');
}

/** Refuses to end an agreement on a day on which it can't end. */
function demandEnding(scope: WholeBooks, row: Agreement, date: string): void {
  demand(row, InProgress);
  refuseOutsideYear(scope, date.slice(0, 10));
  refuse(date < row.date! && 'Agreement-Ends-Before-Its-Day');
}

/** What is still owed of an agreement that ends on a day, without the interest until later ones. */
export const owedOn = (row: Agreement, date: string): number =>
  sum([row.remainingAmount, -sum(unearnedInterest(row, row.items, date), 4)], currencyPrecision(row.currency));

/** Ends an agreement early: the contact is left owing `amount` for all that is unpaid. */
export function settleAgreement(scope: WholeBooks, row: Agreement, amount: number, date: string): void {
  demandEnding(scope, row, date);
  const precision = currencyPrecision(row.currency);
  const left = sum([row.remainingAmount, -amount], precision);
  // Who has paid more than he owes on that day still gets all of the unearned interest back.
  const waived = amount > 0 ? left : Math.max(left, sum(unearnedInterest(row, row.items, date), precision));
  const endDocument = bookEnd(scope, row, 'Settled', date, waived);
  const settledFor = round(amount, precision);
  change(scope, row, { status: Settled, settledDate: date, settledFor, endedIn: scope.year.number, endDocument });
  log(scope, row);
}

/** Waives the interest that is unearned on a day, beside what was waived before. */
function bookCancellation(scope: WholeBooks, row: Agreement, date: string) {
  const unearned = unearnedInterest(row, row.items, date);
  const waived = row.items.map((item, place) => item.waived || unearned[place]);
  waive(scope, row, waived);
  return bookEnd(scope, row, 'Canceled', date, sum(waived, currencyPrecision(row.currency)));
}

export function cancelAgreement(scope: WholeBooks, row: Agreement, date: string): void {
  demandEnding(scope, row, date);
  const endDocument = bookCancellation(scope, row, date);
  change(scope, row, { status: Canceled, canceledDate: date, endedIn: scope.year.number, endDocument });
  log(scope, row);
}

/** The state of an agreement after one of its instalments was paid, or taken back. */
function stateAfter(scope: WholeBooks, row: Agreement, isTakenBack = false): Partial<Agreement> {
  if (row.endedIn && row.endedIn !== scope.year.number) return {};
  // What a cancellation has waived stays waived, also when the rest is then received.
  if (row.status === Canceled)
    return isTakenBack ? { endDocument: bookCancellation(scope, row, row.canceledDate!) } : {};
  // An early settlement was agreed upon: it holds whatever comes or goes, until somebody lets the agreement run again.
  if (isSettledEarly(row)) return {};
  if (row.status === Settled && isTakenBack) return running;
  if (!row.items.every(({ paid }) => paid)) return {};
  const [settledDate] = row.items.map(({ payDate }) => payDate!).sort((a, b) => b.localeCompare(a));
  return { ...running, status: Settled, settledDate };
}

/** Keeps what an instalment says of a payment of an earlier year, which comes back when this year is deleted. */
function keepPayment({ year }: WholeBooks, item: Installment): Partial<Installment> {
  const { paid, payDate, paidIn, paidByCheck, paidBySurplusOf, marked, marks, receipt, takenBack } = item;
  if (!paid || paidIn === year.number) return {};
  const kept = { paid, payDate, paidIn, paidByCheck, paidBySurplusOf, marked, marks };
  const payment = { ...kept, receipt: receipt && { id: receipt.id } };
  return { takenBack: [...(takenBack ?? []), { year: year.number, payment }] };
}

function record(scope: WholeBooks, row: Agreement, item: Installment, payment: Partial<Installment>): void {
  const wasPaid = item.paid;
  const changes = { ...payment, ...(!payment.paid && keepPayment(scope, item)) };
  installment.update(scope.db, item.id, changes);
  Object.assign(item, changes);
  change(scope, row, stateAfter(scope, row, wasPaid && !item.paid));
  if (item.paid === wasPaid) return;
  log(scope, row, `${sentence(scope, 'Installment')} ${item.number} ${sentence(scope, item.paid ? 'Paid' : 'Unpaid')}`);
}

const isFromContact = (row: Agreement, { isPayment, items }: Receipt) =>
  !isPayment && items.some(({ contact }) => contact?.id === row.contact!.id);

/**
 * What a contact owes again of a receipt, because cheques that it brought were returned, until the end of a year. Each
 * year's copy of a cheque names the first one.
 */
const returnedOf = ({ db }: WholeBooks, { id }: Receipt, contactId: number, year: number) =>
  db.get<{ amount: number }>(
    `SELECT total(amount) AS amount FROM "check" AS own WHERE sourceType = ${DocumentType.Receipt} AND sourceId = ?
     AND payerId = ? AND ${wasReturned('own', '?')}`,
    id,
    contactId,
    year,
  )!.amount;

/** Notes how much of a receipt pays an instalment. What comes beyond that stands on the contact. */
function holdReceipt(
  scope: WholeBooks,
  row: Agreement,
  item: Installment,
  receipt: Receipt,
  year = scope.year.number,
): void {
  const { db } = scope;
  const sql = 'SELECT total(amount) AS others FROM installmentReceipt WHERE installmentId = ? AND receiptId <> ?';
  const { others } = db.get<{ others: number }>(sql, item.id, receipt.id)!;
  const [precision, own] = [row, receipt].map(({ currency }) => currencyPrecision(currency));
  // What came beyond other instalments pays a part of this one, or has done so if it is paid.
  const bySurplus = item.paid ? Math.max(restOf(item), 0) : sum([restOf(item), -item.asked], 4);
  const rest = restOf({ ...item, received: others });
  const paid = receipt.items.flatMap(({ contact, amount }) => (contact?.id === row.contact!.id ? amount : []));
  const came = Math.max(sum([...paid, -returnedOf(scope, receipt, row.contact!.id, year)], own), 0);
  const amount = round(came * receipt.currencyRate, precision);
  // The receipt's currency may have rounded down what was asked for.
  const covered = [rest, sum([rest, -bySurplus], 4)].filter((due) => came >= round(due / receipt.currencyRate, own));
  const values = [receipt.id, item.id, Math.max(amount, ...covered)];
  db.run('INSERT OR REPLACE INTO installmentReceipt VALUES (?, ?, ?)', ...values);
}

/**
 * The state that an instalment has by its receipts: it is paid when they cover it together, or with the surplus that
 * has come with the instalment of a number.
 */
function byReceipts({ db }: WholeBooks, item: Installment, surplusOf = 0): Partial<Installment> {
  const { id, year, payDate } = db.get<{ id: number | null; year: number; payDate: string }>(
    `SELECT max(receipt.id) AS id, max(year) AS year, max(ifnull(paidOn, dateTime)) || 'T00:00:00' AS payDate
     FROM installmentReceipt JOIN receipt ON receipt.id = receiptId WHERE installmentId = ?`,
    item.id,
  )!;
  const receipt = id ? ({ id } as Receipt) : null;
  const covers = restOf(item) <= 0;
  if (!receipt || !(covers || surplusOf)) return { receipt, ...unpaid };
  // What only a surplus pays wasn't paid before the year in which it was.
  const paidIn = covers ? year : Math.max(year, item.paidIn);
  return { receipt, ...unpaid, paid: true, payDate, paidIn, paidBySurplusOf: covers ? 0 : surplusOf };
}

/** An instalment's marks. Of older ones, only those say when they were made that pay it alone. */
const marksOf = ({ marks, marked, receipt, paidIn }: Installment): Installment['marks'] =>
  marks.length || !marked ? marks : [{ year: receipt ? 0 : paidIn, amount: marked }];

function markedBy(marks: Installment['marks']) {
  const amounts = marks.map(({ amount }) => amount);
  return { marks, marked: sum(amounts, 4) };
}

/** The state that an instalment has when only some of its marks are left. */
function withMarks(scope: WholeBooks, item: Installment, marks: Installment['marks'] = []): Partial<Installment> {
  const left = markedBy(marks);
  return { ...byReceipts(scope, { ...item, ...left }), ...left };
}

/**
 * Whether its receipts decide if an instalment is paid. They don't while its cheque has paid it, or a mark with what came
 * beside it. Older marks don't know what they stood for, and hold.
 */
const goesByReceipts = (item: Installment): boolean =>
  !item.paid || !!item.receipt || (item.marked > 0 && !item.paidByCheck && !item.paidBySurplusOf && restOf(item) > 0);

/** Called after an instalment's receipts have changed. */
function followReceipts(scope: WholeBooks, row: Agreement, item: Installment): void {
  Object.assign(item, scope.db.get(`SELECT ${receivedFor('?')} AS received`, item.id));
  const goOn = () => orByCheck(scope, item, byReceipts(scope, item, item.paidBySurplusOf));
  if (goesByReceipts(item)) record(scope, row, item, goOn());
  else change(scope, row);
  followSurplus(scope, row);
}

/** Takes back that the surplus has paid instalments, the last one first, as far as it no longer does. */
function followSurplus(scope: WholeBooks, row: Agreement): void {
  for (const item of row.items.filter(({ paidBySurplusOf }) => paidBySurplusOf).reverse()) {
    if (row.surplus < 0) record(scope, row, item, byReceipts(scope, item));
  }
}

/**
 * An instalment that returned goods have paid, or money for the invoices themselves, is open again once these are corrected,
 * deleted or paid out.
 */
function followInvoice(scope: WholeBooks, invoiceId: number): void {
  const sql = `SELECT ownerId AS id FROM "installmentAgreement.invoices"
    WHERE invoiceId IN (?1, (SELECT returnOf FROM invoice WHERE id = ?1))`;
  for (const { id } of scope.db.all<{ id: number }>(sql, invoiceId)) followSurplus(scope, findAgreement(scope, id));
}
invoiceListeners.settled.push(followInvoice);
invoiceListeners.saved.push((context, _, old) => followInvoice(unlimited(context), old?.returnOf ?? 0));
invoiceListeners.deleted.push((context, { returnOf }) => followInvoice(unlimited(context), returnOf));

/** Which instalment a receipt was saved for. */
export const installmentOf = (db: Database, receiptId: number) =>
  db.get<{ agreementId: number; number: number }>(
    `SELECT agreementId, number FROM installmentReceipt AS part JOIN installment AS item ON item.id = installmentId
     WHERE part.receiptId = ?`,
    receiptId,
  );

/** The instalment for which a receipt was saved, with its agreement. */
function findPaidBy(scope: WholeBooks, receiptId: number): { row: Agreement; item: Installment } | null {
  const found = installmentOf(scope.db, receiptId);
  if (!found) return null;
  const row = findAgreement(scope, found.agreementId);
  return { row, item: row.items[found.number - 1] };
}

/**
 * Records that an instalment is paid: by a receipt that was saved for it or for a part of it, or on a day without one,
 * perhaps by what came beyond others. That also pays what a receipt leaves open. A draft whose instalment is paid is in
 * progress from then on, and a cancelled agreement covers its invoices again, unless only interest is left of it.
 */
export function payInstallment(
  scope: WholeBooks,
  row: Agreement,
  item: Installment,
  by: Receipt | string,
  surplusOf?: Installment,
): void {
  const receipt = typeof by === 'string' ? null : by;
  const known = receipt && findPaidBy(scope, receipt.id);
  if (known?.item.id === item.id) return; // The instalment has followed each save of its receipt.
  refuse(item.paid && 'Installment-Is-Paid');
  refuse(receipt && (receipt.invoice || known || !isFromContact(row, receipt)) && 'Receipt-Does-Not-Fit-Installment');
  if (row.status === Draft) putInProgress(scope, row);
  else if (!(item.expected && item.asked > 0)) coverInvoices(scope, row);
  if (typeof by === 'string') {
    // What came beyond others pays a part of it. Where that would pay it whole, the mark is for other money.
    const missing = surplusOf ? 0 : item.asked || restOf(item);
    const paidBySurplusOf = missing < restOf(item) ? (surplusOf ?? item).number : 0;
    const year = scope.year.number;
    const paid = { paid: true, payDate: by, paidIn: year, receipt: null };
    const marked = markedBy([...marksOf(item), { year, amount: missing }]);
    record(scope, row, item, { ...paid, ...marked, paidBySurplusOf });
    followSurplus(scope, row);
    // The surplus has gone meanwhile.
    return refuse(!item.paid && 'Agreement-State-Has-Changed');
  }
  holdReceipt(scope, row, item, by);
  followReceipts(scope, row, item);
  if (!item.paid && installment.get(scope, item.id).asked === 0)
    record(scope, row, item, byReceipts(scope, item, item.number));
}

/** Saves an ordinary receipt for the instalment of that number. `money` has its `dateTime` and `transactions`. */
export function receiveInstallment(scope: WholeBooks, agreementId: number, number: number, money: object): Receipt {
  return scope.db.transaction(() => {
    const row = findAgreement(scope, agreementId);
    const item = row.items[number - 1];
    const description = `${sentence(scope, 'Installment')} ${number} - ${nameOf(row)(scope.language)}`;
    const purpose = { receiptType2: ReceiptType.Receive, items: [{ contact: row.contact, amount: item.asked }] };
    const receipt = saveReceipt(scope, ReceiptKind.Receipt, { description, ...money, ...purpose });
    payInstallment(scope, row, item, receipt);
    return receipt;
  });
}

/** Takes back that an instalment was marked as paid. Receipts are deleted instead, and the steps of cheques undone. */
export function unmarkInstallment(scope: WholeBooks, row: Agreement, item: Installment): void {
  refuse(item.paidByCheck && 'Installment-Paid-By-Check');
  if (item.paid || item.marked) record(scope, row, item, orByCheck(scope, item, withMarks(scope, item)));
}

receiptDeleting.push((scope, { id }) => {
  const paid = findPaidBy(scope, id);
  if (!paid) return;
  scope.db.run('DELETE FROM installmentReceipt WHERE receiptId = ?', id);
  followReceipts(scope, paid.row, paid.item);
});

/** A cheque pays its instalment on the day of the payment that spent it. */
function redate(scope: WholeBooks, row: Agreement, number: number, payDate: string | null): void {
  const item = row.items[number - 1];
  if (item.payDate === payDate) return;
  installment.update(scope.db, item.id, { payDate });
  item.payDate = payDate;
  change(scope, row, stateAfter(scope, row));
}

receiptSaved.push((scope, receipt, old) => {
  const paid = old && findPaidBy(scope, receipt.id);
  if (paid) {
    const { row, item } = paid;
    refuse((receipt.invoice || !isFromContact(row, receipt)) && 'Receipt-Pays-Installment');
    holdReceipt(scope, row, item, receipt);
    followReceipts(scope, row, item);
  }
  for (const { check } of receipt.transactions) {
    if (!check?.agreementId || check.status !== CheckStatus.Spent) continue;
    const row = findAgreement(scope, check.agreementId);
    if (row.items[check.installmentNumber - 1].paidByCheck)
      redate(scope, row, check.installmentNumber, receipt.dateTime);
  }
});

/** The day of the payment that spent a cheque; none while that payment is still being saved. */
function spentOn(scope: WholeBooks, checkId: number): string | undefined {
  const sql = `SELECT dateTime FROM receipt JOIN "receipt.transactions" line ON ownerId = receipt.id WHERE checkId = ?`;
  return scope.db.get<{ dateTime: string }>(sql, checkId)?.dateTime;
}

/** A cheque that came by an instalment's receipt pays it no longer once it is returned. */
function followCheck(scope: WholeBooks, { id, firstId }: Check): void {
  const receiptId = receiptOf(scope, firstId || id);
  const paid = receiptId && findPaidBy(scope, receiptId);
  if (!paid) return;
  holdReceipt(scope, paid.row, paid.item, findReceipt(scope, receiptId));
  followReceipts(scope, paid.row, paid.item);
}

/** A receipt of whatever year. */
const findReceipt = (scope: WholeBooks, id: number) => receipt.get({ ...scope, year: null }, id);

/** The id of the receipt that brought a cheque. */
const receiptOf = ({ db }: WholeBooks, checkId: number) =>
  db.get<{ sourceId: number }>(
    `SELECT sourceId FROM "check" WHERE id = ? AND sourceType = ${DocumentType.Receipt}`,
    checkId,
  )?.sourceId;

/** How a cheque pays its instalment; null while it doesn't. */
function byCheck(scope: WholeBooks, { id, year, status, clearDate }: Check): Partial<Installment> | null {
  if (status !== CheckStatus.Cleared && status !== CheckStatus.Spent) return null;
  const payDate = status === CheckStatus.Cleared ? clearDate : (spentOn(scope, id) ?? todayIn(scope.year));
  return { paid: true, payDate, paidIn: year, paidByCheck: true, paidBySurplusOf: 0, receipt: null };
}

/**
 * The state of an instalment that has lost a mark or receipt. A cheque that was cashed beside a mark pays it then: the mark
 * stood for the same money.
 */
function orByCheck(scope: WholeBooks, item: Installment, state: Partial<Installment>): Partial<Installment> {
  if (state.paid) return state;
  const ofItem: Filter = [['agreementId', '=', item.agreement!.id], 'and', ['installmentNumber', '=', item.number]];
  const [last] = check.all({ ...scope, year: null }, ofItem, [{ selector: 'id', desc: true }]);
  const paid = last && byCheck(scope, last);
  return paid ? { ...state, ...paid, ...markedBy([]) } : state;
}

checkMoved.push((scope, moved) => {
  const { agreementId, installmentNumber } = moved;
  if (!agreementId) return followCheck(scope, moved);
  const row = findAgreement(scope, agreementId);
  const item = row.items[installmentNumber - 1];
  const paid = byCheck(scope, moved);
  if (!paid && item.paidByCheck) {
    record(scope, row, item, byReceipts(scope, item));
    followSurplus(scope, row);
  }
  // Beside an open cheque, a mark stands for the cheque's own money. Receipts and a surplus are free for other instalments.
  const isMarked = item.paid && !item.receipt && !item.paidByCheck && !item.paidBySurplusOf;
  if (paid && !isMarked) record(scope, row, item, paid);
});

/** How an agreement had ended before it was put in progress again in this year. */
function stateBefore({ year }: WholeBooks, { earlierEnds }: Agreement): Partial<Agreement> | null {
  const { reopenedIn, ...end } = earlierEnds.at(-1) ?? { reopenedIn: 0 };
  return reopenedIn === year.number ? { ...running, ...end, earlierEnds: earlierEnds.slice(0, -1) } : null;
}

/** Lets an agreement be the draft again that it was before it was written anew in this year. */
function bringBack(scope: WholeBooks, { id, formerDrafts, ...row }: Agreement): void {
  const { db } = scope;
  const former = formerDrafts?.at(-1) as Agreement | undefined;
  // Older files have kept no draft: the agreement goes, and what it had taken on is owed by itself again.
  if (!former) return invoicesOf(row).forEach((one) => settle(scope, one.id, { covered: false }));
  // Only contacts that an invoice names are sure to be there still.
  const { contact } = invoice.get({ ...scope, year: null }, invoicesOf(former)[0].id);
  agreement.write(db, { ...former, contact, formerDrafts: formerDrafts!.slice(0, -1) });
  db.run('DELETE FROM installment WHERE agreementId = ?', id);
  for (const item of former.items) installment.write(db, item);
  change(scope, findAgreement(scope, id));
}

// A deleted year takes its own agreements along, and the documents, cheques and receipts that others have in it.
yearDeleting.listen((context) => {
  const { number } = context.year;
  context.db.run('DELETE FROM installmentReceipt WHERE receiptId IN (SELECT id FROM receipt WHERE year = ?)', number);
  const returned = context.db.all<{ id: number }>(
    `SELECT DISTINCT own.sourceId AS id FROM "check" AS copy JOIN "check" AS own ON own.id = copy.firstId
     WHERE copy.year = ? AND copy.status = ${CheckStatus.Refunded} AND own.sourceType = ${DocumentType.Receipt}`,
    number,
  );
  const paidAgain = returned.flatMap(({ id }) => {
    const paid = findPaidBy(context, id);
    if (paid) holdReceipt(context, paid.row, paid.item, findReceipt(context, id), number - 1);
    return paid && !paid.item.paid ? paid.item.id : [];
  });
  for (const { id } of agreement.all(context, ['year', '=', number])) bringBack(context, findAgreement(context, id));
  for (const { id } of agreement.all(context, ['year', '<', number])) {
    const row = findAgreement(context, id);
    const paidThen = row.items.some(({ paidIn }) => paidIn === number);
    for (const item of row.items) {
      const lost = item.takenBack?.find(({ year }) => year === number);
      const takenBack = item.takenBack?.filter((one) => one !== lost);
      if (lost) {
        installment.update(context.db, item.id, { ...lost.payment, takenBack });
        Object.assign(item, lost.payment);
        continue;
      }
      const marks = marksOf(item);
      const earlier = marks.filter(({ year }) => year !== number);
      const isPaidThen = item.paidIn === number || item.receipt?.year === number;
      if (!isPaidThen && !paidAgain.includes(item.id) && earlier.length === marks.length) continue;
      const left = withMarks(context, item, earlier);
      installment.update(context.db, item.id, left);
      Object.assign(item, left);
    }
    readChecks(context, row);
    const endedThen = row.endedIn ? row.endedIn === number : row.status === Settled && paidThen;
    if (endedThen) {
      waive(context, row);
      Object.assign(row, running);
    }
    if (row.startedIn === number) change(context, row, { ...running, status: Draft, startedIn: 0, document: null });
    else
      change(context, row, { ...(endedThen && running), ...(stateBefore(context, row) ?? stateAfter(context, row)) });
  }
});
