/*
 * Builds the table that maps the path of a report call to the body it takes and, where stated, the
 * answer it gives. Small schemas come first and are spread into larger bodies, which `get`, `post`
 * and `postAs` turn into entries. A report's print and export calls mostly share one constant,
 * with `layout` added for print, so a change to such a constant reaches both files and sometimes
 * the screen's call too. Three groups of entries are merged at the end into `reports`; `taxpayer`
 * is exported besides, as the detail of one export.
 */
import { DetailType, InvoiceType, ProductType } from '../enums';
import type { Page } from '../filter';
import type { Permission } from '../permission';
import type { JournalItem, LedgerLine } from '../report-periods';
import type { SubAccountBalance } from '../reports/account-balance';
import { type BalanceIn, ContactCardTab } from '../reports/contact-card';
import type { ContactInvoices } from '../reports/invoice-lines';
import type { JournalLine } from '../reports/journal-line';
import type { BalanceSheet, CapitalRow, ProfitAndLoss } from '../statements';
import { answer, get, post, postAs } from './describe';
import { day, gridOptions, layout, loadOptions, option, optional, period, range, scope } from './parts';
import { Type } from './schema';

/**
 * Takes 0 and negative integers too; bodies that need a real record set `minimum: 1` themselves.
 * Sharing the object is harmless, because `Type.Optional` marks a copy and leaves this one
 * required.
 */
const id = Type.Integer();
/**
 * An empty list passes, so a page with nothing expanded sends `[]` rather than leaving the member
 * out.
 */
const ids = Type.Array(id);
/**
 * Both ends are included: `among(0, 2)` takes 0, 1 and 2 but refuses 3 and 1.5. It is called while
 * the module loads, so it has to stand above its first use.
 */
const among = (minimum: number, maximum: number) => Type.Integer({ minimum, maximum });

/** 0 all documents, 1 those written by hand, 2 the others. */
const status = among(0, 2);
/**
 * Serves both the journal and its aggregation. `status` stays out because the aggregation has no
 * such filter; the files of `journal1` add it themselves as optional.
 */
const journalLines = { ...range, loadOptions: optional(loadOptions) };
/**
 * For the files of `journal2`, where `status` must be sent, unlike in those of `journal1`. The
 * call for the screen takes just the range and the status, without type, level or grid.
 */
const journalPeriods = { ...range, status, type: Type.Integer(), level: Type.Integer(), gridOptions };
/** Unless the account is asked for `alone`, the lines on those below it are among its own. */
const ledger = { ...scope, accountId: id, alone: Type.Optional(Type.Boolean()), detailId: id };
/**
 * The ledger's files may come without a grid. `ledger` itself stays free of it, since
 * `report/getTransactions` spreads that one.
 */
const ledgerInGrid = { ...ledger, gridOptions: Type.Optional(gridOptions) };
/**
 * The files take several accounts at once, while the screen asks for one at a time through
 * `accountOfLedger`. Both `ledger2` and `ledgerAggregation` use this pair, so a new member here
 * appears in four file calls.
 */
const ledgerByPeriods = { ...range, accountIds: ids, period: option(Type.Integer()) };
/**
 * An account must be named here: 0 is refused, though the plain `id` in `ledger` lets it through.
 */
const accountOfLedger = { ...range, accountId: Type.Integer({ minimum: 1 }) };
/**
 * Shared by the print and the export of the trial balance; the screen sends `scope` alone.
 * `expanded` carries ids of the rows that are open, which the server can't know otherwise.
 */
const balances = {
  ...scope,
  /** 1 leaves out accounts without a balance, 2 those without turnover, 3 those without both. */
  viewType: Type.Integer(),
  /** From 11 on, one level alone. */
  level: Type.Integer(),
  expanded: ids,
  gridOptions,
};
/**
 * Both files of the account explorer need the grid's options, as `gridOptions` is not wrapped as
 * optional here.
 */
const accountsBelow = { ...scope, accountId: id, gridOptions };
/**
 * The balance sheet and the profit and loss statement are fetched for a period alone. Their files
 * also send which rows are open, and `expanded` must be there even when it is empty.
 */
const tree = { ...period, expanded: ids };

/**
 * Where an entry spreads a constant and then names a member again, the later one wins, so `layout`
 * at the end would replace a member of the same name. Keep that order when adding fields.
 */
const accounting = {
  'report/getFavorite': get(answer<Permission[]>()),
  'report/setFavorite': postAs(Type.Array(id, { maxItems: 100 })),

  'report/balanceSheet': post(period, answer<BalanceSheet>()),
  'print/balanceSheet': post({ ...tree, ...layout }),
  'export/balanceSheet': post(tree),
  'report/profitAndLossStatement': post(period, answer<ProfitAndLoss>()),
  'print/profitAndLoss': post({ ...tree, ...layout }),
  'export/profitAndLoss': post(tree),
  'report/capitalStatement': get(answer<CapitalRow[]>()),
  'print/capitalStatement': post(layout),
  'export/capitalStatement': post({}),

  'report/journal1': post(journalLines, answer<Page<JournalLine>>()),
  'print/journal1': post({ ...journalLines, status: optional(status), ...layout }),
  'export/journal1': post({ ...journalLines, status: optional(status) }),
  'report/journal2': post({ ...range, status }, answer<{ items: JournalItem[] }>()),
  'print/journal2': post({ ...journalPeriods, documentTemplate: optional(Type.Boolean()), ...layout }),
  'export/journal2': post(journalPeriods),
  'report/journalAggregation': post(journalLines, answer<Page<JournalLine>>()),
  'print/journalAggregation': post({ ...journalLines, ...layout }),
  'export/journalAggregation': post(journalLines),

  // With `isDownload`, somebody takes the whole year with him, and this is the first of it.
  'report/getTransactions': post({ ...ledger, isDownload: Type.Optional(Type.Boolean()) }),
  'print/ledger': post({ ...ledgerInGrid, suppressBeginningBalance: optional(Type.Boolean()), ...layout }),
  'export/ledger': post(ledgerInGrid),
  'report/ledger2Accounts': post(range),
  'report/ledger2': post(accountOfLedger, answer<LedgerLine[]>()),
  'print/ledger2': post({ ...ledgerByPeriods, ...layout }),
  'export/ledger2': post(ledgerByPeriods),
  'report/ledgerAggregationAccounts': post(range),
  'report/ledgerAggregation': post(accountOfLedger, answer<LedgerLine[]>()),
  'print/ledgerAggregation': post({ ...ledgerByPeriods, ...layout }),
  'export/ledgerAggregation': post(ledgerByPeriods),

  'report/getTrialBalance': post(scope),
  'print/trialBalance': post({ ...balances, columns: optional(Type.Integer()), ...layout }),
  'export/trialBalance': post(balances),
  'print/exploreAccounts': post({ ...accountsBelow, ...layout }),
  'export/exploreAccounts': post(accountsBelow),
  'report/subAccountBalances': post(
    {
      ...period,
      detailType: among(DetailType.Contact, DetailType.Product),
      detailId: Type.Integer({ minimum: 1 }),
    },
    answer<SubAccountBalance[]>(),
  ),
};

/**
 * The base of the contact card's calls: the screen sends it as it is, and `contactTab` adds the
 * grid for the files.
 */
const contact = { ...period, contactId: id };
/** Filters and order are those of the grid of a tab. */
const contactTab = { ...contact, loadOptions: gridOptions };
/**
 * Takes three capitals or nothing: "EUR" and "" pass, "eur" and "EU" don't.
 * `report/getContactBalance` uses it bare, so there the member must be sent, if only as an empty
 * string.
 */
const currencyCode = Type.String({ pattern: '^([A-Z]{3})?$' });
/** Narrows a contact's lines to one currency. */
const currency = optional(currencyCode);
/**
 * The screen's product card needs no more than this; the choice of unit and the grid come in with
 * `productInUnit`.
 */
const product = { ...period, productId: id };
/**
 * `showSubUnit` has to be sent as true or false, since a missing member fails the check.
 */
const productInUnit = { ...product, showSubUnit: Type.Boolean(), gridOptions };
/**
 * One body for the files of banks, cash and petty cash; the path tells which kind of holder `id`
 * belongs to. The files are bound to a period, whereas the screen's calls send just the id.
 */
const ofHolder = { ...period, id, gridOptions };
const inventory = { ...period, type: Type.Integer(), gridOptions };
const debtors = { ...range, type: Type.Integer(), gridOptions };
/** `userId` is a member's e-mail address or phone number, or empty for all. */
const log = { start: day, end: day, userId: Type.String({ maxLength: 200 }) };

/** How contacts, products, projects and the holders of money stand. */
const cards = {
  /** `view` is the `type` of the files. */
  'report/getDebtorsCreditors': post({ ...range, view: option(Type.Integer()), loadOptions: option(loadOptions) }),
  'print/debtorsCreditors': post({ ...debtors, ...layout }),
  'export/debtorsCreditors': post(debtors),
  'report/getContactCard': post(contact),
  'report/getContactBalance': post(
    { contactId: id, currency: currencyCode, dateTime: option(day) },
    answer<BalanceIn>(),
  ),
  'print/contactCard': post({ ...contactTab, tab: Type.Integer(), currency, ...layout }),
  'print/contactCardCheck': post({ ...contactTab, ...layout }),
  'export/contactCard': post({ ...contactTab, currency, tab: Type.Enum(ContactCardTab) }),
  'report/getProductCard': post(product),
  'print/productCard': post({ ...productInUnit, tab: Type.Integer(), ...layout }),
  /** All tabs are exported; `tab` is the one that the grid shows. */
  'export/productCard': post({ ...productInUnit, tab: optional(Type.Integer()) }),
  'report/getProjectCard': post(period),
  'report/getInventory': post(period),
  'print/inventory': post({ ...inventory, ...layout }),
  'export/inventory': post(inventory),
  // The lines of the whole year.
  'report/getBankTransactions': post({ id }),
  'print/bankTransactions': post({ ...ofHolder, ...layout }),
  'export/bankTransactions': post(ofHolder),
  'report/getCashTransactions': post({ id }),
  'print/cashTransactions': post({ ...ofHolder, ...layout }),
  'export/cashTransactions': post(ofHolder),
  'report/getPettyCashTransactions': post({ id }),
  'print/pettyCashTransactions': post({ ...ofHolder, ...layout }),
  'export/pettyCashTransactions': post(ofHolder),
  'report/getUserLog': post({ ...log, loadOptions }),
  'export/userLog': post({ ...log, loadOptions: optional(loadOptions) }),
};

/**
 * `salesmanId` may be left out here, but `bySalesman` requires it.
 */
const ofSalesman = { ...period, salesmanId: Type.Optional(id) };
/**
 * Zero is added by hand beside the members of the enum. `Type.Enum` keeps their values and drops
 * the numeric keys that TypeScript adds for looking names up.
 */
const productType = Type.Union([Type.Literal(0), Type.Enum(ProductType)]);
/**
 * Sales and purchases share this body, so the purchase files accept a `salesmanId` as well.
 */
const byProduct = { ...ofSalesman, type: productType, gridOptions };
/**
 * Zero passes and -1 is refused.
 */
const ofProduct = { ...period, productId: Type.Integer({ minimum: 0 }) };
/**
 * The files tell sales from purchases by their path; the screen has one path for both and sends
 * `sales` instead.
 */
const linesOfProduct = { ...ofProduct, gridOptions };
const profit = { ...period, contactId: id };
/**
 * The bounds are the numbers of two enum members, so whatever lies between them passes too.
 * Renumbering `InvoiceType` would change what this call accepts.
 */
const byContact = { ...period, invoiceType: among(InvoiceType.Sales, InvoiceType.PurchaseReturn) };
const bySalesman = { ...period, invoiceType: Type.Integer(), salesmanId: id, loadOptions: optional(loadOptions) };
/**
 * Kept apart from `taxReport` because `export/ttms` takes the same two filters without its period,
 * grid or aggregation.
 */
const taxed = { contactType: among(0, 2), taxType: among(0, 2) };
/**
 * These filters go with the files alone; the screen's call sends just the period.
 */
const taxReport = { ...period, ...taxed, invoiceType: Type.Integer(), aggregation: among(0, 2), gridOptions };

/**
 * The maximum comes first: `text(11, 10)` takes 10 or 11 characters, `text(10, 10)` exactly ten,
 * and `text(100)` also an empty string. Empty is not the same as missing: no member of `taxpayer`
 * is optional, so each must be sent.
 */
const text = (maxLength: number, minLength = 0) => Type.String({ minLength, maxLength });
/** What a taxpayer says of himself, by the names that the tax office has for it. */
export const taxpayer = Type.Object({
  year: among(1390, 1490),
  season: among(1, 4),
  companyNameField: text(100, 5),
  oldEconomicNoField: text(100),
  newEconomicNoField: text(100),
  nationalCodeField: text(11, 10),
  taxPayerTypeField: Type.String({ pattern: '^[12]$' }),
  postalCodeField: text(10, 10),
  telCodeField: text(4, 3),
  telNoField: text(20, 3),
  faxNoField: text(100),
  registrationNoField: text(100),
  address: text(1000),
  shahrCode: Type.Integer({ minimum: 1 }),
  edareKolCode: Type.Integer({ minimum: 1 }),
  userName: text(25),
  sabteNam: among(0, 2),
  moadyName: text(200, 1),
  mobileNo: text(11),
  tabeiat: among(0, 1),
});

/** What approved invoices come to. An id of 0 means all. */
const trade = {
  'report/getSalesByProduct': post(ofSalesman),
  'print/salesByProduct': post({ ...byProduct, ...layout }),
  'export/salesByProduct': post(byProduct),
  'report/getPurchaseByProduct': post(ofSalesman),
  'print/purchaseByProduct': post({ ...byProduct, ...layout }),
  'export/purchaseByProduct': post(byProduct),
  'report/getInvoiceItems': post({ ...ofProduct, sales: Type.Boolean() }),
  'print/salesByInvoice': post({ ...linesOfProduct, ...layout }),
  'export/salesByInvoice': post(linesOfProduct),
  'print/purchaseByInvoice': post({ ...linesOfProduct, ...layout }),
  'export/purchaseByInvoice': post(linesOfProduct),
  'report/getInvoiceProfit': post(profit),
  'print/invoiceProfit': post({ ...profit, gridOptions, ...layout }),
  'export/invoiceProfit': post({ ...profit, gridOptions }),
  'report/getInvoiceSummaryByContact': post(byContact, answer<ContactInvoices[]>()),
  'print/invoiceSummaryByContact': post({ ...byContact, gridOptions, ...layout }),
  'export/invoiceSummaryByContact': post({ ...byContact, gridOptions }),
  'report/getInvoiceBySalesman': post(bySalesman),
  'report/getInvoiceItemsBySalesman': post(bySalesman),
  /** `kind` is 1 for the invoices, 2 for their lines. */
  'print/invoiceBySalesman': post({ ...bySalesman, kind: Type.Integer(), ...layout }),
  'export/invoiceBySalesman': post(bySalesman),
  'report/getTaxReport': post(period),
  'print/taxReport': post({ ...taxReport, ...layout }),
  'export/taxReport': post(taxReport),
  'export/ttms': post({ detail: taxpayer, ...taxed, projectId: id }),
};

/**
 * A path that stood in two groups would silently keep the entry of the later one, so paths must
 * differ across all three.
 */
export const reports = { ...accounting, ...cards, ...trade };
