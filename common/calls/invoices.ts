import { post, postAs } from './describe';
import { form, gridOptions, idList, labelSheet, layout, list, option } from './parts';
import { Type } from './schema';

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

export const invoices = {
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
