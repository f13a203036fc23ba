import { expect, it } from 'vitest';
import { apartFromNumbers } from './whole-numbers.directive';

it.each([
  ['فرز آهنگری ۲۳۰ میلی‌متر', ['فرز آهنگری ', '۲۳۰', ' میلی‌متر']],
  ['0001 - Melli (4410)', ['0001 - Melli ', '(4410)', '']],
  ['دریل Bosch GSB 13 RE چکشی ۸۰۰', ['دریل ', 'Bosch GSB 13 RE', ' چکشی ', '۸۰۰', '']],
  ['اره عمودبر دیوالت DW349K', ['اره عمودبر دیوالت ', 'DW349K', '']],
  ['Drill دریل ۱۳ mm', ['Drill ', 'دریل ۱۳', ' mm']],
  ['متر نواری', ['متر نواری']],
])('keeps the numbers of "%s" apart from what may be cut', (text, parts) => {
  expect(apartFromNumbers(text)).toEqual(parts);
});
