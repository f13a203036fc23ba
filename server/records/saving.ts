import type { ActionType } from '../../common/enums';
import { type MadeText, madeText } from '../../common/localization/message';
import { overrules, overruling } from '../../common/overruled';
import type { Language } from '../http/calls';
import { Refusal, refuse } from '../http/refusal';
import type { Database } from '../store/database';
import { keepOutcome, markOf, outcomeOf } from '../store/request-marks';
import type { Fields, ReadScope, Row } from './fields';
import { bodyOf, idIn } from './read-fields';
import { isUndecided, markAsSent, type Marked } from './state-mark';

/** What saving and deleting need to know; every call's context has it. */
export interface SaveScope extends ReadScope {
  user: { id: number };
  language: Language;
  /** The database of users and memberships; missing where no call is behind the save. */
  accounts?: Database;
  log(action: ActionType, recordId: number, description: string): void;
  /** What the call's address says; missing where no call is behind the save. */
  query?: Record<string, string | undefined>;
}

/** What can be done to a record, as the log names it. */
export type Verb = 'Save' | 'Edit' | 'Delete';

/** A record that was written and booked, and what follows from it once it is known that the member may do so. */
export interface Written<F extends Fields> {
  row: Row<F>;
  follow?: () => void;
  /** The state of each field as it was sent, where the record has kept something else in some. */
  sentStates?: string;
}

/** What saving asks of a kind of record. */
interface SavedKind<F extends Fields> {
  readonly name: string;
  readonly fields: F;
  get(scope: ReadScope, id: number): Row<F> & Marked;
  seen(scope: ReadScope, ids: number[]): Set<number>;
  history(scope: ReadScope, id: number): { description: string }[];
  outOfSight(scope: SaveScope, row: Row<F>): Refusal;
  refusePartlyClosed(scope: ReadScope, row: Row<F>): void;
  overwritingFault(scope: SaveScope, mark: unknown, old: Row<F>, body: Record<string, unknown>): Message | null;
  log(scope: SaveScope, row: Row<F>, verb: Verb): void;
  logChanged(scope: ReadScope, row: Row<F>, old: Row<F>): void;
}

/** What is kept of a save, in case its request comes again. */
interface Sent {
  id: number;
  state: string;
  /** Whether the request has made the record. */
  isNew?: boolean;
}

/** Saves a record as `RecordKind.saveBy` describes it. */
export function saveBy<F extends Fields, R extends Row<F>>(
  kind: SavedKind<F>,
  scope: SaveScope,
  request: unknown,
  store: (body: Record<string, unknown>, old: R | null, isNew: boolean) => Written<F>,
  find: (id: number) => R | null,
): number {
  const { db } = scope;
  return db.transaction(() => {
    const body = bodyOf(request);
    const sent = sentBefore(kind, scope, body);
    const id = sent?.id ?? idIn(body);
    refuseClosed(kind, scope, body, id);
    const old = id > 0 ? find(id) : findGone(kind, scope, body, find);
    // Whoever compares at all compares with what an earlier try has stored, and is asked where that is no draft any more.
    const follows = sent && typeof body['stateMark'] === 'string' && !(old && isUndecided(kind.fields, body, old));
    const overrulesOthers = overrules(body['stateMark']);
    const followed = follows ? { ...body, stateMark: overrulesOthers ? overruling(sent.state) : sent.state } : body;
    const question = old && kind.overwritingFault(scope, followed['stateMark'], old, body);
    // What is sent again has been done, but somebody else may have saved since: then it is a save like any other.
    if (old && sent?.isSame && !(follows && question)) return old.id;
    if (old) kind.refusePartlyClosed(scope, old);
    // Whoever sends a new record once more, because the answer was lost, is still making it.
    const isNew = !old || !!sent?.isNew;
    const { row, follow, sentStates } = besides(() => store(followed, old, isNew));
    // Where nobody else has saved since, the user's own try is in the books by now.
    const isOwn = question && sent && !kind.overwritingFault(scope, sent.state, old, body);
    // What can't be saved at all is refused before: nobody is asked whether to do it all the same.
    refuse(isOwn ? 'Approved-Before' : question || (!old && findUnheard(kind, scope)));
    if (!kind.seen(scope, [row.id]).has(row.id)) throw kind.outOfSight(scope, row);
    if (follow) besides(follow);
    kind.log(scope, row, row.id === old?.id ? 'Edit' : 'Save');
    if (row.id === old?.id) kind.logChanged(scope, row, old);
    if (markOf(body)) {
      const mark = kind.get(scope, row.id).stateMark!;
      const state = sentStates ? markAsSent(mark, sentStates) : mark;
      keepOutcome(db, kind.name, body, { id: row.id, state, isNew } satisfies Sent);
    }
    return row.id;
  });
}

/** The id of the record that a request names, or that it made when it was first sent. */
export function idOf<F extends Fields>(kind: SavedKind<F>, scope: ReadScope, request: unknown): number {
  const body = bodyOf(request);
  const id = sentBefore(kind, scope, body)?.id ?? idIn(body);
  refuseClosed(kind, scope, body, id);
  return id;
}

/**
 * Refuses a record that was closed to the member while he or she had it open, as the mark of its state tells. Who hears that
 * a record is not found saves what was typed as a new one, and this one would be there twice.
 */
function refuseClosed<F extends Fields>(
  kind: SavedKind<F>,
  scope: ReadScope,
  { stateMark }: Record<string, unknown>,
  id: number,
): void {
  const wasOpen = !!stateMark && id > 0 && isStored(kind, scope, id);
  refuse(wasOpen && !kind.seen({ ...scope, year: null }, [id]).has(id) && 'Record-Closed-Meanwhile');
}

/**
 * The question whether to make a record besides another of its kind, which was made by a request without an answer: whoever
 * has left that one's form may be typing the same once more. `lostMarks` names such requests of the device.
 */
function findUnheard<F extends Fields>(kind: SavedKind<F>, scope: SaveScope): MadeText | undefined {
  const marks = scope.query?.['lostMarks']?.split(',') ?? [];
  const made = marks.flatMap((requestMark) => outcomeOf<Sent>(scope.db, kind.name, { requestMark })?.outcome.id ?? []);
  const stored = made.filter((id) => isStored(kind, scope, id));
  const inAllYears = { ...scope, year: null };
  const [id] = kind.seen(inAllYears, stored);
  return id === undefined ? undefined : madeText(`Saved-Before-${kind.history(inAllYears, id)[0].description}`);
}

const isStored = ({ name }: { name: string }, { db }: ReadScope, id: number) =>
  !!db.get(`SELECT 1 FROM "${name}" WHERE id = ?`, id);

/** Does what a save brings along. Another record that isn't found there is a fault of the request: the saved one is there. */
function besides<T>(work: () => T): T {
  try {
    return work();
  } catch (error) {
    if (error instanceof Refusal && error.status === 404) throw new Refusal(error.text);
    throw error;
  }
}

/**
 * Asks `find` for the record that a request made when it was first sent, though that is gone by now: it may have become
 * another one. What was simply deleted answers null, and so is saved anew.
 */
function findGone<F extends Fields, R>(
  kind: SavedKind<F>,
  scope: ReadScope,
  body: Record<string, unknown>,
  find: (id: number) => R | null,
): R | null {
  const sent = outcomeOf<Sent>(scope.db, kind.name, body);
  try {
    return sent && find(sent.outcome.id);
  } catch (error) {
    if (error instanceof Refusal && error.status === 404) return null;
    throw error;
  }
}

/** What came of a request when it was first sent; null where its record is gone. */
function sentBefore<F extends Fields>(
  kind: SavedKind<F>,
  scope: ReadScope,
  body: Record<string, unknown>,
): (Sent & { isSame: boolean }) | null {
  const sent = outcomeOf<Sent>(scope.db, kind.name, body);
  // Whoever has deleted the record, or gone back to a backup, may save it again.
  const stored = sent && scope.db.get<{ year?: number }>(`SELECT * FROM "${kind.name}" WHERE id = ?`, sent.outcome.id);
  if (!stored) return null;
  // Who was told that the year has been closed meanwhile may try again in the next one.
  refuse(scope.year && 'year' in kind.fields && stored.year !== scope.year.number && 'Saved-In-Other-Year');
  return { ...sent.outcome, isSame: sent.isSame };
}
