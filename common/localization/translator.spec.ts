/*
 * Checks message texts, the digits in them and lists of names. Nothing here imports `./locale`, so
 * the cases keep to what works without its formatters. The texts registered first go into packs
 * that both translators share, and the Persian result stands before the English one.
 */
import { expect, it } from 'vitest';
import { registerTexts } from './texts';
import { Translator } from './translator';

registerTexts({
  'Rows-n': ['{0} ردیف از {1}', '{0} rows of {1}'],
  'Days-n': ['{0} روز', '{0} {0|day|days}'],
});
const fa = new Translator('fa');
const en = new Translator('en');

// A gap without an argument stays, with its number in Latin digits, so that a later call can fill
// it. The word for one or many is chosen by the argument's text, so "12" works like 12.
// "constructor" is no key, as the packs have no prototype.
it.each([
  ['Rows-n', [25], '۲۵ ردیف از {1}', '25 rows of {1}'],
  ['Rows-n', [0.25, 1405], '۰٫۲۵ ردیف از ۱۴۰۵', '0.25 rows of 1405'],
  ['Days-n', [1], '۱ روز', '1 day'],
  ['Days-n', ['12'], '۱۲ روز', '12 days'],
  ['Not-Known-12', [], 'Not-Known-12', 'Not-Known-12'],
  ['constructor', [], 'constructor', 'constructor'],
  [null, [], '', ''],
])('translates %s with %j', (key, args, persian, english) => {
  expect(fa.translate(key, ...args)).toBe(persian);
  expect(en.translate(key, ...args)).toBe(english);
});

// Digits turn Persian by what stands around them: those of a Latin code or unit stay, a line break
// ends the Latin run, and the number inside an HTML entity is left alone.
it.each([
  ['فاکتور 12', 'فاکتور ۱۲'],
  ['12 عدد', '۱۲ عدد'],
  ['12.5 kg', '12.5 kg'],
  ['Win-10, 11', 'Win-10, 11'],
  ['A4 کاغذ 80', 'A4 کاغذ ۸۰'],
  ['پیچ M6×40 DIN 933، 20 عدد', 'پیچ M6×40 DIN 933، ۲۰ عدد'],
  ['بلبرینگ 6204-ZZ', 'بلبرینگ 6204-ZZ'],
  ['کلید 3RU1126 زیمنس 2', 'کلید 3RU1126 زیمنس ۲'],
  ['لولهٔ Ø25', 'لولهٔ Ø25'],
  ['Win\n10', 'Win\n۱۰'],
  ['علی&#39;12', 'علی&#39;۱۲'],
  ['باید <b>100 درصد</b> باشد', 'باید <b>۱۰۰ درصد</b> باشد'],
  ['\u200e100 - 200', '\u200e100 - 200'],
  ['1404/08/12', '۱۴۰۴/۰۸/۱۲'],
])('shows the digits of %j', (text, shown) => {
  expect(fa.convertDigits(text)).toBe(shown);
  expect(en.convertDigits(text)).toBe(text);
});

// The direction mark comes before the comma just when some name has letters of the other script,
// so purely Persian names need it in the English list alone.
it.each([
  [['7 - پیچ M8', '8 - مهره'], '7 - پیچ M8\u200f، 8 - مهره', '7 - پیچ M8\u200e, 8 - مهره'],
  [['نان', 'شیر'], 'نان، شیر', 'نان\u200e, شیر'],
  [['Tea', 'Cup'], 'Tea\u200f، Cup', 'Tea, Cup'],
])('keeps the names of %j apart', (names, persian, english) => {
  expect([fa.listed(names), en.listed(names)]).toEqual([persian, english]);
});

it('reads Persian and Arabic digits as Latin ones', () => {
  expect(fa.convertDigits('Win ۱۲٣', true)).toBe('Win 123');
});
