import { get, post } from './describe';
import { Type } from './schema';

const type = Type.String();
const id = Type.Integer();

/** The files that are attached to records. */
export const archive = {
  'archive/info': get(),
  /** The files of one record. */
  'archive/list': post({ type, id }),
  /** The files of all records of a type; `type2` narrows it, to sales invoices for example. */
  'archive/listAll': post({ type, type2: type }),
  /** One file of a record; or, with 0 as `id` and `fileId`, up to ten of a type. */
  'archive/delete': post({ type, id, fileId: id, idList: Type.Array(id, { minItems: 1, maxItems: 10 }) }),
};
