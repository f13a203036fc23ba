/*
 * Ties each right to a check box and works out which rights hang together. Small builders lay down
 * a table of groups, whose items name what they need as text. While the module loads, these
 * references are followed to their end and the outcome is kept in a map by right, so that later
 * questions are mere lookups. This fixes an order: the builders stand before the table, and the
 * table before the map. The limits, which narrow what a member sees, have tables of their own and
 * no item in the groups.
 */
import { UserType } from './enums';
import { Permission as P } from './permission';
import type { ChoosingLimit } from './rights';

// What can be allowed to a member, and what each type of user begins with.

const { ReadOnly, InvoiceOnly, Standard, Accountant, Admin } = UserType;

/** Which types of user have a right from the start. */
const readers = [ReadOnly, Standard, Accountant, Admin];
const everybody = [InvoiceOnly, ...readers];
/**
 * `record` compares its writers with this very array, not with its contents. A copy with the same
 * types would not match, and InvoiceOnly would then begin with the right to delete as well.
 */
const sellers = [InvoiceOnly, Standard, Accountant, Admin];
/**
 * These are the writers that `record` takes when none are named, so a type added here begins with
 * saving and deleting in many groups at once.
 */
const clerks = [Standard, Accountant, Admin];
const accountants = [Accountant, Admin];
/**
 * Admin stands in all of these lists, so this type begins with each right of the catalogue. A new
 * list without it would end that.
 */
const admins = [Admin];

/**
 * A check box for a right: its text, the right, the types of user who have it from the start, and the items that it
 * needs, as "Group Item".
 */
export type CatalogueItem = [name: MessageKey, right: P | null, types: UserType[], ...required: string[]];

/**
 * A block of check boxes under one title. Its items can be referred to from any other group.
 */
export interface CatalogueGroup {
  /**
   * The first half of a "Group Item" reference. It must be unique, as a lookup takes the first
   * group that bears it, and hold no space, as the reference is split there.
   */
  title: MessageKey;
  /** An item "View" without a right is open to every member. The other items of a group need its "View". */
  items: CatalogueItem[];
  /**
   * Nothing in this module reads the mark: what the items need is reckoned for these groups as for
   * any other. Whoever shows the groups has to heed it.
   */
  iranOnly?: boolean;
}

/**
 * Takes no `iranOnly`; a group that has the mark spreads this result into an object of its own.
 */
const group = (title: MessageKey, ...items: CatalogueItem[]): CatalogueGroup => ({ title, items });
/**
 * One array shared by several groups, so it must not be changed in place. With null for a right,
 * it puts no demand on the other items of its group, yet a reference such as "Contact View" still
 * finds it.
 */
const open: CatalogueItem = ['View', null, everybody];

/** The three rights that most records have. */
const record = (view: P, save: P, remove: P, writers = clerks, viewers = readers): CatalogueItem[] => [
  ['View', view, viewers],
  ['Save', save, writers],
  ['Delete', remove, writers === sellers ? clerks : writers],
];

/**
 * Builds the group for one type of invoice. The narrow type of `name` lets the compiler check that
 * each composed key exists among the rights. With `sellers` as writers, InvoiceOnly begins with
 * saving, while `record` leaves deleting to `clerks`.
 */
function invoices(
  title: MessageKey,
  name: `${'Sale' | 'Purchase' | 'SaleReturn' | 'PurchaseReturn'}Invoice`,
  settledBy: 'Receive' | 'Pay',
  changeStatus: 'Right-Change-Status' | 'Right-Change-Status-Tax',
  ...more: CatalogueItem[]
) {
  // Refers to the group's own "Save", which needs "View" in its turn. So changing a price on a
  // sales invoice comes to need both SaleInvoice_Save and SaleInvoice_View.
  const save = `${title} Save`;
  // Settling reaches into another group: besides the invoice's own "View" it needs that of
  // "Receive" or "Pay", so groups with these titles must stay in the catalogue.
  return group(
    title,
    ...record(P[`${name}_View`], P[`${name}_Save`], P[`${name}_Delete`], sellers, everybody),
    ['Print', P[`${name}_Print`], everybody],
    ['Right-Change-Price', P[`${name}_Change_Price`], sellers, save],
    ['Discount', P[`${name}_Discount`], sellers, save],
    [changeStatus, P[`${name}_Change_Status`], clerks],
    ['Right-Settle', P[`${name}_Receipt`], clerks, `${settledBy} View`],
    ...more,
  );
}

export const reportsTitle = 'Reports';
/**
 * Of these four references only this one leads to a right. The "View" of accounts, contacts and
 * products is open, so naming them adds nothing to `neededRights`, though `withNeeded` still
 * returns their items.
 */
const project = 'Project View';
const account = 'Account View';
const contact = 'Contact View';
const product = 'Product View';
/**
 * Gives a report to `readers`, so InvoiceOnly begins with none. The log of users is written out in
 * the table instead, because it is for `admins` alone.
 */
const report = (name: MessageKey, right: P, ...required: string[]): CatalogueItem => [
  name,
  right,
  readers,
  ...required,
];

/**
 * Each right stands here once: `checkBoxOf` would find only the first of two items with the same
 * right, and `needs` would keep only the last. An item's types are also among those of the items
 * it needs; otherwise a type would begin with a right that `givenRights` takes away.
 */
export const catalogue: CatalogueGroup[] = [
  group(
    'Contact',
    open,
    ['Right-Save-Delete', P.Contact_Save, sellers],
    ['Print', P.Contact_Print, readers],
    ['Excel-Export', P.Contact_Excel_Export, readers],
    ['Right-Import', P.Contact_Excel_Import, clerks, 'Contact Right-Save-Delete'],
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
  invoices('Sales-Invoice', 'SaleInvoice', 'Receive', 'Right-Change-Status-Tax', [
    'Price-List',
    P.SaleInvoice_Show_Price_List,
    sellers,
  ]),
  invoices('Sales-Return-Invoice', 'SaleReturnInvoice', 'Pay', 'Right-Change-Status'),
  invoices('Bill-Invoice', 'PurchaseInvoice', 'Pay', 'Right-Change-Status'),
  invoices('Purchase-Return-Invoice', 'PurchaseReturnInvoice', 'Receive', 'Right-Change-Status'),
  group(
    'Wastage-Invoice',
    ...record(P.WastageInvoice_View, P.WastageInvoice_Save, P.WastageInvoice_Delete),
    ['Print', P.WastageInvoice_Print, readers],
    ['Right-Change-Price', P.WastageInvoice_Change_Price, clerks, 'Wastage-Invoice Save'],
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
  group(
    reportsTitle,
    report('Balance-Sheet', P.Reports_01, project),
    report('Profit-And-Loss-Statement', P.Reports_02, project),
    report('Capital-Statement', P.Reports_03, project),
    report('Journal', P.Reports_11, project, account),
    report('Ledger', P.Reports_12, project, account),
    report('Ledger2', P.Reports_15, project, account),
    report('Trial-Balance', P.Reports_13, project, account),
    report('Explore-Accounts', P.Reports_14, project, account),
    report(
      'Explore-Sub-Accounts',
      P.Reports_16,
      project,
      account,
      contact,
      product,
      'Bank View',
      'Cash View',
      'PettyCash View',
    ),
    report('Journal-Aggregation', P.Reports_17, project, account),
    report('Ledger-Aggregation', P.Reports_18, project, account),
    report('Debtors-Creditors', P.Reports_21, project, contact),
    report('Contact-Card', P.Reports_22, project, contact),
    report('Inventory', P.Reports_41, project, product),
    report('Product-Card', P.Reports_42, project, product),
    report('Sales-By-Product', P.Reports_31, project, product),
    report('Purchase-By-Product', P.Reports_32, project, product),
    report('Sales-By-Invoice', P.Reports_33, project, product),
    report('Purchase-By-Invoice', P.Reports_34, project, product),
    report('Tax-Report', P.Reports_35, project, product),
    report('Invoice-Profit', P.Reports_36, project, contact),
    report('Invoice-Summary-By-Contact', P.Reports_37, project),
    report('Sales-By-Salesman', P.Reports_38, 'Salesman View', project),
    report('Installment-Status-Report', P.Reports_39, 'Installment-Agreement View'),
    report('Bank-Transactions', P.Reports_51, project, 'Bank View'),
    report('Cash-Transactions', P.Reports_52, project, 'Cash View'),
    report('Petty-Cash-Transactions', P.Reports_53, project, 'PettyCash View'),
    report('Project-Card', P.Reports_ProjectCard, project),
    ['Users-Log', P.Reports_UserLog, admins],
  ),
];

/**
 * The items that an item needs directly: those that it names, and its group's "View", unless one of them needs that
 * already.
 */
export function requiredBy({ title, items }: CatalogueGroup, [name, , , ...required]: CatalogueItem): string[] {
  // An open "View" has null here and doesn't count, so in such a group an item needs only what it
  // names itself.
  const hasView = items.some(([other, right]) => other === 'View' && right);
  // "View" must not need itself, or `withNeeded` would never end. An item that names another of
  // its own group gets to "View" through that one. The space after the title keeps "Bank" from
  // matching "Banking-Operation".
  const leadsToView = name === 'View' || required.some((one) => one.startsWith(`${title} `));
  // Settling a sales invoice names only "Receive View", which is of another group, so the answer
  // is "Sales-Invoice View" and "Receive View". Changing its price names "Sales-Invoice Save", and
  // the answer is that alone.
  return hasView && !leadsToView ? [`${title} View`, ...required] : required;
}

/** The item that is named as "Group Item", and all that it needs in turn. */
export function withNeeded(reference: string): [title: string, item: CatalogueItem][] {
  // Only the first two parts count, so a space within a title or a name would cut the reference
  // short. Both are written with hyphens.
  const [title, name] = reference.split(' ');
  // A misspelt reference in the catalogue fails as soon as the module is loaded, because `needs`
  // follows them all at once.
  const owner = catalogue.find((one) => one.title === title)!;
  const item = owner.items.find((one) => one[0] === name)!;
  // The item itself comes first, then whatever it needs, depth first. The same item may come twice
  // if two ways lead to it. Items that needed each other in a circle would recurse without end.
  return [[title, item], ...requiredBy(owner, item).flatMap(withNeeded)];
}

/**
 * Must stand below the catalogue, which is read at once. A later entry replaces an earlier one
 * with the same key; the first survives because its right is in no group. The open items share the
 * key null, harmlessly, as each needs nothing.
 */
const needs = new Map<P | null, P[]>([
  // The projects are chosen for both limits, in the box of this one.
  [P.Project_Documents_Limit, [P.Project_Limit]],
  ...catalogue.flatMap((owner) =>
    owner.items.map((item): [P | null, P[]] => {
      // Goes all the way down, not just one step. For Banking_Transfer, "Transfer Save" and "Pay
      // Save" bring their own "View" along, which makes four rights.
      const needed = requiredBy(owner, item).flatMap(withNeeded);
      // Null, the right of an open item, becomes an empty list and so drops out; the set removes a
      // right that was reached in two ways.
      return [item[1], [...new Set(needed.flatMap(([, [, right]]) => right ?? []))]];
    }),
  ),
]);

/** The rights that a member must have to be given this one. */
export const neededRights = (right: P | null): P[] => needs.get(right) ?? [];

/**
 * The given rights without those that lack what they need: their check boxes are shown empty, so nobody means to give
 * them.
 */
export function givenRights(rights: P[]): P[] {
  // Holds the rights as they were given, including those about to be left out.
  const held = new Set(rights);
  // One pass is enough, since the needs are already complete: given SaleInvoice_Save and
  // SaleInvoice_Change_Price without SaleInvoice_View, both lack the view and both go. A right
  // without an entry, such as Bank_Limit, needs nothing and stays.
  return rights.filter((right) => neededRights(right).every((needed) => held.has(needed)));
}

/** The check box of a right, as the member's form names it. */
export function checkBoxOf(right: P): [title: MessageKey, name: MessageKey] | undefined {
  // Hides the builder of the same name within this function. A limit such as Bank_Limit is in no
  // group, so the answer for it is undefined.
  const group = catalogue.find(({ items }) => items.some((item) => item[1] === right));
  // The inner search can't fail, as the group was chosen by the same test.
  return group && [group.title, group.items.find((item) => item[1] === right)![0]];
}

/** The limits by which a member sees only chosen records, as the member's form names them. */
export const chosenRecordLimits: Record<ChoosingLimit, MessageKey> = {
  [P.Bank_Limit]: 'Bank',
  [P.Cash_Limit]: 'Cash',
  [P.PettyCash_Limit]: 'PettyCash',
  [P.Warehouse_Limit]: 'Warehouse',
  [P.Project_Limit]: 'Project',
  [P.Project_Documents_Limit]: 'Project-Document-Limit',
  [P.Contact_Category_Limit]: 'Contact-Reports',
};

/** The limits by which a member sees only his or her own records. */
export const ownRecordLimits: [title: MessageKey, right: P][] = [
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
