import { post } from './describe';
import { layout, list } from './parts';

const { loadOptions } = list;

export const taxOffice = {
  'print/taxCollect': post({ loadOptions, ...layout }),
  'export/taxCollect': post({ loadOptions }),
};
