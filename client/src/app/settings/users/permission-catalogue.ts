/*
 * Lists the rights that can be given to a member, grouped by subject, and says with which of them
 * each type of user begins. The lists of user types are shared by the items; record and invoices
 * build the items that many groups have in common, and group binds them to a title. Items refer to
 * each other by text, so titles and names are keys as well as captions. The rights that narrow
 * what a member sees stand apart in ownRecordLimits, without user types, because no type begins
 * with them by itself.
 */
import { UserType } from '@common/enums';
import { Permission as P } from '@common/permission';

// What can be allowed to a member, and what each type of user begins with.

const { ReadOnly, InvoiceOnly, Standard, Accountant, Admin } = UserType;

/** Which types of user have a right from the start. */
export const readers = [ReadOnly, Standard, Accountant, Admin];
/**
 * The lists are no single chain: readers and sellers both contain the clerks, but readers add
 * ReadOnly and sellers add InvoiceOnly. Admin is in each list, so an admin begins with every right
 * of the catalogue; an item without Admin would end that.
 */
const everybody = [InvoiceOnly, ...readers];
/**
 * The function record compares with this very array by ===, not by content. Given a copy with the
 * same four types, it would let InvoiceOnly begin with Delete.
 */
const sellers = [InvoiceOnly, Standard, Accountant, Admin];
const clerks = [Standard, Accountant, Admin];
/**
 * As the writers of a record these cover Delete too: in Document-Title, Save and Delete begin with
 * Accountant and Admin, while View stays with the readers.
 */
const accountants = [Accountant, Admin];
export const admins = [Admin];

/** A check box: its text, its right, who begins with it, and the items that it needs, as "Group Item". */
export type CatalogueItem = [name: string, right: P | null, types: UserType[], ...required: string[]];

/**
 * The title is the first half of every reference to an item, so it must be unique and have no
 * blank: 'Pay Save' is the item Save of the group Pay. Whoever renames a group or an item must
 * also change the texts that refer to it, for the compiler sees them as plain strings.
 */
export interface CatalogueGroup {
  title: string;
  /** An item "View" without a right is open to every member. The other items of a group need its "View". */
  items: CatalogueItem[];
  /**
   * Left out, the group is for every country. The function group has no argument for it, so the
   * two groups that need it spread the result into a new object and add the flag.
   */
  iranOnly?: boolean;
}

/**
 * Takes the items as separate arguments, so that the array from record can be spread among single
 * ones.
 */
const group = (title: string, ...items: CatalogueItem[]): CatalogueGroup => ({ title, items });
/**
 * With null for its right there is nothing to give or to take away. Contact, Product and Account
 * share this one tuple, so it must not be changed in place.
 */
const open: CatalogueItem = ['View', null, everybody];

/** The three rights that most records have. */
const record = (view: P, save: P, remove: P, writers = clerks, viewers = readers): CatalogueItem[] => [
  ['View', view, viewers],
  ['Save', save, writers],
  ['Delete', remove, writers === sellers ? clerks : writers],
];

/**
 * The title is a message key and the name a prefix of rights, and the two can differ:
 * 'Bill-Invoice' goes with 'PurchaseInvoice', whose right to print is P.PurchaseInvoice_Print. As
 * the name is one of four literals, the compiler checks that Permission has every member built
 * from it.
 */
function invoices(
  title: string,
  name: `${'Sale' | 'Purchase' | 'SaleReturn' | 'PurchaseReturn'}Invoice`,
  ...more: CatalogueItem[]
) {
  // Made from the title, since references go by title: 'Sales-Invoice Save', not 'SaleInvoice
  // Save'.
  const save = `${title} Save`;
  // With sellers as writers, record leaves Delete to the clerks. So InvoiceOnly begins with View,
  // Save, Print, Right-Change-Price and Discount, but not with Delete, Right-Change-Status or
  // Right-Settle.
  return group(
    title,
    ...record(P[`${name}_View`], P[`${name}_Save`], P[`${name}_Delete`], sellers, everybody),
    ['Print', P[`${name}_Print`], everybody],
    ['Right-Change-Price', P[`${name}_Change_Price`], sellers, save],
    ['Discount', P[`${name}_Discount`], sellers, save],
    ['Right-Change-Status', P[`${name}_Change_Status`], clerks],
    ['Right-Settle', P[`${name}_Receipt`], clerks],
    ...more,
  );
}

/**
 * Needs can lead through several groups: Right-Bill-Pay needs Right-Bill-Inquiry and 'Pay Save',
 * and that Save needs the View of Pay. Bank shows the defaults of record: readers begin with View,
 * clerks with Save and Delete too, and InvoiceOnly with nothing.
 */
export const catalogue: CatalogueGroup[] = [
  group(
    'Contact',
    open,
    ['Save', P.Contact_Save, sellers],
    ['Print', P.Contact_Print, readers],
    ['Excel-Export', P.Contact_Excel_Export, readers],
    ['Right-Import', P.Contact_Excel_Import, clerks, 'Contact Save'],
    ['Right-Card-Link', P.Contact_Card_Link, clerks],
  ),
  group(
    'Salesman',
    ...record(P.Salesman_View, P.Salesman_Save, P.Salesman_Delete, clerks, everybody),
    ['Right-Select-Salesman', P.Salesman_Select, sellers],
    ['Right-Change-Percent', P.Salesman_Change_Percent, clerks],
  ),
  group('Share-Holders', ['Save', P.ShareHolders_Save, accountants]),
  group(
    'Product',
    open,
    ['Save', P.Product_Save, sellers],
    ['Delete', P.Product_Delete, clerks],
    ['Update-Price', P.Product_Update_Price, clerks],
    ['Print', P.Product_Print, readers],
    ['Excel-Export', P.Product_Excel_Export, readers],
    ['Right-Import', P.Product_Excel_Import, clerks, 'Product Save'],
  ),
  group('Category', ['Save', P.Category_Save, clerks], ['Delete', P.Category_Delete, clerks]),
  group('Project', ...record(P.Project_View, P.Project_Save, P.Project_Delete, clerks, everybody)),
  group('Bank', ...record(P.Bank_View, P.Bank_Save, P.Bank_Delete)),
  group('Cash', ...record(P.Cash_View, P.Cash_Save, P.Cash_Delete)),
  group('PettyCash', ...record(P.PettyCash_View, P.PettyCash_Save, P.PettyCash_Delete)),
  invoices('Sales-Invoice', 'SaleInvoice', ['Price-List', P.SaleInvoice_Show_Price_List, sellers]),
  invoices('Sales-Return-Invoice', 'SaleReturnInvoice'),
  invoices('Bill-Invoice', 'PurchaseInvoice'),
  invoices('Purchase-Return-Invoice', 'PurchaseReturnInvoice'),
  group(
    'Wastage-Invoice',
    ...record(P.WastageInvoice_View, P.WastageInvoice_Save, P.WastageInvoice_Delete),
    ['Print', P.WastageInvoice_Print, readers],
    ['Right-Change-Price', P.WastageInvoice_Change_Price, clerks, 'Wastage-Invoice Save'],
    ['Right-Settle', P.WastageInvoice_Receipt, clerks],
  ),
  group(
    'Discount-Items',
    ...record(P.Discount_Items_View, P.Discount_Items_Save, P.Discount_Items_Delete, clerks, everybody),
  ),
  group(
    'Installment-Agreement',
    ...record(P.Installment_View, P.Installment_Save, P.Installment_Delete),
    ['Print', P.Installment_Print, readers],
    ['Commands', P.Installment_Commands, clerks],
  ),
  group(
    'Receive',
    ...record(P.Receipt_View, P.Receipt_Save, P.Receipt_Delete),
    ['Print', P.Receipt_Print, readers],
    ['Contacts', P.Receipt_Contact, readers],
    ['Revenue', P.Receipt_Income, readers],
    ['Receive-Other', P.Receipt_Account, readers],
  ),
  group(
    'Pay',
    ...record(P.Payment_View, P.Payment_Save, P.Payment_Delete),
    ['Print', P.Payment_Print, readers],
    ['Contacts', P.Payment_Contact, readers],
    ['Expense', P.Payment_Expense, readers],
    ['Pay-Other', P.Payment_Account, readers],
  ),
  group('Transfer', ...record(P.Transfer_View, P.Transfer_Save, P.Transfer_Delete), [
    'Print',
    P.Transfer_Print,
    readers,
  ]),
  group(
    'Received-Checks-List',
    ['View', P.ReceivedCheck_View, readers],
    ['Right-Clear', P.ReceivedCheck_Clear, clerks],
    ['Right-Deposit', P.ReceivedCheck_Deposit, clerks],
    ['Right-Refund', P.ReceivedCheck_Refund, clerks],
    ['Right-View-Documents', P.ReceivedCheck_ViewDocuments, readers],
    ['Right-Delete-Documents', P.ReceivedCheck_DeleteDocuments, accountants],
  ),
  group(
    'Paid-Checks-List',
    ['View', P.PaidCheck_View, readers],
    ['Right-Clear', P.PaidCheck_Clear, clerks],
    ['Right-Refund', P.PaidCheck_Refund, clerks],
    ['Right-View-Documents', P.PaidCheck_ViewDocuments, readers],
    ['Right-Delete-Documents', P.PaidCheck_DeleteDocuments, accountants],
  ),
  group('Warehouse', ...record(P.Warehouse_View, P.Warehouse_Save, P.Warehouse_Delete), [
    'Inventory',
    P.Warehouse_Inventory_List,
    readers,
  ]),
  group(
    'Warehouse-Receipt',
    ...record(P.WarehouseReceipt_View, P.WarehouseReceipt_Save, P.WarehouseReceipt_Delete),
    ['Print', P.WarehouseReceipt_Print, readers],
    ['Right-Invoice-Price', P.WarehouseReceipt_InvoicePrice, readers],
  ),
  group('Stock-Taking', ...record(P.StockTaking_View, P.StockTaking_Save, P.StockTaking_Delete), [
    'Print',
    P.StockTaking_Print,
    readers,
  ]),
  group('Account', open, ['Save', P.Accounts_Save, accountants], ['Delete', P.Accounts_Delete, accountants]),
  group(
    'Document-Title',
    ...record(P.Document_View, P.Document_Save, P.Document_Delete, accountants),
    ['Print', P.Document_Print, readers],
    ['Right-Lock', P.Document_Lock, accountants],
  ),
  group(
    'Document-Aggregation',
    ...record(P.Document_Aggregation_View, P.Document_Aggregation_Save, P.Document_Aggregation_Delete, accountants),
    ['Print', P.Document_Aggregation_Print, readers],
  ),
  group('Payroll-List', ['Save', P.Salary_Save, accountants], ['Delete', P.Salary_Delete, accountants]),
  group('Opening-Balance', ['Edit', P.OpeningBalance_Edit, accountants]),
  {
    ...group(
      'Banking-Operation',
      ['Right-Statement', P.Banking_Statement, accountants, 'Bank View'],
      ['IBAN', P.Banking_IBan, clerks],
      ['Transfer', P.Banking_Transfer, admins, 'Transfer Save', 'Pay Save'],
      ['Right-Paya', P.Banking_Paya, admins, 'Transfer Save', 'Pay Save'],
      ['Right-Satna', P.Banking_Satna, admins, 'Transfer Save', 'Pay Save'],
      ['Right-Bill-Inquiry', P.Banking_Bill_Inquiry, clerks],
      ['Right-Bill-Pay', P.Banking_Bill_Pay, admins, 'Banking-Operation Right-Bill-Inquiry', 'Pay Save'],
    ),
    iranOnly: true,
  },
  {
    ...group('Inquiry', ['Right-Identity', P.Inquiry_Identity, accountants], ['Bank', P.Inquiry_Bank, accountants]),
    iranOnly: true,
  },
  group(
    'Archive',
    ['Download', P.Archive_Download, everybody],
    ['Right-Upload', P.Archive_Upload, sellers],
    ['Delete', P.Archive_Delete, clerks],
  ),
  group('Wallet', ['View', P.Wallet, admins], ['Transactions', P.Wallet_Transactions, admins]),
  group('Settings', ['User-Management', P.Setting_Users, admins]),
];

/** What takes away instead of giving: the member sees only the chosen records, or only his or her own. */
export const ownRecordLimits: [title: string, right: P][] = [
  ['Document-Title', P.Document_Limit],
  ['Transfer', P.Transfer_Limit],
  ['Sales-Invoice', P.SaleInvoice_Limit],
  ['Bill-Invoice', P.PurchaseInvoice_Limit],
  ['Sales-Return-Invoice', P.SaleReturnInvoice_Limit],
  ['Purchase-Return-Invoice', P.PurchaseReturnInvoice_Limit],
  ['Wastage-Invoice', P.WastageInvoice_Limit],
  ['Warehouse-Receipt', P.WarehouseReceipt_Limit],
  ['Receive', P.Receipt_Contact_Limit],
  ['Pay', P.Payment_Contact_Limit],
  ['Revenue', P.Receipt_Income_Limit],
  ['Expense', P.Payment_Expense_Limit],
  ['Receive-Other', P.Receipt_Account_Limit],
  ['Pay-Other', P.Payment_Account_Limit],
];
