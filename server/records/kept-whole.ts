import { refuse } from '../http/refusal';
import type { Database } from '../store/database';
import { digest } from '../store/request-marks';
import { overwritingFault, stateMark } from './state-mark';

/**
 * Describes what is read whole and written whole and is no record of its own: `written` answers what people have written
 * in it, null for nothing, and `logged` the id under which the log tells of its saves. `about` says which one is meant,
 * where there are several.
 */
export function keptWhole<S extends { db: Database }, About extends unknown[] = []>(
  written: (scope: S, ...about: About) => unknown,
  logged: (scope: S, ...about: About) => number | null = () => null,
) {
  return {
    /** The mark that the answer carries, to travel back with the next save. */
    mark: (scope: S, ...about: About): string => stateMark(scope.db, written(scope, ...about), logged(scope, ...about)),
    /**
     * The one way to write it: what somebody else has saved since the mark was made stays. Answers what `work` does, with
     * the next mark.
     */
    save<R extends object>(scope: S, sent: unknown, work: () => R | void, ...about: About): R & { stateMark: string } {
      return scope.db.inTransaction(() => {
        const before = written(scope, ...about);
        const fault = overwritingFault(scope.db, sent, before, logged(scope, ...about));
        const answer = work() as R;
        const after = written(scope, ...about);
        // A save that changes nothing, such as one that is repeated because its answer was lost, overwrites nobody's
        // work.
        refuse(digest(after) !== digest(before) && fault);
        return { ...answer, stateMark: stateMark(scope.db, after, logged(scope, ...about)) };
      });
    },
  };
}
