/*
 * Pins down which refusal the pure rule functions give for a journal line and for a change to the
 * chart of accounts, with null meaning that nothing speaks against it. Both suites are tables of
 * cases run against small fixtures, so no database is needed. The rules stop at the first fault
 * they find, so a case that breaks several at once also fixes the order of the checks.
 */
import { describe, expect, it } from 'vitest';
import { AccountType, DetailType, EntryType } from '../../common/enums';
import { type WrittenLine, accountFault, accountMergeFault, accountRemovalFault, lineFault } from './rules';

const { Nothing, Contact, Bank, Product } = DetailType;
/**
 * Lets an account take entries by default: `parentId` 7 merely has to differ from 0, which marks a
 * main group. `more` is spread last, so a case can override any of these fields.
 */
const on = (detailType: DetailType, more = {}) => ({ detailType, entryType: EntryType.Both, parentId: 7, ...more });

describe('a line of a journal document', () => {
  // Passes every check as it stands, so a fault comes from what a case changes. A quantity of 0 is
  // allowed, while both amounts must be above 0.
  const line: WrittenLine = {
    account: on(Nothing),
    details: [],
    currency: 'IRR',
    amount: 10,
    currencyAmount: 10,
    quantity: 0,
  };
  // With a second sub-account, Bank matches the account and the loop goes on to Contact, which is
  // refused. With both amounts at 0, `currencyAmount` is reported because it is tested before
  // `amount`.
  it.each<[string, Partial<WrittenLine>, string | null]>([
    ['without sub-account', {}, null],
    ['with the bank that its account asks for', { account: on(Bank), details: [Bank] }, null],
    ['on one side only', { account: on(Nothing, { entryType: EntryType.Credit }) }, null],
    ['without account', { account: null }, 'Invalid-Account'],
    ['on a heading', { account: on(Nothing, { entryType: EntryType.None }) }, 'Invalid-Account'],
    ['at the top of the chart', { account: on(Nothing, { parentId: 0 }) }, 'Invalid-Account'],
    ['in a currency that is not booked', { currency: 'EUR' }, 'Invalid-Currency'],
    ['with a bank too many', { details: [Bank] }, 'Bank-Not-Allowed'],
    ['with a second sub-account', { account: on(Bank), details: [Bank, Contact] }, 'Contact-Not-Allowed'],
    ['without its contact', { account: on(Contact) }, 'Contact-Required'],
    ['of nothing', { currencyAmount: 0, amount: 0 }, 'CurrencyAmount-Must-Be-Greater-Than-0'],
    ['that converts to nothing', { amount: 0 }, 'Amount-Must-Be-Greater-Than-0'],
    ['below zero', { amount: -5, currencyAmount: 10 }, 'Amount-Must-Be-Greater-Than-0'],
    [
      'with fewer goods than none',
      { account: on(Product), details: [Product], quantity: -1 },
      'Quantity-Must-Be-Greater-Than-0',
    ],
  ])('%s', (_, change, fault) => {
    // The row number goes between the two dashes of the key, so row 3 gives
    // `Transaction-3-Invalid-Account`. A null `fault` stays null through `&&`.
    expect(lineFault({ ...line, ...change }, 3, ['IRR'])).toBe(fault && `Transaction-3-${fault}`);
  });
});

describe('the chart of accounts', () => {
  const rent = { ...on(Nothing), id: 30, parentId: 20, accountType: AccountType.General };
  const bank = { ...on(Bank), id: 31, parentId: 20, accountType: AccountType.Bank };
  // When merging, the kind `Account` counts as `Nothing`, so `rent` and this group are alike and
  // the refusal comes from the group taking no entries.
  const assets = { ...on(DetailType.Account), id: 10, parentId: 0, accountType: AccountType.General };
  const heading = { ...rent, id: 32, entryType: EntryType.None };

  // The rules run while this table is built, before any test starts. The number lists are ancestor
  // ids, nearest first: from the new parent for a save, from the target itself for a merge.
  // Merging into itself therefore has 30 in its list too, and shows that equal ids are tested
  // before ancestors.
  it.each([
    ['a new account', accountFault(null, rent, [20, 10], false), null],
    ['a new main group', accountFault(null, { ...rent, parentId: 0 }, [], false), 'Account-Is-Top-Level'],
    ['a main group renamed', accountFault(assets, assets, [], false), null],
    ['a main group moved', accountFault(assets, { ...assets, parentId: 20 }, [20], false), 'Account-Is-Top-Level'],
    ['an account below itself', accountFault(rent, { ...rent, parentId: 40 }, [40, 30], false), 'Account-Below-Itself'],
    ['another kind before use', accountFault(rent, { ...rent, detailType: Contact }, [20], false), null],
    ['another kind in use', accountFault(rent, { ...rent, detailType: Contact }, [20], true), 'Account-Kind-Is-Fixed'],
    ['a used one made a heading', accountFault(rent, heading, [20], true), 'Account-Kind-Is-Fixed'],
    ['an unused one made a heading', accountFault(rent, heading, [20], false), null],
    ['another kind of a system account', accountFault(bank, rent, [20], false), 'Account-Kind-Is-Fixed'],
    ['deleting a system account', accountRemovalFault(bank), 'Account-Is-System'],
    ['deleting a main group', accountRemovalFault(assets), 'Account-Is-Top-Level'],
    ['merging two plain accounts', accountMergeFault(rent, { ...rent, id: 33 }, [20, 10], true), null],
    ['merging an unused account into a heading', accountMergeFault(rent, heading, [20, 10], false), null],
    ['merging a used one into a heading', accountMergeFault(rent, heading, [20], true), 'Account-Takes-No-Entries'],
    ['merging a used one into a main group', accountMergeFault(rent, assets, [10], true), 'Account-Takes-No-Entries'],
    ['merging into itself', accountMergeFault(rent, rent, [30, 20], true), 'Account-Merge-Into-Itself'],
    ['merging a system account', accountMergeFault(bank, { ...bank, id: 99 }, [99], true), 'Account-Is-System'],
    ['merging unlike kinds', accountMergeFault(rent, bank, [31], true), 'Account-Kinds-Differ'],
  ])('%s', (_, found, expected) => {
    expect(found).toBe(expected);
  });
});
