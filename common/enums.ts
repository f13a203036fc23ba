/** The numbered kinds that client and server agree on. All of them are stored: never renumber. */

export enum BusinessType {
  Company,
  Shop,
  Store,
  Union,
  Club,
  Institute,
  Personal,
}
export enum AccountingMethod {
  Periodic,
  Perpetual,
}
export enum InventoryMethod {
  FIFO,
  LIFO,
  Average,
}
export enum BackupType {
  Manual = 1,
  Daily,
  BeforeRestore,
}
export enum BusinessUserStatus {
  Unknown,
  Invited,
  Accepted,
  Rejected,
}
export enum UserType {
  ReadOnly,
  InvoiceOnly,
  Standard,
  Accountant,
  Admin,
}

export enum CategoryType {
  Product = 1,
  Service,
  Contact,
}
export enum ContactType {
  LegalPerson = 1,
  NaturalPerson,
}
export enum ProductType {
  Product = 1,
  Service,
}

export enum MainAccountType {
  Assets = 1,
  Liabilities,
  Equity,
  PurchaseOrCostOfGoodsSold,
  Sales,
  Revenue,
  Expenses,
  OtherAccounts,
}

/** The kind of record that a journal line on the account must name besides the account. */
export enum DetailType {
  Nothing,
  Contact,
  Bank,
  Cash,
  PettyCash,
  Product,
  Account,
}
/** The side of a journal document on which the account may stand. */
export enum EntryType {
  None,
  Credit,
  Debit,
  Both,
}

/** The role an account plays for the system; a business has one account for each but General. */
export enum AccountType {
  General,
  Cash,
  PettyCash,
  Bank,
  AccountsReceivable,
  NotesReceivable,
  ChecksInCollection,
  Inventory,
  PurchaseVat,
  AccountsPayable,
  NotesPayable,
  SalesVat,
  IncomeTax,
  OpeningCapital,
  CapitalAdjustment,
  LegalReserve,
  Withdrawals,
  ProfitAndLoss,
  RetainedEarnings,
  Purchase,
  PurchaseReturns,
  PurchaseDiscounts,
  Sales,
  SalesReturns,
  SalesDiscounts,
  ServiceRevenue,
  ServicePurchaseReturns,
  InventoryAdjustmentIncome,
  FreightRevenue,
  ServiceReturns,
  ServicePurchase,
  FreightExpense,
  InventoryAdjustmentExpense,
  BankFees,
  InventoryAdjustment,
  IncomeSummary,
  CostOfGoodsSold,
  ExchangeGain,
  ExchangeLoss,
  OtherRevenue,
  InstallmentRevenue,
}

export enum TransactionType {
  Debit,
  Credit,
}
export enum DocumentStatus {
  Draft,
  Approved,
}

/** The operations that write journal documents. */
export enum DocumentType {
  Normal = 1,
  Opening = 2,
  Closing = 3,
  MoneyTransfer = 10,
  Receipt = 21,
  Payment = 22,
  SalesInvoice = 31,
  BillInvoice = 32,
  SalesReturnInvoice = 33,
  PurchaseReturnInvoice = 34,
  WastageInvoice = 35,
  ClearPaidCheck = 41,
  RefundPaidCheck = 42,
  ClearReceivedCheck = 43,
  DepositReceivedCheck = 44,
  ClearDepositReceivedCheck = 45,
  RefundReceivedCheck = 46,
  StockTaking = 51,
  Exchange = 61,
  ContactsBalance = 62,
  InventoryBalance = 63,
  Salary = 71,
  Installment = 72,
}

export enum InvoiceType {
  Sales = 1,
  Bill,
  SalesReturn,
  PurchaseReturn,
  Wastage,
}
export enum InvoiceStatus {
  Draft,
  Approved,
}

export enum CheckStatus {
  Normal,
  Deposited,
  Cleared,
  Refunded,
  Spent,
}

/** The side of a money record: money came in, or went out. */
export enum ReceiptKind {
  Receipt,
  Payment,
}
/** What a money record was made for; Unknown stands for "from or to any account". */
export enum ReceiptType {
  Unknown,
  Receive,
  Pay,
  Revenue,
  Expense,
}
export enum ReceiptItemType {
  Contact = 1,
  Account,
  Expense,
  Revenue,
}
export enum ReceiptTransactionType {
  Cash = 1,
  PettyCash,
  Bank,
  Check,
  SpendCheck,
  Contact,
  Account,
}

export enum WarehouseReceiptType {
  OpeningBalance = 1,
  Purchase,
  Production,
  SalesReturn,
  Sales,
  PurchaseReturn,
  Wastage,
  Consumption,
  Transfer,
}
export enum WarehouseReceiptStatus {
  NoReceipt,
  Incomplete,
  Complete,
}

export enum InstallmentPaymentMethod {
  Online,
  Check,
  Other,
}
export enum InstallmentAgreementStatus {
  Draft,
  InProgress,
  Canceled,
  Settled,
}
export enum InstallmentStatus {
  Unpaid,
  Paid,
  DelayedPaid,
  Overdue,
  /** The instalment wasn't paid by itself: its agreement was settled early, or nothing is left to ask for. */
  Settled,
}

export enum TaxInvoiceStatus {
  NotSend = 1,
  Sent,
  Error,
  Completed,
}
export enum NotificationPosition {
  Message = 1,
  Header,
  Popup,
}
/** The choices of recipients for a text message. */
export enum SmsFilterType {
  All,
  Vendors,
  Customers,
  Shareholders,
  Debtors,
  Creditors,
  InvoiceDate,
  InvoiceDueDate,
  CheckDate,
  Contacts,
  Numbers,
  PaidCheckDate,
  InstallmentDate,
  BirthDate,
  WeddingDate,
  MembershipDate,
}
/** How far a text message has come. */
export enum SmsStatus {
  Indeterminate,
  SentToMobile,
  FailedToMobile,
  SentToCommunicationCenter,
  FailedToCommunicationCenter,
  Pending,
  BlackListMobileNumber,
  Unknown,
}

/** The kinds of records to which a member's access can be limited, or that can be preset for the member. */
export enum AccessLimitationType {
  Bank = 'B',
  Cash = 'C',
  PettyCash = 'PC',
  Warehouse = 'W',
  Project = 'P',
  Category = 'CT',
  DefaultBank = 'DB',
  DefaultCash = 'DC',
  DefaultPettyCash = 'DPC',
  DefaultWarehouse = 'DW',
  DefaultProject = 'DP',
  DefaultSalesman = 'DS',
  DefaultContact = 'DCO',
}

/** What a member did. The names matter: the log's texts are made from them. */
export enum ActionType {
  Unknown = 0,
  Login = 1,
  Logout = 2,
  CreateBusiness = 3,
  AccountSave = 10,
  AccountEdit = 11,
  AccountDelete = 12,
  AccountMerge = 13,
  CategorySave = 21,
  CategoryEdit = 22,
  CategoryDelete = 23,
  ContactSave = 31,
  ContactEdit = 32,
  ContactDelete = 33,
  ContactMerge = 34,
  ShareholdersSave = 41,
  ProductSave = 51,
  ProductEdit = 52,
  ProductDelete = 53,
  ProductTaxRate = 54,
  CashSave = 61,
  CashEdit = 62,
  CashDelete = 63,
  PettyCashSave = 71,
  PettyCashEdit = 72,
  PettyCashDelete = 73,
  BankSave = 81,
  BankEdit = 82,
  BankDelete = 83,
  ExportProduct = 91,
  ExportContact = 92,
  ExportAll = 93,
  ImportProduct = 101,
  ImportContact = 102,
  OpeningBalanceSave = 111,
  OpeningBalanceEdit = 112,
  CloseFinancialYear = 113,
  DeleteFinancialYear = 114,
  SalesSave = 121,
  SalesEdit = 122,
  SalesDelete = 123,
  SalesChangeStatus = 124,
  BillSave = 131,
  BillEdit = 132,
  BillDelete = 133,
  BillChangeStatus = 134,
  SalesReturnSave = 141,
  SalesReturnEdit = 142,
  SalesReturnDelete = 143,
  SalesReturnChangeStatus = 144,
  PurchaseReturnSave = 151,
  PurchaseReturnEdit = 152,
  PurchaseReturnDelete = 153,
  PurchaseReturnChangeStatus = 154,
  WastageSave = 161,
  WastageEdit = 162,
  WastageDelete = 163,
  DocumentSave = 171,
  DocumentEdit = 172,
  DocumentDelete = 173,
  ReceiptSave = 181,
  ReceiptEdit = 182,
  ReceiptDelete = 183,
  PaymentSave = 191,
  PaymentEdit = 192,
  PaymentDelete = 193,
  MoneyTransferSave = 201,
  MoneyTransferEdit = 202,
  MoneyTransferDelete = 203,
  ProjectSave = 211,
  ProjectEdit = 212,
  ProjectDelete = 213,
  WarehouseSave = 221,
  WarehouseEdit = 222,
  WarehouseDelete = 223,
  ReceivedCheckClear = 231,
  ReceivedCheckDeposit = 232,
  ReceivedCheckRefund = 233,
  ReceivedCheckDeleteDocuments = 234,
  PaidCheckClear = 235,
  PaidCheckRefund = 236,
  PaidCheckDeleteDocuments = 237,
  InstallmentAgreementSave = 241,
  InstallmentAgreementEdit = 242,
  InstallmentAgreementDelete = 243,
  InstallmentAgreementAction = 244,
  SmsDelete = 251,
  SmsDeleteAll = 252,
  SmsSend = 253,
  SmsSetting = 254,
  WarehouseReceiptSave = 261,
  WarehouseReceiptEdit = 262,
  WarehouseReceiptDelete = 263,
  StockTakingSave = 271,
  StockTakingEdit = 272,
  StockTakingDelete = 273,
  StockTakingStart = 274,
  StockTakingFinish = 275,
  SalesmanSave = 281,
  SalesmanEdit = 282,
  SalesmanDelete = 283,
  FormSave = 301,
  FormEdit = 302,
  FormDelete = 303,
  DocumentAggregationSave = 311,
  DocumentAggregationEdit = 312,
  DocumentAggregationDelete = 313,
  DiscountItemsSave = 321,
  DiscountItemsEdit = 322,
  DiscountItemsDelete = 323,
  PriceListPageSave = 331,
  PriceListPageEdit = 332,
  PriceListPageDelete = 333,
  OnlineInvoicePayment = 500,
  OnlinePayment = 501,
  AddUser = 600,
  RemoveUser = 601,
  JoinBusiness = 602,
  QuitBusiness = 603,
  ChangePassword = 610,
  FinancialSetting = 620,
  BusinessSetting = 621,
  PrintSetting = 622,
  ArchiveUpload = 630,
  ArchiveDelete = 631,
  TaxCollectAddInvoice = 640,
  TaxCollectDeleteInvoice = 641,
  TaxCollectSend = 642,
  TaxCollectChangeStatus = 643,
  Inquiry = 650,
}
