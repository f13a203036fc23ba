import { madeText } from '../../common/localization/message';
import type { Language } from '../http/calls';
import { Refusal, refuse } from '../http/refusal';
import { titleOfDeleted } from '../store/action-log';
import type { Database } from '../store/database';
import { listed } from '../texts';
import { ask, questionIn, textOf } from './faults';

/**
 * Deletes all of the records or none. Where there are several, the refusal names those that have to stay, for nobody can
 * tell from the reason alone which of the ticked rows it means. Once all may go, their questions are put together. Those
 * that somebody else has deleted keep nobody from deleting the others.
 */
export function deleteTogether<R>(
  { db, language }: { db: Database; language: Language },
  ids: number[],
  find: (id: number) => R,
  nameOf: (row: R) => string,
  remove: (row: R) => void,
): void {
  db.inTransaction(() => {
    const kept = new Map<string, string[]>();
    const questions = new Set<string>();
    const left = ids.filter((id) => titleOfDeleted(db, id) === undefined);
    for (const id of new Set(left.length > 0 ? left : ids)) {
      const row = find(id);
      try {
        db.transaction(() => remove(row));
      } catch (error) {
        if (ids.length === 1 || !(error instanceof Refusal) || error.status !== 400) throw error;
        const question = questionIn(error.text);
        if (question) questions.add(question);
        else kept.set(error.text, [...(kept.get(error.text) ?? []), nameOf(row)]);
      }
    }
    const reasons = [...kept].map(([text, names]) => `${listed(language, names)}: ${textOf(language, madeText(text))}`);
    refuse(madeText(reasons.join('\n')));
    ask([...questions].join('\n'));
  });
}
