import { DocumentType, InvoiceType } from '../../../common/enums';
import type { Translator } from '../../../common/localization/translator';
import { invoiceRight, Permission } from '../../../common/permission';
import type { ReadScope } from '../../records/fields';
import { MoveKind } from '../../stock/moves';

/** All in which the five types of invoice differ at the server. */
export interface InvoiceKind {
  /** What the paths of its calls begin with. */
  area: 'sales' | 'bill' | 'salesReturn' | 'purchaseReturn' | 'wastage';
  /** A message key. */
  title: string;
  documentType: DocumentType;
  move: MoveKind;
  /** Traded with a customer: at sales prices, and by a salesman. */
  withCustomer?: boolean;
  /** The type that it takes back. */
  returnOf?: InvoiceType;
  /** Keeps a member to the invoices that he or she saved. */
  limit: Permission;
  /** Wastage has no other party, and none of these. */
  trade?: { changePrice: Permission; discount: Permission; changeStatus: Permission };
}

const trade = (name: 'SaleInvoice' | 'PurchaseInvoice' | 'SaleReturnInvoice' | 'PurchaseReturnInvoice') => ({
  limit: Permission[`${name}_Limit`],
  trade: {
    changePrice: Permission[`${name}_Change_Price`],
    discount: Permission[`${name}_Discount`],
    changeStatus: Permission[`${name}_Change_Status`],
  },
});

export const invoiceKinds: Record<InvoiceType, InvoiceKind> = {
  [InvoiceType.Sales]: {
    area: 'sales',
    title: 'Sales-Invoice',
    documentType: DocumentType.SalesInvoice,
    move: MoveKind.Sale,
    withCustomer: true,
    ...trade('SaleInvoice'),
  },
  [InvoiceType.Bill]: {
    area: 'bill',
    title: 'Bill-Invoice',
    documentType: DocumentType.BillInvoice,
    move: MoveKind.Bill,
    ...trade('PurchaseInvoice'),
  },
  [InvoiceType.SalesReturn]: {
    area: 'salesReturn',
    title: 'Sales-Return-Invoice',
    documentType: DocumentType.SalesReturnInvoice,
    move: MoveKind.SalesReturn,
    withCustomer: true,
    returnOf: InvoiceType.Sales,
    ...trade('SaleReturnInvoice'),
  },
  [InvoiceType.PurchaseReturn]: {
    area: 'purchaseReturn',
    title: 'Purchase-Return-Invoice',
    documentType: DocumentType.PurchaseReturnInvoice,
    move: MoveKind.PurchaseReturn,
    returnOf: InvoiceType.Bill,
    ...trade('PurchaseReturnInvoice'),
  },
  [InvoiceType.Wastage]: {
    area: 'wastage',
    title: 'Wastage-Invoice',
    documentType: DocumentType.WastageInvoice,
    move: MoveKind.Wastage,
    limit: Permission.WastageInvoice_Limit,
  },
};

export const invoiceTypes = Object.keys(invoiceKinds).map(Number) as InvoiceType[];

/**
 * Whether reports and cards tell a member of the invoices of a type. The right to a report opens all that it sums up;
 * but whoever is kept to his or her own invoices of one type learns of the others only what he or she may view.
 */
export function isReported({ member }: Pick<ReadScope, 'member'>, type: InvoiceType): boolean {
  const isKept = (one: InvoiceType) => member!.permissions.has(invoiceKinds[one].limit);
  if (!member || member.owner || !invoiceTypes.some(isKept)) return true;
  return isKept(type) || member.permissions.has(invoiceRight(type, 'View'));
}

/** What an invoice is called where it stands among those of other types. */
export function invoiceName(
  t: Translator,
  { number, reference }: Record<'number' | 'reference', string>,
  type: InvoiceType,
) {
  return `${t.translate(invoiceKinds[type].title)} # ${number}${reference && ` - ${t.translate('Reference')}: ${reference}`}`;
}
