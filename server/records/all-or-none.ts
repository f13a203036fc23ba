import { madeText } from '../../common/localization/message';
import type { Language } from '../http/calls';
import { Refusal, refuse } from '../http/refusal';
import { titleOfDeleted } from '../store/action-log';
import type { Database } from '../store/database';
import { listed } from '../texts';
import { ask, questionIn, textOf } from './faults';

interface Scope {
  db: Database;
  language: Language;
}

/**
 * Does something with all records or with none. Where several were `named`, the refusal tells which of them stand in the
 * way, for nobody can see from the reason alone which it means. Once all are ready for it, their questions are put together.
 */
export function allOrNone<R>(
  { db, language }: Scope,
  named: number[],
  ids: Iterable<number>,
  find: (id: number) => R,
  nameOf: (row: R) => string,
  change: (row: R) => void,
): void {
  db.inTransaction(() => {
    const faults = new Map<string, string[]>();
    const questions = new Set<string>();
    for (const id of ids) {
      const row = find(id);
      try {
        db.transaction(() => change(row));
      } catch (error) {
        if (named.length === 1 || !(error instanceof Refusal) || error.status !== 400) throw error;
        const question = questionIn(error.text);
        if (question) questions.add(question);
        else faults.set(error.text, [...(faults.get(error.text) ?? []), nameOf(row)]);
      }
    }
    const reasons = [...faults].map(
      ([text, names]) => `${listed(language, names, 20)}: ${textOf(language, madeText(text))}`,
    );
    refuse(madeText(reasons.join('\n')));
    ask([...questions].join('\n'));
  });
}

/** Deletes all of the records or none. Those that somebody else has deleted keep nobody from deleting the others. */
export function deleteTogether<R>(
  scope: Scope,
  ids: number[],
  find: (id: number) => R,
  nameOf: (row: R) => string,
  remove: (row: R) => void,
): void {
  const left = ids.filter((id) => titleOfDeleted(scope.db, id) === undefined);
  allOrNone(scope, ids, new Set(left.length > 0 ? left : ids), find, nameOf, remove);
}
