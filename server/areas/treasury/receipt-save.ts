import {
  CheckStatus,
  DetailType,
  DocumentType,
  InvoiceStatus,
  InvoiceType,
  ReceiptKind,
  ReceiptTransactionType,
  ReceiptType,
} from '../../../common/enums';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { findRate, rateBetween, round, sum } from '../../../common/money';
import { moneyWords } from '../../../common/own-words';
import { receiptTypes, settledBy } from '../../../common/receipt-rights';
import { Refusal, refuse } from '../../http/refusal';
import { account } from '../../kinds/account';
import { currencyFault } from '../../kinds/holders';
import { post, unpost } from '../../ledger/posting';
import { detailKinds } from '../../ledger/rules';
import { askFirst, fieldFault, textOf } from '../../records/faults';
import { linkTo, unlimited } from '../../records/fields';
import { nameIn } from '../../records/former-names';
import { bodyOf, idIn, readFields } from '../../records/read-fields';
import { isUsed } from '../../records/references';
import { nextId } from '../../store/book';
import { followSettling, watchMarks } from '../invoices/earlier-years';
import { comingFrom, type Invoice, invoice, setPaid, tellSettled } from '../invoices/invoice';
import { type Check, dropCheck, hasMovedOn, moveCheck, writeCheck } from './check';
import { refuseLateArrival, refuseSpendingOn } from './check-days';
import { askOfReturned, followParty } from './check-party';
import { findCheck } from './check-steps';
import { amountIn, type BookScope, moneyOf, refuseOtherCurrency, sentence, type WholeBooks } from './money-lines';
import { numberOf } from './numbering';
import { describeRecord } from './own-description';
import { type DefaultAccount, defaultAccount, refuseUnfit } from './places';
import {
  findReceipt,
  kindOf,
  ofKind,
  receipt,
  type Receipt,
  type ReceiptItem,
  type ReceiptTransaction,
} from './receipt';
import { askIfBalanceChanged, askOfReturns } from './receipt-balance';
import { accountOfContact, receiptEntry } from './receipt-entry';

const { Cash, PettyCash, Bank, Check: NewCheck, SpendCheck, Contact, Account } = ReceiptTransactionType;

/**
 * Saves a receipt or payment as its editor sends it, with its cheques and its document, and answers it as it is stored.
 * Rights are the caller's business. One that names an invoice needs no items.
 */
export function saveReceipt(scope: BookScope, kind: ReceiptKind, request: unknown): Receipt {
  return receipt.get(scope, storeReceipt(scope, kind, request));
}

/** The same for callers that save many at once: only the id is answered, for reading the record again takes time. */
export function storeReceipt(scope: BookScope, kind: ReceiptKind, request: unknown): number {
  const { db } = scope;
  const store = (body: Record<string, unknown>, old: Receipt | null) => {
    const sent = { ...body, items: body['items'] ?? [], transactions: body['transactions'] ?? [] };
    const [fields] = readFields(receipt.fields, [sent], comingFrom(scope, idIn(body['invoice'])), old);
    const row: Receipt = {
      ...fields,
      id: old?.id ?? nextId(db),
      year: scope.year.number,
      isPayment: kind === ReceiptKind.Payment,
    };
    takeHead(scope, row, old);
    const { openAmount } = body;
    refuse(!old && typeof openAmount === 'number' && isOther(scope, row, openAmount) && 'Invoice-Paid-Meanwhile');

    // The cheques that the record carried so far. Those that are still here at the end were dropped.
    const carried = new Set(old?.transactions.filter(({ check }) => check));
    refuse(row.transactions.length === 0 && 'Receipt-Needs-Lines');
    const checks = checksIn(sent.transactions as Record<string, unknown>[], [...carried]);
    row.transactions.forEach((transaction, place) => {
      const byCheck = transaction.type === NewCheck || transaction.type === SpendCheck;
      const check = byCheck ? checks[place] : null;
      if (check) takeCheck(scope, row, transaction, check, carried, old);
      takeTransaction(scope, row, transaction, old);
    });
    row.amount = totalOf(row.transactions, row);
    takeItems(scope, row, old);
    if (old) {
      askOfReturned(scope, row, old, sent);
      askOfFormerAccount(scope, row, old, sent);
      followParty(scope, row, old, sent);
      renameParty(scope, row, old);
    } else askIfBalanceChanged(scope, row, sent);
    askOfReturns(scope, row, old, sent);
    row.description = describeRecord(scope, row, old, moneyWords(row.isPayment), (one) =>
      one.items.map(({ contact, account }) => contact ?? account),
    );

    const followMarks = old && watchMarks(scope, old.id, payersOf(old));
    row.document = linkTo({ id: post(scope, receiptEntry(scope, row), old?.document?.id) });
    receipt.write(db, row, scope.user.id);
    const follow = () => {
      if (old) followSettled(scope, row, old);
      letGo(scope, [...carried]);
      settle(scope, row);
      receiptSaved.forEach((listener) => listener(unlimited(scope), row, old));
      followMarks?.();
    };
    return { row, follow };
  };
  return receipt.saveBy(scope, request, store, (id) => findReceipt(scope, kind, id));
}

/** Whether the invoice that a new receipt pays asks for something else by now than when that was begun. */
function isOther(scope: BookScope, row: Receipt, openAmount: number): boolean {
  if (row.invoice) return openAmount !== row.invoice.remaining;
  if (!row.earlierInvoice) return false;
  // One of an earlier year also asks for less than it did where something else was paid first.
  const { toPay, currency } = invoice.get({ ...scope, member: null, year: null }, row.earlierInvoice);
  const rate = findRate(currency, row.currency);
  // What is left of it in money of another kind depends on the day's rate.
  if (rate === null) return !toPay && openAmount > 0;
  return round(toPay * rate, currencyPrecision(row.currency)) < openAmount;
}

const totalOf = (lines: { amount: number }[], { currency }: Receipt) =>
  sum(
    lines.map(({ amount }) => amount),
    currencyPrecision(currency),
  );

/**
 * Lets a description that ends with the customer or vendor, as the one made for an invoice does, follow when the invoice has got
 * another.
 */
function renameParty({ db }: BookScope, row: Receipt, old: Receipt): void {
  const [before, now] = [old, row].map(({ items }) => items[0].contact);
  if (!row.invoice || row.description !== old.description || before!.id === now!.id) return;
  const ending = ` - ${nameIn(db, row.description, { id: before!.id, name: before!.displayName })}`;
  if (row.description.endsWith(ending))
    row.description = `${row.description.slice(0, -ending.length)} - ${now!.displayName}`;
}

/** The question before what somebody has to his credit pays for the invoice of somebody else, whose it has become. */
function askOfFormerAccount(scope: BookScope, row: Receipt, old: Receipt, request: Record<string, unknown>): void {
  const [before, now] = [old, row].map(({ items }) => items.map((item) => item.contact?.id));
  const left = row.transactions.find(
    ({ type, contact }) => type === Contact && before.includes(contact!.id) && !now.includes(contact!.id),
  );
  if (!row.invoice || !left) return;
  const names = [left.contact!.displayName, row.items[0].contact!.displayName];
  askFirst(request, () => textOf(scope.language, 'Account-Pays-For-Other', ...names));
}

function takeHead(scope: BookScope, row: Receipt, old: Receipt | null): void {
  const { invoice } = row;
  const kind = kindOf(row);
  row.currency ||= invoice?.currency ?? scope.business.currency;
  if (invoice) {
    refuse(!settledBy[kind].includes(invoice.invoiceType) && 'Invoice-Not-Found');
    refuse(invoice.status !== InvoiceStatus.Approved && 'Receipt-Needs-Approved-Invoice');
    refuseOtherCurrency(scope, sentence(scope, 'Invoice'), invoice.currency, row.currency);
    row.receiptType2 = row.isPayment ? ReceiptType.Pay : ReceiptType.Receive;
  }
  refuse(!receiptTypes(kind).some(({ type }) => type === row.receiptType2) && 'Invalid-Data');
  // A record may keep a currency that the business has given up since.
  refuse(currencyFault(row, scope, old?.currency === row.currency ? old : invoice));
  row.currencyRate = moneyOf(scope, row.currency, row.currencyRate, old).rate;
  row.number = numberOf(scope, receipt, row, old, ofKind(kind));
}

/** The cheques of sent lines. After a lost answer a form knows those that are stored by their numbers alone. */
function checksIn(lines: Record<string, unknown>[], carried: ReceiptTransaction[]): Record<string, unknown>[] {
  const sent = lines.map(({ check }) => bodyOf(check ?? {}));
  const unnamed = carried.flatMap(({ check }) => (sent.some((one) => idIn(one) === check!.id) ? [] : check!));
  return sent.map((one) => {
    const place = idIn(one) ? -1 : unnamed.findIndex(({ number }) => number === one['number']);
    return place < 0 ? one : { ...one, id: unnamed.splice(place, 1)[0].id };
  });
}

/** Stores the cheque that a transaction brings, or spends the one that it names. */
function takeCheck(
  scope: BookScope,
  row: Receipt,
  transaction: ReceiptTransaction,
  sent: Record<string, unknown>,
  carried: Set<ReceiptTransaction>,
  old: Receipt | null,
): void {
  const before = [...carried].find(({ type, check }) => type === transaction.type && check!.id === idIn(sent));
  if (before) carried.delete(before);
  const day = row.dateTime!.slice(0, 10);
  const isMoved = row.dateTime !== old?.dateTime;
  let check: Check;
  if (transaction.type === SpendCheck) {
    refuse(!row.isPayment && 'Invalid-Data');
    check = before?.check ?? spend(scope, idIn(sent));
    if (isMoved || !before) refuseSpendingOn(scope, check, day);
  } else {
    // What was booked of the cheque since then went by the value that it had.
    const revalued = before && row.currencyRate !== old!.currencyRate;
    refuse(revalued && hasMovedOn(scope.db, before.check!) && 'Unable-To-Delete-Receipt');
    if (before && isMoved) refuseLateArrival(scope, before.check!, day);
    const source = { sourceType: row.isPayment ? DocumentType.Payment : DocumentType.Receipt, sourceId: row.id };
    const head = {
      paidCheck: row.isPayment,
      currency: row.currency,
      receiptDate: row.dateTime,
      projectId: row.project?.id ?? 0,
    };
    check = writeCheck(scope, sent, { ...source, ...head }, before?.check);
  }
  refuseOtherCurrency(scope, sentence(scope, 'Check-Named', check.number), check.currency, row.currency);
  Object.assign(transaction, { check, amount: check.amount });
}

function spend(scope: BookScope, named: number): Check {
  const { id, status, number } = findCheck(scope, false, copyOf(scope, named));
  refuse(status !== CheckStatus.Normal && sentence(scope, 'Check-Is-Not-In-Hand', number));
  return moveCheck(scope, id, { status: CheckStatus.Spent });
}

/** Who wrote the payment while its year was closed has chosen the cheque of that year: the open one has a copy. */
const copyOf = ({ db, year }: BookScope, id: number): number =>
  db.get<{ id: number }>(
    `SELECT copy.id FROM "check" own JOIN "check" copy ON copy.firstId IN (own.id, own.firstId) AND copy.firstId > 0
     WHERE own.id = ? AND own.year < copy.year AND copy.year = ?`,
    id,
    year.number,
  )?.id ?? id;

/** Lets go of a record's cheques: those that it brought are deleted, those that it spent are in hand again. */
function letGo(scope: BookScope, transactions: ReceiptTransaction[]): void {
  for (const { type, check } of transactions) {
    if (type === NewCheck) dropCheck(scope.db, check!);
    if (type !== SpendCheck) continue;
    refuse(check!.status !== CheckStatus.Spent && 'Unable-To-Delete-Receipt');
    moveCheck(scope, check!.id, { status: CheckStatus.Normal });
  }
}

const links = { cash: 'Cash', pettyCash: 'PettyCash', bank: 'Bank', contact: 'Contact', account: 'Account' } as const;
type Link = keyof typeof links;
const linkOfType: Partial<Record<ReceiptTransactionType, Link>> = {
  [Cash]: 'cash',
  [PettyCash]: 'pettyCash',
  [Bank]: 'bank',
  [Contact]: 'contact',
  [Account]: 'account',
};

/** Keeps of a transaction only what its type needs, and refuses it when some of that is missing. */
function takeTransaction(scope: BookScope, row: Receipt, transaction: ReceiptTransaction, old: Receipt | null): void {
  const { type, account: chosen } = transaction;
  const detail = type === Account ? detailKinds.find((kind) => kind.detailType === chosen?.detailType) : undefined;
  for (const [link, label] of Object.entries(links) as [Link, MessageKey][]) {
    if (link !== linkOfType[type] && link !== detail?.member) transaction[link] = null;
    else if (!transaction[link]) throw fieldFault(scope.language, 'Validation-Required-Select', label);
  }
  if (type === Account)
    refuseUnfit(scope, chosen!, [DetailType.Contact, DetailType.Bank, DetailType.Cash, DetailType.PettyCash]);
  if (type === Contact) {
    const before = old?.transactions.find((one) => one.type === type && one.contact!.id === transaction.contact!.id);
    const accountId = accountOfContact(scope, before ? old! : { ...row, document: null }, before ?? transaction);
    transaction.account = account.get(scope, accountId);
  }
  const holder = transaction.bank ?? transaction.cash ?? transaction.pettyCash;
  if (holder) refuseOtherCurrency(scope, holder.name, holder.currency, row.currency);
  transaction.amount = amountIn(transaction.amount, row.currency);
  transaction.transactionFee =
    holder && type !== Account ? round(transaction.transactionFee, currencyPrecision(row.currency)) : 0;
}

const invoiceAccounts: Partial<Record<InvoiceType, DefaultAccount>> = {
  [InvoiceType.Sales]: 'salesReceipt',
  [InvoiceType.SalesReturn]: 'salesReturnPayment',
  [InvoiceType.Bill]: 'billPayment',
  [InvoiceType.PurchaseReturn]: 'purchaseReturnReceipt',
};

/** Gives every item its account. A receipt for an invoice gets its one item here, which keeps its account. */
function takeItems(scope: BookScope, row: Receipt, old: Receipt | null): void {
  const { invoice, isPayment, receiptType2 } = row;
  if (invoice) {
    const account = old?.items[0].account ?? null;
    const item = { description: '', amount: row.amount, account, contact: invoice.contact, project: null };
    row.items = [item as ReceiptItem];
  }
  refuse(row.items.length === 0 && 'Receipt-Needs-Lines');
  const ofContacts = receiptType2 === ReceiptType.Receive || receiptType2 === ReceiptType.Pay;
  const purpose = invoice ? invoiceAccounts[invoice.invoiceType]! : isPayment ? 'contactPayment' : 'contactReceipt';
  let usual: ReceiptItem['account'] = null;
  for (const item of row.items) {
    if (!item.account && !item.contact) {
      throw fieldFault(scope.language, 'Validation-Required-Select', ofContacts ? 'Contact' : 'Account');
    }
    // After a change of account, the editor leaves the former contact on the row.
    if (item.account && item.account.detailType !== DetailType.Contact && !ofContacts) item.contact = null;
    item.account ??= usual ??= account.get(scope, defaultAccount(scope, purpose));
    item.amount = amountIn(item.amount, row.currency);
  }
  refuse(totalOf(row.items, row) !== row.amount && 'Receipt-Sums-Differ');
}

function settle(scope: BookScope, { invoice, earlierInvoice }: Receipt): void {
  if (earlierInvoice) tellSettled(scope, earlierInvoice);
  if (!invoice) return;
  const paid = scope.db.all<{ amount: number }>('SELECT amount FROM receipt WHERE invoiceId = ?', invoice.id);
  const amounts = paid.map(({ amount }) => amount);
  setPaid(scope, invoice.id, { paidAmount: sum(amounts, currencyPrecision(invoice.currency)) });
}

/** Listeners that are called in the same transaction after a receipt or payment was saved. */
export const receiptSaved: ((scope: WholeBooks, row: Receipt, old: Receipt | null) => void)[] = [];

/**
 * Listeners that are called before a receipt is deleted: records that name it, such as the instalment that it paid, let
 * go of it.
 */
export const receiptDeleting: ((scope: WholeBooks, row: Receipt) => void)[] = [];

const payersOf = ({ items }: Receipt) => items.flatMap(({ contact }) => contact?.id ?? []);

/** What a receipt or payment holds of a contact's money, in the currency of another record. */
function heldFor(row: Receipt, contactId: number, to: Pick<Receipt, 'currency' | 'currencyRate'>): number {
  const its = row.items.filter(({ contact }) => contact?.id === contactId);
  const rate = rateBetween(row.currency, row.currencyRate, to.currency, to.currencyRate);
  return round(totalOf(its, row) * rate, currencyPrecision(to.currency));
}

/**
 * Lets the payments that have settled invoices out of this one go on with what their contact still has of it by its items,
 * and deletes those for which nothing is left. Marks on invoices of earlier years go where it no longer pays them.
 */
function followSettled(scope: BookScope, row: Receipt, old: Receipt): void {
  followSettling(scope, row.id, (invoice) => {
    const [before, left] = [old, row].map((one) => heldFor(one, invoice.contactId, invoice));
    return left > 0 && left >= Math.min(before, invoice.rest);
  });
  for (const { id } of scope.db.all<{ id: number }>('SELECT id FROM receipt WHERE paidFrom = ?', row.id)) {
    const settling = receipt.get(scope, id);
    const amounts = settling.transactions.map(({ contact, amount }) => {
      if (!contact) return amount;
      const [before, left] = [old, row].map((one) => heldFor(one, contact.id, settling));
      // What has used up all of it takes more again, as far as the invoice asks for it.
      const more = amount === before ? Math.max(0, settling.invoice!.remaining) : 0;
      return Math.min(left, amount + more);
    });
    const lines = settling.transactions.map((line, place) => ({ ...line, amount: amounts[place] }));
    const transactions = lines.filter(({ amount }) => amount > 0);
    if (transactions.length === 0) deleteReceipt(unlimited(scope), settling);
    else if (settling.transactions.some(({ amount }, place) => amount !== amounts[place]))
      storeReceipt(unlimited(scope), kindOf(settling), { ...settling, transactions });
  }
}

/** Gives back to the accounts of an invoice's former contacts what they have paid of it: another one has paid that now. */
export function giveBackToFormer(scope: BookScope, { id, contact }: Pick<Invoice, 'id' | 'contact'>): void {
  const whole = unlimited(scope);
  for (const stored of scope.db.all<{ id: number }>('SELECT id FROM receipt WHERE invoiceId = ?', id)) {
    const row = receipt.get(whole, stored.id);
    const payer = row.items[0].contact!.id;
    if (payer === contact!.id) continue;
    const transactions = row.transactions.filter((one) => one.type !== Contact || one.contact!.id !== payer);
    if (transactions.length === 0) deleteReceipt(whole, row);
    else if (transactions.length < row.transactions.length) storeReceipt(whole, kindOf(row), { ...row, transactions });
  }
}

/** Takes a receipt or payment out of the books, unless one of its cheques has moved on. */
export function deleteReceipt(scope: BookScope, row: Receipt): void {
  const { db } = scope;
  receipt.refusePartlyClosed(scope, row);
  db.transaction(() => {
    const followMarks = watchMarks(scope, row.id, payersOf(row));
    followSettled(scope, { ...row, items: [] }, row);
    receiptDeleting.forEach((listener) => listener(unlimited(scope), row));
    if (isUsed(db, 'receipt', row.id)) throw new Refusal('Unable-To-Delete');
    unpost(db, row.document!.id);
    receipt.erase(db, row);
    letGo(scope, row.transactions);
    settle(scope, row);
    followMarks();
    receipt.log(scope, row, 'Delete');
  });
}
