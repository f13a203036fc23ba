/*
 * Checks that Persian digits, ranges and ordinals give their plain numbers, in order.
 */
import { readNumbers } from './number-list';

it.each([
  [' 12, ۱۵،7\n20-30 ', [12, 15, 7, 20, 30]],
  ['x, 4th, ,', [4]],
  ['2 3 و 4؛5\t6', [2, 3, 4, 5, 6]],
  ['', []],
])('reads the numbers of %j', (text, numbers) => expect(readNumbers(text)).toEqual(numbers));
