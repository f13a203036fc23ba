import type { SentMoney } from '../../../common/calls/banking';
import { ReceiptKind, ReceiptTransactionType, ReceiptType } from '../../../common/enums';
import { findRate } from '../../../common/money';
import { Permission } from '../../../common/permission';
import type { YearContext } from '../../http/calls';
import { notAllowed } from '../../http/refusal';
import { todayIn } from '../../ledger/periods';
import type { Invoice } from '../invoices/invoice';
import { sentence } from '../treasury/money-lines';
import { moneyTransfer } from '../treasury/money-transfer';
import { defaultAccount } from '../treasury/places';
import { type Receipt, receipt } from '../treasury/receipt';
import { mayReceipt, refuseAccountsOfOthers } from '../treasury/receipt-access';
import { saveReceipt, storeReceipt } from '../treasury/receipt-save';
import type { BankAccount } from './connection';

/** Money that the bank has sent from an account, in rials. */
export interface Sent {
  from: BankAccount;
  amount: number;
  reference: string;
  note: string;
  projectId: number;
}

const headOf = ({ year }: YearContext, { note, projectId }: Sent) => ({
  dateTime: todayIn(year),
  description: note,
  project: { id: projectId },
});

export function bookTransfer(context: YearContext, sent: Sent, to: BankAccount): SentMoney {
  if (!context.can(Permission.Transfer_Save)) throw notAllowed();
  const { amount, reference } = sent;
  const { id } = moneyTransfer.save(context, {
    ...headOf(context, sent),
    fromBank: sent.from,
    fromAmount: amount,
    fromReference: reference,
    toBank: to,
    toAmount: amount,
    toReference: reference,
  });
  return { type: 'transfer', id };
}

/** Books the payment. `purpose` holds the rest of its members: its type and item, or its invoice. */
function bookPayment(context: YearContext, sent: Sent, purpose: object): Receipt {
  const { from, amount, reference } = sent;
  const row = saveReceipt(context, ReceiptKind.Payment, {
    ...headOf(context, sent),
    currency: from.currency,
    transactions: [{ type: ReceiptTransactionType.Bank, bank: from, amount, reference }],
    ...purpose,
  });
  // The money is sent in the same transaction, so that a refusal takes it back.
  if (!mayReceipt(context, row, 'Save')) throw notAllowed();
  refuseAccountsOfOthers(context, row, null);
  return row;
}

const told = ({ id }: Receipt): SentMoney => ({ type: 'receipt', id });

export function bookExpense(context: YearContext, sent: Sent, accountId: number) {
  const items = [{ account: { id: accountId }, amount: sent.amount }];
  return told(bookPayment(context, sent, { receiptType2: ReceiptType.Expense, items }));
}

export function bookPaymentTo(context: YearContext, sent: Sent, contact: { id: number }, invoice: Invoice | null) {
  const toContact = (account: { id: number } | null) =>
    bookPayment(context, sent, { receiptType2: ReceiptType.Pay, items: [{ contact, account, amount: sent.amount }] });
  if (!invoice) return told(toContact(null));
  if (invoice.currency === sent.from.currency) return told(bookPayment(context, sent, { invoice }));

  // An invoice in tomans takes a payment in tomans, which a rial account can't make. So the rials go to the contact,
  // and a second payment settles the invoice out of what he or she now holds.
  const payment = toContact({ id: defaultAccount(context, 'contactReceipt') });
  const settling = storeReceipt(context, ReceiptKind.Payment, {
    ...headOf(context, sent),
    description: sentence(context, 'Invoice-Settled-From-Payment', invoice.number, payment.number),
    invoice,
    transactions: [
      {
        type: ReceiptTransactionType.Contact,
        contact,
        amount: sent.amount * findRate(sent.from.currency, invoice.currency)!,
      },
    ],
  });
  receipt.update(context.db, settling, { paidFrom: payment.id });
  return told(payment);
}
