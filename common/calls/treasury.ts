/*
 * Describes the calls around receipts, payments, transfers and checks: lookups by invoice, a test
 * for duplicate references, and the printed and exported forms of single records and lists. Bodies
 * are put together from shared parts, and received and paid checks use the same one.
 */
import { answer, get, post, postAs } from './describe';
import { form, gridOptions, idList, layout, line, list, optional } from './parts';
import { Type } from './schema';

/**
 * Taken out singly for the calls that must not get the whole of `list`, which also holds `idList`.
 * That one is read as `list.idList`, because the plain name already belongs to the import.
 */
const { title, loadOptions } = list;
/**
 * Tabs count from 0, so -1 is refused.
 */
const checks = { tab: optional(Type.Integer({ minimum: 0 })), gridOptions, idList: list.idList };

export const treasury = {
  'receipt/getInvoiceReceipts/:id': get(),
  'payment/getInvoicePayments/:id': get(),
  /** Whether another receipt or payment has the reference. */
  'receipt/checkDuplicate': post({ referenceNumber: line(50), currentReceiptId: Type.Integer() }, answer<boolean>()),

  'print/receipt2': post(form),
  'print/payment2': post(form),
  'print/receiveList': post({ ...list, ...layout }),
  'print/payList': post({ ...list, ...layout }),
  'print/receiveItemsList': post({ title, loadOptions, ...layout }),
  'print/payItemsList': post({ title, loadOptions, ...layout }),
  // The spreadsheet of a whole list is a GET of the same path.
  'export/receive': postAs(idList),
  'export/revenue': postAs(idList),
  'export/receiveOther': postAs(idList),
  'export/pay': postAs(idList),
  'export/expense': postAs(idList),
  'export/payOther': postAs(idList),
  'print/transfer': post(form),
  'print/transferList': post({ ...list, ...layout }),
  'export/transferList': post({ loadOptions, idList: list.idList }),
  'print/receivedChecksList': post({ ...checks, ...layout }),
  'export/receivedChecks': post(checks),
  'print/paidChecksList': post({ ...checks, ...layout }),
  'export/paidChecks': post(checks),
};
