import { CheckStatus, ReceiptTransactionType } from '@common/enums';
import { Check } from '@core/models/check';
import type { Contact } from '@core/models/contact';
import { ReceiptTransaction } from '@core/models/receipt';
import type { IconName } from '@kit/icons/icons';
import type { HolderKind } from '../fields/holders';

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
  const named = paid
    ? { payee: party?.displayName ?? '', payeeNationalId: party?.nationalCode ?? '' }
    : { payer: party };
  return Object.assign(new Check(), { paidCheck: paid, amount, currency }, named);
}

/** A transaction by cheque is worth what the cheque is. */
export function setAmount(transaction: ReceiptTransaction, amount: number): void {
  transaction.amount = amount;
  if (transaction.check) transaction.check.amount = amount;
}

/** Takes transactions into another currency. No holder has two, so it must be chosen anew. */
export function changeCurrency(transactions: ReceiptTransaction[], currency: string): void {
  for (const transaction of transactions) {
    const { type, check } = transaction;
    if (type !== Account) Object.assign(transaction, { bank: null, cash: null, pettyCash: null });
    if (check && type !== SpendCheck && check.status === CheckStatus.Normal)
      Object.assign(check, { currency, payBank: null });
  }
}

/** The transactions of a copy: its cheques are new ones, and what was spent can't be spent again. */
export function copyTransactions(transactions: ReceiptTransaction[]): ReceiptTransaction[] {
  const kept = transactions.filter(({ type }) => type !== SpendCheck);
  const unused = { id: 0, status: CheckStatus.Normal, depositBank: null, depositBankReference: '', clearReference: '' };
  for (const { check } of kept) if (check) Object.assign(check, unused);
  return kept;
}

/** The transactions' cheques that count for an average due date. */
export function checksOf(transactions: ReceiptTransaction[]): Check[] {
  return transactions.flatMap(({ check }) => (check && check.amount > 0 ? check : []));
}
