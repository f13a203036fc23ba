import { ActionType } from '../../common/enums';
import { historyOf, partsOfEntry } from '../store/action-log';
import type { Database } from '../store/database';
import { mergedInto, mergedRecords } from './merged';

/* Texts in the books call people and things by the names of their day. The log knows these after somebody was renamed. */

interface Named {
  id: number;
  /** The name of today. */
  name: string;
}

/** The names that a record has had, the latest first, and those of the ones that were merged into it. */
export function namesOf(db: Database, { id, name }: Named): string[] {
  const logged = [id, ...mergedInto(db, id)]
    .flatMap((one) => historyOf(db, one))
    .map(({ description }) => partsOfEntry(description).description);
  return [...new Set([name, ...logged])].filter((one) => one);
}

/** The name by which an earlier text calls a record; that of today where it doesn't name it. */
export const nameIn = (db: Database, text: string, named: Named): string =>
  // The longest, for a new name may be a part of the former one.
  namesOf(db, named)
    .filter((name) => text.includes(name))
    .sort((a, b) => b.length - a.length)[0] ?? named.name;

/** The codes and names under which the records of a kind were saved, with what remains of those that were merged. */
export function formerTitles(db: Database, kind: string) {
  const saves = Object.entries(ActionType).flatMap(([name, action]) =>
    [`${kind}save`, `${kind}edit`].includes(name.toLowerCase()) ? action : [],
  );
  const merged = mergedRecords(db);
  return db
    .all<{ id: number; text: string }>(
      `SELECT DISTINCT recordId AS id, description AS text FROM actionLog WHERE action IN (${saves.join()})`,
    )
    .map(({ id, text }) => {
      const { title: code, description: name } = partsOfEntry(text);
      return { id: merged.get(id) ?? id, code, name, isMerged: merged.has(id) };
    });
}
