import { CheckStatus, ReceiptTransactionType } from '@common/enums';
import { Check } from '@core/models/check';
import type { Contact } from '@core/models/contact';
import { ReceiptTransaction } from '@core/models/receipt';
import type { IconName } from '@kit/icons/icon.component';
import { dropUnoffered, type HolderKind } from '../fields/holders';

/** A way in which money moves. */
export interface TransactionKind {
  type: ReceiptTransactionType;
  text: Message;
  icon: IconName;
  /** The name of its picture on the server. */
  picture: string;
  holder?: HolderKind;
}

const { Cash, PettyCash, Bank, SpendCheck, Account } = ReceiptTransactionType;

/** The ways in the order in which they are offered. */
export const transactionKinds: TransactionKind[] = [
  { type: Cash, text: 'Cash', icon: 'cash', picture: 'cash', holder: 'cash' },
  { type: PettyCash, text: 'PettyCash', icon: 'wallet', picture: 'petty-cash', holder: 'pettyCash' },
  { type: Bank, text: 'Bank', icon: 'bank', picture: 'bank', holder: 'bank' },
  { type: ReceiptTransactionType.Check, text: 'Bank-Check', icon: 'cheque', picture: 'check' },
  { type: SpendCheck, text: 'Spend-Bank-Check', icon: 'send', picture: 'check' },
  { type: ReceiptTransactionType.Contact, text: 'Contact', icon: 'user', picture: 'contact' },
  { type: Account, text: 'Account', icon: 'folder', picture: 'account' },
];

export function newTransaction(type: ReceiptTransactionType, amount: number, check: Check | null = null) {
  return Object.assign(new ReceiptTransaction(), { type, amount, check });
}

/** A cheque that is written to the party, or received from it. */
export function newCheck(paid: boolean, amount: number, currency: string, party: Contact | null): Check {
  const check = Object.assign(new Check(), { paidCheck: paid, amount, currency });
  nameParty(check, party);
  return check;
}

function nameParty(check: Check, party: Contact | null): void {
  if (!check.paidCheck) check.payer = party;
  else Object.assign(check, { payee: party?.displayName ?? '', payeeNationalId: party?.nationalCode ?? '' });
}

/** Lets the cheques follow to another party, except those on which somebody has written another name. */
export function changeParty(transactions: ReceiptTransaction[], before: Contact | null, party: Contact): void {
  for (const check of openChecks(transactions)) {
    const isOfBefore = check.paidCheck ? check.payee === (before?.displayName ?? '') : check.payer?.id === before?.id;
    if (isOfBefore) nameParty(check, party);
  }
}

/** The cheques that the record itself brings, as long as nothing has happened to them. */
function openChecks(transactions: ReceiptTransaction[]): Check[] {
  return transactions.flatMap(({ type, check }) =>
    check && type !== SpendCheck && check.status === CheckStatus.Normal ? check : [],
  );
}

/** A transaction by cheque is worth what the cheque is. */
export function setAmount(transaction: ReceiptTransaction, amount: number): void {
  transaction.amount = amount;
  if (transaction.check) transaction.check.amount = amount;
}

/** What a transaction or cheque held in each currency that was left. */
const heldIn = new WeakMap<object, Record<string, object>>();

/** Empties what belongs to the currency `from`, and gives back what was chosen in `to` before. */
function changeHeld<T extends object>(part: T, empty: Partial<T>, from: string, to: string): void {
  const names = Object.keys(empty) as (keyof T)[];
  const held = { ...heldIn.get(part), [from]: Object.fromEntries(names.map((name) => [name, part[name]])) };
  heldIn.set(part, held);
  Object.assign(part, empty, held[to]);
}

/**
 * Takes transactions into another currency. No holder has two, so it must be chosen anew, and with it the bank's fee; both
 * come back with their own currency.
 */
export function changeCurrency(transactions: ReceiptTransaction[], from: string, to: string): void {
  for (const transaction of transactions) {
    if (transaction.type === Account) continue;
    changeHeld(transaction, { bank: null, cash: null, pettyCash: null, transactionFee: 0 }, from, to);
  }
  for (const check of openChecks(transactions)) {
    changeHeld(check, { payBank: null }, from, to);
    check.currency = to;
  }
}

/** The transactions of a copy: its cheques are other pieces of paper, and what was spent can't be spent again. */
export function copyTransactions(transactions: ReceiptTransaction[]): ReceiptTransaction[] {
  const kept = transactions.filter(({ type }) => type !== SpendCheck);
  const unused = {
    id: 0,
    number: '',
    sayyad: '',
    status: CheckStatus.Normal,
    laterStatus: null,
    depositBank: null,
    depositBankReference: '',
    clearReference: '',
  };
  for (const { check } of kept) if (check) Object.assign(check, unused);
  dropUnoffered(...kept.flatMap((transaction) => [transaction, transaction.check ?? []]));
  return kept;
}

/** The transactions' cheques that count for an average due date. */
export function checksOf(transactions: ReceiptTransaction[]): Check[] {
  return transactions.flatMap(({ check }) => (check && check.amount > 0 ? check : []));
}
