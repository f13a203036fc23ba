import { post } from './describe';
import { form, layout, list } from './parts';
import { Type } from './schema';

const { idList } = list;
const one = { id: Type.Integer() };

export const documents = {
  'print/document': post(form),
  'export/document': post(one),
  'print/documentList': post({ ...list, ...layout }),
  'export/documents': post({ idList }),
  'print/documentAggregation': post(form),
  'export/documentAggregation': post(one),
  'print/documentAggregationList': post({ ...list, ...layout }),
  'export/documentAggregations': post({ idList }),
};
