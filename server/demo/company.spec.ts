/*
 * Founds the demo company in a book in memory, once for each of two days taken as today, and then
 * questions the finished book with SQL. It checks the start of the year, the balance of the
 * documents, the variety of records, and that neither stock nor money ever falls below zero.
 */
import { expect, it } from 'vitest';
import { dayOf } from '../../common/wire-date';
import '../areas/documents/account';
import '../areas/documents/document';
import { faults } from '../ledger/faults';
import { openBook } from '../store/book';
import { createBook, emptyBusiness, readBusiness, readYears } from '../store/business';
import { yearAround } from './account';
import { foundCompany } from './company';

// Months count from 0 here, so these are 26 December 2026 and 10 April 2027.
it.each([
  ['late in the calendar year', new Date(2026, 11, 26), '2026-03-21'],
  ['in spring, when the calendar year has hardly begun', new Date(2027, 3, 10), '2026-09-23'],
])('the demo company has records to show %s, and never pays what it does not have', (_, today, startDate) => {
  const year = yearAround(today);
  expect(year.startDate).toBe(startDate);
  const db = openBook(':memory:');
  createBook(db, 'abcdefghjk', emptyBusiness, year, 'fa');
  const [openYear] = readYears(db, 'abcdefghjk');
  foundCompany({ db, business: readBusiness(db, 'abcdefghjk'), year: openYear }, dayOf(today)!);

  expect(faults(db)).toEqual([]);
  const { documents, last } = db.get<{ documents: number; last: string }>(
    'SELECT count(*) AS documents, max(dateTime) AS last FROM document WHERE debit = credit',
  )!;
  expect(documents).toBeGreaterThan(800);
  // Compared as text, which for dates written year first is also their order in time.
  expect(last <= dayOf(today)!).toBe(true);
  const { types, lowest } = db.get<{ types: number; lowest: number }>(
    'SELECT count(DISTINCT kind) AS types, min(quantityAfter) AS lowest FROM stockMove WHERE warehouseId = 0',
  )!;
  // Exactly 0 means that no move overdraws the stock and that at least one uses it up.
  expect([types >= 6, lowest]).toEqual([true, 0]);
  // Five of received cheques, three of paid ones.
  expect(db.all('SELECT DISTINCT paidCheck, status FROM "check"')).toHaveLength(8);
  // A running balance, because a final one would hide a shortfall made good later: 100 in, 150 out
  // and 200 in ends at 150 but passes through -50.
  const overdrawn = db.all(
    `SELECT detailId, balance FROM (
       SELECT detailId, sum(iif(line.type = 0, amount, -amount)) OVER (PARTITION BY detailId ORDER BY dateTime, line.id)
         AS balance FROM journalLine AS line JOIN document ON document.id = documentId
       WHERE detailId IN (SELECT id FROM bank UNION SELECT id FROM cash UNION SELECT id FROM pettyCash)
     ) WHERE balance < 0`,
  );
  expect(overdrawn).toEqual([]);
});
