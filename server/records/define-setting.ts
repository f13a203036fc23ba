import { ActionType } from '../../common/enums';
import { nextId } from '../store/book';
import type { Fields, ReadScope, Row } from './fields';
import { bodyOf, readFields } from './read-fields';
import { RecordKind, type SaveScope } from './record-kind';

export interface Setting {
  read(scope: ReadScope): unknown;
  update(scope: SaveScope, body: unknown): void;
}

/** Settings of the whole business: described like a record, but there is only one. */
export function defineSetting<F extends Fields>(name: string, fields: F, action = ActionType.BusinessSetting) {
  const kind = new RecordKind(name, {
    rights: { view: null, save: 'admin', delete: 'admin' },
    notFound: 'Invalid-Data',
    fields,
  });
  const unset = Object.fromEntries(Object.entries(fields).map(([field, { initial }]) => [field, initial]));
  const stored = (scope: ReadScope) => kind.all(scope)[0] as Row<F> | undefined;

  return {
    /** What holds until something is saved. */
    unset: unset as Omit<Row<F>, 'id'>,
    /** The settings as they stand; the defaults where nothing was saved yet. */
    read(scope: ReadScope): Omit<Row<F>, 'id'> {
      const { id, ...row } = stored(scope) ?? { id: 0, ...unset };
      return row as Omit<Row<F>, 'id'>;
    },
    /** Writes what the server itself has decided, `own` fields too. */
    set(scope: ReadScope, values: Partial<Omit<Row<F>, 'id'>>): void {
      scope.db.transaction(() => {
        kind.write(scope.db, { ...(stored(scope) ?? { ...unset, id: nextId(scope.db) }), ...values } as Row<F>);
      });
    },
    /** Takes what a request sends; what it leaves out stays. */
    update(scope: SaveScope, body: unknown): void {
      scope.db.transaction(() => {
        const old = stored(scope) ?? null;
        const [row] = readFields(fields, [bodyOf(body)], scope, old);
        const id = old?.id ?? nextId(scope.db);
        kind.write(scope.db, { id, ...row } as Row<F>);
        scope.log(action, id, '');
      });
    },
  };
}
