/*
 * Checks against an in-memory table that `nextNumber` counts on below numbers that reach the upper
 * limit.
 */
import { expect, it } from 'vitest';
import { Database } from '../store/database';
import { nextNumber } from './numbers';

it.each([
  [[], 1],
  [[2, 5], 6],
  [[5, 99_999_998], 99_999_999],
  [[5, 99_999_998, 99_999_999], 6],
  [[5, 99_999_999, 100_000_000], 6],
])('finds the number that follows %j', (numbers, next) => {
  const db = new Database(':memory:');
  db.exec('CREATE TABLE slip (year INTEGER, number INTEGER)');
  for (const number of numbers) db.run('INSERT INTO slip VALUES (2, ?)', number);
  // Belongs to another year: if the condition were ignored, the empty case would give 71.
  db.run('INSERT INTO slip VALUES (1, 70)');
  expect(nextNumber(db, 'slip', 'year = ?', 2)).toBe(next);
});
