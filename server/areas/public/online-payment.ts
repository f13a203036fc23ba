import { randomInt } from 'node:crypto';
import { findRate } from '../../../common/money';
import { payable, toman } from '../../../common/online-payment';
import { toDay } from '../../../common/wire-date';
import { type OpenContext, type YearContext, openAction, openRead } from '../../http/calls';
import { FileAnswer } from '../../http/file-answer';
import { ownOrigins, publicAddress } from '../../http/own-address';
import { refuse, Refusal } from '../../http/refusal';
import { contact } from '../../kinds/contact';
import { invoiceSetting, takesPayments } from '../../kinds/settings';
import { inNewestYear, owedBy, owedByVendor } from '../../ledger/owed';
import { receivePayments } from '../../outside/payments';
import { findPicture } from '../../pictures/stored';
import { fieldFault } from '../../records/faults';
import { findPublicLink, keptHash } from '../../store/public-links';
import { translators } from '../../texts';
import {
  type Agreement,
  agreement,
  findAgreement,
  type Installment,
  isGivenBack,
  owedOfItems,
} from '../installments/agreement';
import { installmentOf } from '../installments/agreement-steps';
import { invalidKey, letterhead, openLink, refuseOthers, shown, stillThere } from './outsider';
import { type Debt, dueInstallment, homeRate, type Order, takePayment } from './payment-orders';

const purpose = 'customer';

/**
 * Whether less is owed than a page asks for. What was paid by a statement stands on the account, and neither invoice nor
 * instalment nor a reminder's link knows of it. The gateway's whole tomans leave some rials there with each payment: they
 * tell nothing.
 */
export const owesLess = (owed: number, asked: number): boolean => owed <= asked - payable.min;

/** The same of an instalment. A loan without invoices need not stand on the contact's account. */
export const owesLessOfItem = (
  books: YearContext,
  { invoices, currency }: Agreement,
  item: Pick<Installment, 'id' | 'asked'>,
): boolean => invoices.length > 0 && owesLess(owedOfItems(books, [item], currency)[0], item.asked);

/** What a customer owes in all; what we owe for purchases is not set off. */
function owedInAll(context: YearContext, contactId: number): number {
  const books = inNewestYear(context);
  return owedBy(books, contactId) - owedByVendor(books, contactId);
}

export const owesAnything = (context: YearContext, contactId: number) => owesLess(0, owedInAll(context, contactId));
/** Whether a customer has paid more than he or she owed. */
export const hasOverpaid = (context: YearContext, contactId: number) => owesLess(owedInAll(context, contactId), 0);

/** What a page tells of earlier payments to who is about to pay. */
interface Warnings {
  owesLess?: boolean | null;
  paidBefore?: number | null;
}

/**
 * Refuses to begin a payment on a page that is older than one by another device, or by another link: it would come twice.
 * Who doesn't say what the page has told is believed.
 */
export function refuseUnwarned(told: Warnings, now: Warnings): void {
  const isPaidSince = (now.paidBefore ?? 0) > (told.paidBefore ?? Infinity);
  refuse((isPaidSince || (now.owesLess && told.owesLess === false)) && 'Account-Has-Changed');
}

/** Answers the gateway's page. The payer comes back to `page`, one of ours, and to no other. */
export function startPayment(books: YearContext, debt: Debt, page: string, callbackUrl: string): { url: string } {
  const { request, business, language, payments } = books;
  const own = [publicAddress(request, page), ...ownOrigins(books).map((origin) => new URL(page, origin).href)];
  refuse(!own.includes(callbackUrl) && 'Invalid-Data');
  // The gateway takes whole tomans, so that is what is booked.
  const perToman = findRate(toman, debt.currency)!;
  const tomans = Math.ceil(debt.amount / perToman);
  const reference = String(randomInt(1e11, 1e12));
  const { id, name } = invoiceSetting.read(books).onlineInvoiceBank!;
  const order: Order = {
    ...debt,
    bank: { id, name },
    payer: contact.rows(books, [debt.contactId]).get(debt.contactId)!.displayName,
    amount: tomans * perToman,
    currencyRate: homeRate(books, debt),
    businessKey: business.key,
    language,
    reference,
  };
  const url = payments.start({
    language,
    amount: tomans,
    description: business.legalName || business.name,
    successUrl: `${callbackUrl}?success=${reference}`,
    // The page suggests the amount again.
    failUrl: `${callbackUrl}?error=Online-Payment-Canceled&a=${debt.amount}`,
    purpose,
    reference: JSON.stringify(order),
  });
  return { url };
}

receivePayments(purpose, (context, { reference, successUrl }) => {
  const order = JSON.parse(reference) as Order;
  // The payer comes back to the page of the link by which he has paid.
  const key = new URL(successUrl).pathname.split('/').at(-1)!;
  takePayment(context, { ...order, day: toDay(context.clock.now()), keyHash: keptHash(context.accounts, key) });
});

/**
 * Reads a page for whoever may come back to it from the gateway, and says besides whether the payment that the address
 * names has come by this very link, and whether the business has deleted it since. The payer learns that it came also when
 * the link opens nothing any more. `read` gets the id of the payment's receipt; 0 for none.
 */
export function afterPayment<T extends object>(
  context: OpenContext,
  read: (receiptId: number) => T,
): T & { paymentArrived?: boolean; paymentDeleted?: boolean } {
  const { accounts, businesses, params, query } = context;
  if (!query['reference']) return read(0);
  const link = findPublicLink(accounts, params['key'], '');
  const sql = `SELECT receiptId > 0 AND receipt.id IS NULL AS isDeleted, receipt.id FROM onlinePayment
    LEFT JOIN receipt ON receipt.id = receiptId WHERE onlinePayment.reference = ? AND keyHash = ?`;
  const values = [String(query['reference']), keptHash(accounts, params['key'])];
  const payment =
    link && businesses.open(link.businessKey)?.get<{ isDeleted: number | null; id: number | null }>(sql, ...values);
  const paymentArrived = !!payment;
  try {
    return { ...read(payment?.id ?? 0), paymentArrived, paymentDeleted: !!payment?.isDeleted };
  } catch (error) {
    throw paymentArrived && error instanceof Refusal ? new Refusal('Payment-Arrived-Link-Ended', 404) : error;
  }
}

function askedPayment(context: OpenContext, key: string) {
  const { link, books } = openLink(context, key, 'payment');
  if (link.installment) refuseOthers(link, stillThere(agreement.rows(books, [link.installment.agreementId])));
  const due = dueInstallment(books, link);
  const owed = !link.installment || (due && due.item.asked === link.amount && !isGivenBack(due.row));
  const enablePayment = !!owed && takesPayments(books, books.business.currency);
  return { link, books, due, enablePayment, payer: stillThere(contact.rows(books, [link.contactId])) };
}

/** What has come by a link, but for one payment: from the gateway a payer may have got back without hearing of it. */
function paidBy({ accounts, db }: YearContext, key: string, exceptReceiptId: number): number {
  const sql = `SELECT total(amount) AS sum FROM onlinePayment JOIN receipt ON receipt.id = receiptId
    WHERE keyHash = ? AND receiptId <> ?`;
  return db.get<{ sum: number }>(sql, keptHash(accounts, key), exceptReceiptId)!.sum;
}

function warningsFor(
  { link, books, due }: ReturnType<typeof askedPayment>,
  key: string,
  exceptReceiptId = 0,
): Warnings {
  const { contactId, installment, owed = 0 } = link;
  return {
    owesLess: due ? owesLessOfItem(books, due.row, due.item) : owed > 0 && owesLess(owedBy(books, contactId), owed),
    // An instalment says itself whether it is paid.
    paidBefore: installment ? 0 : paidBy(books, key, exceptReceiptId),
  };
}

function readPayment(context: OpenContext, receiptId: number) {
  const { key } = context.params;
  const asked = askedPayment(context, key);
  const { link, books, payer, enablePayment } = asked;
  const { installment } = link;
  const items = installment ? findAgreement(books, installment.agreementId).items : [];
  const item = items.find(({ number }) => number === installment!.number);
  const pays = installmentOf(books.db, receiptId);
  const isForItem = pays?.agreementId === installment?.agreementId && pays?.number === item?.number;
  return {
    business: letterhead(books.business),
    contact: shown(payer, 'displayName', 'imageKey'),
    amount: link.amount ?? 0,
    ...warningsFor(asked, key, receiptId),
    enablePayment,
    paid: !!item?.paid,
    isOnAccount: !!item && !isForItem && receiptId > 0,
    // What nobody owed when the link was made was paid in advance, and is meant to stand there.
    paidTooMuch: receiptId > 0 && !!link.owed && hasOverpaid(books, link.contactId),
    language: books.language,
    description: installment ? `${translators[books.language].translate('Installment')} ${installment.number}` : '',
  };
}
openRead('public/payment/:key', null, (context) =>
  afterPayment(context, (receiptId) => readPayment(context, receiptId)),
);

/** The pictures of contacts are for members only, but payers see their own with the key of their link. */
openRead('public/paymentPicture/:key', null, (context) => {
  const { books, payer } = askedPayment(context, context.params['key']);
  const picture = findPicture(books.db, payer.imageKey);
  if (!picture) throw invalidKey();
  return new FileAnswer(picture, 'image/jpeg');
});

openAction(
  'public/startOnlinePayment',
  null,
  (context, { key, callbackUrl, ...sent }) => {
    const asked = askedPayment(context, key);
    const { link, books, enablePayment } = asked;
    refuse(!enablePayment && 'Online-Payment-Not-Offered');
    refuseUnwarned(sent, warningsFor(asked, key));
    const amount = link.amount || sent.amount || 0;
    // What the business asks for may be smaller, such as the rest of an instalment or of the whole account.
    const isAskedFor = link.amount || (amount > 0 && amount === owedBy(books, link.contactId));
    if (!isAskedFor && amount < payable.min)
      throw fieldFault(books.language, 'Validation-Range-Min', 'Amount', payable.min);
    const debt = { ...shown(link, 'contactId', 'projectId', 'installment'), amount, currency: books.business.currency };
    return startPayment(books, debt, `public/payment/${key}`, callbackUrl);
  },
  { perMinute: 30 },
);
