import { ReceiptType } from '@common/enums';
import type { Account } from '@core/models/account';
import type { Check } from '@core/models/check';
import type { Contact } from '@core/models/contact';
import type { Receipt } from '@core/models/receipt';

/** The contact who is likely to give back a received cheque that went out with the payment. */
export function refundContact({ invoice, items }: Receipt, { amount }: Check): Contact | null {
  const named = (items ?? []).filter(({ contact }) => contact);
  const item = named.length === 1 ? named[0] : named.findLast((one) => one.amount === amount);
  return invoice?.contact ?? item?.contact ?? null;
}

/** The contact or account that is likely to give back the business's own cheque. */
export function refundParty(payment: Receipt, check: Check): { contact: Contact | null; account: Account | null } {
  const contact = payment.invoice || payment.receiptType2 === ReceiptType.Pay ? refundContact(payment, check) : null;
  if (contact) return { contact, account: null };
  const booked = (payment.items ?? []).filter(({ account }) => account);
  const item = booked.length === 1 ? booked[0] : booked.find(({ amount }) => amount === check.amount);
  return { contact: item?.contact ?? null, account: item?.account ?? null };
}
