import { type CalendarName, Translator } from '../../common/localization/translator';
import type { BusinessContext, Language } from '../http/calls';
import { refuse } from '../http/refusal';
import { clock } from '../store/clock';
import type { Database } from '../store/database';
import { digest, keepOutcome, markOf, outcomeOf } from '../store/request-marks';
import { askFirst, textOf } from './faults';

/**
 * Does something that can't be taken back, such as sending money, once for each `requestMark`, however often the request
 * comes. What `work` answers is told again, so it names records by their ids. `change` takes that back when the same mark
 * asks for something else; without it such a request is refused.
 */
export function once<T>(
  db: Database,
  area: string,
  body: object,
  work: () => T,
  change: (outcome: T) => void = () => refuse('Sent-Already-With-Other-Content'),
): T {
  return db.transaction(() => {
    const done = outcomeOf<T>(db, area, body);
    if (done?.isSame) return done.outcome;
    if (done) change(done.outcome);
    const outcome = work();
    if (markOf(body)) keepOutcome(db, area, body, outcome);
    return outcome;
  });
}

/** The milliseconds within which nobody means to send the same twice without knowing of it. */
export const soon = 24 * 60 * 60 * 1000;

/** The question whether to do once more what was done at a time, which the business's calendar tells. */
export const doneAlike = (language: Language, calendar: CalendarName, time: Date) =>
  textOf(language, 'Done-Alike', new Translator(language, calendar).formatDate(time, 'shortDateShortTime'));

/**
 * Does what few people mean to do twice. If the like of it, as `alike` says it, was done within a day, the user is asked
 * first, as `request` wants it: the answer may have been lost and the form left, or a colleague was quicker.
 */
export function askIfAlike<T>(
  { language, business }: BusinessContext,
  db: Database,
  area: string,
  request: unknown,
  alike: unknown,
  work: () => T,
  otherQuestion?: string,
): T {
  const [place, like] = [`${area} alike`, { requestMark: digest(alike) }];
  const last = outcomeOf<number>(db, place, like)?.outcome ?? 0;
  askFirst(request, () =>
    clock.time() - last < soon ? doneAlike(language, business.calendar, new Date(last)) : otherQuestion,
  );
  const outcome = work();
  keepOutcome(db, place, like, clock.time());
  return outcome;
}

/**
 * Sends money or messages `once`, and asks before the like of it goes out again, or anything after a request that was done
 * though its answer was lost: whoever has left that one's form may have put something right in a new one.
 */
export function sendOnce<T>(
  context: BusinessContext,
  db: Database,
  area: string,
  body: object,
  sent: unknown,
  work: () => T,
): T {
  const { query, language } = context;
  const wasLost = (query['lostMarks'] ?? '').split(',').some((requestMark) => outcomeOf(db, area, { requestMark }));
  const other = wasLost && textOf(language, 'Done-Before');
  return once(db, area, body, () => askIfAlike(context, db, area, query, sent, work, other || undefined));
}
