/*
 * Spells whole numbers in English and Persian and builds from them the amounts and dates that
 * stand on cheques. Both spellers split a number by the same table of scales and call themselves
 * for the count and the rest. The word lists also serve to recognise an amount in words within a
 * text.
 */
import { round } from '../money';
import { calendars } from './calendar';
import { currencyName } from './currency-name';
import { currencyPrecision } from './currency-precision';
import type { Language } from './texts';
import type { Translator } from './translator';

/**
 * The place of a word is its value.
 */
const small = (
  'zero one two three four five six seven eight nine ten eleven twelve thirteen fourteen fifteen sixteen seventeen ' +
  'eighteen nineteen'
).split(' ');
/**
 * The dashes fill places 0 and 1, which are not reached: numbers below 20 come from the list
 * above.
 */
const tens = '- - twenty thirty forty fifty sixty seventy eighty ninety'.split(' ');
/**
 * Largest first, because both spellers take the first size that fits. The first five rows must
 * also keep step with `persianScales`, which is read by the same index.
 */
const scales: [number, string][] = [
  [1e15, 'quadrillion'],
  [1e12, 'trillion'],
  [1e9, 'billion'],
  [1e6, 'million'],
  [1e3, 'thousand'],
  [100, 'hundred'],
];

/**
 * Takes whole numbers from 0. 1,250,000 is split into 1 and 250,000, which gives "one million two
 * hundred fifty thousand".
 */
function english(number: number): string {
  if (number < 20) return small[number];
  if (number < 100) return tens[Math.floor(number / 10)] + (number % 10 ? `-${small[number % 10]}` : '');
  const [size, name] = scales.find(([size]) => number >= size)!;
  return `${english(Math.floor(number / size))} ${name}${number % size ? ` ${english(number % size)}` : ''}`;
}

const persianSmall =
  'صفر یک دو سه چهار پنج شش هفت هشت نه ده یازده دوازده سیزده چهارده پانزده شانزده هفده هجده نوزده'.split(' ');
const persianTens = '- - بیست سی چهل پنجاه شصت هفتاد هشتاد نود'.split(' ');
/**
 * Hundreds are single words in Persian, so their count isn't spelled apart.
 */
const persianHundreds = '- صد دویست سیصد چهارصد پانصد ششصد هفتصد هشتصد نهصد'.split(' ');
const persianScales = 'کوآدریلیون تریلیون میلیارد میلیون هزار'.split(' ');

function persian(number: number): string {
  if (number < 20) return persianSmall[number];
  const scale = scales.findIndex(([size]) => number >= size);
  // From 20 to 99 no scale fits: the index is -1, the lookup finds nothing, and the size falls
  // back to 10.
  const size = scales[scale]?.[0] ?? 10;
  const count = Math.floor(number / size);
  const lead =
    size > 100 ? `${persian(count)} ${persianScales[scale]}` : (size === 100 ? persianHundreds : persianTens)[count];
  // 1,250 becomes "یک هزار و دویست و پنجاه": each rest is joined by "و", and a rest of zero adds
  // nothing.
  return number % size ? `${lead} و ${persian(number % size)}` : lead;
}

const spell = (whole: number, language: Language) => (language === 'fa' ? persian(whole) : english(whole));

const irregular: Record<string, string> = {
  one: 'first',
  two: 'second',
  three: 'third',
  five: 'fifth',
  eight: 'eighth',
  nine: 'ninth',
  twelve: 'twelfth',
};

function ordinal(day: number, language: Language): string {
  const words = spell(day, language);
  // Only the last word changes: "twenty-one" becomes "twenty-first", and "twenty" becomes
  // "twentieth".
  if (language === 'en') return words.replace(/\w+$/, (last) => irregular[last] ?? `${last.replace(/y$/, 'ie')}th`);
  // 30 has a form of its own, and a final "سه" changes before the ending, in 23 as in 3.
  return day === 30 ? 'سی‌ام' : `${words.replace(/سه$/, 'سو')}م`;
}

const capital = (text: string) => text[0].toUpperCase() + text.slice(1);

/** An amount in words with its currency's name. A fraction stands as on cheques: "twelve and 50/100". */
export function amountInWords(t: Translator, amount: number, currency = t.currency): string {
  const precision = currencyPrecision(currency);
  // Rounding comes before the split, so that the whole part, the fraction and the sign all speak
  // of the same amount.
  const rounded = round(amount, precision);
  const whole = Math.trunc(Math.abs(rounded));
  // Beyond the safe integers the digits are no longer exact, so such an amount is written in
  // figures.
  if (!Number.isSafeInteger(whole)) return `${t.formatCurrency(amount, { currency })} ${currencyName(t, currency)}`;
  // The subtraction leaves a small error, as 12.57 - 12 isn't quite 0.57; rounding gives 57 again.
  const part = Math.round((Math.abs(rounded) - whole) * 10 ** precision);
  const fa = t.language === 'fa';
  // The Persian word for the fraction is picked by the precision, so the list covers up to four
  // decimals. In English five cents become "05/100".
  const fraction = fa
    ? `ممیز ${persian(part)} ${['', 'دهم', 'صدم', 'هزارم', 'ده‌هزارم'][precision]}`
    : `and ${String(part).padStart(precision, '0')}/${10 ** precision}`;
  // A missing sign is false and a missing fraction is 0; the filter below drops both. A whole part
  // of zero is still spelled.
  const words = [rounded < 0 && (fa ? 'منفی' : 'minus'), spell(whole, t.language), part && fraction];
  return capital([...words.filter(Boolean), currencyName(t, currency, Math.abs(rounded))].join(' '));
}

/**
 * "hundred" is in both sets, so "two hundred" counts as well as "hundred thousand".
 */
const numbers = new Set([small, tens, ['hundred'], persianSmall, persianTens, persianHundreds].flat());
const multiples = new Set([...scales.map(([, name]) => name), ...persianScales]);

/** Whether a text has an amount in words, as "five million rials". "In million rials" has none. */
export function hasAmountInWords(text: string): boolean {
  // Splitting at hyphens too lets "twenty-five million" match by its "five million".
  const words = text.toLowerCase().split(/[\s-]+/);
  return words.some((word, place) => numbers.has(word) && multiples.has(words[place + 1]));
}

/** A date in words, in the translator's calendar, as it stands on cheques. */
export function dateInWords(t: Translator, date: Date): string {
  // The day and year come from the same calendar as the month's name. With the Gregorian one, 3
  // November 2025 gives "Third of November, two thousand twenty-five".
  const { year, day } = calendars[t.calendar].read(date);
  const [days, month, years] = [ordinal(day, t.language), t.formatDate(date, 'MMMM'), spell(year, t.language)];
  return t.language === 'fa' ? `${days} ${month} ${years}` : capital(`${days} of ${month}, ${years}`);
}
