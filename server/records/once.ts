import { refuse } from '../http/refusal';
import type { Database } from '../store/database';
import { keepOutcome, markOf, outcomeOf } from '../store/request-marks';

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
