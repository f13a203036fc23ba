import { post } from './describe';
import { layout, list } from './parts';

export const masterdata = {
  'print/contacts': post({ ...list, ...layout }),
  'export/contacts': post({}),
};
