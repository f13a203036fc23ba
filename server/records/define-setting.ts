import { isDeepStrictEqual } from 'node:util';
import { ActionType } from '../../common/enums';
import { nextId } from '../store/book';
import type { Fields, ReadScope, Row } from './fields';
import { keptWhole } from './kept-whole';
import { bodyOf, readFields } from './read-fields';
import { RecordKind } from './record-kind';
import type { SaveScope } from './saving';
import { fieldStates, leaveUntouched, writtenIn } from './state-mark';

/** Settings are read alike with a member and without. */
type AnyScope = Omit<ReadScope, 'member'> & Partial<ReadScope>;

export interface Setting {
  answer(scope: ReadScope): object;
  update(scope: SaveScope, body: unknown): object;
}

/** Describes settings of the whole business. They are like a record, but there is only one. */
export function defineSetting<F extends Fields>(name: string, fields: F, action = ActionType.FinancialSetting) {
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
  // What calls of their own change, such as a list of templates, is nobody's work on the rest.
  const some = (moves: boolean) =>
    Object.fromEntries(Object.entries(fields).filter(([, { options }]) => !!options.moving === moves));
  const [steady, moving] = [some(false), some(true)];
  const whole = keptWhole(
    (scope: ReadScope) => writtenIn(steady, stored(scope) ?? first),
    (scope) => stored(scope)?.id ?? 0,
  );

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
      const row = this.read(scope);
      return { ...row, stateMark: whole.mark(scope) + fieldStates(moving, row) };
    },
    /** Writes values that the server itself has decided, those of `own` fields too. */
    set(scope: AnyScope, values: Partial<Omit<Row<F>, 'id'>>): void {
      const now = this.read(scope) as Record<string, unknown>;
      if (Object.entries(values).every(([field, value]) => isDeepStrictEqual(now[field], value))) return;
      scope.db.transaction(() => {
        kind.write(scope.db, { ...(stored(scope) ?? { ...unset, id: nextId(scope.db) }), ...values } as Row<F>);
      });
    },
    /** Changes the settings by a request; members that it leaves out stay. Answers the settings as they are then. */
    update(scope: SaveScope, request: unknown) {
      const body = bodyOf(request);
      whole.save(scope, body['stateMark'], () => {
        const old = stored(scope) ?? null;
        const [row] = readFields(fields, [body], scope, old);
        leaveUntouched(moving, row, old ?? first, body['stateMark']);
        const id = old?.id ?? nextId(scope.db);
        kind.write(scope.db, { id, ...row } as Row<F>);
        scope.log(action, id, '');
      });
      return this.answer(scope);
    },
  };
}
