import { entriesAfterWork, lastEntry } from '../store/action-log';
import { atOnce } from '../store/database';
import { keepOutcome, markOf, outcomeOf } from '../store/request-marks';
import {
  aroundChanges,
  type BusinessContext,
  type Call,
  type Member,
  type OpenContext,
  type UserContext,
} from './calls';
import { askIfChangedSince, askOfChanges } from './changed-since';
import { refuse } from './refusal';

/**
 * Whoever changes something marks the request by `requestMark` in its address, and sends the same mark again when no
 * answer came. The call is then done once, and each of these requests gets its answer, as long as nobody has changed again
 * what it did: then the user is asked whether to do it once more. Without a mark it is done each time. Calls that are open to everybody are not marked: they change no books, and what they answer, such as a session's
 * token, may be kept nowhere.
 */

/** An answer that was given before. The member is told of it as the rights are now. */
export interface Given {
  answer: unknown;
  member?: Member;
}

type File = Pick<BusinessContext, 'db'>['db'];
const areaOf = ({ method, path }: Call, { user }: UserContext) => `${method} ${path} ${user.id}`;
/** Here is kept after which entry and up to which one the log tells what a request has done. */
const entriesOf = (area: string) => `${area} in the log`;

/** What the same request was answered before; null when it is new. The file is that in which the call's answers lie. */
export function givenBefore(call: Call, context: UserContext, file: File): Given | null {
  const area = areaOf(call, context);
  const given = call.changes && outcomeOf<unknown>(file, area, context.query);
  if (!given) return null;
  const entries = outcomeOf<[number, number]>(file, entriesOf(area), context.query);
  if (entries) askOfChanges(context.language, entriesAfterWork(file, ...entries.outcome));
  return { answer: given.outcome };
}

function followState(body: any, lost: any): unknown {
  // The rows of a bare list bear the mark of them all.
  if (Array.isArray(body)) return body.map((row) => followState(row, lost));
  return lost?.stateMark && 'stateMark' in Object(body) ? { ...body, stateMark: lost.stateMark } : body;
}

/**
 * The body of a request that was changed after the answer to an earlier one was lost; `lostMarks` names such requests.
 * Where one of them was done, this one follows its state, which the device has not heard of.
 */
function inPlaceOfLost(
  { options: { adds = false, follow = followState } }: Call,
  { lostMarks }: Record<string, string | undefined>,
  body: unknown,
  find: (lost: { requestMark: string }) => { outcome: any } | null,
): unknown {
  const done = String(lostMarks ?? '')
    .split(',')
    .flatMap((requestMark) => find({ requestMark }) ?? []);
  refuse(done.length > 0 && (typeof adds === 'function' ? adds(body) : adds) && 'Done-Before');
  return done.reduce((followed, { outcome }) => follow(followed, outcome), body);
}

/**
 * Keeps out what the line has held up until something later has taken its place. `turn` names the work that a request is
 * a try of, and has a higher number each time the device sends something. What is done ends the earlier tries of the same
 * work, and those of the requests that it names as lost: the user has given them up, whatever has become of them.
 */
function inTurn(file: File, { turn, lostMarks }: Record<string, string | undefined>, work: () => unknown): unknown {
  const [own, number] = String(turn).split('.');
  if (!Number(number)) return work();
  const last = outcomeOf<number>(file, 'turn', { requestMark: own })?.outcome ?? 0;
  refuse(Number(number) < last && 'Sent-Already-With-Other-Content');
  const answer = work();
  const ended = [own, ...String(lostMarks ?? '').split(',')].filter(Boolean);
  for (const requestMark of ended) keepOutcome(file, 'turn', { requestMark }, Number(number));
  return answer;
}

/** Ends the transaction of a handler that has to wait first, and so undoes what it has written too early. */
class Waits extends Error {
  constructor(readonly work: Promise<() => unknown>) {
    super();
  }
}

/** The answers that are still awaited, by what was asked. */
const awaited = new Map<string, Promise<unknown>>();

/**
 * Does what a call changes in one transaction, with all that is kept of it: a refusal leaves nothing behind. No transaction
 * can wait for something outside, so a handler that has to does it first, and answers the work that is then done.
 */
export function answerOnce(call: Call, context: OpenContext | UserContext | BusinessContext, body: unknown): unknown {
  if (!call.changes) return call.handler(context, body);
  const { accounts, query } = context;
  const file = 'db' in context ? context.db : accounts;
  // What came of a record's save is kept with its own mark, which stands in the body.
  const area = 'user' in context && markOf(query) ? areaOf(call, context) : '';
  const asked = area && `${area} ${markOf(query)}`;
  if (awaited.has(asked)) return awaited.get(asked);

  const whole = (work: () => unknown) => {
    if (!('db' in context)) return work();
    const all = aroundChanges.reduce((inner, around) => () => around(context, body, inner), work);
    return askIfChangedSince(call, context, body, all);
  };
  const kept = (work: () => unknown) => {
    const before = 'db' in context && lastEntry(file);
    const answer = whole(work);
    if (!area) return answer;
    keepOutcome(file, area, query, answer ?? null);
    const last = 'db' in context && lastEntry(file);
    if (last !== before) keepOutcome(file, entriesOf(area), query, [before, last]);
    return answer;
  };
  const once = (work: () => unknown) => {
    const all = () => ('user' in context ? inTurn(file, query, () => kept(work)) : work());
    return 'db' in context ? atOnce(context, all) : accounts.transaction(all);
  };
  try {
    return once(() => {
      const followed = area ? inPlaceOfLost(call, query, body, (lost) => outcomeOf(file, area, lost)) : body;
      const answer = call.handler(context, followed);
      if (answer instanceof Promise) throw new Waits(answer);
      return answer;
    });
  } catch (error) {
    if (!(error instanceof Waits)) throw error;
    const answer = error.work.then(once).finally(() => awaited.delete(asked));
    if (asked) awaited.set(asked, answer);
    return answer;
  }
}
