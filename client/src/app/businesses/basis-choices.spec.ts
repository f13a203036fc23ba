/*
 * Checks which names yearName replaces with one made from the last day, and which it leaves alone.
 */
import '@common/localization/locale';
import { yearName } from './basis-choices';

it.each([
  ['', true],
  ['Fiscal year ending 2027-01-31', true],
  ['سال مالی منتهی به 1405/12/29', true],
  ['FY 2026', false],
  ['Fiscal year ending in a move', false],
])('names a year after its last day, unless somebody has called it otherwise: "%s"', (name, isRenamed) => {
  // Months count from zero: this is 20 March 2027.
  const renamed = yearName(new Date(2027, 2, 20), name);
  expect(renamed === name).toBe(!isRenamed);
});
