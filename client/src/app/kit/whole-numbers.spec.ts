import { expect, it } from 'vitest';
import { apartFromNumbers } from './whole-numbers.directive';

it.each([
  ['فرز آهنگری ۲۳۰ میلی‌متر', ['فرز آهنگری ', '۲۳۰', ' میلی‌متر']],
  ['0001 - Melli (4410)', ['0001 - Melli ', '(4410)', '']],
  ['دریل Bosch 550 چکشی ۸۰۰', ['دریل Bosch 550 چکشی ', '۸۰۰', '']],
  ['دریل ۱۳ Bosch', ['دریل ۱۳ Bosch']],
  ['متر نواری', ['متر نواری']],
])('keeps the numbers of "%s" apart from what may be cut', (text, parts) => {
  expect(apartFromNumbers(text)).toEqual(parts);
});
