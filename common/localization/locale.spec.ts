/*
 * Checks how numbers, amounts, dates and currencies are written and read back in both languages.
 * The bare import of `./locale` plugs in the formatters; without it the `formats` of a translator
 * throws. Both translators are shared by the tests, and the tables give the Persian result before
 * the English one.
 */
import { expect, it } from 'vitest';
import './locale';
import { Translator, type CalendarName, type NumberFormat } from './translator';

/**
 * Takes the defaults, the Persian calendar and IRR, so an amount without a currency of its own has
 * no decimals here and two with the other translator.
 */
const fa = new Translator('fa');
const en = new Translator('en', 'Gregorian', 'USD');

// Without a format at most four decimals stay. "#" has no comma and no point, so 1234.5 loses its
// grouping and rounds to 1235. -0.004 rounds to zero and drops its sign.
it.each<[number, NumberFormat | null, string, string]>([
  [1234.56789, null, '۱٬۲۳۴٫۵۶۷۹', '1,234.5679'],
  [1234.5, '#', '۱۲۳۵', '1235'],
  [1234.567, '#,##0.##', '۱٬۲۳۴٫۵۷', '1,234.57'],
  [-0.004, '#,##0.##', '۰', '0'],
  [-1500, { type: 'currency' }, '\u200e−۱٬۵۰۰', '-1,500.00'],
  [1.5, { type: 'currency', currency: 'KWD' }, '۱٫۵۰۰', '1.500'],
])('formats %d by %j and reads it back', (value, format, persian, english) => {
  // The two readings are compared with each other and not with the value, because formatting may
  // have rounded it: 1234.56789 comes back as 1234.5679.
  expect(fa.formatNumber(value, format)).toBe(persian);
  expect(en.formatNumber(value, format)).toBe(english);
  expect(fa.parseNumber(persian)).toBe(en.parseNumber(english));
});

it.each([fa, en])('reads numbers typed in either language, and nothing from other texts', (translator) => {
  const read = (texts: string[]) => texts.map((text) => translator.parseNumber(text));
  expect(read(['۱٬۲۰۰٫۵', '1,200.5', '- ۵', '.5'])).toEqual([1200.5, 1200.5, -5, 0.5]);
  expect(read(['', 'abc', '1.2.3', '-'])).toEqual([null, null, null, null]);
});

const moment = new Date(2025, 10, 3, 9, 5, 7);
// No format means the short date, and names of formats match in any of these spellings. The
// quarter follows the calendar: Aban is in the third, November in the fourth.
it.each<[string | null, string, string]>([
  [null, '۱۴۰۴/۰۸/۱۲', '2025-11-03'],
  ['LONGDATE', '۱۲ آبان ۱۴۰۴', '3 November 2025'],
  ['mediumdate', '۱۲ آبان ۱۴۰۴', '3 Nov 2025'],
  ['fullDate', 'دوشنبه ۱۲ آبان ۱۴۰۴', 'Monday 3 November 2025'],
  ['shortdateshorttime', '۱۴۰۴/۰۸/۱۲ ۰۹:۰۵', '2025-11-03 09:05'],
  ['datetime-local', '۱۴۰۴-۰۸-۱۲T۰۹:۰۵:۰۷', '2025-11-03T09:05:07'],
  ['QQQQ y', 'سه‌ماههٔ سوم ۱۴۰۴', '4th quarter 2025'],
])('formats a date as %s', (format, persian, english) => {
  expect(fa.formatDate(moment, format)).toBe(persian);
  expect(en.formatDate(moment, format)).toBe(english);
});

// Unlike `LocalDate`, reading doesn't carry over: a 30 Esfand in a common year, a month 13 or an
// hour 24 gives null. Digits of either script pass, and so does the word for "month" after its
// name.
it.each<[CalendarName, string, string | null, Date | null]>([
  ['Persian', '۱۴۰۳/۱۲/۳۰', null, new Date(2025, 2, 20)],
  ['Persian', '1404-12-30', null, null], // no leap year
  ['Persian', '1404/13/1', null, null],
  ['Persian', 'دیروز', null, null],
  ['Persian', '۱۲ آبان ۱۴۰۴', 'longDate', new Date(2025, 10, 3)],
  ['Persian', '۲۵ فروردین ۱۴۰۵', 'longDate', new Date(2026, 3, 14)],
  ['Persian', '2 اردیبهشت ماه 1405', 'longDate', new Date(2026, 3, 22)],
  ['Persian', 'دوشنبه ۱۲ آبان ۱۴۰۴', 'fullDate', new Date(2025, 10, 3)],
  ['Gregorian', '2025/02/28 23:59', 'shortDateShortTime', new Date(2025, 1, 28, 23, 59)],
  ['Gregorian', '2025/02/28 24:00', 'shortDateShortTime', null],
])('reads in the %s calendar: %s', (calendar, text, format, date) => {
  expect(new Translator('fa', calendar).parseDate(text, format)).toEqual(date);
});

it('names currencies in both languages, the toman among them', () => {
  const toman = (translator: Translator) => translator.formats.currencies.find(({ symbol }) => symbol === 'IRT');
  expect(toman(fa)).toEqual({ symbol: 'IRT', displayName: 'تومان ایران', precision: 0 });
  expect(toman(en)?.displayName).toBe('Iranian Toman');
});
