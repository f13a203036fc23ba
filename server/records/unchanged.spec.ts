/*
 * Checks that a remembered result serves again while its file stays the same, and is renewed or
 * worked out anew once that changes. The first test needs two connections to one file on disk; the
 * others make do with a book in memory. A counter in the first and a growing list in the last show
 * which path was taken.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { openBook } from '../store/book';
import '../store/business';
import { Database } from '../store/database';
import { rowsWhileUnchanged, whileUnchanged } from './unchanged';

it('works out anew what anybody may have changed, and only that', () => {
  const folder = mkdtempSync(join(tmpdir(), 'ledgora-'));
  const file = join(folder, 'book.db');
  const writer = openBook(file);
  writer.exec('CREATE TABLE bank (id INTEGER PRIMARY KEY)');
  const reader = new Database(file, true);
  let counted = 0;
  const banks = (db: Database) =>
    whileUnchanged(db, 'banks', () => {
      counted++;
      return db.get<{ count: number }>('SELECT count(*) AS count FROM bank')!.count;
    });
  const add = () => writer.run('INSERT INTO bank DEFAULT VALUES');
  try {
    reader.holdStill();
    // `counted` is read after the four calls before it. Each connection remembers for itself, so
    // each works once, which makes 2.
    expect([banks(writer), banks(writer), banks(reader), banks(reader), counted]).toEqual([0, 0, 0, 0, 2]);
    add();
    expect([banks(writer), banks(reader)]).toEqual([1, 0]);
    // Until this call the reader still finds the 0 rows of its former hold, though the writer has
    // found 1.
    reader.holdStill();
    expect(banks(reader)).toBe(1);

    const undone = () =>
      writer.transaction(() => {
        add();
        expect(banks(writer)).toBe(2);
        throw new Error('undone');
      });
    expect(undone).toThrow('undone');
    expect(banks(writer)).toBe(1);
  } finally {
    reader.close();
    writer.close();
    rmSync(folder, { recursive: true, force: true });
  }
});

it('reads the rows for one list of ids apart from those for another', () => {
  const db = openBook(':memory:');
  const first = (list: Uint8Array) => {
    const [row] = rowsWhileUnchanged<{ first: string }>(db, 'SELECT hex(substr(?, 1, 1)) AS first', list);
    const told = row.first;
    // Spoils the row on purpose: the third call, again for `one`, must still get 01 from a copy of
    // its own.
    row.first = 'changed by who asked';
    return told;
  };
  const [one, other] = [Uint8Array.of(1), Uint8Array.of(0)];
  expect([one, other, one].map(first)).toEqual(['01', '00', '01']);
  db.close();
});

it('brings up to date what follows from single records, and begins anew after everything or too much has changed', () => {
  const db = openBook(':memory:');
  const found = () =>
    whileUnchanged<(string | number)[]>(
      db,
      'records',
      () => ['all'],
      (former, changed) => [...former, ...changed],
    );
  const change = (id: number, times = 1) =>
    db.run('INSERT INTO changed (id) SELECT value FROM json_each(?)', JSON.stringify(Array(times).fill(id)));
  expect(found()).toEqual(['all']);
  // Two entries for 7 reach `renew` as a single id.
  change(7, 2);
  expect(found()).toEqual(['all', 7]);
  change(8);
  expect(found()).toEqual(['all', 7, 8]);
  change(0);
  expect(found()).toEqual(['all']);
  // At every thousandth entry the trigger deletes those at least 10,000 older, so the first of
  // these 12,000 are gone and the gap forces a new start.
  change(9, 12_000);
  expect(found()).toEqual(['all']);
  db.close();
});
