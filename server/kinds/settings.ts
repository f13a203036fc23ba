import { AccountType, ActionType } from '../../common/enums';
import { isPaidOnline } from '../../common/online-payment';
import { priceIn, type PriceListName } from '../../common/price-list';
import { longestSms } from '../../common/sms';
import type { BusinessContext, YearContext } from '../http/calls';
import { findMember, holds } from '../http/context';
import { defineSetting } from '../records/define-setting';
import { flag, link, list, number, text, texts } from '../records/fields';
import { bookTables } from '../store/book';
import { account } from './account';
import { bank } from './bank';
import { contact } from './contact';
import { titleNow } from './former-price-lists';

// ---------------------------------------------------------------------------------------------- exchange rates

export const currencyTable = defineSetting('currencyTable', {
  items: list({ from: text(3), to: text(3), rate: number() }, 500),
});

// ---------------------------------------------------------------------------------------------- invoices, stock, prices

export const invoiceSetting = defineSetting('invoiceSetting', {
  updateSalesPrice: flag(),
  updatePurchaseCost: flag(),
  allowNegativeQuantity: flag(true),
  hideZeroOrNegativeQuantity: flag(),
  allowAddDuplicateRows: flag(true),
  separateDraftInvoices: flag(),
  deleteDraftInvoiceAfterApprove: flag(),
  disableTax: flag(),
  allowSaveWhenNoCredit: flag(true),
  showLowSalesPriceAlert: flag(),
  showUpdateSalesPrice: flag(),
  showProfit: flag(),
  defaultContact: link(contact, { loose: true }),
  enableSerialNumber: flag(),
  serialNumberPlace: text(50, { initial: 'Description' }),
  hasSpecialCharactersInBarcodes: flag(),
  salesmanRequired: flag(),
  editTime: number(0, { range: [0, 100_000], label: 'Edit-Timeout' }),
  enableOnlineInvoice: flag(),
  onlineInvoiceBank: link(bank),
  // The payment gateway sets these, not the user.
  onlineInvoiceCredit: number(0, { own: true }),
  payPingAttached: flag(false, { own: true }),
  /** Who has connected it, and so gets the money. Older connections don't know. */
  payPingUserId: number(0, { own: true }),
});

/** Whether the gateway is still connected to the account of somebody who may no longer change the settings. */
export function isGatewayLeft({ accounts, business, db }: BusinessContext): boolean {
  const { payPingAttached, payPingUserId } = invoiceSetting.read({ db, business });
  if (!payPingAttached || payPingUserId === 0) return false;
  const member = findMember(accounts, payPingUserId, business.key);
  return !member || !holds(member, 'admin');
}

/** Whether customers can pay online in a currency, in the books of a year. */
export const takesPayments = (books: YearContext, currency: string): boolean =>
  isPaidOnline(invoiceSetting.read(books), currency) && !books.year.closed && !isGatewayLeft(books);

/** The minutes for which somebody may change an approved invoice. Who has no time of his or her own has the business's. */
export const editMinutes = (scope: Parameters<typeof invoiceSetting.read>[0], own = 0): number =>
  (own > 0 ? own : invoiceSetting.read(scope).editTime) || Infinity;

export const warehouseSetting = defineSetting('warehouseSetting', { allowNegativeQuantity: flag(true) });

export const productSetting = defineSetting('productSetting', {
  priceList: list({ title: text(100), currency: text(3) }, 100),
  barcodeTemplates: texts(100, 100, { moving: true }),
});

/**
 * Of a product's prices those in the currency that their lists have now, but for deleted lists. A product may have prices
 * under titles of its own. A list that says 0 has none for it.
 */
export function listedNow<P extends PriceListName & { price: number }>(
  scope: Parameters<typeof productSetting.read>[0],
  prices: P[],
): P[] {
  const { priceList } = productSetting.read(scope);
  const isOwn = (price: P) =>
    titleNow(scope, price.title) &&
    !priceList.some(({ title }) => priceIn([price], { title, currency: price.currency }));
  return prices.filter((price) => price.price > 0 && (priceIn(priceList, price) || isOwn(price)));
}

export const repeatedNotes = defineSetting('repeatedNotes', {
  notes: list({ title: text(100), value: text(4000) }, 1000),
});

// ---------------------------------------------------------------------------------------------- default accounts

const side = (type: AccountType) =>
  number(type, { among: [AccountType.AccountsReceivable, AccountType.AccountsPayable] });

/** The accounts on which money is booked when invoices are settled, and when contacts pay or are paid. */
export const accountSetting = defineSetting('accountSetting', {
  salesReceipt: side(AccountType.AccountsReceivable),
  salesReturnPayment: side(AccountType.AccountsReceivable),
  billPayment: side(AccountType.AccountsPayable),
  purchaseReturnReceipt: side(AccountType.AccountsPayable),
  contactReceipt: side(AccountType.AccountsReceivable),
  contactPayment: side(AccountType.AccountsPayable),
  salesReceiptAccount: link(account),
  salesReturnPaymentAccount: link(account),
  billPaymentAccount: link(account),
  purchaseReturnReceiptAccount: link(account),
  contactReceiptAccount: link(account),
  contactPaymentAccount: link(account),
});

// ---------------------------------------------------------------------------------------------- printing

const title = () => text(100);
const paper = () => text(20);
/** The captions of up to five boxes for signatures. */
const signatures = () => texts(5, 50);
/** The margins in millimetres: top, right, bottom, left, as in "10,10,10,10". */
const margins = () => text(20);
const footer = () => text(1000);

export const printSetting = defineSetting(
  'printSetting',
  {
    documentTitle: title(),
    documentPaperSize: paper(),
    showDocumentDateTime: flag(),
    showDocumentSignatures: flag(),
    documentSignatures: signatures(),
    documentMargins: margins(),
    documentFooter: footer(),
    receiptTitle: title(),
    receiptPaperSize: paper(),
    showReceiptDateTime: flag(),
    showReceiptSignatures: flag(),
    receiptSignatures: signatures(),
    receiptMargins: margins(),
    receiptFooter: footer(),
    showContactBalanceInReceipt: flag(),
    paymentTitle: title(),
    paymentPaperSize: paper(),
    showPaymentDateTime: flag(),
    showPaymentSignatures: flag(),
    paymentSignatures: signatures(),
    paymentMargins: margins(),
    paymentFooter: footer(),
    showContactBalanceInPayment: flag(),
    invoiceTitle: title(),
    invoicePaperSize: paper(),
    showInvoiceSignatures: flag(),
    invoiceSignatures: signatures(),
    invoiceMargins: margins(),
    invoiceFooter: footer(),
    draftInvoiceTitle: title(),
    draftInvoicePaperSize: paper(),
    showDraftInvoiceSignatures: flag(),
    draftInvoiceSignatures: signatures(),
    draftInvoiceMargins: margins(),
    draftInvoiceFooter: footer(),
    warehouseReceiptInTitle: title(),
    warehouseReceiptOutTitle: title(),
    showWarehouseReceiptSignatures: flag(),
    warehouseReceiptSignatures: signatures(),
    warehouseReceiptMargins: margins(),
    warehouseReceiptFooter: footer(),
    stockTakingTitle: title(),
    stockTakingPaperSize: paper(),
    showStockTakingDateTime: flag(),
    showStockTakingSignatures: flag(),
    stockTakingSignatures: signatures(),
    stockTakingMargins: margins(),
    stockTakingFooter: footer(),
    complexScript: flag(),
    showDateTime: flag(true),
    showFinancialYear: flag(true),
  },
  ActionType.PrintSetting,
);

// ---------------------------------------------------------------------------------------------- tax office

/** What the tax office's system asks of the business when invoices are sent to it. */
export const taxCollectSetting = defineSetting('taxCollectSetting', {
  /** The name of the business's tax memory at the tax office. */
  memoryId: text(20),
});

// ---------------------------------------------------------------------------------------------- text messages

const notice = () => text(longestSms);
/**
 * When a notice is sent, as days ahead and hours: "0-10,2-8" is on the day itself at 10 o'clock and two days before at
 * 8.
 */
const times = () => text(500);

export const smsSetting = defineSetting(
  'smsSetting',
  {
    templates: list({ name: text(100), template: notice() }, 200, { moving: true }),
    autoSendInvoice: flag(),
    invoiceTemplate: notice(),
    invoiceDueDateActive: flag(),
    invoiceDueDateTemplate: notice(),
    invoiceDueDateTimeFormat: times(),
    checkActive: flag(),
    checkTemplate: notice(),
    checkTimeFormat: times(),
    paidCheckActive: flag(),
    paidCheckTemplate: notice(),
    paidCheckTimeFormat: times(),
    paidCheckMobile: text(15),
    debtorsActive: flag(),
    debtorsTemplate: notice(),
    debtorsTimeFormat: times(),
    installmentActive: flag(),
    installmentTemplate: notice(),
    installmentTimeFormat: times(),
    birthDateActive: flag(),
    birthDateTemplate: notice(),
    birthDateTimeFormat: times(),
    weddingDateActive: flag(),
    weddingDateTemplate: notice(),
    weddingDateTimeFormat: times(),
    membershipDateActive: flag(),
    membershipDateTemplate: notice(),
    membershipDateTimeFormat: times(),
  },
  ActionType.SmsSetting,
);

// ---------------------------------------------------------------------------------------------- lists kept under a key

bookTables('CREATE TABLE IF NOT EXISTS keyedSetting (key TEXT PRIMARY KEY, value TEXT NOT NULL) STRICT');
