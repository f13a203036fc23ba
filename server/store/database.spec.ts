/*
 * Drives Database and its helpers against real SQLite: in memory where only the rows count, in a
 * temporary folder where the file itself does. Two tests write over a whole page of 4096 bytes,
 * page n beginning at (n - 1) * 4096, and then look at what can still be read or changed.
 */
import { copyFileSync, mkdtempSync, openSync, rmSync, writeSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { Database, fileFault, hasContent, peek } from './database';

it('keeps numbers that miss a whole one by a trace', () => {
  const db = new Database(':memory:');
  db.exec('CREATE TABLE move (quantity REAL)');
  // The first lies about 1.1e-16 above -1, less than Number.EPSILON, so it is bound as -1; the
  // driver would cut it to 0.
  const quantities = [-0.9999999999999999, 0.9999999999999999, -1.9999999999999998, -0.5, 9e15];
  for (const quantity of quantities) db.run('INSERT INTO move VALUES (?)', quantity);
  const stored = db.all<{ quantity: number }>('SELECT quantity FROM move').map(({ quantity }) => quantity);
  expect(stored).toEqual(quantities.map((quantity) => expect.closeTo(quantity, 12)));
});

it('shows the next moment of a file in which a damaged place was met', () => {
  const folder = mkdtempSync(join(tmpdir(), 'ledgora-'));
  const file = join(folder, 'book.db');
  const writer = new Database(file);
  // The checkpoint moves the pages from the log into the file; otherwise the reader would not meet
  // the bytes written over page 2, where the first table begins.
  writer.exec(`CREATE TABLE damaged (name TEXT); CREATE TABLE whole (name TEXT); INSERT INTO whole VALUES ('first');
    PRAGMA wal_checkpoint(TRUNCATE)`);
  writeSync(openSync(file, 'r+'), Buffer.alloc(4096, 7), 0, 4096, 4096);
  const reader = new Database(file, true);
  reader.holdStill();
  expect(() => reader.all('SELECT * FROM damaged')).toThrow('malformed');
  writer.exec("INSERT INTO whole VALUES ('second')");
  // The failed read has left its transaction open. It is rolled back first, so that the new one
  // sees the second row.
  reader.holdStill();
  expect(reader.all('SELECT name FROM whole')).toHaveLength(2);
  reader.close();
  writer.close();
  rmSync(folder, { recursive: true });
});

it('knows a damaged search index, whose faults have words of their own', () => {
  const db = new Database(':memory:');
  // In defensive mode SQLite refuses direct changes to the index's own tables, such as
  // search_data.
  db['connection'].enableDefensive(false);
  db.exec(`CREATE VIRTUAL TABLE search USING fts5 (words); INSERT INTO search VALUES ('tea');
    DELETE FROM search_data`);
  let fault;
  try {
    db.all("SELECT * FROM search WHERE words MATCH 'tea'");
  } catch (error) {
    fault = fileFault(error);
  }
  expect(fault).toBe('damaged');
});

it('gives a table with a damaged place a new column, which its other rows have too', () => {
  const folder = mkdtempSync(join(tmpdir(), 'ledgora-'));
  const file = join(folder, 'book.db');
  const older = new Database(file);
  older.exec(`CREATE TABLE entry (id INTEGER PRIMARY KEY, name TEXT, UNIQUE (name, id)) STRICT;
    WITH RECURSIVE number (id) AS (SELECT 1 UNION ALL SELECT id + 1 FROM number WHERE id < 1000)
    INSERT INTO entry SELECT id, 'An entry' FROM number`);
  const pages = older.all<{ pageno: number }>("SELECT pageno FROM dbstat WHERE name = 'entry' AND pagetype = 'leaf'");
  older.close();
  // A thousand rows fill several leaf pages: the second is spoiled, while row 1 on the first stays
  // readable.
  writeSync(openSync(file, 'r+'), Buffer.alloc(4096, 7), 0, 4096, (pages[1].pageno - 1) * 4096);

  const faults = (db: Database) => db.get('PRAGMA integrity_check');
  const db = new Database(file);
  const before = faults(db);
  const add = () => db.addColumns('entry', { amount: 'REAL NOT NULL DEFAULT 7', note: 'TEXT' });
  db.transaction(() => {
    expect(add()).toBe(true);
    db.run("INSERT INTO entry VALUES (2000, 'Another', 8, 'New')");
  });
  expect(add()).toBe(false);
  db.close();
  const reader = new Database(file, true);
  // Row 1 still holds two stored values; SQLite fills in 7 and null from the new description of
  // the table.
  expect(reader.all('SELECT * FROM entry WHERE id IN (1, 2000)')).toEqual([
    { id: 1, name: 'An entry', amount: 7, note: null },
    { id: 2000, name: 'Another', amount: 8, note: 'New' },
  ]);
  expect(faults(reader)).toEqual(before);
  reader.close();
  rmSync(folder, { recursive: true });
});

it('leaves a file that is whole without its log', () => {
  const folder = mkdtempSync(join(tmpdir(), 'ledgora-'));
  const file = join(folder, 'book.db');
  const db = new Database(file);
  db.exec('CREATE TABLE entry (amount INTEGER)');
  db.run('INSERT INTO entry VALUES (?)', 7);
  expect(hasContent(file)).toBe(true);
  db.close();
  // Without its log, the copy has the row only because close worked the log into the file.
  copyFileSync(file, join(folder, 'copy.db'));
  expect(peek(join(folder, 'copy.db'), 'SELECT amount FROM entry')).toHaveProperty('amount', 7);
  rmSync(folder, { recursive: true });
});

it('keeps nothing of work that fails, alone or inside of more', () => {
  const db = new Database(':memory:');
  db.exec('CREATE TABLE entry (amount INTEGER)');
  const add = () => db.run('INSERT INTO entry VALUES (7)');
  let files = 0;
  const addFile = () => {
    files++;
    db.ifUndone(() => files--);
  };
  // This one is committed, which empties the list of undoing work: the later failures must leave
  // files at 1.
  db.transaction(addFile);
  const fail = () =>
    db.inTransaction(() => {
      add();
      addFile();
      throw new Error('full');
    });
  // As SQLite does itself where an index is damaged.
  const endInner = () => db.exec('RELEASE inside');
  // With its savepoint gone, the inner undo throws too; that error is swallowed, 'full' goes on,
  // and the outer ROLLBACK removes the row.
  const inner = () => db.transaction(() => [endInner(), fail()]);
  const works = [fail, () => db.transaction(() => [add(), fail()]), () => db.transaction(inner)];
  for (const work of works) expect(work).toThrow('full');
  expect(db.all('SELECT * FROM entry')).toEqual([]);
  expect(files).toBe(1);
});
