/*
 * Runs journal posting against a new in-memory book for each test and checks what it leaves in the
 * tables. Amounts go in as decimals, as on the wire, and come back from balances and lines in
 * whole smallest units, so 100.1 dollars is read as 10010. Balances are kept up to date while
 * documents are written, and rebuildSums counts them again from the lines. It returns how many
 * rows it had to correct, so a 0 at the end of a test shows that the running sums agree with the
 * lines.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { AccountType, DocumentStatus, DocumentType, TransactionType } from '../../common/enums';
import { accountOf, seedAccounts } from '../kinds/account';
import { openBook } from '../store/book';
import type { Database } from '../store/database';
import type { ReadScope } from '../records/fields';
import { isUsed, moveReferences } from '../records/references';
import { Stage } from '../store/stage';
import { type Books, type EntryLine, post, readLines, unpost } from './posting';
import { bookInBulk, rebuildSums } from './sums';

const year = { number: 1, startDate: '2025-03-21', endDate: '2026-03-20' };
/**
 * Bare ids: no test creates a contact or bank for them.
 */
const ali = 900_001;
const bank = 900_002;
let db: Database;
let books: Books;

/**
 * Looks up the account in the current db, so it works only inside a test, once the accounts are
 * seeded.
 */
const line = (role: AccountType, type: TransactionType, amount: number, more?: Partial<EntryLine>): EntryLine => ({
  accountId: accountOf(db, role as Exclude<AccountType, AccountType.General>),
  type,
  amount,
  ...more,
});
const { Debit, Credit } = TransactionType;
/** A sale on credit to Ali. */
const sale = (amount: number, date = '2025-05-10') => ({
  type: DocumentType.Normal,
  date,
  description: 'Sale',
  lines: [
    line(AccountType.AccountsReceivable, Debit, amount, { detailId: ali }),
    line(AccountType.OtherRevenue, Credit, amount),
  ],
});
/**
 * Reads the row kept under accountId 0, not that of a single account. Debits count as positive, so
 * a contact who owes is above zero; without a row the result is undefined.
 */
const balanceOf = (detailId: number) =>
  db.get<{ balance: number; currencyBalance: number }>(
    'SELECT balance, currencyBalance FROM recordBalance WHERE year = 1 AND detailId = ? AND accountId = 0',
    detailId,
  );

beforeEach(() => {
  db = openBook(':memory:');
  seedAccounts(db, 'en');
  books = { db, business: { currency: 'USD' }, year };
});

describe('posting', () => {
  it('keeps balances right while documents are written, changed and removed', () => {
    const first = post(books, sale(100.1));
    post(books, sale(0.2));
    post(books, {
      type: DocumentType.Receipt,
      date: '2025-06-01',
      description: 'Received',
      lines: [
        line(AccountType.Bank, Debit, 50, { detailId: bank, currency: 'EUR', currencyAmount: 43.21 }),
        line(AccountType.AccountsReceivable, Credit, 50, { detailId: ali }),
      ],
    });
    // 10010 + 20 - 5000 = 5030.
    expect(balanceOf(ali)?.balance).toBe(5030);
    expect(balanceOf(bank)).toEqual({ balance: 5000, currencyBalance: 4321 });

    // With an id, post replaces the lines of that document: 1000 + 20 - 5000 = -3980. Removing it
    // then leaves 20 - 5000 = -4980.
    post(books, sale(10), first);
    expect(balanceOf(ali)?.balance).toBe(-3980);
    unpost(db, first);
    expect(balanceOf(ali)?.balance).toBe(-4980);
    expect(rebuildSums(db)).toBe(0);
  });

  it('refuses what does not balance, unless it is a draft written by hand', () => {
    // Dropping the first line leaves only the credit of 100.
    const uneven = { ...sale(100), lines: sale(100).lines.slice(1) };
    expect(() => post(books, uneven)).toThrow('Document-Not-Balanced');
    // A sourceId means that a record wrote the document, so its draft status excuses nothing.
    expect(() => post(books, { ...uneven, status: DocumentStatus.Draft, sourceId: 7 })).toThrow(
      'Document-Not-Balanced',
    );
    expect(() => post(books, sale(1, '2026-03-21'))).toThrow('Date-Outside-Fiscal-Year');
    // None of the refusals has left a document behind.
    expect(db.get('SELECT * FROM document')).toBeUndefined();
    post(books, { ...uneven, status: DocumentStatus.Draft });
    expect(db.get('SELECT debit, credit FROM document')).toMatchObject({ debit: 0, credit: 100 });
  });

  it('leaves out what books nothing, turns what is below zero, and refuses a wrong detail', () => {
    const fee = (amount: number, more = {}) => line(AccountType.BankFees, Debit, amount, more);
    const euros = line(AccountType.Bank, Debit, -5, { detailId: bank, currency: 'EUR', currencyAmount: -4 });
    const id = post(books, { ...sale(1), lines: [fee(0), fee(5), euros] });
    // The zero fee is gone. The debit of -5 became a credit of 500, and its -4 euros became 400,
    // which balances the fee of 500.
    expect(readLines(db, id)).toMatchObject([{ amount: 500 }, { type: Credit, amount: 500, currencyAmount: 400 }]);
    // The number before the fault is the line's place in the entry, counted from 0.
    expect(() => post(books, { ...sale(1), lines: [fee(5), { ...euros, detailId: 0 }] })).toThrow('1-Bank-Required');
    expect(() => post(books, { ...sale(1), lines: [fee(5, { detailId: ali }), euros] })).toThrow('0-Invalid-Account');
  });

  it('adds whole units, so that ten tenths are one', () => {
    // Added as floating-point numbers, ten times 0.1 falls just short of 1 and would not balance;
    // as units it is 10 * 10 = 100.
    const thirds = Array.from({ length: 10 }, () => line(AccountType.BankFees, Debit, 0.1));
    post(books, { ...sale(1), lines: [...thirds, line(AccountType.Bank, Credit, 1, { detailId: bank })] });
    expect(balanceOf(bank)?.balance).toBe(-100);
  });

  it('numbers documents in their year, each with a reference that stays', () => {
    post(books, sale(1));
    // A given number is kept and the next document continues from it with 41, while references go
    // on by one.
    post(books, { ...sale(1), number: 40 });
    post(books, sale(1));
    const nextYear = { number: 2, startDate: '2026-03-21', endDate: '2027-03-20' };
    post({ ...books, year: nextYear }, sale(1, '2026-03-21'));
    expect(db.all('SELECT year, number, reference FROM document ORDER BY id')).toMatchObject([
      { year: 1, number: 1, reference: 1 },
      { year: 1, number: 40, reference: 2 },
      { year: 1, number: 41, reference: 3 },
      { year: 2, number: 1, reference: 1 },
    ]);
  });

  it('moves what is booked on one contact to another', () => {
    const reza = 900_003;
    post(books, sale(100));
    // Only the line that has a detail goes to the second contact; the revenue line stays without
    // one.
    post(books, { ...sale(7), lines: sale(7).lines.map((each) => ({ ...each, detailId: each.detailId && reza })) });
    moveReferences({ ...books, member: null } as ReadScope, 'contact', [reza], ali);
    expect(balanceOf(ali)?.balance).toBe(10700);
    expect([ali, reza].map((id) => isUsed(db, 'contact', id))).toEqual([true, false]);
    expect(rebuildSums(db)).toBe(0);
  });

  it('shows in a closed year what its contacts owed', () => {
    post(books, sale(100));
    const closing = { type: DocumentType.Closing, date: year.endDate, description: 'Closing' };
    const lines = [
      line(AccountType.RetainedEarnings, Debit, 100),
      line(AccountType.AccountsReceivable, Credit, 100, { detailId: ali }),
    ];
    // The credit of 100 would bring the balance to 0, but lines of this stage are left out of it.
    // Without `closes` the document would get the stage for temporary accounts.
    post(books, { ...closing, closes: Stage.ClosingPermanentAccounts, lines });
    expect(balanceOf(ali)?.balance).toBe(10000);
    expect(rebuildSums(db)).toBe(0);
  });
});

describe('the summaries', () => {
  it('are counted once after many documents, and mended when they differ from the lines', () => {
    bookInBulk(db, () => {
      for (let i = 0; i < 20; i++) post(books, sale(i + 1));
    });
    // 1 + 2 + ... + 20 = 210, in units 21000.
    expect(balanceOf(ali)?.balance).toBe(21000);
    db.run('UPDATE recordBalance SET debit = debit + 1 WHERE accountId = 0');
    db.run('DELETE FROM accountSum WHERE accountId = ?', accountOf(db, AccountType.OtherRevenue));
    // One row was altered and one is missing, which makes two corrections; a second run finds
    // nothing more.
    expect(rebuildSums(db)).toBe(2);
    expect(balanceOf(ali)?.balance).toBe(21000);
    expect(rebuildSums(db)).toBe(0);
  });
});
