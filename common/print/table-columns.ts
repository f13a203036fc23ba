/*
 * Turns short texts of column keys and widths into the settings with which lists and reports are
 * printed by default. A fixed layout is parsed as it stands, while the invoice and wastage lists
 * are functions that write their text for the given parameters. The layouts for contacts and
 * products are put together from their record definitions once, when the module loads. A lookup by
 * id picks the layout, runs it if it is a function, and splits the text into columns, so the order
 * in the text is the order in the setting.
 */
import { contactRecord } from '../records/contact';
import { type Fields, titleOf } from '../records/fields';
import { productRecord } from '../records/product';
import type { PaperSize } from './paper';
import type { TableSettingRecord } from './table-setting';

/** What the columns of the lists of invoices depend on. */
export interface InvoiceListParameters {
  /**
   * Makes room for the Warehouse-Receipt-Status column. This flag alone decides it, not the id:
   * "salesList" and "salesList-inv" share one function and give the same columns for the same
   * parameters.
   */
  useInventorySystem?: boolean;
  /** The title of the column with the money so far: "Received" or "Paid". */
  payTitle?: string;
  /**
   * Adds a Salesman column at the end of the invoice lists; the wastage list ignores it, as it
   * does the title above.
   */
  salesman?: boolean;
}

/** Keys and widths, as "Code 12, Name 40". They fill the paper between margins of 10 mm: 277 or 190 mm. */
type ColumnSet = [paper: PaperSize, columns: string];
/**
 * A layout is either a finished pair of paper and text or a function that makes one from the
 * parameters. The lookup tells them apart by typeof.
 */
type ColumnSets = Record<string, ColumnSet | ((parameters: InvoiceListParameters) => ColumnSet)>;

/**
 * The declared return type makes the array a pair and checks the name of the paper; without it
 * TypeScript would infer a plain array of strings.
 */
const portrait = (columns: string): ColumnSet => ['A4-Portrait', columns];
const landscape = (columns: string): ColumnSet => ['A4-Landscape', columns];

/**
 * Collects the fields that have a paper width, in the order in which the record declares them: a
 * field titled Name with the width 40 becomes "Name 40". Fields without a width are left out. The
 * titles must hold no space or comma, since the text is split at both later. At least one field
 * needs a width, or the text after "# 10, " would be empty and yield a column without a key whose
 * width is NaN.
 */
const paperColumns = (fields: Fields) =>
  Object.entries(fields)
    .flatMap(([name, field]) => (field.options.paper ? `${titleOf(name, field)} ${field.options.paper}` : []))
    .join(', ');

/**
 * Shared by both ledgers, the first contact card and the transactions of banks, cash and petty
 * cash, so a new width here changes six tables. The widths make 190 mm: 9 + 19 + 13 + 58 + 3 × 26
 * + 13.
 */
const ledger = portrait('# 9, Date 19, Number 13, Description 58, Debit 26, Credit 26, Balance 26, Balance-Type 13');
/**
 * One layout for sales and purchases by product; its ten widths add up to 277 mm.
 */
const byProduct = landscape(`
  # 10, Code 16, Category 40, Name 55, Quantity 20, Amount 32, Return-Quantity 20, Return-Amount 32,
  Net-Quantity 20, Net-Amount 32`);
/**
 * Serves sales and purchases by invoice alike, again with 277 mm in sum.
 */
const byInvoice = landscape(`
  # 10, Number 16, Date 20, Contact 40, Product 49, Quantity 16, Unit-Price 26, Discount 22, Amount 27, Tax 22,
  Total-Amount 29`);

/**
 * The money title becomes a column key, so it must be one word without a comma. Its default
 * applies only when it is undefined; a null would be written out as "null".
 */
function invoiceList({ useInventorySystem, payTitle = 'Received', salesman }: InvoiceListParameters): ColumnSet {
  // The two name columns give up 10 mm each, which are the 20 mm of the status column: 2 × 36 = 2
  // × 26 + 20. The sum stays 277 mm either way.
  const name = useInventorySystem ? 26 : 36;
  // The salesman's 25 mm come on top and make 302 mm, so with that column the widths are
  // proportions to be scaled to the page. Optional parts bring their own leading comma; an empty
  // one leaves only white space, which is trimmed off when the text is parsed.
  return landscape(`
    # 10, Number 20, Date 18, Reference 20, Contact ${name}, Title ${name}, Amount 25, ${payTitle} 25, Rest 25,
    Due-Date 17, Status 20, Project 25${useInventorySystem ? ', Warehouse-Receipt-Status 20' : ''}
    ${salesman ? ', Salesman 25' : ''}`);
}

/**
 * Here the note alone pays for the status column: 46 mm become 26 + 20, and the sum remains 190
 * mm.
 */
function wastageList({ useInventorySystem }: InvoiceListParameters): ColumnSet {
  return portrait(`
    # 10, Number 18, Date 20, Reference 20, Note ${useInventorySystem ? 26 : 46}, Amount 30, Status 20, Project 26
    ${useInventorySystem ? ', Warehouse-Receipt-Status 20' : ''}`);
}

/** The columns with which each table is printed until the user chooses others. The server's table knows every key. */
const columnSets = {
  contactList: landscape(`# 10, ${paperColumns(contactRecord)}`),
  productList: landscape(`# 10, ${paperColumns(productRecord)}`),
  receiptList: portrait('# 10, Number 16, Date 22, Description 82, Amount 32, Project 28'),
  receiptItemsList: landscape(`
    # 10, Number 16, Date 22, Account 42, Contact 50, Description 77, Amount 32, Project 28`),
  transferList: landscape(`
    # 10, Number 16, Date 22, From 45, To 45, Description 79, Amount 32, Project 28`),
  paidCheckList: landscape(`
    # 10, Number 24, Sayyad 34, Due-Date 22, Payee 77, Bank 50, Amount 32, Status 28`),
  receivesCheckList: landscape(`
    # 10, Number 24, Sayyad 34, Due-Date 22, Payer 65, Bank 34, Branch 28, Amount 32, Status 28`),
  salesList: invoiceList,
  'salesList-inv': invoiceList,
  billList: invoiceList,
  'billList-inv': invoiceList,
  salesReturnList: invoiceList,
  'salesReturnList-inv': invoiceList,
  purchaseReturnList: invoiceList,
  'purchaseReturnList-inv': invoiceList,
  wastageList,
  'wastageList-inv': wastageList,
  documentList: landscape(`
    # 10, Number 16, Reference 16, Date 22, Description 83, Debit 32, Credit 32, Status 20, Type 18,
    Project 28`),
  documentAggregationList: portrait('# 10, Number 16, Date 22, Description 78, Debit 32, Credit 32'),
  warehouseReceiptList: landscape(`
    # 10, Number 16, Date 22, Type 30, Warehouse 32, Destination-Warehouse 32, Invoice 18, Contact 45, Note 46,
    Project 26`),
  stockTakingList: portrait('# 10, Number 16, Date 22, Warehouse 45, Description 71, Status 26'),
  balanceSheet: portrait('Account 145, Amount 45'),
  profitAndLoss: portrait('Account 145, Amount 45'),
  capitalStatement: portrait('Description 123, Amount 45, Date 22'),
  journal1: landscape(`
    # 10, Date 22, Number 16, Account 50, Sub-Account 48, Description 71, Debit 30, Credit 30`),
  journal2: portrait('# 10, Number 14, Date 20, Account 54, Description 36, Debit 28, Credit 28'),
  ledger,
  ledger2: ledger,
  'trialBalance-2': portrait('Account 130, Turn-Over 60'),
  'trialBalance-4': portrait('Account 70, Turn-Over 60, Balance 60'),
  'trialBalance-6': landscape('Account 97, Beginning-Balance 60, Turn-Over 60, Balance 60'),
  'trialBalance-8': landscape(`
    Account 77, Opening-Balance 50, Beginning-Balance 50, Turn-Over 50, Balance 50`),
  exploreAccounts: portrait('Account 70, Turn-Over 60, Balance 60'),
  debtorsCreditors: portrait(`
    # 9, Code 15, Name 53, Mobile 22, Debit 26, Credit 26, Balance 26, Balance-Type 13`),
  contactCard0: ledger,
  contactCard1: landscape(`
    # 10, Date 20, Number 14, Description 78, Reference 16, Quantity 16, Unit-Price 26, Debit 28, Credit 28,
    Balance 28, Balance-Type 13`),
  contactCard2: landscape(`
    # 10, Code 18, Category 50, Product 83, Buy-Count 24, Sell-Count 24, Buy-Amount 34, Sell-Amount 34`),
  contactCardCheck: portrait('# 10, Number 24, Due-Date 22, Amount 32, Bank 42, Branch 30, Status 30'),
  salesByProduct: byProduct,
  purchaseByProduct: byProduct,
  salesByInvoice: byInvoice,
  purchaseByInvoice: byInvoice,
  taxReport: landscape(`
    # 7, Document-Title 12, Number 12, Date 12, Contact 17, Code 10, Name 20, Return 9, Amount 15, Tax 15,
    Total-Amount 17, Type 9, Postal-Code 16, Phone 16, Address 20, Economic-Code 14, National-Code 14,
    Country 14, State 14, City 14`),
  'taxReport-Aggregate-Invoice': landscape(`
    # 7, Document-Title 12, Number 12, Date 14, Contact 20, Return 10, Amount 17, Tax 15, Total-Amount 19,
    Type 10, Postal-Code 17, Phone 18, Address 30, Economic-Code 16, National-Code 16, Country 14, State 15,
    City 15`),
  'taxReport-Aggregate-Contact': landscape(`
    # 7, Contact 30, Return 10, Amount 20, Tax 16, Total-Amount 20, Type 10, Postal-Code 18, Phone 18,
    Address 38, Economic-Code 17, National-Code 17, Country 16, State 20, City 20`),
  invoiceProfit: landscape(`
    # 10, Number 16, Date 22, Type 36, Contact 59, Amount 32, Cost-Of-Goods 32, Profit 32, Percent 16, Status 22`),
  invoiceSummaryByContact: landscape(`
    # 10, Code 18, Contact 59, Invoice-Count 18, Amount 30, Discount 26, Tax 26, Total-Amount 30, Paid 30, Rest 30`),
  'invoiceSummaryByContact-Installments': landscape(`
    # 9, Code 15, Contact 36, Invoice-Count 13, Amount 24, Discount 21, Tax 21, Freight-And-Others 21,
    Total-Amount 24, Paid 24, By-Installments 23, Returned 22, Rest 24`),
  invoiceBySalesman: landscape(`
    # 10, Salesman 25, Number 15, Date 15, Reference 15, Contact 20, Title 20, Amount 25, Quantity 15,
    Commission 20, Received 20, Rest 20, Due-Date 17, Status 20, Project 20`),
  'invoiceBySalesman-Installments': landscape(`
    # 9, Salesman 22, Number 13, Date 15, Reference 12, Contact 18, Title 16, Amount 21, Quantity 12,
    Commission 17, Received 18, By-Installments 18, Returned 18, Rest 18, Due-Date 15, Status 17, Project 18`),
  invoiceItemsBySalesman: landscape(`
    # 10, Salesman 20, Number 12, Date 15, Contact 20, Amount 15, Status 15, Project 15, Category 20,
    Product 28, Quantity 15, Unit-Price 18, Discount 18, Tax 18, Total-Amount 20, Commission 18`),
  inventory: landscape(`
    # 7, Code 12, Barcode 13, Product-Code 15, Category 25, Name 22, Sales-Price 18, Purchase-Cost 18,
    Opening-Quantity 13, Increase 13, Decrease 13, Quantity 13, Quantity-Sub-Unit 13, Reorder-Point 13,
    Minimum-Order 13, Last-Seller 20, Average-Price 18, Amount 18`),
  productCard0: landscape(`
    # 10, Date 20, Number 16, Description 55, Contact 54, In 20, Out 20, Balance 20, Amount 32, Unit-Price 30`),
  productCard1: landscape(`
    # 10, Code 18, Name 133, Buy-Count 24, Sell-Count 24, Buy-Amount 34, Sell-Amount 34`),
  productCard2: portrait('# 10, Date 20, Description 48, Contact 44, In 18, Out 18, Amount 32'),
  productCard3: portrait('# 10, Date 20, Number 16, Type 30, Note 48, In 22, Out 22, Balance 22'),
  productCard6: portrait('# 10, Serial-Number 42, Date 22, Number 16, Description 50, Contact 50'),
  bankTransactions: ledger,
  cashTransactions: ledger,
  pettyCashTransactions: ledger,
  salary: landscape(`
    # 9, Code 15, Employee 40, Wages 25, Overtime 23, OtherAllowances 25, Salary-Deductions 22,
    EmployeePortionOfInsurance 23, Tax 22, EmployeesLoan 22, Net-Pay 27, EmployerPortionOfInsurance 24`),
  taxCollect: landscape(`
    # 10, Invoice 15, Date 15, Total-Amount 20, Contact 20, Tax-Invoice-Type 15, Tax-Invoice-Pattern 15,
    Tax-Invoice-Subject 15, Serial 10, Tax-Invoice-Id 36, Reference-Invoice-Tax-Id 36, Settlement-Method 10,
    Status 15, Sent-Date 15, Error 30`),
  installmentAgreementList: landscape(`
    # 10, Number 10, Date 15, Status 15, Invoice 25, Contact 25, Note 22, Loan-Amount 15,
    Annual-Interest-Rate 10, Installment-Count 10, Period 10, Installment-Amount 15, Interest 15,
    Total-Amount 15, Received-Count 10, Received-Amount 15, Remaining-Count 10, Remaining-Amount 15,
    Payment-Method 15`),
  installmentReport1: landscape(`
    # 10, Agreement-Number 15, Agreement-Status 16, Installment 15, Date 20, Amount 23, Status 22,
    Contact 32, Phone 22, Mobile 22, Received-Count 15, Received-Amount 25, Remaining-Count 15, Remaining-Amount 25`),
  installmentReport2: landscape(`
    # 10, Agreement-Number 15, Agreement-Status 20, Date 20, Contact 26, Phone 20, Mobile 22, Overdue-Count 13,
    Overdue-Amount 23, Delayed-Count 13, Delayed-Amount 23, Received-Count 13, Received-Amount 23,
    Remaining-Count 13, Remaining-Amount 23`),
  invoiceProductQuantity: portrait(`
    # 10, Code 16, Category 34, Name 50, Product-Code 20, Barcode 26, Quantity 18, Unit 16`),
} satisfies ColumnSets;

/** The columns of a payroll for its first two earnings, which are named after their accounts. */
export const earningColumns = ['Wages', 'Overtime'] as const;

/**
 * The ids can be listed as a type because the table is checked with "satisfies"; a declared type
 * of ColumnSets would widen them to string.
 */
export type TableId = keyof typeof columnSets;
/**
 * Object.keys is typed as string[], hence the cast. The ids come in the order in which the table
 * is written.
 */
export const tableIds = Object.keys(columnSets) as TableId[];

/** The setting with which a table is printed until the user changes it; null for an id that names no table. */
export function defaultTableSetting(
  id: string,
  parameters: InvoiceListParameters | null = null,
): TableSettingRecord | null {
  // Looks at own keys only. An inherited name such as "toString" would otherwise find a function
  // and be called as if it were a layout.
  if (!Object.hasOwn(columnSets, id)) return null;
  // The wider type allows a plain string as the index and gives fixed layouts and functions one
  // common type.
  const set = (columnSets as ColumnSets)[id];
  // Null parameters become an empty object, since the functions take their argument apart and
  // would throw on null. An invoice list then has "Received", names of 36 mm and neither a status
  // nor a salesman column.
  const [paperSize, written] = typeof set === 'function' ? set(parameters ?? {}) : set;
  // Builds new column objects on each call, so a caller that changes its setting leaves the
  // defaults as they are.
  const columns = written.split(',').map((column) => {
    // " Name 40" gives the key "Name" and the width "40". Exactly one space must stand between
    // them: with two, or with a line break and an indent, the second part is empty and the width
    // becomes 0. Line breaks are harmless only around the commas, where trimming removes them.
    const [key, width] = column.trim().split(' ');
    // The title starts out as the key, which serves as a message key until the user enters a text
    // of their own.
    return { key, title: key, width: Number(width), visible: true };
  });
  // The id is the one asked for, so tables that share a layout still get separate settings.
  return { id, paperSize, columns };
}
