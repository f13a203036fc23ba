import { Refusal } from '../http/refusal';
import { lastSave, saverSince } from '../store/action-log';
import type { Database } from '../store/database';
import { digest } from '../store/request-marks';
import type { Fields } from './fields';

/** What people write into a record. What the server works out, such as balances and statuses, is not part of it. */
export function writtenIn(fields: Fields, row: Record<string, any>): unknown[] {
  return Object.entries(fields).flatMap(([name, { kind, fields: inner, plain, options }]) => {
    if (options.own || kind === 'figure') return [];
    const value = row[name];
    if (kind === 'link') return [value?.id ?? 0];
    return [inner && !plain ? (value as Record<string, any>[]).map((line) => writtenIn(inner, line)) : value];
  });
}

export interface Marked {
  stateMark?: string;
}

/**
 * The mark that an answered record carries, to travel back with its next save: what was written in it, and up to where
 * the log told of it, under the id `logged`.
 */
export const stateMark = (db: Database, written: unknown, logged: number) =>
  `${digest(written)}.${lastSave(db, logged)}`;

/**
 * Refuses a save whose mark is of another state than the stored one, and names who has saved since. The empty mark stands
 * for nothing: `written` is null.
 */
export function refuseOverwriting(db: Database, mark: unknown, written: unknown, logged: number): void {
  if (typeof mark !== 'string') return;
  const [state, entry] = mark.split('.');
  if (state !== (written === null ? '' : digest(written)))
    throw new Refusal(`Saved-Meanwhile-${saverSince(db, logged, Number(entry) || 0)}`);
}
