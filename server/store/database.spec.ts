import { copyFileSync, mkdtempSync, openSync, rmSync, writeSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { Database, hasContent, peek } from './database';

it('keeps numbers that miss a whole one by a trace', () => {
  const db = new Database(':memory:');
  db.exec('CREATE TABLE move (quantity REAL)');
  const quantities = [-0.9999999999999999, 0.9999999999999999, -1.9999999999999998, -0.5, 9e15];
  for (const quantity of quantities) db.run('INSERT INTO move VALUES (?)', quantity);
  const stored = db.all<{ quantity: number }>('SELECT quantity FROM move').map(({ quantity }) => quantity);
  expect(stored).toEqual(quantities.map((quantity) => expect.closeTo(quantity, 12)));
});

it('shows the next moment of a file in which a damaged place was met', () => {
  const folder = mkdtempSync(join(tmpdir(), 'ledgora-'));
  const file = join(folder, 'book.db');
  const writer = new Database(file);
  writer.exec(`CREATE TABLE damaged (name TEXT); CREATE TABLE whole (name TEXT); INSERT INTO whole VALUES ('first');
    PRAGMA wal_checkpoint(TRUNCATE)`);
  writeSync(openSync(file, 'r+'), Buffer.alloc(4096, 7), 0, 4096, 4096);
  const reader = new Database(file, true);
  reader.holdStill();
  expect(() => reader.all('SELECT * FROM damaged')).toThrow('malformed');
  writer.exec("INSERT INTO whole VALUES ('second')");
  reader.holdStill();
  expect(reader.all('SELECT name FROM whole')).toHaveLength(2);
  reader.close();
  writer.close();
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
  db.transaction(addFile);
  const fail = () =>
    db.inTransaction(() => {
      add();
      addFile();
      throw new Error('full');
    });
  for (const work of [fail, () => db.transaction(() => [add(), fail()])]) expect(work).toThrow('full');
  expect(db.all('SELECT * FROM entry')).toEqual([]);
  expect(files).toBe(1);
});
