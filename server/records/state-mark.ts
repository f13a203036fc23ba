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
 * The fault of a save whose mark is of another state than the stored one: it names who has saved since. The empty mark
 * stands for nothing: `written` is null.
 */
export function overwritingFault(db: Database, mark: unknown, written: unknown, logged: number): string | null {
  if (typeof mark !== 'string') return null;
  const [state, entry] = mark.split('.');
  if (state === (written === null ? '' : digest(written))) return null;
  return `Saved-Meanwhile-${saverSince(db, logged, Number(entry) || 0)}`;
}
