/*
 * Lets the contact of an invoice read it through a link and start to pay it online. Both requests
 * go through openInvoice, which finds the invoice in the year of its link and decides whether
 * payment is offered. The read adds receipts, title and notices about a payment just made, whose
 * receipt id comes from afterPayment. The action checks the offer, the amount and the warning
 * again before it hands the debt to startPayment.
 */
import { CheckStatus, InvoiceStatus, InvoiceType } from '../../../common/enums';
import { isFixedPair } from '../../../common/money';
import { type OpenContext, openAction, openRead } from '../../http/calls';
import { refuse } from '../../http/refusal';
import { invoiceSetting, printSetting, takesPayments } from '../../kinds/settings';
import { translators } from '../../texts';
import { type Invoice, invoice, owedOf } from '../invoices/invoice';
import { linkedInvoice } from '../invoices/sending';
import type { ReadScope } from '../../records/fields';
import { type Receipt, receipt, receiptsOfInvoice } from '../treasury/receipt';
import { afterPayment, hasOverpaid, owesAnything, owesLess, refuseUnwarned, startPayment } from './online-payment';
import { booksOf, invalidKey, letterhead, openLink, refuseOthers, shown, stillThere } from './outsider';

/** The invoice that was made of a draft, if any: the link that the contact got with the draft leads there. */
function invoiceMadeOf({ db }: ReadScope, id: number): number {
  // Tells three cases apart. No row means that the record is gone. A draft gives its approvedAs,
  // which may be null, and any other invoice gives 0. The row itself is truthy in the last two
  // cases, whatever its value, and that decides which column is searched next.
  const draft = db.get<{ approvedAs: number | null }>(
    `SELECT iif(status = ${InvoiceStatus.Draft}, approvedAs, 0) AS approvedAs FROM invoice WHERE id = ?`,
    id,
  );
  // A draft 12 with approvedAs 40 leads to invoice 40. If record 12 is gone, the invoice whose
  // draftId is 12 is taken, the one with the highest id if there are several.
  const sql = `SELECT id FROM invoice WHERE ${draft ? 'id' : 'draftId'} = ? ORDER BY id DESC`;
  // A null approvedAs equals no id in SQL, so a draft that hasn't been approved falls back to its
  // own id. So does a draft whose invoice no longer exists, and a missing record that left no
  // successor: stillThere in openInvoice has to deal with that one.
  return db.get<{ id: number }>(sql, draft ? draft.approvedAs : id)?.id ?? id;
}

/**
 * The link names a year, and the invoice is read in the books of that year, not in those that
 * openLink gives. Callers must go on with the books answered here, since receipts, settings and
 * amounts owed are asked of them.
 */
function openInvoice(context: OpenContext, key: string) {
  const { link, books } = openLink(context, key, 'invoice');
  const linked = linkedInvoice(books, key);
  if (!linked) throw invalidKey();
  const ofItsYear = booksOf(books, link.businessKey, link.yearNumber);
  const { id } = stillThere(invoice.rows(ofItsYear, [invoiceMadeOf(books, linked.invoiceId)]));
  const row = invoice.get(ofItsYear, id);
  refuseOthers(link, row);
  // An approved invoice with nothing left to pay isn't open, so payment is no longer offered once
  // toPay has come down to 0.
  const isOpen = row.status === InvoiceStatus.Approved && row.toPay > 0;
  const isAsked = linked.enablePayment && row.invoiceType === InvoiceType.Sales && isOpen;
  // isOnAccount tells the payer that the money will go to the account, as book() in the payment
  // orders does for an invoice of another year than the one it books in. It doesn't ask
  // takesPayments, so it can be true where enablePayment is false.
  return {
    books: ofItsYear,
    row,
    enablePayment: isAsked && takesPayments(ofItsYear, row.currency),
    isOnAccount: isAsked && ofItsYear.year.closed,
  };
}

/** Whether the account has paid some of an invoice that may be paid here. */
const isPaidOnAccount = ({ books, row, enablePayment }: ReturnType<typeof openInvoice>) =>
  enablePayment &&
  isFixedPair(row.currency, books.business.currency) &&
  owesLess(owedOf(books, row) * row.currencyRate, row.toPay * row.currencyRate);

/**
 * Fields are picked by name at each level, so one that is added to the invoice, its contact or its
 * lines stays untold until it is listed here.
 */
const forItsContact = (row: Invoice) => ({
  ...shown(row, 'number', 'status', 'dateTime', 'dueDate', 'reference', 'contactTitle', 'note', 'currency'),
  ...shown(row, 'currencyRate', 'freight', 'others', 'totalAmount'),
  ...shown(
    row,
    'paidAmount',
    'byInstallments',
    'onAccount',
    'paidSince',
    'awaitsInstallments',
    'remaining',
    'toPay',
    'paid',
  ),
  contact: shown(
    row.contact,
    'code',
    'displayName',
    'country',
    'state',
    'city',
    'address',
    'postalCode',
    'phone',
    'mobile',
    'fax',
    'email',
    'nationalCode',
  ),
  project: shown(row.project, 'title'),
  salesman: shown(row.salesman, 'name'),
  items: row.items.map((line) => ({
    ...shown(
      line,
      'description',
      'quantity',
      'unit',
      'unitPrice',
      'discount',
      'tax',
      'serialNumbers',
      'amount',
      'totalAmount',
    ),
    product: shown(
      line.product,
      'id',
      'productType',
      'code',
      'name',
      'mainUnit',
      'subUnit',
      'conversionFactor',
      'imageKey',
    ),
  })),
});

/**
 * The way of a payment, and neither the business's own accounts and desks, which some members don't know either, nor
 * anybody but the invoice's own contact. Whoever pays online knows the account for that.
 */
const howItWasPaid = (receipt: Receipt, { contact }: Invoice, online: { id: number } | null) => ({
  ...shown(receipt, 'number', 'amount', 'currency'),
  dateTime: receipt.paidOn ?? receipt.dateTime,
  transactions: receipt.transactions.map((line) => {
    // A line without a contact counts as the reader's own and keeps its reference. If the invoice
    // has no contact, a line that has one is somebody else's.
    const isOthers = line.contact && line.contact.id !== contact?.id;
    return {
      ...shown(line, 'type', 'amount'),
      reference: isOthers ? '' : line.reference,
      bank: line.bank?.id === online?.id ? shown(line.bank, 'name') : null,
      check: shown(line.check, 'number', 'paidCheck', 'status', 'laterStatus'),
      contact: isOthers ? null : shown(line.contact, 'displayName'),
    };
  }),
});

/** Whether a receipt has a cheque of the invoice's contact that came back: its amount is owed on the account again. */
const hasOwedCheck = ({ transactions }: Receipt, { contact }: Invoice) =>
  transactions.some(
    ({ check }) => check?.payer?.id === contact?.id && (check?.laterStatus ?? check?.status) === CheckStatus.Refunded,
  );

/**
 * The receipt id is that of a payment the reader has just made. Where it matches no receipt,
 * payment is undefined, and both paidOnAccount and paidTooMuch are false.
 */
function readInvoice(context: OpenContext, receiptId: number) {
  const opened = openInvoice(context, context.params['key']);
  const { books, row, enablePayment, isOnAccount } = opened;
  const payment = receipt.rows(books, [receiptId]).get(receiptId);
  const { invoiceTitle, draftInvoiceTitle } = printSetting.read(books);
  const { onlineInvoiceBank } = invoiceSetting.read(books);
  // An empty title in the settings falls back to the translated word, in the language of the
  // books. The title is answered for sales invoices only.
  const draftTitle = draftInvoiceTitle || translators[books.language].translate('Draft-Invoice');
  const title = row.status === InvoiceStatus.Draft ? draftTitle : invoiceTitle;
  const receipts = receiptsOfInvoice(books, row);
  // A cheque that came back is reported only while the contact still owes something, for it may
  // have been made good since. paidOnAccount is true when the receipt exists but isn't tied to
  // this invoice, which is how book() leaves money that it couldn't put on the invoice.
  return {
    business: letterhead(books.business),
    invoice: forItsContact(row),
    receipts: receipts.map((one) => howItWasPaid(one, row, onlineInvoiceBank)),
    owesCheck: receipts.some((one) => hasOwedCheck(one, row)) && owesAnything(books, row.contact!.id),
    enablePayment,
    owesLess: isPaidOnAccount(opened),
    isOnAccount,
    paidOnAccount: !!payment && payment.invoice?.id !== row.id,
    paidTooMuch: !!payment && hasOverpaid(books, row.contact!.id),
    invoiceType: row.invoiceType,
    language: books.language,
    invoiceTitle: row.invoiceType === InvoiceType.Sales ? title : '',
  };
}
openRead('public/invoice/:key', null, (context) =>
  afterPayment(context, (receiptId) => readInvoice(context, receiptId)),
);

openAction(
  'public/startInvoicePayment',
  null,
  (context, { key, callbackUrl, amount, ...told }) => {
    // The invoice is opened anew, since it may have been paid, changed or closed to payment after
    // the page was read.
    const opened = openInvoice(context, key);
    const { books, row, enablePayment } = opened;
    refuse(!enablePayment && 'Online-Payment-Not-Offered');
    // The amount sent is the one that the payer saw. If the page said 500 and 200 has been paid
    // since, toPay is 300 and the payment is refused instead of starting with another sum. A
    // request without an amount passes.
    refuse((amount ?? row.toPay) !== row.toPay && 'Invoice-Amount-Has-Changed');
    refuseUnwarned(told, { owesLess: isPaidOnAccount(opened) });
    // The debt is made of the invoice's own values, so what the request says never sets the
    // contact, the amount or the currency.
    const debt = { contactId: row.contact!.id, invoiceId: row.id, amount: row.toPay, currency: row.currency };
    return startPayment(books, debt, `public/invoice/${key}`, callbackUrl);
  },
  { perMinute: 30 },
);
