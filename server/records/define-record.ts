import { idList, loadOptions } from '../../common/calls/parts';
import { Type } from '../../common/calls/schema';
import type { Filter } from '../../common/filter';
import {
  businessAction,
  businessQuery,
  businessRead,
  businessRemove,
  type BusinessContext,
  type CallOptions,
} from '../http/calls';
import type { Fields } from './fields';
import { RecordKind, type Description } from './record-kind';

export const anyRecord = Type.Object({});

type CallName = 'get' | 'list' | 'activeList' | 'findByCode' | 'save' | 'delete' | 'history';

export interface RecordCalls {
  /** Whether lists are asked for page by page (POST), as long ones are, or come whole (GET). */
  lists: 'paged' | 'whole';
  /** The calls that the area answers in a way of its own, or not at all. */
  except?: CallName[];
  /** The order of whole lists. */
  order?: string;
}

/** Master data and settings may change while a closed year is open. */
export const inClosedYear: CallOptions = { inClosedYear: true };

/** Describes a kind of record and answers the calls that all kinds have alike. */
export function defineRecord<F extends Fields>(
  name: string,
  description: Description<F> & { calls: RecordCalls },
): RecordKind<F> {
  const kind = new RecordKind(name, { toldWhole: true, ...description });
  const { lists, except = [], order = 'code' } = description.calls;
  const { view, save, delete: remove } = description.rights;
  const active: Filter = ['active', '=', true];
  const has = (call: CallName) => !except.includes(call);
  const idOf = (context: BusinessContext) => Number(context.params['id']);

  if (has('get')) businessRead(`${name}/get/:id`, view, (context) => kind.get(context, idOf(context)));
  if (has('history')) {
    businessRead(`${name}/history/:id`, view, (context) => kind.history(context, idOf(context)));
  }

  if (lists === 'paged') {
    if (has('list')) businessQuery(`${name}/list`, view, loadOptions, (context, body) => kind.page(context, body));
    if (has('activeList')) {
      businessQuery(`${name}/activeList`, null, loadOptions, (context, body) => kind.page(context, body, active));
    }
  } else {
    const sort = [{ selector: order }];
    if (has('list')) businessRead(`${name}/list`, view, (context) => kind.all(context, null, sort));
    // Every member may call this: the pickers of all screens need it, whatever he or she may do with the records
    // themselves.
    if (has('activeList')) businessRead(`${name}/activeList`, null, (context) => kind.all(context, active, sort));
  }
  if (has('findByCode') && 'code' in kind.fields) {
    businessQuery(
      `${name}/findByCode`,
      null,
      Type.Object({ code: Type.String({ maxLength: 50 }) }),
      (context, { code }) => kind.findByCode(context, code),
    );
  }

  if (has('save'))
    businessAction(`${name}/save`, save, anyRecord, (context, body) => kind.save(context, body), inClosedYear);
  if (has('delete')) {
    businessRemove(`${name}/delete/:id`, remove, (context) => kind.remove(context, [idOf(context)]), inClosedYear);
    if (lists === 'paged') {
      businessAction(`${name}/delete`, remove, idList, (context, ids) => kind.remove(context, ids), inClosedYear);
    }
  }
  return kind;
}
