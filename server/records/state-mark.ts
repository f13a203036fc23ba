import { isDeepStrictEqual } from 'node:util';
import { madeText } from '../../common/localization/message';
import { overrules } from '../../common/overruled';
import { lastSave, saverSince } from '../store/action-log';
import type { Database } from '../store/database';
import { digest } from '../store/request-marks';
import type { Fields } from './fields';

/**
 * The values that people write into a record or decide, such as whether it is a draft. Those that the server works out,
 * such as balances, are left out.
 */
export const writtenIn = (fields: Fields, row: Record<string, any>): unknown[] =>
  written(fields).map((name) => valueIn(fields, row, name));

const written = (fields: Fields) =>
  Object.keys(fields).filter((name) => {
    const { kind, options } = fields[name];
    return (!options.own || options.decided) && kind !== 'figure';
  });

function valueIn(fields: Fields, row: Record<string, any>, name: string): unknown {
  const { kind, fields: inner, plain } = fields[name];
  const value = row[name];
  if (kind === 'link') return value?.id ?? 0;
  return inner && !plain ? (value as Record<string, any>[]).map((line) => writtenIn(inner, line)) : value;
}

/** Whether a save still takes for a draft what is none any more, and stays none. */
export const isUndecided = (fields: Fields, body: Record<string, unknown>, old: Record<string, unknown>): boolean =>
  Object.entries(fields).some(
    ([name, { initial, options }]) => options.decided && body[name] === initial && old[name] !== initial,
  );

export interface Marked {
  stateMark?: string;
  /** A part of the record is closed to the member, who can neither change nor delete it. */
  isPartlyClosed?: true;
}

const stateOf = (written: unknown) => (written === null ? '' : digest(written));

/**
 * The mark that an answered record carries, to travel back with its next save: what was written in it, and up to where
 * the log told of it, under the id `logged`. The empty mark stands for nothing: `written` is null.
 */
export const stateMark = (db: Database, written: unknown, logged: number | null) =>
  written === null ? '' : `${stateOf(written)}.${logged === null ? 0 : lastSave(db, logged)}`;

/** Whether a save is to be compared with what others have saved: its mark tells what its sender knew, and asks. */
export const compares = (mark: unknown): mark is string => typeof mark === 'string' && !overrules(mark);

/** The entry of the log that was the last save of a record when its mark was made. */
export const entryOf = (mark: unknown): number => Number(String(mark).split('.')[1]) || 0;

/**
 * The fault of a save whose mark is of another state than the stored one: it names who has saved since. What follows
 * from the save of another record is nobody's work on this one. What the log doesn't tell of changes by saves alone.
 */
export function overwritingFault(
  db: Database,
  mark: unknown,
  written: unknown,
  logged: number | null,
  question = 'Saved-Meanwhile',
): Message | null {
  if (!compares(mark) || mark.split('.')[0] === stateOf(written)) return null;
  const saver = logged === null ? '' : saverSince(db, logged, entryOf(mark));
  return saver === null ? null : madeText(`${question}-${saver}`);
}

/** The places of the fields in which people have written something else. */
export const changedPlaces = (fields: Fields, row: Record<string, any>, old: Record<string, any>): number[] =>
  written(fields).flatMap((name, place) =>
    isDeepStrictEqual(valueIn(fields, row, name), valueIn(fields, old, name)) ? [] : place,
  );

/** The end of a record's mark: the state of each field by itself. */
export const fieldStates = (fields: Fields, row: Record<string, any>): string =>
  written(fields)
    .map((name) => `.${digest(valueIn(fields, row, name)).slice(0, 8)}`)
    .join('');

/** The mark of a stored record for who still has the form before him or her that sent fields in these states. */
export const markAsSent = (mark: string, states: string): string => mark.split('.', 2).join('.') + states;

/**
 * Keeps in each field what it has got since the mark was made, where the save that bears the mark didn't touch it: other
 * records, imports and commands for many records change it too, and nobody is asked about these. What saves of the record
 * itself have changed, as `isOverruled` tells, is overwritten whole: fields may hang together. Answers the state of each
 * field as it was sent.
 */
export function leaveUntouched(
  fields: Fields,
  row: Record<string, any>,
  old: Record<string, any>,
  mark: unknown,
  isOverruled: (place: number, name: string) => boolean = () => false,
): string {
  const [, , ...before] = typeof mark === 'string' ? mark.split('.') : [];
  const states = fieldStates(fields, row);
  const sent = states.split('.').slice(1);
  written(fields).forEach((name, place) => {
    if (sent[place] === before[place] && !isOverruled(place, name)) row[name] = old[name];
  });
  return states;
}
