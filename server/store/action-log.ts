import type { ActionType } from '../../common/enums';
import { toWireDateTime } from '../../common/wire-date';
import { bookTables } from './book';
import type { Database } from './database';

/** Who did what. The name is written down: the entry stays readable when the user has left. */
bookTables(`
  CREATE TABLE IF NOT EXISTS actionLog (
    id INTEGER PRIMARY KEY,
    recordId INTEGER NOT NULL,
    action INTEGER NOT NULL,
    userId INTEGER NOT NULL,
    user TEXT NOT NULL,
    description TEXT NOT NULL,
    dateTime TEXT NOT NULL
  ) STRICT;
  CREATE INDEX IF NOT EXISTS actionLogByRecord ON actionLog (recordId);
`);

export function writeLog(
  db: Database,
  user: { id: number; name: string },
  action: ActionType,
  recordId: number,
  description: string,
): void {
  db.run(
    'INSERT INTO actionLog (recordId, action, userId, user, description, dateTime) VALUES (?, ?, ?, ?, ?, ?)',
    recordId,
    action,
    user.id,
    user.name,
    description,
    toWireDateTime(new Date()),
  );
}

/** What was done to a record, the latest first. */
export function historyOf(db: Database, recordId: number) {
  return db.all<{ id: number; user: string; description: string; dateTime: string; action: ActionType }>(
    'SELECT id, user, description, dateTime, action FROM actionLog WHERE recordId = ? ORDER BY id DESC',
    recordId,
  );
}
