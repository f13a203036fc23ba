import { DocumentType, InvoiceType, WarehouseReceiptType } from './enums';
import type { Translator } from './localization/translator';
import { Permission } from './permission';

/** All in which the five types of invoice differ, on the screen and in the books. Titles are message keys. */
export interface InvoiceKind {
  type: InvoiceType;
  /** The paths of its server calls begin with this. */
  area: 'sales' | 'bill' | 'salesReturn' | 'purchaseReturn' | 'wastage';
  title: MessageKey;
  listTitle: MessageKey;
  /** What the other party is called; wastage has none. */
  contactTitle: '' | 'Customer' | 'Vendor';
  /** Whether it is traded with another party: then it may be a draft, has discounts and taxes, and is paid. */
  isTraded: boolean;
  /** Whether the other party is a customer: then it has sales prices, price lists and a salesman. */
  withCustomer: boolean;
  /** Whether its goods leave the stock. */
  goodsLeave: boolean;
  /** Whether payments settle it, not receipts. */
  isPayment: boolean;
  /** The type that takes an invoice of this one back, and the type that this one takes back. */
  returnedBy: InvoiceType | null;
  returnOf: InvoiceType | null;
  documentType: DocumentType;
  /** The type of the warehouse receipts that move its goods. */
  receiptType: WarehouseReceiptType;
  rights: {
    view: Permission;
    save: Permission;
    delete: Permission;
    print: Permission;
    receipt: Permission;
    changePrice: Permission;
    /** The right that limits a member to the invoices that he or she has saved. */
    limit: Permission;
    /** Null where nobody may give discounts, not even the owner. The same holds for `changeStatus`. */
    discount: Permission | null;
    changeStatus: Permission | null;
  };
}

type Traded = 'SaleInvoice' | 'PurchaseInvoice' | 'SaleReturnInvoice' | 'PurchaseReturnInvoice';

const rightsOf = (name: Traded | 'WastageInvoice') => ({
  view: Permission[`${name}_View`],
  save: Permission[`${name}_Save`],
  delete: Permission[`${name}_Delete`],
  print: Permission[`${name}_Print`],
  receipt: Permission[`${name}_Receipt`],
  changePrice: Permission[`${name}_Change_Price`],
  limit: Permission[`${name}_Limit`],
});

const traded = (contactTitle: 'Customer' | 'Vendor', name: Traded) => ({
  contactTitle,
  isTraded: true,
  withCustomer: contactTitle === 'Customer',
  rights: {
    ...rightsOf(name),
    discount: Permission[`${name}_Discount`],
    changeStatus: Permission[`${name}_Change_Status`],
  },
});

export const invoiceKinds: Record<InvoiceType, InvoiceKind> = {
  [InvoiceType.Sales]: {
    ...traded('Customer', 'SaleInvoice'),
    type: InvoiceType.Sales,
    area: 'sales',
    title: 'Sales-Invoice',
    listTitle: 'Sales-List',
    goodsLeave: true,
    isPayment: false,
    returnedBy: InvoiceType.SalesReturn,
    returnOf: null,
    documentType: DocumentType.SalesInvoice,
    receiptType: WarehouseReceiptType.Sales,
  },
  [InvoiceType.Bill]: {
    ...traded('Vendor', 'PurchaseInvoice'),
    type: InvoiceType.Bill,
    area: 'bill',
    title: 'Bill-Invoice',
    listTitle: 'Bill-List',
    goodsLeave: false,
    isPayment: true,
    returnedBy: InvoiceType.PurchaseReturn,
    returnOf: null,
    documentType: DocumentType.BillInvoice,
    receiptType: WarehouseReceiptType.Purchase,
  },
  [InvoiceType.SalesReturn]: {
    ...traded('Customer', 'SaleReturnInvoice'),
    type: InvoiceType.SalesReturn,
    area: 'salesReturn',
    title: 'Sales-Return-Invoice',
    listTitle: 'Sales-Return-List',
    goodsLeave: false,
    isPayment: true,
    returnedBy: null,
    returnOf: InvoiceType.Sales,
    documentType: DocumentType.SalesReturnInvoice,
    receiptType: WarehouseReceiptType.SalesReturn,
  },
  [InvoiceType.PurchaseReturn]: {
    ...traded('Vendor', 'PurchaseReturnInvoice'),
    type: InvoiceType.PurchaseReturn,
    area: 'purchaseReturn',
    title: 'Purchase-Return-Invoice',
    listTitle: 'Purchase-Return-List',
    goodsLeave: true,
    isPayment: false,
    returnedBy: null,
    returnOf: InvoiceType.Bill,
    documentType: DocumentType.PurchaseReturnInvoice,
    receiptType: WarehouseReceiptType.PurchaseReturn,
  },
  [InvoiceType.Wastage]: {
    type: InvoiceType.Wastage,
    area: 'wastage',
    title: 'Wastage-Invoice',
    listTitle: 'Wastage-List',
    contactTitle: '',
    isTraded: false,
    withCustomer: false,
    goodsLeave: true,
    isPayment: false,
    returnedBy: null,
    returnOf: null,
    documentType: DocumentType.WastageInvoice,
    receiptType: WarehouseReceiptType.Wastage,
    rights: { ...rightsOf('WastageInvoice'), discount: null, changeStatus: null },
  },
};

export const invoiceTypes = Object.keys(invoiceKinds).map(Number) as InvoiceType[];

/** What an invoice is called where it stands among those of other types: by a title of its own, or that of its type. */
export function invoiceName(
  t: Pick<Translator, 'translate'>,
  { number, reference }: Record<'number' | 'reference', string>,
  type: InvoiceType,
  title = '',
): string {
  const named = `${title || t.translate(invoiceKinds[type].title)}${number && ` ${number}`}`;
  return `${named}${reference && ` - ${t.translate('Reference')}: ${reference}`}`;
}

/** What it takes to begin a return of an invoice: its editor opens only for who may see and save returns; null for none. */
export function returnRights({ returnedBy }: InvoiceKind): Permission[] | null {
  return returnedBy && [invoiceKinds[returnedBy].rights.view, invoiceKinds[returnedBy].rights.save];
}

/** What the rest is called that returned goods have lowered: on the invoice itself, and on the return. */
export const leftTitle = (type: InvoiceType): MessageKey =>
  invoiceKinds[type].returnOf === null ? 'Left-After-Returns' : 'Left-After-Set-Off';
