import { get, post, postAs, postEmpty } from './describe';
import { gridOptions, idList, line, optional } from './parts';
import { Type } from './schema';

const naming = optional(Type.String({ maxLength: 2000 }));
/** What the rule's scope names, beside the rule's own fields. */
const rule = {
  type: Type.Integer(),
  oneTime: optional(Type.Boolean()),
  productCode: naming,
  contactCode: naming,
  productCategoryPath: naming,
  contactCategoryPath: naming,
};

export const quickInvoice = {
  'discountItem/list': get(),
  'discountItem/save': post(rule),
  'discountItem/delete': postAs(idList),
  'discountItem/deleteAll': postEmpty(),
  /**
   * The rules that an invoice of this contact (0 for none) and these products may take today. With its id, a stored one
   * may take again what it has used up.
   */
  'discountItem/inquiry': post({
    contactId: Type.Integer(),
    productIds: Type.Array(Type.Integer(), { maxItems: 10_000 }),
    invoiceId: optional(Type.Integer()),
  }),
  /** Tells that the invoice which `info` names has taken the rules. With its id, deleting it gives them back. */
  'discountItem/use': post({ idList, info: line(500), invoiceId: optional(Type.Integer()) }),
  'export/discountItems': post({ gridOptions }),
};
