/*
 * Checks whom Enter takes for a typed text: the mobile counts in any spelling but only whole, so
 * its first digits `0912555` mean nobody.
 */
import { expect, it } from 'vitest';
import { isMeantBy } from './sought-record';

const searched = ['code', 'displayName', 'mobile'];
const sara = { code: '000012', displayName: 'Sara 24', mobile: '0912 555 44 33' };

it.each([
  ['Sar', true],
  ['12', true],
  ['24', true],
  ['09125554433', true],
  ['+98 912-555-4433', true],
  ['0912555', false],
  ['0912 555', false],
])('takes by Enter for "%s" whom it means: %s', (typed, isMeant) => {
  expect(isMeantBy(typed, sara, searched, 'displayName')).toBe(isMeant);
});
