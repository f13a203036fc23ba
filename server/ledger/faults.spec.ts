/*
 * Books one small entry into a closed year and the year after it, and asks `faults` for breaches
 * in between. The steps build on one another, for each answer depends on the documents posted
 * before.
 */
import { expect, it } from 'vitest';
import { AccountType, ActionType, DocumentType } from '../../common/enums';
import { writeLog } from '../store/action-log';
import { emptyBusiness, insertYear, updateYear } from '../store/business';
import { Stage } from '../store/stage';
import { testServer, testYear } from '../testing';
import { faults } from './faults';
import { post, roleLines } from './posting';

it('a closed year adds up to nothing, and the next opens with what it carried until that is edited', async () => {
  const server = await testServer();
  const { db } = server;
  const { debit, credit } = roleLines(db);
  const next = { ...testYear, startDate: '2027-03-21', endDate: '2028-03-19', firstYear: false };
  const years = [
    { ...testYear, number: 1 },
    { ...next, number: insertYear(db, { ...next, allowEditOpeningBalance: true }) },
  ];
  // Both lines carry the same amount, so a document balances by itself. With a `documentId`, that
  // document is rewritten.
  const book = (year: (typeof years)[0], type: DocumentType, amount: number, documentId = 0) => {
    const lines = [debit(AccountType.PurchaseVat, amount), credit(AccountType.RetainedEarnings, amount)];
    const entry = { type, date: year.startDate, description: '', lines };
    return post(
      { db, business: emptyBusiness, year },
      { ...entry, closes: Stage.ClosingPermanentAccounts },
      documentId,
    );
  };
  updateYear(db, 1, { closed: true });
  book(years[0], DocumentType.Normal, 5);
  const opening = book(years[1], DocumentType.Opening, 5);
  expect(faults(db).join()).toContain('left in closed year 1');
  book(years[0], DocumentType.Closing, -5);
  expect(faults(db)).toEqual([]);
  // The opening now brings 6 where the closing took out 5, so 1 and -1 are left on the two
  // accounts, while year 1 itself still adds up to zero.
  book(years[1], DocumentType.Opening, 6, opening);
  expect(faults(db).join()).toContain('not carried from year 1');
  writeLog(db, { id: 1, name: '' }, ActionType.OpeningBalanceEdit, opening, '');
  expect(faults(db)).toEqual([]);
  await server.close();
});
