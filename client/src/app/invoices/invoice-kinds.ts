/*
 * Gathers in one record what sets the types of invoice apart, so that code can look a fact up by
 * type instead of branching on it. Each entry goes through one builder, which keeps what the entry
 * writes out, derives the rest from the type and the other party, and fills in null for links to
 * returns that the entry leaves out. The record is built once, when the module loads, and its
 * objects are shared by whoever reads them, so a reader must not change them.
 */
import { InvoiceType } from '@common/enums';
import { invoiceRight, Permission } from '@common/permission';
import { invoiceTitles } from '@core/models/invoice';
import { PageUrl } from '@core/page-url';
import type { HistoryType } from '@shared/app-header/history-areas';

/** All in which the five types of invoice differ. Titles are message keys. */
export interface InvoiceKind {
  type: InvoiceType;
  title: string;
  /**
   * Written out by each entry, while title is looked up in invoiceTitles by the type.
   */
  listTitle: string;
  /** The other party; wastage has none. */
  contactTitle: '' | 'Customer' | 'Vendor';
  /** Traded with a customer: at sales prices, by a salesman, from price lists. */
  withCustomer: boolean;
  /** The goods leave the stock. */
  goodsLeave: boolean;
  /** Settled by payments, not by receipts. */
  isPayment: boolean;
  editUrl: string;
  listUrl: string;
  viewUrl: string;
  /** Its type in the history. */
  historyType: HistoryType;
  /** The id of its list's printed table; "-inv" follows in years with warehouses. */
  printTable: `${'sales' | 'bill' | 'salesReturn' | 'purchaseReturn' | 'wastage'}List`;
  /** The type that takes an invoice of this one back, and the type that this one takes back. */
  returnedBy: InvoiceType | null;
  returnOf: InvoiceType | null;
  /** null where nobody may, the owner neither. */
  rights: {
    /**
     * The rights from here to receipt are worked out from the type by invoiceRight. The three
     * after them are named by each entry.
     */
    view: Permission;
    save: Permission;
    delete: Permission;
    print: Permission;
    receipt: Permission;
    changePrice: Permission;
    /**
     * Wastage has null here and in changeStatus, so a reader must deal with null before asking
     * whether a user has the right.
     */
    discount: Permission | null;
    changeStatus: Permission | null;
  };
}

/**
 * What an entry has to write out. The derived fields are missing, so the compiler refuses an entry
 * that sets them. The links to returns may be left out, and the last three rights stand beside the
 * other fields instead of inside rights.
 */
type Own = Omit<InvoiceKind, 'type' | 'title' | 'withCustomer' | 'returnedBy' | 'returnOf' | 'rights'> &
  Partial<Pick<InvoiceKind, 'returnedBy' | 'returnOf'>> &
  Pick<InvoiceKind['rights'], 'changePrice' | 'discount' | 'changeStatus'>;

/**
 * Takes the three rights out of the entry first, so that spreading the remainder doesn't leave
 * them at the top level of the result as well.
 */
function kind(type: InvoiceType, { changePrice, discount, changeStatus, ...own }: Own): InvoiceKind {
  // The two nulls must come before the spread, which overwrites them where an entry names a type.
  // Sales ends up with returnedBy SalesReturn and returnOf null; with the nulls after the spread
  // it would lose its link.
  return {
    type,
    title: invoiceTitles[type],
    withCustomer: own.contactTitle === 'Customer',
    returnedBy: null,
    returnOf: null,
    ...own,
    rights: {
      view: invoiceRight(type, 'View'),
      save: invoiceRight(type, 'Save'),
      delete: invoiceRight(type, 'Delete'),
      print: invoiceRight(type, 'Print'),
      receipt: invoiceRight(type, 'Receipt'),
      changePrice,
      discount,
      changeStatus,
    },
  };
}

/**
 * The key and the first argument of an entry must name the same type, since the title and five of
 * the rights come from the argument. The links must mirror each other: Sales is returned by
 * SalesReturn, which is the return of Sales, and Bill and PurchaseReturn are paired likewise.
 */
export const invoiceKinds: Record<InvoiceType, InvoiceKind> = {
  [InvoiceType.Sales]: kind(InvoiceType.Sales, {
    listTitle: 'Sales-List',
    contactTitle: 'Customer',
    goodsLeave: true,
    isPayment: false,
    editUrl: PageUrl.Sales,
    listUrl: PageUrl.SalesList,
    viewUrl: PageUrl.SalesView,
    historyType: 'Sales-Invoice',
    printTable: 'salesList',
    returnedBy: InvoiceType.SalesReturn,
    changePrice: Permission.SaleInvoice_Change_Price,
    discount: Permission.SaleInvoice_Discount,
    changeStatus: Permission.SaleInvoice_Change_Status,
  }),
  [InvoiceType.Bill]: kind(InvoiceType.Bill, {
    listTitle: 'Bill-List',
    contactTitle: 'Vendor',
    goodsLeave: false,
    isPayment: true,
    editUrl: PageUrl.Bill,
    listUrl: PageUrl.BillList,
    viewUrl: PageUrl.BillView,
    historyType: 'Bill-Invoice',
    printTable: 'billList',
    returnedBy: InvoiceType.PurchaseReturn,
    changePrice: Permission.PurchaseInvoice_Change_Price,
    discount: Permission.PurchaseInvoice_Discount,
    changeStatus: Permission.PurchaseInvoice_Change_Status,
  }),
  [InvoiceType.SalesReturn]: kind(InvoiceType.SalesReturn, {
    listTitle: 'Sales-Return-List',
    contactTitle: 'Customer',
    goodsLeave: false,
    isPayment: true,
    editUrl: PageUrl.SalesReturn,
    listUrl: PageUrl.SalesReturnList,
    viewUrl: PageUrl.SalesReturnView,
    historyType: 'SalesReturn-Invoice',
    printTable: 'salesReturnList',
    returnOf: InvoiceType.Sales,
    changePrice: Permission.SaleReturnInvoice_Change_Price,
    discount: Permission.SaleReturnInvoice_Discount,
    changeStatus: Permission.SaleReturnInvoice_Change_Status,
  }),
  [InvoiceType.PurchaseReturn]: kind(InvoiceType.PurchaseReturn, {
    listTitle: 'Purchase-Return-List',
    contactTitle: 'Vendor',
    goodsLeave: true,
    isPayment: false,
    editUrl: PageUrl.PurchaseReturn,
    listUrl: PageUrl.PurchaseReturnList,
    viewUrl: PageUrl.PurchaseReturnView,
    historyType: 'PurchaseReturn-Invoice',
    printTable: 'purchaseReturnList',
    returnOf: InvoiceType.Bill,
    changePrice: Permission.PurchaseReturnInvoice_Change_Price,
    discount: Permission.PurchaseReturnInvoice_Discount,
    changeStatus: Permission.PurchaseReturnInvoice_Change_Status,
  }),
  [InvoiceType.Wastage]: kind(InvoiceType.Wastage, {
    listTitle: 'Wastage-List',
    contactTitle: '',
    goodsLeave: true,
    isPayment: false,
    editUrl: PageUrl.Wastage,
    listUrl: PageUrl.WastageList,
    viewUrl: PageUrl.WastageView,
    historyType: 'Wastage-Invoice',
    printTable: 'wastageList',
    changePrice: Permission.WastageInvoice_Change_Price,
    discount: null,
    changeStatus: null,
  }),
};
