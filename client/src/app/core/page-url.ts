import { environment } from './environment';
import type { Business } from './models/business';
import type { FinancialYear } from './models/financial-year';

/**
 * The address of every page. Pages outside a business are addresses by themselves; the others are completed by
 * `getAppUrl` (a year's pages), `getAppUrlByBusiness` (the owner's pages) or `getPublicAppUrl` (pages for outsiders).
 */
export class PageUrl {
  // The product's own web pages; empty where this installation has none.
  static readonly LedgoraSite = environment.site;
  static readonly LedgoraHelp = environment.help;
  static readonly LedgoraContactUs = environment.contactUs;
  static readonly LedgoraTutorials = environment.tutorials;

  // These pages are for people who are signed out.
  static readonly Login = '/u/login';
  static readonly Register = '/u/register';
  static readonly ForgotPassword = '/u/forgot-password';
  /** The page to which Google sends whoever has signed in there. */
  static readonly GoogleSignIn = '/google-sign-in';

  // These pages are for people who are signed in, with no business open.
  static readonly Home = '/';
  static readonly ConfirmAccount = '/confirm-account';
  static readonly MobileRequired = '/mobile-required';
  static readonly Profile = '/profile';
  static readonly NewBusiness = '/new-business';
  static readonly Authorized = '/authorized';
  static readonly AuthorizedRoute = 'authorized';
  static readonly Refresh = '/refresh';
  static readonly PageNotFound = '/not-found';
  static readonly PaymentResult = '/payment-result';
  /** The page that opens a business; "/" and the business's key follow. */
  static readonly StartBusiness = '/open';
  /** The frame of an open business; "/" and a year's key follow. */
  static readonly AppHome = '/app';

  // These pages are for the owner, on a business as a whole.
  static readonly Backup = 'backup';
  static readonly RestoreBackup = 'restore';
  static readonly DeleteBusiness = 'delete';
  static readonly CopyBusiness = 'copy';
  static readonly ChangeOwnership = 'change-ownership';
  static readonly PayPing = 'payping';

  // These pages are for outsiders; "/" and a key follow.
  static readonly PublicInvoice = 'public/invoice';
  static readonly PublicPayment = 'public/payment';
  static readonly PublicContactCard = 'public/contact-card';
  static readonly PublicInstallmentAgreement = 'public/installment-agreement';
  static readonly PublicPriceList = 'public/price-list';

  // Inside a business: master data
  static readonly Dashboard = 'dashboard';
  static readonly Contact = 'contact';
  static readonly Contacts = 'contacts';
  static readonly Product = 'product';
  static readonly Products = 'products';
  static readonly Service = 'service';
  static readonly UpdatePrice = 'update-price';
  static readonly PriceLists = 'price-lists';
  static readonly BarcodeLabels = 'barcode-labels';
  static readonly QuantityBarcodeLabels = 'quantity-barcode-labels';
  static readonly Bank = 'bank';
  static readonly Banks = 'banks';
  static readonly Cash = 'cash';
  static readonly Cashes = 'cashes';
  static readonly PettyCash = 'petty-cash';
  static readonly PettyCashes = 'petty-cashes';
  static readonly Project = 'project';
  static readonly Projects = 'projects';
  static readonly Salesman = 'salesman';
  static readonly Salesmen = 'salesmen';
  static readonly ShareHolders = 'share-holders';

  // Inside a business: the books
  static readonly Accounts = 'accounts';
  static readonly Document = 'document';
  static readonly Documents = 'documents';
  static readonly DocumentAggregation = 'document-aggregation';
  static readonly DocumentAggregations = 'document-aggregations';
  static readonly OpeningBalance = 'opening-balance';
  static readonly CloseFinancialYear = 'close-financial-year';
  static readonly Exchange = 'exchange';
  static readonly ContactsBalanceDocument = 'contacts-balance-document';
  static readonly InventoryBalanceDocument = 'inventory-balance-document';

  // Inside a business: money
  static readonly Transfer = 'transfer';
  static readonly Transfers = 'transfers';
  static readonly Receive = 'receive';
  static readonly ReceiveList = 'receive-list';
  static readonly ReceiveOther = 'receive-other';
  static readonly ReceiveOtherList = 'receive-other-list';
  static readonly Pay = 'pay';
  static readonly PayList = 'pay-list';
  static readonly PayOther = 'pay-other';
  static readonly PayOtherList = 'pay-other-list';
  static readonly Revenue = 'revenue';
  static readonly Revenues = 'revenues';
  static readonly Expense = 'expense';
  static readonly Expenses = 'expenses';
  static readonly ReceivedChecksList = 'received-checks';
  static readonly PaidChecksList = 'paid-checks';

  // Inside a business: invoices
  static readonly QuickInvoice = 'quick-invoice';
  static readonly DiscountItems = 'discount-items';
  static readonly Sales = 'sales';
  static readonly SalesList = 'sales-list';
  static readonly SalesView = 'sales-view';
  static readonly Bill = 'bill';
  static readonly BillList = 'bill-list';
  static readonly BillView = 'bill-view';
  static readonly SalesReturn = 'sales-return';
  static readonly SalesReturnList = 'sales-return-list';
  static readonly SalesReturnView = 'sales-return-view';
  static readonly PurchaseReturn = 'purchase-return';
  static readonly PurchaseReturnList = 'purchase-return-list';
  static readonly PurchaseReturnView = 'purchase-return-view';
  static readonly Wastage = 'wastage';
  static readonly WastageList = 'wastage-list';
  static readonly WastageView = 'wastage-view';

  // Inside a business: stock
  static readonly Warehouse = 'warehouse';
  static readonly Warehouses = 'warehouses';
  static readonly WarehouseReceipt = 'warehouse-receipt';
  static readonly WarehouseReceipts = 'warehouse-receipts';
  static readonly WarehouseInventory = 'warehouse-inventory';
  static readonly AllInventory = 'all-inventory';
  static readonly StockTaking = 'stock-taking';
  static readonly StockTakings = 'stock-takings';

  // Inside a business: payroll, instalments, outside parties
  static readonly Salary = 'salary';
  static readonly Salaries = 'salaries';
  static readonly InstallmentAgreement = 'installment-agreement';
  static readonly InstallmentAgreements = 'installment-agreements';
  static readonly InstallmentAgreementView = 'installment-agreement-view';
  static readonly TaxCollect = 'tax-collect';
  static readonly Banking = 'banking';
  static readonly Inquiry = 'inquiry';
  static readonly Sms = 'sms';
  static readonly Archive = 'archive';

  // Inside a business: settings
  static readonly SettingBusiness = 'setting-business';
  static readonly SettingFinancial = 'setting-financial';
  static readonly SettingUsers = 'setting-users';
  static readonly SettingNotifications = 'setting-notifications';
  static readonly SettingPrint = 'setting-print';
  static readonly FormDesigner = 'form-designer';

  // Inside a business: reports
  static readonly Reports = 'reports';
  static readonly RptBalanceSheet = 'report/balance-sheet';
  static readonly RptBankTransactions = 'report/bank-transactions';
  static readonly RptCapital = 'report/capital';
  static readonly RptCashTransactions = 'report/cash-transactions';
  static readonly RptContactCard = 'report/contact-card';
  static readonly RptDebtorsCreditors = 'report/debtors-creditors';
  static readonly RptExploreAccounts = 'report/explore-accounts';
  static readonly RptInstallment = 'report/installments';
  static readonly RptInstallmentRoute = 'report/installment-route';
  static readonly RptInventory = 'report/inventory';
  static readonly RptInvoiceProfit = 'report/invoice-profit';
  static readonly RptInvoiceSummaryByContact = 'report/invoice-summary-by-contact';
  static readonly RptJournal = 'report/journal';
  static readonly RptJournalAggregation = 'report/journal-aggregation';
  static readonly RptLedger = 'report/ledger';
  static readonly RptLedger2 = 'report/ledger-2';
  static readonly RptLedgerAggregation = 'report/ledger-aggregation';
  static readonly RptPettyCashTransactions = 'report/petty-cash-transactions';
  static readonly RptProductCard = 'report/product-card';
  static readonly RptProfitLoss = 'report/profit-loss';
  static readonly RptProjectCard = 'report/project-card';
  static readonly RptPurchaseByInvoice = 'report/purchase-by-invoice';
  static readonly RptPurchaseByProduct = 'report/purchase-by-product';
  static readonly RptSalesByInvoice = 'report/sales-by-invoice';
  static readonly RptSalesByProduct = 'report/sales-by-product';
  static readonly RptSalesBySalesman = 'report/sales-by-salesman';
  static readonly RptSubAccount = 'report/sub-account';
  static readonly RptTax = 'report/tax';
  static readonly RptTrialBalance = 'report/trial-balance';
  static readonly RptUsersLog = 'report/users-log';

  /** The address of a page inside a business; the page may carry "/" and a record's id, and a query. */
  static getAppUrl(year: Pick<FinancialYear, 'key'>, page: string): string {
    return `${PageUrl.AppHome}/${year.key}/${page}`;
  }

  /** The address of one of the owner's pages of a business. */
  static getAppUrlByBusiness(business: Pick<Business, 'key'>, page: string): string {
    return `/business/${business.key}/${page}`;
  }

  /** The full address of a page for outsiders, whom no address inside a phone's app would reach. */
  static getPublicAppUrl(page: string): string {
    return new URL(page, environment.publicUrl || document.baseURI).href;
  }
}
