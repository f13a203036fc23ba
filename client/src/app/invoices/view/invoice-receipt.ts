import { newTransaction } from '@app/treasury/receipt/transactions';
import { ReceiptTransactionType, ReceiptType } from '@common/enums';
import type { InvoiceKind } from '@common/invoice-kinds';
import { translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import type { Invoice } from '@core/models/invoice';
import { Receipt, ReceiptItem, type ReceiptTransaction } from '@core/models/receipt';
import type { StatementEntry } from '@core/models/statement-entry';

export const receiptTitle = ({ isPayment }: InvoiceKind) => (isPayment ? 'Invoice-Payment' : 'Invoice-Receipt');
export const receiptPermissions = ({ isPayment, rights }: InvoiceKind) => [
  rights.receipt,
  isPayment ? Permission.Payment_View : Permission.Receipt_View,
];

export const isOnAccount = ({ type }: ReceiptTransaction) => type === ReceiptTransactionType.Contact;

/** Whether money came off the account of a contact whom the invoice had before: he buys nothing, and gets it back. */
export function isOnFormerAccount({ items }: Receipt, one: ReceiptTransaction, { contact }: Invoice): boolean {
  const isPayers = items?.some((item) => item.contact && item.contact.id === one.contact?.id);
  return isOnAccount(one) && !!isPayers && one.contact!.id !== contact?.id;
}

/** All that goes back so: it is open again. */
export function onFormerAccounts(receipts: Receipt[], invoice: Invoice): number {
  const meant = receipts.flatMap((receipt) =>
    receipt.transactions!.filter((one) => isOnFormerAccount(receipt, one, invoice)),
  );
  return meant.reduce((sum, { amount }) => sum + amount, 0);
}

const longestDescription = 400;

/** A new receipt or payment for what is left of an invoice; a row of the bank's statement brings its day and money. */
export function newReceipt(invoice: Invoice, kind: InvoiceKind, statement: StatementEntry | null) {
  const { currency, project, contact, remaining: amount } = invoice;
  const money = translator().translate(kind.isPayment ? 'Money-Paid' : 'Money-Received');
  const parts = [money, invoice.displayName(kind.type), invoice.contactTitle];
  const description = parts.join(' - ').slice(0, longestDescription);
  // The server asks when something else is left to pay by the time it is saved.
  const receipt = Object.assign(new Receipt(), { description, invoice, currency, project, openAmount: amount });
  receipt.receiptType2 = kind.isPayment ? ReceiptType.Pay : ReceiptType.Receive;
  receipt.items = [Object.assign(new ReceiptItem(), { description, amount, contact })];
  if (statement) {
    const { bank, reference } = statement;
    const transaction = newTransaction(ReceiptTransactionType.Bank, Math.abs(statement.amount));
    receipt.dateTime = statement.dateTime ?? receipt.dateTime;
    receipt.transactions = [Object.assign(transaction, { bank, reference })];
  }
  return receipt;
}
