import { entriesAfterWork, lastEntry } from '../store/action-log';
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
  if (!Number(number)) return file.transaction(work);
  const endEarlier = () => {
    const ended = [own, ...String(lostMarks ?? '').split(',')].filter(Boolean);
    for (const requestMark of ended) keepOutcome(file, 'turn', { requestMark }, Number(number));
  };
  return file.transaction(() => {
    const last = outcomeOf<number>(file, 'turn', { requestMark: own })?.outcome ?? 0;
    refuse(Number(number) < last && 'Sent-Already-With-Other-Content');
    const answer = work();
    if (!(answer instanceof Promise)) {
      endEarlier();
      return answer;
    }
    // Nothing is written while the work goes on: a full disk would end the transaction, and not the work.
    return answer.then((outcome) => {
      try {
        endEarlier();
      } catch {
        // What has been done stays done.
      }
      return outcome;
    });
  });
}

/** The answers that are still awaited, by what was asked. */
const awaited = new Map<string, Promise<unknown>>();

export function answerOnce(call: Call, context: OpenContext | UserContext | BusinessContext, body: unknown): unknown {
  const { accounts, query } = context;
  const handle = (body: unknown) => {
    const work = () => call.handler(context, body);
    if (!call.changes || !('db' in context)) return work();
    const whole = aroundChanges.reduce((inner, around) => () => around(context, body, inner), work);
    return askIfChangedSince(call, context, body, whole);
  };
  if (!call.changes || !('user' in context)) return handle(body);
  const file = 'db' in context ? context.db : accounts;
  // What came of a record's save is kept with its own mark, which stands in the body.
  if (!markOf(query)) return query['turn'] ? inTurn(file, query, () => handle(body)) : handle(body);
  const area = areaOf(call, context);
  const keep = (answer: unknown) => keepOutcome(file, area, query, answer ?? null);

  const asked = `${area} ${markOf(query)}`;
  if (awaited.has(asked)) return awaited.get(asked);
  const answer = inTurn(file, query, () => {
    const followed = inPlaceOfLost(call, query, body, (lost) => outcomeOf(file, area, lost));
    const before = 'db' in context && lastEntry(file);
    const answer = handle(followed);
    if (answer instanceof Promise) return answer;
    keep(answer);
    const last = 'db' in context && lastEntry(file);
    if (last !== before) keepOutcome(file, entriesOf(area), query, [before, last]);
    return answer;
  });
  if (!(answer instanceof Promise)) return answer;
  // No transaction can wait for something outside, so the answer is kept as soon as it is there.
  const kept = answer.then((outcome) => (keep(outcome), outcome)).finally(() => awaited.delete(asked));
  awaited.set(asked, kept);
  return kept;
}
