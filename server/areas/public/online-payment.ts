import { randomInt } from 'node:crypto';
import {
  CategoryType,
  InstallmentAgreementStatus,
  ReceiptKind,
  ReceiptTransactionType,
  ReceiptType,
} from '../../../common/enums';
import { toReceive } from '../../../common/installments';
import { findRate } from '../../../common/money';
import { isPaidOnline, toman } from '../../../common/online-payment';
import { type Language, type OpenContext, type YearContext, openAction, openRead } from '../../http/calls';
import { FileAnswer } from '../../http/file-answer';
import { publicAddress } from '../../http/own-address';
import { refuse, Refusal } from '../../http/refusal';
import { fieldFault } from '../../records/faults';
import { bank } from '../../kinds/bank';
import { category } from '../../kinds/category';
import { contact, remainingContact } from '../../kinds/contact';
import { project } from '../../kinds/project';
import { invoiceSetting } from '../../kinds/settings';
import { todayIn } from '../../ledger/periods';
import { receivePayments } from '../../outside/payments';
import { findPicture } from '../../pictures/stored';
import { bookColumn, bookTables } from '../../store/book';
import { findPublicLink, hashOfKey } from '../../store/public-links';
import { translators } from '../../texts';
import { agreement, findAgreement, isGivenBack } from '../installments/agreement';
import { payInstallment } from '../installments/agreement-steps';
import { invoice } from '../invoices/invoice';
import { rateOf } from '../settings/rates';
import { saveReceipt } from '../treasury/receipt-save';
import { booksOf, invalidKey, letterhead, openLink, refuseOthers, shown, stillThere } from './outsider';

/** What an online payment is for. The amount is in `currency`. */
export interface Debt {
  contactId: number;
  amount: number;
  currency: string;
  projectId?: number;
  invoiceId?: number;
  installment?: { agreementId: number; number: number };
}
type Order = Debt & {
  businessKey: string;
  language: Language;
  reference: string;
  /**
   * The account that gets the money, and who pays it: both are settled when the payment begins, whatever becomes of
   * settings and records until it arrives.
   */
  bank?: { id: number; name: string };
  payer?: string;
  /** The rate of the day on which the payment was asked for. */
  currencyRate?: number;
};

/** The gateway's references that are in the books, kept beside their receipts so that both are stored or neither. */
bookTables('CREATE TABLE IF NOT EXISTS onlinePayment (reference TEXT PRIMARY KEY) STRICT, WITHOUT ROWID');
/** The link by which a payment was made: only there is the payer told that it has come. */
bookColumn('onlinePayment', 'keyHash', "TEXT NOT NULL DEFAULT ''");

const purpose = 'customer';
const leastAmount = 1000;

export const takesPayments = (books: YearContext, currency: string): boolean =>
  isPaidOnline(invoiceSetting.read(books), currency) && !books.year.closed;

/** The rate at which money is booked: for an invoice, the invoice's own. */
function homeRate(books: YearContext, { currency, invoiceId = 0 }: Debt): number {
  const own =
    findRate(currency, books.business.currency) ?? invoice.rows(books, [invoiceId]).get(invoiceId)?.currencyRate;
  return own ?? rateOf(books, currency);
}

/** Answers the gateway's page. The payer comes back to `page`, one of ours, and to no other. */
export function startPayment(books: YearContext, debt: Debt, page: string, callbackUrl: string): { url: string } {
  const { request, settings, business, language, payments } = books;
  const origins = [`${request.protocol}://${request.host}`, ...settings.clientOrigins];
  const own = [publicAddress(request, page), ...origins.map((origin) => new URL(page, origin).href)];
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
  const books = booksOf({ ...context, language: order.language }, order.businessKey);
  books.db.transaction(() => {
    const sql = 'INSERT OR IGNORE INTO onlinePayment (reference, keyHash) VALUES (?, ?)';
    if (books.db.run(sql, order.reference, hashOfKey(key)) === 0) return;
    book(books, order);
    invoiceSetting.set(books, { onlineInvoiceCredit: Math.max(invoiceSetting.read(books).onlineInvoiceCredit - 1, 0) });
  });
});

/**
 * Reads a page for whoever may come back to it from the gateway, and says besides whether the payment that the address
 * names has come by this very link. The payer learns that also when the link opens nothing any more.
 */
export function afterPayment<T extends object>(context: OpenContext, read: () => T): T & { paymentArrived?: boolean } {
  const { accounts, businesses, params, query } = context;
  if (!query['reference']) return read();
  const link = findPublicLink(accounts, params['key'], '');
  const sql = 'SELECT 1 FROM onlinePayment WHERE reference = ? AND keyHash = ?';
  const values = [String(query['reference']), hashOfKey(params['key'])];
  const paymentArrived = !!link && !!businesses.open(link.businessKey)?.get(sql, ...values);
  try {
    return { ...read(), paymentArrived };
  } catch (error) {
    throw paymentArrived && error instanceof Refusal ? new Refusal('Payment-Arrived-Link-Ended', 404) : error;
  }
}

/**
 * The account that gets an order's money, and its payer. One that was deleted meanwhile is made again under its name;
 * for a payer who was merged stands the contact that remains.
 */
function partiesOf(books: YearContext, { contactId, currency, ...order }: Order) {
  // Older orders don't have the names of their parties.
  const nameless = { id: 0, name: books.user.name };
  const { id, name } = order.bank ?? invoiceSetting.read(books).onlineInvoiceBank ?? nameless;
  const displayName = order.payer ?? books.user.name;
  const payerId = remainingContact(books.db, contactId);
  const [first] = category.all(books, ['type', '=', CategoryType.Contact], [{ selector: 'id' }]);
  return {
    bank:
      bank.rows(books, [id]).get(id) ??
      bank.all(books, [['name', '=', name], 'and', ['currency', '=', currency]])[0] ??
      bank.save(books, { name, currency }),
    payer:
      contact.rows(books, [payerId]).get(payerId) ??
      contact.all(books, ['displayName', '=', displayName])[0] ??
      contact.save(books, { displayName, category: first }),
  };
}

/**
 * Books money that has come. If its invoice or instalment is gone meanwhile, or has another contact, it goes to the
 * payer's account.
 */
function book(books: YearContext, order: Order): void {
  const { amount, currency, projectId = 0, invoiceId = 0, reference } = order;
  const { bank, payer } = partiesOf(books, order);
  const asked = invoice.rows(books, [invoiceId]).get(invoiceId);
  const paid = asked?.contact?.id === payer.id ? asked : null;
  const body = {
    dateTime: todayIn(books.year),
    description: books.user.name,
    currency,
    currencyRate: order.currencyRate ?? homeRate(books, order),
    project: paid?.project ?? project.rows(books, [projectId]).get(projectId) ?? null,
    transactions: [{ type: ReceiptTransactionType.Bank, bank, amount, reference }],
  };
  const onAccount = { receiptType2: ReceiptType.Receive, items: [{ contact: payer, amount }] };
  const ofInvoice = paid?.year === books.year.number && paid.currency === currency;
  const receipt = saveReceipt(books, ReceiptKind.Receipt, { ...body, ...(ofInvoice ? { invoice: paid } : onAccount) });
  const due = dueInstallment(books, { ...order, contactId: payer.id });
  if (due && toReceive(due.row, due.item) <= amount) payInstallment(books, due.row, due.item, receipt);
}

/** The instalment that a payment is asked for, as long as the contact still owes it. */
function dueInstallment(books: YearContext, { installment, contactId }: Pick<Debt, 'installment' | 'contactId'>) {
  if (!installment || agreement.rows(books, [installment.agreementId]).size === 0) return null;
  const row = findAgreement(books, installment.agreementId);
  if (row.contact!.id !== contactId) return null;
  const item = row.items.find(({ number, paid }) => number === installment.number && !paid);
  return item && row.status === InstallmentAgreementStatus.InProgress ? { row, item } : null;
}

function askedPayment(context: OpenContext, key: string) {
  const { link, books } = openLink(context, key, 'payment');
  if (link.installment) refuseOthers(link, stillThere(agreement.rows(books, [link.installment.agreementId])));
  const due = dueInstallment(books, link);
  const owed = !link.installment || (due && toReceive(due.row, due.item) === link.amount && !isGivenBack(due.row));
  const enablePayment = !!owed && takesPayments(books, books.business.currency);
  return { link, books, enablePayment, payer: stillThere(contact.rows(books, [link.contactId])) };
}

/** Whether a payment is among those of an instalment: when that was paid already, the money went to the account. */
function isPaidBy({ db }: YearContext, { id }: { id: number }, reference: string): boolean {
  const sql = `SELECT 1 FROM installmentReceipt AS part JOIN "receipt.transactions" AS line ON line.ownerId = receiptId
    WHERE installmentId = ? AND reference = ?`;
  return !!db.get(sql, id, reference);
}

function readPayment(context: OpenContext) {
  const { link, books, payer, enablePayment } = askedPayment(context, context.params['key']);
  const { installment } = link;
  const { reference } = context.query;
  const items = installment ? findAgreement(books, installment.agreementId).items : [];
  const item = items.find(({ number }) => number === installment!.number);
  return {
    business: letterhead(books.business),
    contact: shown(payer, 'displayName', 'imageKey'),
    amount: link.amount ?? 0,
    enablePayment,
    paid: !!item?.paid,
    isOnAccount: !!item && !!reference && !isPaidBy(books, item, reference),
    language: books.language,
    description: installment ? `${translators[books.language].translate('Installment')} ${installment.number}` : '',
  };
}
openRead('public/payment/:key', null, (context) => afterPayment(context, () => readPayment(context)));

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
    const { link, books, enablePayment } = askedPayment(context, key);
    refuse(!enablePayment && 'Online-Payment-Not-Offered');
    const amount = link.amount || sent.amount || 0;
    if (amount < leastAmount) throw fieldFault(books.language, 'Validation-Range-Min', 'Amount', leastAmount);
    const debt = { ...shown(link, 'contactId', 'projectId', 'installment'), amount, currency: books.business.currency };
    return startPayment(books, debt, `public/payment/${key}`, callbackUrl);
  },
  { perMinute: 30 },
);
