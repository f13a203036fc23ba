import { namedIds } from '../../common/calls/named-ids';
import { groupBy } from '../../common/group-by';
import { madeText } from '../../common/localization/message';
import { entriesBetween, lastEntry, partsOfEntry, titleOfDeleted } from '../store/action-log';
import { listed } from '../texts';
import type { BusinessContext, Call, Language } from './calls';
import { refuse } from './refusal';

/**
 * Whoever deletes records from a list, or changes their state, may have an old one before him. The request's `lastEntry`
 * tells up to where the log had come when they were read, for each of them where that differs: if somebody has changed one
 * since, the user is asked. Nobody is asked about what can't be done anyway, so the work is done first, and taken back by
 * the question.
 */
export function askIfChangedSince<T>(call: Call, context: BusinessContext, body: unknown, work: () => T): T {
  const { db, language, request, query } = context;
  const path = call.path.endsWith('/:id') ? request.url.replace(/\?.*/s, '') : '';
  const named = namedIds(path, body);
  // The work itself tells of what has been deleted.
  const isThere = (id: number) => titleOfDeleted(db, id) === undefined;
  // One entry stands for all records.
  const entries = String(query['lastEntry'] ?? '')
    .split('-')
    .map(Number);
  const byEntry =
    entries.length > 1 ? groupBy(named, (id) => entries[named.indexOf(id)]) : new Map([[entries[0], named]]);
  const known = [...byEntry].flatMap(([entry, all]) => {
    const ids = all.filter(isThere);
    return entry > 0 ? { entry, ids: call.options.loggedAs?.(context, ids) ?? ids } : [];
  });
  if (!known.some(({ ids }) => ids.length > 0)) return work();
  return db.transaction(() => {
    const last = lastEntry(db);
    const changed = known.flatMap(({ entry, ids }) => entriesBetween(db, ids, entry, last));
    const answer = work();
    askOfChanges(language, changed);
    return answer;
  });
}

/** Asks whether to go on where the log tells of changes: it names the records, and who has changed them. */
export function askOfChanges(language: Language, changed: { user: string; description: string }[]): void {
  const names = changed.map(({ user, description }) => `${partsOfEntry(description).title} (${user})`);
  refuse(changed.length > 0 && madeText(`Changed-Since-${listed(language, names)}`));
}
