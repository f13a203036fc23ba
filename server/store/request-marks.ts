import { createHash, randomUUID } from 'node:crypto';
import { bookColumn, bookTables } from './book';
import { clock } from './clock';
import type { Database } from './database';

/**
 * The outcomes of requests that bore a `requestMark`. The device makes the mark, and sends it again when the answer was
 * lost: so nothing is done twice. `area` says what is done, and in which year or business. The accounts have such a
 * table too, for what is done outside a business and for the money that lies there.
 */
export const requestMarks = `CREATE TABLE IF NOT EXISTS requestMark (
  area TEXT NOT NULL, mark TEXT NOT NULL, request TEXT NOT NULL, outcome TEXT NOT NULL, PRIMARY KEY (area, mark)
) STRICT, WITHOUT ROWID`;
bookTables(requestMarks);
bookColumn('requestMark', 'keptAt', 'INTEGER NOT NULL DEFAULT 0');

/** The milliseconds after which nobody repeats a request any more: longer than people are away over the new year. */
const lifetime = 30 * 24 * 60 * 60 * 1000;

/** A short text that two contents share only if they are the same. */
export const digest = (content: unknown) =>
  createHash('sha256').update(textOf(content)).digest('base64url').slice(0, 16);

function textOf(content: unknown): string {
  try {
    return JSON.stringify(content);
  } catch {
    // Content that is nested deeper than anybody's work equals nothing.
    return randomUUID();
  }
}

/** What a request asks for, without that by which its sender tells what he or she knew of it. */
const askedBy = ({ asksFirst: _, touched: __, ...asked }: Record<string, unknown>) => digest(asked);

export function markOf(body: object): string {
  const { requestMark } = body as { requestMark?: unknown };
  return typeof requestMark === 'string' && requestMark.length <= 100 ? requestMark : '';
}

/** The outcome of a request when it was first sent, and whether it asks for the same again; null for a new one. */
export function outcomeOf<T>(db: Database, area: string, body: object): { outcome: T; isSame: boolean } | null {
  const mark = markOf(body);
  const sql = 'SELECT request, outcome FROM requestMark WHERE area = ? AND mark = ?';
  const found = mark && db.get<{ request: string; outcome: string }>(sql, area, mark);
  return found ? { outcome: JSON.parse(found.outcome) as T, isSame: found.request === askedBy({ ...body }) } : null;
}

export function keepOutcome(db: Database, area: string, body: object, outcome: unknown): void {
  const sql = 'INSERT OR REPLACE INTO requestMark (area, mark, request, outcome, keptAt) VALUES (?, ?, ?, ?, ?)';
  db.run(sql, area, markOf(body), askedBy({ ...body }), JSON.stringify(outcome ?? null), clock.time());
}

export function dropOldOutcomes(db: Database): void {
  db.run('DELETE FROM requestMark WHERE keptAt < ?', clock.time() - lifetime);
}
