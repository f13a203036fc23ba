/*
 * Checks the exact suggestions and their order, with parts left out of a case filled in as empty
 * strings, and covers both forms of the comma.
 */
import { displayNames } from './display-names';

it.each([
  [{ company: ' K ' }, true, ['K']],
  [{ firstName: 'X' }, true, []],
  [{ company: 'K', firstName: 'X', lastName: 'Y' }, true, ['K', 'K - X Y', 'K - Y', 'X Y', 'Y', 'Y، X']],
  [{ title: 'Ms', firstName: 'X', lastName: 'Y' }, false, ['Ms Y', 'Ms X Y', 'X Y', 'Y', 'Y, X']],
])('suggests names for %j', (names, rtl, expected) => {
  expect(displayNames({ company: '', title: '', firstName: '', lastName: '', ...names }, rtl)).toEqual(expected);
});
