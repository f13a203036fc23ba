import type { UserContext } from '../../http/calls';
import { askFirst } from '../../records/faults';
import { doneAlike, soon } from '../../records/once';
import { clock } from '../../store/clock';

/** Asks whoever has made a business of the same name a short while ago: the answer may have been lost. */
export function askIfMade({ accounts, businesses, user, language, query }: UserContext, name: string): void {
  askFirst(query, () => {
    const sql = `SELECT key, createdAt FROM business JOIN membership ON businessKey = key
      WHERE userId = ? AND owner AND createdAt > ? ORDER BY createdAt DESC`;
    const since = new Date(clock.time() - soon).toISOString();
    const made = accounts
      .all<{ key: string; createdAt: string }>(sql, user.id, since)
      .map(({ key, createdAt }) => ({ ...businesses.describe(key).business, createdAt }))
      .find((business) => business.name === name);
    return made && doneAlike(language, made.calendar, new Date(made.createdAt));
  });
}
