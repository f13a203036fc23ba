/*
 * Declares the settings of a business in groups, and the calls that read and write them.
 * defineSetting turns a table of fields with their presets into a group, whose answer serves the
 * read calls and whose update merges what is sent into what is stored. settingCalls joins the two
 * where a plain read and update will do, and the other groups declare their calls one by one. The
 * lists at the end work without groups: they are rows of keyedSetting, and settingOwners decides
 * whether a row is shared or a member's own.
 */
import { Type } from '../../../common/calls/schema';
import { AccessLimitationType, AccountType, ActionType, DetailType, EntryType } from '../../../common/enums';
import { isRate } from '../../../common/money';
import { type SettingKey, settingKeys, settingOwners } from '../../../common/setting-keys';
import { longestSms, mobileOf } from '../../../common/sms';
import { businessAction, businessQuery, businessRead, type BusinessContext } from '../../http/calls';
import { holds } from '../../http/context';
import { notAllowed, Refusal, refuse } from '../../http/refusal';
import { account } from '../../kinds/account';
import { anyRecord, inClosedYear } from '../../records/define-record';
import { defineSetting, type Setting } from '../../records/define-setting';
import { textOf } from '../../records/faults';
import { flag, link, list, number, text, texts } from '../../records/fields';
import { bookTables } from '../../store/book';
import { bank } from '../masterdata/bank';
import { contact } from '../masterdata/contact';

/** Reads and writes one group of settings: everybody needs them, administrators change them. */
function settingCalls(
  setting: Setting,
  read: string,
  update: string,
  check?: (context: BusinessContext) => void,
): void {
  businessRead(`setting/${read}`, null, (context) => setting.answer(context));
  businessAction(
    `setting/${update}`,
    'admin',
    anyRecord,
    (context, body) =>
      context.db.transaction(() => {
        // The update comes first, since a request may carry just some of the fields and check has
        // to judge the group as it then stands. A refusal thrown by check leaves the transaction
        // and takes the update back with it.
        const saved = setting.update(context, body);
        check?.(context);
        return saved;
      }),
    inClosedYear,
  );
}

// ---------------------------------------------------------------------------------------------- exchange rates

export const currencyTable = defineSetting('currencyTable', {
  items: list({ from: text(3), to: text(3), rate: number() }, 500),
});
businessRead('setting/getCurrencyTable', null, (context) => currencyTable.answer(context));
businessAction(
  'setting/setCurrencyTable',
  'admin',
  Type.Object({ items: Type.Array(Type.Object({ rate: Type.Unknown() })) }),
  (context, body) => {
    // The schema leaves rate open, so it is judged here. One bad rate, such as 0, refuses the
    // whole table before anything is stored.
    if (!body.items.every(({ rate }) => isRate(rate))) throw new Refusal('Invalid-Data');
    return currencyTable.update(context, body);
  },
  inClosedYear,
);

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
  // The payment gateway sets them.
  onlineInvoiceCredit: number(0, { own: true }),
  payPingAttached: flag(false, { own: true }),
});
// userDefaultContact is no field of the group. It is worked out for the member who asks, so two
// members may get different answers, while defaultContact is stored once for the business.
businessRead('setting/getInvoiceSetting', null, (context) => ({
  ...invoiceSetting.answer(context),
  userDefaultContact: memberContact(context),
}));
businessAction(
  'setting/updateInvoiceSetting',
  'admin',
  anyRecord,
  (context, body) => invoiceSetting.update(context, body),
  inClosedYear,
);

/** The contact that new invoices of this member begin with. */
function memberContact(context: BusinessContext) {
  // The preset lies as JSON in the first code of the member's limitation, for instance {"id": 12}.
  const preset = context.member.limitations.find(({ type }) => type === AccessLimitationType.DefaultContact)?.codes[0];
  // Without a preset the id is 0, and a preset that lacks an id gives NaN. Neither is above 0, so
  // the next line answers null without a lookup.
  const id = preset ? Number((JSON.parse(preset) as { id?: unknown }).id) : 0;
  return (id > 0 && contact.rows(context, [id]).get(id)) || null;
}

/** Stock takings and warehouse receipts read barcodes as invoices do. */
businessRead('setting/getStocktakingSetting', null, (context) => {
  const { hasSpecialCharactersInBarcodes } = invoiceSetting.read(context);
  return { hasSpecialCharactersInBarcodes };
});

/**
 * Kept apart from the flag of the same name in invoiceSetting: changing one leaves the other as it
 * is.
 */
export const warehouseSetting = defineSetting('warehouseSetting', { allowNegativeQuantity: flag(true) });
settingCalls(warehouseSetting, 'getWarehouseSetting', 'updateWarehouseSetting');

export const productSetting = defineSetting('productSetting', {
  priceList: list({ title: text(100), currency: text(3) }, 100),
  barcodeTemplates: texts(100, 100),
});
businessRead('setting/getProductSetting', null, (context) => productSetting.answer(context));
// Hands barcodeTemplates alone to the update, so the price list in the same group keeps its value.
businessAction(
  'setting/updateBarcodeTemplates',
  'admin',
  Type.Array(Type.String()),
  (context, barcodeTemplates) => productSetting.update(context, { barcodeTemplates }),
  inClosedYear,
);

export const repeatedNotes = defineSetting('repeatedNotes', {
  notes: list({ title: text(100), value: text(4000) }, 1000),
});
// Answers the bare list, and the call below wraps a bare list into the group again, so callers do
// not see the group around it.
businessRead('setting/getInvoiceRepeatedNoteList', null, (context) => repeatedNotes.read(context).notes);
// Whoever writes invoices keeps the notes that repeat.
businessAction(
  'setting/setInvoiceRepeatedNoteList',
  null,
  Type.Array(anyRecord),
  (context, notes) => repeatedNotes.update(context, { notes }),
  inClosedYear,
);

// ---------------------------------------------------------------------------------------------- default accounts

const side = (type: AccountType) =>
  number(type, { among: [AccountType.AccountsReceivable, AccountType.AccountsPayable] });

/** What is booked when invoices are settled and when contacts pay or are paid. */
export const accountSetting = defineSetting(
  'accountSetting',
  {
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
  },
  ActionType.FinancialSetting,
);
settingCalls(accountSetting, 'getAccountSettings', 'updateAccountSettings', (context) => {
  // The fields made by side hold numbers and drop out here, which leaves the six linked accounts.
  // typeof null is 'object' too, so accounts that are not chosen stay in as null, and both lines
  // below must allow for that.
  const chosen = Object.values(accountSetting.read(context)).filter((value) => typeof value === 'object');
  // For null, one?.entryType is undefined, which differs from None, so an account that is not
  // chosen passes.
  refuse(chosen.some((one) => one?.entryType === EntryType.None) && 'Account-Takes-No-Entries');
  refuse(chosen.some((one) => one && one.detailType !== DetailType.Contact) && 'Default-Account-Needs-Contact');
});
// Takes nothing from the context, so the answer is the same whatever a business has stored.
businessRead('setting/getDefaultAccountSettings', null, () => accountSetting.unset);

// ---------------------------------------------------------------------------------------------- printing

const title = () => text(100);
/**
 * A function, like the helpers around it, so that a bound is written once: the 20 here holds for
 * documentPaperSize as well as for invoicePaperSize.
 */
const paper = () => text(20);
/** Up to five boxes with their captions. */
const signatures = () => texts(5, 50);
/** Top, right, bottom and left in millimetres: "10,10,10,10". */
const margins = () => text(20);
const footer = () => text(1000);

/**
 * The kinds of print do not share one set of fields. Warehouse receipts, for example, have two
 * titles and no paper size, and invoices have no date flag of their own.
 */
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
settingCalls(printSetting, 'getPrintSetting', 'updatePrintSetting');

// ---------------------------------------------------------------------------------------------- tax office

/** What the tax office's system asks for when invoices are sent to it. */
export const taxCollectSetting = defineSetting('taxCollectSetting', {
  /** Names the business's tax memory there. */
  memoryId: text(20),
});
settingCalls(taxCollectSetting, 'getTaxCollectSetting', 'updateTaxCollectSetting');

// ---------------------------------------------------------------------------------------------- text messages

const notice = () => text(longestSms);
/** "0-10,2-8": on the day itself at 10 o'clock, two days before at 8. */
const times = () => text(500);

/**
 * Each notice has a switch and a template, and those other than autoSendInvoice have times as
 * well. paidCheckMobile is the one phone number kept here.
 */
export const smsSetting = defineSetting(
  'smsSetting',
  {
    templates: list({ name: text(100), template: notice() }, 200),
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
settingCalls(smsSetting, 'getSmsSetting2', 'updateSmsSetting2', (context) => {
  const { paidCheckActive, paidCheckMobile: mobile } = smsSetting.read(context);
  // The number is judged while notices of paid cheques are switched on, and a missing one passes.
  // A wrong one is quoted in the refusal, in the language of the request.
  refuse(paidCheckActive && mobile && !mobileOf(mobile) && textOf(context.language, 'Sms-Wrong-Number', mobile));
});
// Takes the list of templates by itself, so the switches and times keep their values.
businessAction(
  'setting/saveSmsTemplates',
  'admin',
  Type.Array(anyRecord),
  (context, templates) => smsSetting.update(context, { templates }),
  inClosedYear,
);

// ---------------------------------------------------------------------------------------------- lists kept under a key

bookTables('CREATE TABLE IF NOT EXISTS keyedSetting (key TEXT PRIMARY KEY, value TEXT NOT NULL) STRICT');

/**
 * A key outside settingKeys fails the schema and so cannot reach the table.
 */
const key = Type.Union(settingKeys.map((one) => Type.Literal(one)));
const keys = Type.Array(key, { maxItems: settingKeys.length });

/** A member's own list lies under his or her id, which no request names. */
const storedKey = ({ user }: BusinessContext, key: SettingKey) =>
  settingOwners[key] === 'member' ? `${key}-${user.id}` : key;

// Answers in the order of the request, with one entry for each key asked for, so a caller may pair
// the two lists by position.
businessQuery('setting/getSettings', null, Type.Object({ keys }), (context, { keys }) =>
  keys.map((key) => {
    // storedKey picks the row. If user 7 asks for quickAccess and quickAccessCustom, the rows read
    // are quickAccess and quickAccessCustom-7. A key without a row still gets an entry.
    const sql = 'SELECT value FROM keyedSetting WHERE key = ?';
    return { key, value: context.db.get<{ value: string }>(sql, storedKey(context, key))?.value ?? '' };
  }),
);
businessAction(
  'setting/setSettings',
  null,
  Type.Object({ keys, values: Type.Array(Type.String({ maxLength: 500_000 })) }),
  (context, { keys, values }) => {
    const { db } = context;
    // Keys and values belong together by position. With fewer values than keys, some key would
    // have nothing to store.
    if (keys.length !== values.length) throw new Refusal('Invalid-Data');
    // A single key of the administrators is enough to refuse a member who is not one, even when
    // the other keys are the member's own. The check stands before the first write, so a refused
    // request changes nothing.
    if (keys.some((key) => settingOwners[key] === 'admins') && !holds(context, 'admin')) throw notAllowed();
    db.transaction(() =>
      keys.forEach((key, place) =>
        db.run('INSERT OR REPLACE INTO keyedSetting VALUES (?, ?)', storedKey(context, key), values[place]),
      ),
    );
  },
  inClosedYear,
);
