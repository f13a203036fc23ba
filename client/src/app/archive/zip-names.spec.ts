/*
 * Checks that names in a zip are unique whatever their capitals, and lose their folders.
 */
import { zipNames } from './zip-names';

// In the second case `a (2).pdf` belongs to the third file, so the second becomes `a (3).pdf`.
it.each([
  [
    ['a.pdf', 'a.pdf', 'A.PDF'],
    ['a.pdf', 'a (2).pdf', 'A (3).PDF'],
  ],
  [
    ['a.pdf', 'a.pdf', 'a (2).pdf'],
    ['a.pdf', 'a (3).pdf', 'a (2).pdf'],
  ],
  [
    ['../../x/y.txt', 'c:\\y.txt', 'README', 'README'],
    ['y.txt', 'y (2).txt', 'README', 'README (2)'],
  ],
])('packs %j as %j', (names, expected) => {
  expect(zipNames(names)).toEqual(expected);
});
