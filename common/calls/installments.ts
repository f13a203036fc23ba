import { post } from './describe';
import { day, form, gridOptions, layout, list } from './parts';
import { Type } from './schema';

const { loadOptions } = list;
/** `report` is 1 for the instalments, 2 for their agreements. */
const due = { start: day, end: day, report: Type.Integer(), gridOptions };

export const installments = {
  'print/installmentAgreement': post({ ...form, agreementType: Type.Optional(Type.Unknown()) }),
  'export/installmentAgreement': post({ id: Type.Integer() }),
  'print/installmentAgreementList': post({ loadOptions, ...layout }),
  'export/installmentAgreements': post({}),
  'print/installmentReport': post({ ...due, ...layout }),
  'export/installmentReport': post(due),
};
