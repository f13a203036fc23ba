/*
 * Checks rateBehind alone, without a database: each case must give the exact rate and direction,
 * or null where no single rate fits every pair.
 */
import { expect, it } from 'vitest';
import { rateBehind } from './written-rates';

// In the second case 10,000,000 / 8.7 is about 1,149,425; three digits, 1,150,000, are the fewest
// that still round back to 8.70.
it.each([
  [
    'IRR',
    'USD',
    [
      [0.5, 500_100],
      [10, 10_002_000],
    ],
    { from: 'USD', to: 'IRR', rate: 1_000_200 },
  ],
  ['USD', 'IRR', [[10_000_000, 8.7]], { from: 'USD', to: 'IRR', rate: 1_150_000 }],
  [
    'USD',
    'EUR',
    [
      [3, 3.3],
      [1, 1.1],
    ],
    { from: 'EUR', to: 'USD', rate: 1.1 },
  ],
  [
    'IRR',
    'USD',
    [
      [10, 10_000_000],
      [10, 12_000_000],
    ],
    null,
  ],
  [
    'USD',
    'IRR',
    [
      [1_234_567, 1],
      [477_846, 3.87, 'IRT'],
    ],
    { from: 'USD', to: 'IRT', rate: 123_500 },
  ],
  [
    'USD',
    'IRT',
    [
      [100_000, 1],
      [1_000_000, 2, 'IRR'],
    ],
    null,
  ],
] as const)('in a business in %s, amounts in %s tell their rate: %j', (home, currency, lines, rate) => {
  // A pair without a third element takes the case's currency, so one case can mix IRR and IRT.
  const valued = lines.map(([currencyAmount, amount, own = currency]) => ({ currency: own, currencyAmount, amount }));
  expect(rateBehind(home, valued)).toEqual(rate);
});
