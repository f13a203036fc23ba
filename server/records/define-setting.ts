import { ActionType } from '../../common/enums';
import { refuse } from '../http/refusal';
import { nextId } from '../store/book';
import { digest } from '../store/request-marks';
import type { Fields, ReadScope, Row } from './fields';
import { bodyOf, readFields } from './read-fields';
import { RecordKind } from './record-kind';
import type { SaveScope } from './saving';
import { writtenIn } from './state-mark';

/** Settings are read alike with a member and without. */
type AnyScope = Omit<ReadScope, 'member'> & Partial<ReadScope>;

export interface Setting {
  answer(scope: ReadScope): object;
  update(scope: SaveScope, body: unknown): object;
}

/** Describes settings of the whole business. They are like a record, but there is only one. */
export function defineSetting<F extends Fields>(name: string, fields: F, action = ActionType.BusinessSetting) {
  const kind = new RecordKind(name, {
    rights: { view: null, save: 'admin', delete: 'admin' },
    notFound: 'Invalid-Data',
    fields,
  });
  const unset = Object.fromEntries(Object.entries(fields).map(([field, { initial }]) => [field, initial]));
  // Settings hold for everybody, whatever records they name.
  const stored = (scope: AnyScope): Row<F> | undefined => {
    const found = scope.db.get<{ id: number }>(`SELECT id FROM "${name}" ORDER BY id`);
    return found && kind.rows({ member: null, ...scope }, [found.id]).get(found.id);
  };
  const first = { id: 0, ...unset } as Row<F>;

  return {
    /** The values that hold until something is saved. */
    unset: unset as Omit<Row<F>, 'id'>,
    /** The settings as they stand; the defaults where nothing was saved yet. */
    read(scope: AnyScope): Omit<Row<F>, 'id'> {
      const { id, ...row } = stored(scope) ?? first;
      return row;
    },
    /** The settings as they are answered: `stateMark` travels back when they are changed. */
    answer(scope: ReadScope) {
      const { id, ...row } = stored(scope) ?? first;
      return { ...row, stateMark: kind.stateMark(scope, { id, ...row } as Row<F>) };
    },
    /** Writes values that the server itself has decided, those of `own` fields too. */
    set(scope: AnyScope, values: Partial<Omit<Row<F>, 'id'>>): void {
      scope.db.transaction(() => {
        kind.write(scope.db, { ...(stored(scope) ?? { ...unset, id: nextId(scope.db) }), ...values } as Row<F>);
      });
    },
    /** Changes the settings by a request; members that it leaves out stay. Answers the settings as they are then. */
    update(scope: SaveScope, request: unknown) {
      return scope.db.transaction(() => {
        const body = bodyOf(request);
        const old = stored(scope) ?? null;
        const [row] = readFields(fields, [body], scope, old);
        // A save that changes nothing, such as one that is repeated because its answer was lost, overwrites nobody's
        // work.
        const changes = digest(writtenIn(fields, row)) !== digest(writtenIn(fields, old ?? first));
        refuse(changes && kind.overwritingFault(scope, body['stateMark'], old ?? first));
        const id = old?.id ?? nextId(scope.db);
        kind.write(scope.db, { id, ...row } as Row<F>);
        scope.log(action, id, '');
        return this.answer(scope);
      });
    },
  };
}
