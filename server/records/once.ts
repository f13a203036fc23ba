import { refuse } from '../http/refusal';
import type { Database } from '../store/database';
import { keepOutcome, markOf, outcomeOf } from '../store/request-marks';

/**
 * Does something that can't be taken back, such as sending money, once for each `requestMark`, however often the request
 * comes. What `work` answers is told again, so it names records by their ids.
 */
export function once<T>(db: Database, area: string, body: object, work: () => T): T {
  return db.transaction(() => {
    const done = outcomeOf<T>(db, area, body);
    refuse(done && !done.isSame && 'Sent-Already-With-Other-Content');
    if (done) return done.outcome;
    const outcome = work();
    if (markOf(body)) keepOutcome(db, area, body, outcome);
    return outcome;
  });
}
