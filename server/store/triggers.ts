import { bookTables } from './book';
import type { Database } from './database';

/**
 * Declares triggers that keep a table in step with others: whatever changes a record changes it in the same transaction.
 * Each is told by its event, as "INSERT ON bank", and by its statements. Where an older file has other triggers or none,
 * `fill` makes the table anew when the file is opened.
 */
export function bookTriggers(
  name: string,
  works: [event: string, statements: string][],
  fill: (db: Database) => void = () => {},
): void {
  const triggers = works.map(
    ([event, statements], place) => `CREATE TRIGGER "${name}: ${place}" AFTER ${event} BEGIN ${statements}; END`,
  );
  bookTables((db) => {
    const sql = "SELECT name, sql FROM sqlite_schema WHERE type = 'trigger' AND name GLOB ?";
    const made = db.all<{ name: string; sql: string }>(sql, `${name}: *`);
    if (made.length === triggers.length && made.every((trigger) => triggers.includes(trigger.sql))) return;
    made.forEach((trigger) => db.exec(`DROP TRIGGER "${trigger.name}"`));
    fill(db);
    triggers.forEach((trigger) => db.exec(trigger));
  });
}

/** The event of an update that changes one of the columns; an update that leaves them alone costs nothing. */
export function updateOf(table: string, columns: string[]): string {
  const [before, after] = ['old', 'new'].map((row) => columns.map((column) => `${row}."${column}"`).join(', '));
  const names = columns.map((column) => `"${column}"`).join(', ');
  return `UPDATE OF ${names} ON "${table}" WHEN (${before}) IS NOT (${after})`;
}
