import { type InvoiceKind, invoiceKinds } from '../invoice-kinds';
import type { WrittenUnits } from '../quantities';
import { answer, get, inAreas, post, postAs } from './describe';
import { day, form, gridOptions, idList, labelSheet, layout, line, linkMail, list, option } from './parts';
import { type Schema, Type } from './schema';

const flag = option(Type.Boolean());
const invoiceForm = {
  ...form,
  showSellerInfo: flag,
  showReceipt: flag,
  showContactBalance: flag,
  showDueDate: flag,
  showCount: flag,
  showCode: flag,
  /** The boxes "cash" and "credit": 0 both empty for the pen, 1 and 2 one of them ticked, 3 none at all. */
  paymentMethod: option(Type.Integer({ minimum: 0, maximum: 3 })),
};
const addressLabel = Type.Object({
  ...labelSheet,
  drawReceiver: Type.Boolean(),
  drawSender: Type.Boolean(),
  drawInvoiceNumber: Type.Boolean(),
});

/** Of approved invoices; a project id of 0 stands for all projects. */
const period = { start: day, end: day, projectId: Type.Integer() };
const id = Type.Integer();

/** The figures of an invoice's line, in the currency of that. */
export interface ChargedLine extends WrittenUnits {
  productId: number;
  /** The invoice that the return's reference names, and the number of its year; 0 for none. */
  returnOf: number;
  returnedYear: number;
  currency: string;
  currencyRate: number;
  /** How many main units can come back at this price. */
  pieces: number;
  quantity: number;
  unitPrice: number;
  mainPrice: number;
  amount: number;
  discount: number;
  discountFormula: string;
  tax: number;
  totalAmount: number;
}

const areas = (kinds: InvoiceKind[]) => kinds.map(({ area }) => area);
const kinds = Object.values(invoiceKinds);

export const invoices = {
  ...inAreas(areas(kinds), {
    /** How many invoices each tab of the list holds. */
    getStatusStats: get(),
    getStats: post(period),
    getBalanceByDay: post(period),
    sendInvoiceViaEmail: post({ ...linkMail, id }),
  }),
  ...inAreas(areas(kinds.filter(({ isTraded }) => isTraded)), {
    /** `receiptId` names the receipt or payment of a later year that has settled them. */
    changePaidStatus: post({ idList, paid: Type.Boolean(), receiptId: Type.Optional(id) }),
    changeSentStatus: post({ idList, sent: Type.Boolean() }),
    changeReturnStatus: post({ idList, returned: Type.Boolean() }),
    /** A ready address, or else the key that follows that of the public invoice page. */
    getPermanentLinkKey: post({ id, enablePayment: Type.Boolean() }, answer<{ url: string; link: string }>()),
    /** Whether another invoice of the contact has the reference. */
    checkDuplicateReferenceNumber: post(
      { referenceNumber: line(1000), currentInvoiceId: id, contactId: id },
      answer<boolean>(),
    ),
  }),
  ...inAreas(areas(kinds.filter(({ returnOf }) => returnOf !== null)), {
    /**
     * How the contact was charged for goods that the return with the id brings back: by the invoice that its reference names,
     * or else of late.
     */
    getChargedLines: post({ id, contactId: id, reference: line(100), idList }, answer<ChargedLine[]>()),
  }),
  /** The products that a sale would give away below what they cost. */
  'sales/checkSalesPrices': postAs(Type.Object({}) as Schema<object>, answer<string[]>()),
  /** The price of one main unit, in whichever year it was sold; nothing when the contact never bought it. */
  'sales/GetLastSalesPriceToContact': post(
    { productId: id, contactId: id },
    answer<{ unitPrice: number; currency: string } | null>(),
  ),

  'print/saleInvoice': post(invoiceForm),
  'print/billInvoice': post(invoiceForm),
  'print/salesReturnInvoice': post(invoiceForm),
  'print/purchaseReturnInvoice': post(invoiceForm),
  'print/wastageInvoice': post(invoiceForm),

  // The spreadsheet of a whole list is a GET of the same path.
  'print/salesList': post({ ...list, ...layout }),
  'export/sales': postAs(idList),
  'print/billList': post({ ...list, ...layout }),
  'export/bill': postAs(idList),
  'print/salesReturnList': post({ ...list, ...layout }),
  'export/salesReturn': postAs(idList),
  'print/purchaseReturnList': post({ ...list, ...layout }),
  'export/purchaseReturn': postAs(idList),
  'print/wastageList': post({ ...list, ...layout }),
  'export/wastage': postAs(idList),

  'report/invoiceProductsCount': postAs(idList),
  'print/invoiceProductQuantity': post({ idList, gridOptions, ...layout }),
  'export/invoiceProductQuantity': post({ idList, gridOptions }),
  'print/addressLabel': post({ setting: addressLabel, idList }),
};
