import { ActionType } from '../../common/enums';
import type { Language } from '../http/calls';
import { historyOf, partsOfEntry } from '../store/action-log';
import type { Database } from '../store/database';
import { listed } from '../texts';
import { askOfRest, textOf } from './faults';

/** The name of a record that somebody has deleted; undefined where it is still there, or never was. */
export function nameOfDeleted(db: Database, kind: string, id: number): string | undefined {
  if (db.get(`SELECT 1 FROM "${kind}" WHERE id = ?`, id)) return undefined;
  const deletion = ActionType[`${kind[0].toUpperCase()}${kind.slice(1)}Delete` as keyof typeof ActionType];
  const [last] = historyOf(db, id);
  return last && last.action === deletion ? partsOfEntry(last.description).description : undefined;
}

/**
 * Of the records that a request names together, those that are still there. One that somebody has deleted meanwhile keeps
 * nobody from the work on the others: the user is told its name, and asked whether to go on without it.
 */
export function stillThere(
  { db, language }: { db: Database; language: Language },
  kind: { name: string },
  request: object,
  ids: number[],
): Set<number> {
  const there = new Set(ids);
  const deleted: string[] = [];
  for (const id of there) {
    const name = nameOfDeleted(db, kind.name, id);
    if (name === undefined) continue;
    deleted.push(name);
    there.delete(id);
  }
  askOfRest(request, deleted.length > 0 && textOf(language, 'Deleted-Meanwhile', listed(language, deleted)));
  return there;
}
