/*
 * Sends money from a connected bank account, through three calls that differ in the fields they
 * demand and in how the receiver is given: by account number or by IBAN. Each brings the
 * destination into its bare form and hands it to `transfer`, which guards against repeats and runs
 * `send`. There all checks come first, then the bank is told, and only then is the payment booked,
 * because the booking needs the bank's reference.
 */
import type { Body } from '../../../common/calls/described';
import { InvoiceStatus, InvoiceType } from '../../../common/enums';
import { madeText } from '../../../common/localization/message';
import { Permission } from '../../../common/permission';
import { yearAction, type YearContext } from '../../http/calls';
import { bank } from '../../kinds/bank';
import { contact } from '../../kinds/contact';
import { Declined, malformed } from '../../outside/declined';
import { accountNumber, ibanParts } from '../../outside/numbers';
import { invoice } from '../invoices/invoice';
import { sendOnce } from '../../records/once';
import { sentence } from '../treasury/money-lines';
import { bookPaymentTo, bookTransfer } from './booking';
import { connectedAccount, payingAtBank } from './connection';

/**
 * The account number is left out because the bare destination is passed beside the order; nothing
 * further on should read the number as it was typed.
 */
type Order = Omit<Body<'faraboom/transfer'>, 'accountNumber'>;

/** The contact's purchase invoice that the money is to pay. It must be in rials or tomans. */
function invoiceToPay(context: YearContext, invoiceId: number, contactId: number) {
  const row = invoice.get(context, invoiceId);
  const payable = row.invoiceType === InvoiceType.Bill && row.status === InvoiceStatus.Approved && !row.paid;
  if (!payable || !['IRR', 'IRT'].includes(row.currency)) throw new Declined('Invoice-Can-Not-Be-Paid');
  // Keeps money that goes to one contact from settling another's bill.
  if (row.contact?.id !== contactId) throw new Declined('Invoice-Of-Another-Contact');
  return row;
}

/** Sends the money and, if asked, books it. Both are done or neither, and a repeated request does nothing more. */
const transfer = (context: YearContext, body: Order, title: Message, destination: string) =>
  sendOnce(context, context.db, 'bankTransfer', body, [destination, body.amount], () =>
    send(context, body, title, destination),
  );

function send(context: YearContext, body: Order, title: Message, destination: string) {
  const { openBank } = context;
  const { amount, note, projectId, saveDoc, dstBankId, dstContactId, invoiceId } = body;
  const from = connectedAccount(context, body.bankCode);
  // Refuses fractions, NaN, zero, negative amounts and whole numbers too large to be held exactly.
  if (!Number.isSafeInteger(amount) || amount <= 0) throw malformed('Amount');
  const toBank = dstBankId ? bank.get(context, dstBankId) : null;
  const toContact = dstContactId ? contact.get(context, dstContactId) : null;
  // A plain account number is taken to be at the paying account's own bank. Turned into an IBAN,
  // it can be compared with the accounts below in one way.
  const iban = destination.startsWith('IR') ? destination : openBank.ibanAt(from, destination);
  // Both tests are needed: the receiver may be picked from the list, or only its number typed,
  // which can still be the paying account's own.
  if (toBank?.id === from.id || openBank.ibansOf(from).includes(iban)) throw new Declined('Bank-Same-Account');
  if (toBank && toBank.currency !== from.currency) throw new Declined('Bank-Other-Currency');
  // The number can be changed after the account was picked, and the money goes by the number.
  if (toBank && !openBank.ibansOf(toBank).includes(iban)) throw new Declined('Bank-Number-Of-Another-Account');
  // Booking needs exactly one receiver, so this declines both none and two: with two, both sides
  // are false and thus equal. The booking below relies on it when it takes the contact as given.
  if (saveDoc && !toBank === !toContact) throw new Declined('Select-Bank-Contact');
  // Looked up before the money goes, so an invoice that can't be paid stops the whole order, even
  // one that isn't to be booked.
  const paid = invoiceId ? invoiceToPay(context, invoiceId, dstContactId) : null;

  // Empty parts are dropped, so an order without a note doesn't end in a loose dash.
  const description = [sentence(context, title), destination, note].filter((part) => part).join(' - ');
  // Nothing may be declined between the checks above and this step. The reference that comes back
  // is the answer's id, or goes into the booking.
  const reference = openBank.send(context.db, from, amount, description);
  if (!saveDoc) return { id: reference };
  const sent = { from, amount, reference, note, projectId };
  return toBank ? bookTransfer(context, sent, toBank) : bookPaymentTo(context, sent, toContact!, paid);
}

/** Refuses an order that lacks one of these fields: a transfer to another bank must name its receiver. */
function demand(fields: Partial<Record<MessageKey, string>>): void {
  // Blanks alone count as missing. Only the first missing field is named, in the order in which
  // the caller lists them.
  const missing = Object.entries(fields).find(([, text]) => !text.trim());
  if (missing) throw new Declined('Validation-Required', madeText(missing[0]));
}

yearAction(
  'faraboom/transfer',
  Permission.Banking_Transfer,
  payingAtBank((context, body) => {
    // Comes before the number is read, so that an empty field is reported as required and not as
    // malformed.
    demand({ 'Account-Number': body.accountNumber });
    return transfer(context, body, 'Intrabank-Transfer', accountNumber(body.accountNumber));
  }),
);

yearAction(
  'faraboom/paya',
  Permission.Banking_Paya,
  payingAtBank((context, body) => {
    demand({ IBAN: body.iban, Name: body.name });
    return transfer(context, body, 'Paya-Transfer', ibanParts(body.iban).iban);
  }),
);

yearAction(
  'faraboom/satna',
  Permission.Banking_Satna,
  payingAtBank((context, body) => {
    // Asks for more about the receiver than the paya call does: first and last name apart, and a
    // phone number.
    demand({ IBAN: body.iban, FirstName: body.firstName, LastName: body.lastName, Phone: body.phone });
    return transfer(context, body, 'Satna-Transfer', ibanParts(body.iban).iban);
  }),
);
