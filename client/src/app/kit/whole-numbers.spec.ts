/*
 * Pins down how a text of mixed directions is cut: first into parts that may be shortened and
 * parts that stay whole, then into runs that are shortened separately. The parts of each row,
 * joined, give back the text.
 */
import { expect, it } from 'vitest';
import { apartFromNumbers, runsOf } from './whole-numbers.directive';

// Whole parts stand at the odd places, so a text that ends in one is followed by an empty string.
// "0001" stays in the first part because a whole part needs a space before it.
it.each([
  ['فرز آهنگری ۲۳۰ میلی‌متر', ['فرز آهنگری ', '۲۳۰', ' میلی‌متر']],
  ['0001 - Melli (4410)', ['0001 - Melli ', '(4410)', '']],
  ['دریل Bosch GSB 13 RE چکشی ۸۰۰', ['دریل ', 'Bosch GSB 13 RE', ' چکشی ', '۸۰۰', '']],
  ['اره عمودبر دیوالت DW349K', ['اره عمودبر دیوالت ', 'DW349K', '']],
  ['Drill دریل ۱۳ mm', ['Drill ', 'دریل ۱۳', ' mm']],
  ['متر نواری', ['متر نواری']],
  ['دریافت از Smith & Sons Ltd. - فاکتور ۴', ['دریافت از ', 'Smith & Sons Ltd.', ' - فاکتور ', '۴', '']],
  ['بانک ملت \u20666037 9917\u2069 جاری', ['بانک ملت ', '\u20666037 9917\u2069', ' جاری']],
  ['پیچ M8×40 (۱۰۰ عددی)', ['پیچ ', 'M8×40', ' ', '(۱۰۰', ' عددی)']],
  ['کابل USB 3 (Type C) سفید', ['کابل ', 'USB 3 (Type C)', ' سفید']],
])('keeps the numbers of "%s" apart from what may be cut', (text, parts) => {
  expect(apartFromNumbers(text)).toEqual(parts);
});

// A run needs more than 24 characters and a space: the English company name has 35 and is parted,
// "Bosch GSB 13 RE" has 15 and stays, and the last row's code has 26 but no space.
it.each([
  ['فاکتور فروش ۴ - Heavy Machinery Company of the East', ['فاکتور فروش ۴ - ', 'Heavy Machinery Company of the East']],
  [
    'Sales invoice 4 - شرکت مهندسی ماشین‌آلات سنگین شرق (paid)',
    ['Sales invoice 4 - ', 'شرکت مهندسی ماشین‌آلات سنگین شرق', ' (paid)'],
  ],
  ['دریل Bosch GSB 13 RE چکشی', ['دریل Bosch GSB 13 RE چکشی']],
  ['واریز به IR062960000000100324200001', ['واریز به IR062960000000100324200001']],
])('lets the long words of "%s" end each in their own direction', (text, runs) => {
  expect(runsOf(text)).toEqual(runs);
});
