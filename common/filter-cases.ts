/*
 * Pairs one small set of rows with questions put to it and the ids that must come back, so that
 * filtering, sorting and search are pinned by data alone. The expected ids depend on the cells of
 * the rows, and a changed cell or a new row can alter many cases at once. Filter answers keep the
 * order of the rows, while sort and search answers name all six ids, as those only reorder.
 */
import type { Filter } from './filter';

/** Rows and filters that the evaluator and the server's SQL must agree on; both run through this table. */
export interface FilterCaseRow {
  id: number;
  name: string;
  code: string;
  /**
   * Null is not 0: below 1 are the 0 of row 2 and the -20.5 of row 3, but not the null of row 4,
   * which has no place in an order.
   */
  amount: number | null;
  active: boolean;
  day: string | null;
  /**
   * With null here a path such as `category.id` reads as undefined, which equals null in a filter
   * and so finds rows 3 and 5.
   */
  category: { id: number; name: string } | null;
  phone: string;
}

const row = (
  id: number,
  name: string,
  code: string,
  amount: number | null,
  active: boolean,
  day: string | null,
  category: FilterCaseRow['category'],
  phone = '',
): FilterCaseRow => ({ id, name, code, amount, active, day, category, phone });

/**
 * Rows 5 and 6 share the amount 150 and differ in `active`, which lets a case tell the two
 * conditions apart. Row 4 holds a real % and _.
 */
export const filterRows: FilterCaseRow[] = [
  row(1, 'علی رضایی', '000001', 1500, true, '2026-03-21T00:00:00', { id: 11, name: 'مشتریان' }, '0912 555 44 33'),
  row(
    2,
    'بازرگانی پارس',
    '000002',
    0,
    true,
    '2026-03-22T00:00:00',
    { id: 12, name: 'تأمین‌کنندگان' },
    '+98-912-555-4433',
  ),
  row(3, 'کیان ۲۴', '000003', -20.5, false, null, null),
  row(4, 'Reza 100%_trade', '000010', null, true, '2025-12-31T00:00:00', { id: 11, name: 'مشتریان' }),
  row(5, 'وحید', '000011', 150, false, '2026-03-21T00:00:00', null),
  row(6, 'هادی آرا', '', 150, true, '2026-04-01T00:00:00', { id: 12, name: 'تأمین‌کنندگان' }),
];

/**
 * Grouping shows in the answer: `id = 3 or active and amount = 150` gives 3 and 6, whereas reading
 * from left to right would lose row 3. `notcontains` and `<>` let the missing amount of row 4
 * through, while `<` and `between` do not.
 */
export const filterCases: [title: string, filter: Filter, ids: number[]][] = [
  ['an empty filter lets all pass', [], [1, 2, 3, 4, 5, 6]],
  ['text without regard to case', ['name', 'contains', 'REZA'], [4]],
  ['Arabic yeh and kaf', ['name', 'contains', 'كيان'], [3]],
  ['alef madda by a plain alef', ['name', 'endswith', 'ارا'], [6]],
  ['Persian and Latin digits', ['name', 'endswith', '24'], [3]],
  ['wildcards are plain letters', ['name', 'contains', '%_'], [4]],
  ['part of a number', ['amount', 'contains', '50'], [1, 5, 6]],
  ['a number as the screens write it', ['amount', 'contains', '۱,۵۰۰.۰۰'], [1]],
  ['a number half written', ['amount', 'contains', '1,50'], [1, 5, 6]],
  ['a number before its fraction', ['amount', 'contains', '1,500.'], [1]],
  ['a fraction as the screens write it', ['amount', 'contains', '20.50'], [3]],
  ['a missing value holds no text', ['amount', 'notcontains', '5'], [2, 4]],
  ['words parted by a half-space', ['name', 'contains', 'علی\u200cرضا'], [1]],
  ['a stored half-space by a space', ['category.name', 'contains', 'تامین کنندگان'], [2, 6]],
  ['words in another order', ['name', 'contains', 'رضایی علی'], []],
  ['start of a text', ['code', 'startswith', '00001'], [4, 5]],
  ['equal texts', ['code', '=', '۰۰۰۰۰۲'], [2]],
  ['a phone number however it is written', ['phone', '=', '09125554433'], [1, 2]],
  ['a part of a phone number', ['phone', 'contains', '912 5554'], [1, 2]],
  ['missing value', ['amount', '=', null], [4]],
  ['not missing', ['amount', '<>', null], [1, 2, 3, 5, 6]],
  ['unequal, with a missing value', ['amount', '<>', 150], [1, 2, 3, 4]],
  ['less than leaves missing values out', ['amount', '<', 1], [2, 3]],
  ['both ends belong to a range', ['amount', 'between', [150, 1500]], [1, 5, 6]],
  ['a range open at one end', ['amount', 'between', [150, null]], [1, 5, 6]],
  ['flags', ['active', '=', false], [3, 5]],
  ['a day', ['day', '=', '2026-03-21T00:00:00'], [1, 5]],
  ['days up to', ['day', '<=', '2026-03-21T23:59:59'], [1, 4, 5]],
  ['a field of a linked record', ['category.name', '=', 'مشتریان'], [1, 4]],
  ['no linked record', ['category.id', '=', null], [3, 5]],
  ['names without regard to case', ['CATEGORY.Id', '=', 12], [2, 6]],
  [
    'side by side means and',
    [
      ['active', '=', true],
      ['amount', '>', 100],
    ],
    [1, 6],
  ],
  ['and binds tighter than or', [['id', '=', 3], 'or', ['active', '=', true], 'and', ['amount', '=', 150]], [3, 6]],
  ['a chain of or', [['id', '=', 1], 'or', ['id', '=', 4], 'or', ['id', '=', 9]], [1, 4]],
  ['not', ['!', [['id', '<', 3], 'or', ['active', '=', false]]], [4, 6]],
  ['a list that holds one list', [[['id', '=', 5]]], [5]],
];

/**
 * "و" stands before "ه" in the alphabet but behind it in character codes, so row 5 before row 6
 * needs folded names. The two amounts of 150 tie until `id` decides. `desc` turns missing values
 * round too, which puts rows 3 and 5 last.
 */
export const sortCases: [title: string, sort: { selector: string; desc?: boolean }[], ids: number[]][] = [
  ['by the alphabet', [{ selector: 'name' }], [4, 2, 1, 3, 5, 6]],
  ['missing values first', [{ selector: 'amount' }, { selector: 'id' }], [4, 3, 2, 5, 6, 1]],
  [
    'falling, then by a linked record',
    [{ selector: 'category.name', desc: true }, { selector: 'id' }],
    [1, 4, 2, 6, 3, 5],
  ],
];

/** What is typed into a picker, and the rows in the order in which they are offered. */
export const soughtCases: [typed: string, ids: number[]][] = [
  ['1', [1, 4, 2, 3, 5, 6]],
  ['۰۰۰۱۱', [5, 1, 2, 3, 4, 6]],
  ['REZA', [4, 1, 2, 3, 5, 6]],
  ['پار', [2, 1, 3, 4, 5, 6]],
  ['رضا علي', [1, 2, 3, 4, 5, 6]],
  ['ارا', [6, 1, 2, 3, 4, 5]],
  ['۲۴ کیان', [3, 1, 2, 4, 5, 6]],
  ['000', [1, 2, 3, 4, 5, 6]],
];
