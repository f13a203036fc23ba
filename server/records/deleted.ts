import type { Language } from '../http/calls';
import { titleOfDeleted } from '../store/action-log';
import type { Database } from '../store/database';
import { listed } from '../texts';
import { askOfRest, textOf } from './faults';

/**
 * Of the records that a request names together, those that are still there. One that somebody has deleted meanwhile keeps
 * nobody from the work on the others: the user is told its title, and asked whether to go on without it. Of documents that
 * went with their record the log knows nothing, so they are only counted.
 */
export function stillThere(
  { db, language }: { db: Database; language: Language },
  request: object,
  ids: number[],
  areDocuments = false,
): Set<number> {
  const there = new Set(ids);
  const deleted: string[] = [];
  for (const id of there) {
    const title = titleOfDeleted(db, id);
    if (title === undefined) continue;
    deleted.push(title);
    there.delete(id);
  }
  if (areDocuments) {
    const gone = [...there].filter((id) => !db.get('SELECT id FROM document WHERE id = ?', id));
    for (const id of gone) there.delete(id);
    if (gone.length) deleted.push(textOf(language, 'Count-Documents', gone.length));
  }
  const text = deleted.length > 0 && textOf(language, 'Deleted-Meanwhile', listed(language, deleted));
  askOfRest(there.size > 0 ? request : {}, text);
  return there;
}
