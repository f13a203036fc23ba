/*
 * Runs key sequences through KeypadNumber one press at a time and compares the text and the value
 * that stand at the end. The keys helper turns a compact string into keypad commands, so each row
 * of the table is a whole typing session. The English Translator is set before each session,
 * because the shown text is built with its separators.
 */
import '@common/localization/locale';
import { Translator, useTranslator } from '@common/localization/translator';
import { type KeypadKey, KeypadNumber } from './keypad-number';

const dollars = { type: 'currency', currency: 'USD' } as const;
const rials = { type: 'currency', currency: 'IRR' } as const;
const keys = (text: string) =>
  text
    .split(' ')
    .map((key) => (({ '-': 'minus', '.': 'decimal', '<': 'backspace', x: 'clear' })[key] ?? key) as KeypadKey);

// In the row of many digits, 13 are typed and 000 then adds a single zero, since the whole part is
// cut at 14.
it.each<
  [typed: string, shown: string, value: number, start?: number, format?: ConstructorParameters<typeof KeypadNumber>[1]]
>([
  ['0 000 5', '5', 5],
  ['1 . 2 3 4', '1.23', 1.23, 0, '#,##0.##'],
  ['1 . 5', '15', 15, 0, '#,##0'],
  ['.', '0.', 0, 0, '#,##0.##'],
  ['- . 5', '0.5', -0.5, 0, '#,##0.##'],
  ['- 1 2 <', '-1', -1],
  ['- 1 x', '0', 0],
  ['1 2 3 4 5 6 7 8 9 0 1 2 3 000', '12,345,678,901,230', 12345678901230],
  ['.', '12', 12, 12.7, '#,##0'],
  ['- 5', '5', 5, 0, dollars],
  ['. 0 5', '0.05', 0.05, 0, dollars],
  ['. 5', '5', 5, 0, rials],
  // Decimals that the keys can't reach stay as they were.
  ['<', '-12', -12, -123, dollars],
  ['- - 5', '123,456,789,012,345', 123456789012345, 123456789012345],
  // What is typed takes the place of what stood there, unless that was changed before.
  ['3 000', '3,000', 3000, 1],
  ['. 5', '0.5', 0.5, -12, '#,##0.##'],
  ['< 7', '127', 127, 123],
])('%s shows %s', (typed, shown, value, start, format = '#,##0') => {
  useTranslator(new Translator('en'));
  const number = new KeypadNumber(start, format);
  keys(typed).forEach((key) => number.press(key));
  // The formatted minus is exchanged for a plain hyphen, so the rows can be written with ordinary
  // keys.
  expect([number.shown.replace('−', '-'), number.value]).toEqual([shown, value]);
});
