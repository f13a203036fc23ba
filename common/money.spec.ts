/*
 * Fixes the results of the money functions at the inputs where plain floating-point arithmetic or
 * a careless lookup would give another figure.
 */
import { expect, it } from 'vitest';
import { findRate, fromUnits, round, spread, toUnits } from './money';

it.each([
  [2.345, 2, 2.35],
  [-2.345, 2, -2.34], // halves go up, below zero too
  [0.285, 2, 0.29],
  [1.005, 2, 1.01],
  [-0.004, 2, 0],
  [7.69, 3, 7.69],
  [204_715_500.675, 2, 204_715_500.68],
  [9_999_999_999_999.5, 0, 10_000_000_000_000],
  [14_778_570_510_341, 4, 14_778_570_510_341],
  [12.5, null, 13],
])('rounds %d to %s places: %d', (value, precision, expected) => {
  // `toBe` tells 0 from -0, so the row of -0.004 also proves that no minus sign is left.
  expect(round(value, precision)).toBe(expected);
});

it('counts amounts in whole units', () => {
  expect(toUnits(1.15, 2)).toBe(115);
  expect(fromUnits(toUnits(0.1, 2) + toUnits(0.2, 2), 2)).toBe(0.3);
});

it.each([
  [100, [1, 1, 1], 0, [33, 34, 33]],
  [-100, [1, 1, 1], 0, [-33, -34, -33]],
  [1, [30, 0, 70], 2, [0.3, 0, 0.7]],
  [10, [0, 0, 0, 0], 0, [3, 2, 3, 2]],
  [900_000_000_000_001, [2e14, 1e14], 0, [600_000_000_000_001, 300_000_000_000_000]],
])('spreads %d over %j', (total, weights, precision, shares) => {
  // 100 over three equal weights has the rounded running totals 33, 67 and 100, hence 33, 34, 33.
  // Four zero weights count as equal: 3, 5, 8, 10 give 3, 2, 3, 2.
  expect(spread(total, weights, precision)).toEqual(shares);
});

it.each([
  ['USD', 'USD', 1],
  ['USD', 'IRR', 600_000], // the record's own rate goes first
  ['IRR', 'USD', 1 / 600_000],
  ['EUR', 'IRR', 700_000],
  ['EUR', 'USD', null], // a rate of 0 is none
  ['GBP', 'IRR', null],
  ['IRR', 'IRT', 0.1],
  ['IRT', 'IRR', 10],
  ['USD', 'IRT', 60_000],
])('rate from %s to %s: %d', (from, to, expected) => {
  const own = [
    { from: 'USD', to: 'IRR', rate: 600_000 },
    { from: 'USD', to: 'EUR', rate: 0 },
  ];
  // The last rate contradicts the fixed one on purpose: rials to tomans must still give 0.1, as a
  // fixed pair is answered before any table is read.
  const ofBusiness = [
    { from: 'USD', to: 'IRR', rate: 500_000 },
    { from: 'EUR', to: 'IRR', rate: 700_000 },
    { from: 'IRR', to: 'IRT', rate: 1 },
  ];
  expect(findRate(from, to, own, null, ofBusiness)).toBe(expected);
});
