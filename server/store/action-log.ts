import { ActionType } from '../../common/enums';
import { fold } from '../../common/fold';
import { toWireDateTime } from '../../common/wire-date';
import { bookColumn, bookOnce, bookTables } from './book';
import { clock } from './clock';
import type { Database } from './database';

/** The log of who did what. It holds the user's name, so that an entry stays readable when the user has left. */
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
  CREATE INDEX IF NOT EXISTS actionLogByTime ON actionLog (dateTime);
`);

// The places of the fields that a save has changed; null where nobody has noted them.
bookColumn('actionLog', 'changed', 'TEXT');

/** An entry's text begins with the code or number of what it is about; the rest says more. */
export function partsOfEntry(text: string): { title: string; description: string } {
  const [title, ...rest] = text.split(' - ');
  return { title, description: rest.join(' - ') };
}

const searched = ['userFolded', 'titleFolded', 'descriptionFolded'];
function foldedOf(user: string, text: string): string[] {
  const { title, description } = partsOfEntry(text);
  return [user, title, description].map(fold);
}

searched.forEach((column) => bookColumn('actionLog', column, "TEXT NOT NULL DEFAULT ''"));
bookOnce('make the log searchable', (db) => {
  const entries = db.all<{ id: number; user: string; description: string }>(
    "SELECT id, user, description FROM actionLog WHERE titleFolded = ''",
  );
  for (const { id, user, description } of entries) {
    db.run(`UPDATE actionLog SET (${searched}) = (?, ?, ?) WHERE id = ?`, ...foldedOf(user, description), id);
  }
});

export function writeLog(
  db: Database,
  user: { id: number; name: string },
  action: ActionType,
  recordId: number,
  description: string,
  at = toWireDateTime(clock.now()),
): void {
  db.run(
    `INSERT INTO actionLog (recordId, action, userId, user, description, dateTime, ${searched})
     VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    recordId,
    action,
    user.id,
    user.name,
    description,
    at,
    ...foldedOf(user.name, description),
  );
}

/** The actions on a record, the latest first. */
export function historyOf(db: Database, recordId: number) {
  return db.all<{ id: number; user: string; description: string; dateTime: string; action: ActionType }>(
    'SELECT id, user, description, dateTime, action FROM actionLog WHERE recordId = ? ORDER BY id DESC',
    recordId,
  );
}

/** The title of a record that somebody has deleted; undefined where it is still there, or never was. */
export function titleOfDeleted(db: Database, recordId: number): string | undefined {
  const last = db.get<{ action: ActionType; description: string }>(
    'SELECT action, description FROM actionLog WHERE recordId = ? ORDER BY id DESC LIMIT 1',
    recordId,
  );
  // The files of a record have its id in the log.
  const isDeletion = !!last && /(?<!Archive)Delete$/.test(ActionType[last.action]);
  return isDeletion ? last.description : undefined;
}

/** The id of the user who was the last to do something to a record. */
export const lastToChange = (db: Database, recordId: number): number | undefined =>
  db.get<{ userId: number }>('SELECT userId FROM actionLog WHERE recordId = ? ORDER BY id DESC LIMIT 1', recordId)
    ?.userId;

/** What the log tells of that is no record has an id of its own here, below those of records. */
export const logged = { everything: -1, business: -2, basis: -3, year: -4, shareHolders: -5 };

const saves = Object.entries(ActionType).flatMap(([name, action]) =>
  /(Save|Edit|Merge|Setting|AgreementAction)$/.test(name) ? action : [],
);
const savesOf = `recordId IN (?, ${logged.everything}) AND action IN (${saves.join()})`;

/** The id of the latest save of a record in the log; 0 for none. */
export const lastSave = (db: Database, recordId: number) =>
  db.get<{ id: number }>(`SELECT ifnull(max(id), 0) AS id FROM actionLog WHERE ${savesOf}`, recordId)!.id;

/** The name of the user who has last saved a record after an entry; null for nobody. */
export function saverSince(db: Database, recordId: number, entry: number): string | null {
  const sql = `SELECT user FROM actionLog WHERE ${savesOf} AND id > ? ORDER BY id DESC LIMIT 1`;
  return db.get<{ user: string }>(sql, recordId, entry)?.user ?? null;
}

/** Notes in the latest entry about a record which of its fields that save has changed. */
export function noteChangedFields(db: Database, recordId: number, places: number[]): void {
  const latest = 'SELECT max(id) FROM actionLog WHERE recordId = ?';
  db.run(`UPDATE actionLog SET changed = ? WHERE id = (${latest})`, places.join(), recordId);
}

/** Tells which fields of a record the saves after an entry have changed: all, where one of them says nothing of it. */
export function changedFieldsSince(db: Database, recordId: number, entry: number): (place: number) => boolean {
  const sql = `SELECT changed FROM actionLog WHERE ${savesOf} AND id > ?`;
  const saves = db.all<{ changed: string | null }>(sql, recordId, entry).map(({ changed }) => changed?.split(','));
  return (place) => saves.some((places) => !places || places.includes(String(place)));
}

/** The name of the user who has last saved a record after it was made; null for nobody. */
export function saverSinceMade(db: Database, recordId: number): string | null {
  const sql = 'SELECT ifnull(min(id), 0) AS id FROM actionLog WHERE recordId = ?';
  return saverSince(db, recordId, db.get<{ id: number }>(sql, recordId)!.id);
}

/** The id of the log's last entry; 0 for none. */
export const lastEntry = (db: Database) => db.get<{ id: number }>('SELECT ifnull(max(id), 0) AS id FROM actionLog')!.id;

const ofFiles = [ActionType.ArchiveUpload, ActionType.ArchiveDelete];

/** Who was the last to change each of some records after one entry and up to another. Attached files change none. */
export function entriesBetween(db: Database, recordIds: number[], after: number, last: number) {
  // Few entries are that new: they are read, and not those of all the records.
  return db.all<{ user: string; description: string }>(
    `SELECT max(id), user, description FROM actionLog
      WHERE id > ? AND id <= ? AND action NOT IN (${ofFiles.join()})
        AND +recordId IN (SELECT value FROM json_each(?)) GROUP BY recordId ORDER BY 1`,
    after,
    last,
    JSON.stringify([...recordIds, logged.everything]),
  );
}

/** What makes a record, which is made however it is changed later. */
const makes = Object.entries(ActionType).flatMap(([name, action]) => (/Save$|Add/.test(name) ? action : []));

/** Who was the last to change, since then, each of the records on which the entries after one and up to another tell of work. */
export const entriesAfterWork = (db: Database, after: number, last: number) =>
  db.all<{ user: string; description: string }>(
    `SELECT max(later.id), later.user, later.description FROM actionLog AS own JOIN actionLog AS later USING (recordId)
      WHERE own.id > ?1 AND own.id <= ?2 AND own.action NOT IN (${makes.join()})
        AND later.id > ?2 AND later.action NOT IN (${ofFiles.join()}) AND recordId > 0 GROUP BY recordId ORDER BY 1`,
    after,
    last,
  );

/**
 * Tells that a backup was restored: that counts as a save of everything. The entry comes after the last one that there
 * was before, so that it is newer than whatever is still open somewhere.
 */
export function logRestore(db: Database, user: { id: number; name: string }, title: string, lastEntry: number): void {
  writeLog(db, user, ActionType.BusinessSetting, logged.everything, title);
  db.run('UPDATE actionLog SET id = max(id, ?) WHERE id = (SELECT max(id) FROM actionLog)', lastEntry + 1);
}
