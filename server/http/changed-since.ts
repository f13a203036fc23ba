import { namedIds } from '../../common/calls/named-ids';
import { madeText } from '../../common/localization/message';
import { entriesBetween, lastEntry, partsOfEntry } from '../store/action-log';
import { listed } from '../texts';
import type { BusinessContext, Call, Language } from './calls';
import { refuse } from './refusal';

/**
 * Whoever deletes records from a list, or changes their state, may have an old one before him. The request's `lastEntry`
 * tells up to where the log had come when they were read: if somebody has changed one of them since, the user is asked.
 * Nobody is asked about what can't be done anyway, so the work is done first, and taken back by the question.
 */
export function askIfChangedSince<T>(call: Call, context: BusinessContext, body: unknown, work: () => T): T {
  const { db, language, request, query } = context;
  const known = Number(query['lastEntry']);
  const path = call.path.endsWith('/:id') ? request.url.replace(/\?.*/s, '') : '';
  const named = known > 0 ? namedIds(path, body) : [];
  const ids = known > 0 ? (call.options.loggedAs?.(context, named) ?? named) : [];
  if (ids.length === 0) return work();
  return db.transaction(() => {
    const changed = entriesBetween(db, ids, known, lastEntry(db));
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
