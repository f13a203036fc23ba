import { answer, post } from './describe';
import { day, form, gridOptions, layout, linkMail, list, stateMark } from './parts';
import { Type } from './schema';

const id = Type.Integer();
const { loadOptions } = list;
const ending = { agreementId: id, date: day };
const ofInstallment = { agreementId: id, installmentId: id };
/** `report` is 1 for the instalments, 2 for their agreements. */
const due = { start: day, end: day, report: Type.Integer(), gridOptions };

export const installments = {
  'installment/setDraft': post({ id }),
  'installment/setInProgress': post({ id }),
  'installment/cancel': post(ending),
  /** `open` is what remained on the page that proposed the amount. */
  'installment/settle': post({
    ...ending,
    amount: Type.Number({ minimum: 0, maximum: 1e15 }),
    open: Type.Optional(Type.Number()),
  }),
  /**
   * `receiptId` is 0 without a receipt. `surplusOf` is the instalment for which too much came in, where that pays this
   * one. Taking a payment back deletes its receipt. `open` is what the page said that a mark by hand stands for.
   */
  'installment/changeInstallmentStatus': post({
    ...ofInstallment,
    receiptId: id,
    paid: Type.Boolean(),
    payDate: day,
    surplusOf: Type.Optional(id),
    open: Type.Optional(Type.Number()),
  }),
  /** `stateMark` is the note that the page had in its place. */
  'installment/updateInstallmentNote': post(
    { ...ofInstallment, note: Type.String({ maxLength: 2000 }), stateMark },
    answer<{ stateMark: string }>(),
  ),
  'installment/getPublicUrl': post({ agreementId: id }, answer<{ url: string; key: string }>()),
  'installment/sendPublicUrlViaEmail': post(linkMail),
  /** The instalments that are due in a period. */
  'installment/getInstallmentReport': post({ start: day, end: day }),

  'print/installmentAgreement': post({ ...form, agreementType: Type.Optional(Type.Unknown()) }),
  'export/installmentAgreement': post({ id }),
  'print/installmentAgreementList': post({ loadOptions, ...layout }),
  'export/installmentAgreements': post({ loadOptions }),
  'print/installmentReport': post({ ...due, ...layout }),
  'export/installmentReport': post(due),
};
