/*
 * Checks how TransferRates works out amounts and how TransferSide keeps what belongs to a holder
 * that was left. Most cases build a small transfer, call the class and compare the transfer
 * itself, since both classes change it in place.
 */
import { Bank } from '@core/models/bank';
import { Business } from '@core/models/business';
import { MoneyTransfer } from '@core/models/money-transfer';
import { TransferRates } from './transfer-rates';
import { TransferSide } from './transfer-side';

/**
 * The business names no currency of its own; the cases take it to be IRR. A dollar is 600,000
 * rials, and the table has no row for EUR or IRT.
 */
const currencyConversionTable = { items: [{ from: 'USD', to: 'IRR', rate: 600_000 }] };
/**
 * Makes new rates at each call, so nothing adopted in one place is known in another. Tests that
 * need the memory hold on to one instance.
 */
const rates = () => new TransferRates(new Business({ currencyConversionTable }));
/**
 * The last argument is spread last and can therefore replace the holders too, not just add
 * amounts.
 */
const between = (from: string, to: string, more = {}) =>
  new MoneyTransfer({ fromCash: { currency: from }, toBank: { currency: to }, ...more });

// Rials become dollars by division and rounding: 1,000,000 / 600,000 = 1.666…, so 1.67. Between
// dollars and euros no rate exists, which gives 0 and a refusal.
it.each([
  ['IRR', 'IRR', 500, 500, true],
  ['USD', 'IRR', 2.5, 1_500_000, true],
  ['IRR', 'USD', 1_000_000, 1.67, true],
  ['USD', 'USD', 3, 3, true],
  ['USD', 'EUR', 1, 0, false],
  ['IRT', 'IRR', 5, 50, true],
])('from %s to %s, %d arrives as %d; allowed: %s', (from, to, fromAmount, toAmount, allowed) => {
  const transfer = between(from, to, { fromAmount });
  rates().apply(transfer);
  expect([transfer.toAmount, rates().allows(transfer)]).toEqual([toAmount, allowed]);
});

// In the dollar business the rate of a rial, 0.000002, is expected in the table turned round, as
// 500,000 rials to a dollar.
it.each([
  ['IRR', 'USD', 500_000, { from: 'USD', to: 'IRR', rate: 500_000 }],
  ['IRR', 'EUR', 500_000, { from: 'EUR', to: 'IRR', rate: 500_000 }],
  ['USD', 'IRR', 0.000_002, { from: 'USD', to: 'IRR', rate: 500_000 }],
])(
  'in a business in %s, a stored transfer into %s is worked out at its own rate, whether the table has one or not',
  (currency, toCurrency, toCurrencyRate, shown) => {
    const transfer = between(currency, toCurrency, { toCurrencyRate });
    const own = new TransferRates(new Business({ currency, currencyConversionTable }));
    own.adopt(transfer);
    // The amount changes after adopt, so the saved amounts no longer match and the target is
    // calculated anew.
    own.apply(Object.assign(transfer, { fromAmount: 1_000_000 }));
    expect(transfer).toMatchObject({ toAmount: 1_000_000 / toCurrencyRate, fromCurrencyRate: 1, toCurrencyRate });
    expect(own.table.items).toEqual([shown]);
  },
);

// 1.67 dollars would give 1,002,000 rials, not 1,000,123, yet 1,000,123 rials round back to 1.67:
// the source follows. Where the way forward already fits, or the way back doesn't, it does not.
it.each([
  ['USD', 'IRR', 1.67, 1_000_123, true],
  ['USD', 'IRR', 1.67, 1_002_000, false],
  ['IRR', 'USD', 1_000_000, 1.67, false],
  ['USD', 'IRR', 1.67, 1_100_000, false],
])(
  'a transfer from %s to %s of %d that arrived as %d follows what has come in: %s',
  (from, to, fromAmount, toAmount, follows) => {
    expect(rates().followsTarget(between(from, to, { fromAmount, toAmount }))).toBe(follows);
  },
);

it.each([
  ['another account in dollars', { fromCash: { currency: 'USD' } }, 595_000],
  ['another amount', { fromAmount: 2 }, 1_200_000],
  ['an account in rials', { fromCash: { currency: 'IRR' } }, 1],
])('a dollar for which a bank has given 595,000 rials is worth, with %s, %d', (_, change, toAmount) => {
  const stored = { fromAmount: 1, fromCurrencyRate: 600_000, toAmount: 595_000 };
  const own = rates();
  own.adopt(between('USD', 'IRR', stored));
  const changed = between('USD', 'IRR', { ...stored, ...change });
  own.apply(changed);
  expect(changed.toAmount).toBe(toAmount);
  // Restoring currencies and amount brings the bank's 595,000 back, because apply leaves the saved
  // amounts as they were.
  own.apply(Object.assign(changed, between('USD', 'IRR', stored)));
  expect(changed.toAmount).toBe(595_000);
});

it.each([
  ['USD', 1.5],
  ['IRR', 0],
])('a fee in dollars stays for a bank in %s as %d, and comes back with dollars', (currency, fee) => {
  const side = new TransferSide('to');
  side.show(between('IRR', 'USD', { toTransactionFee: 1.5 }));
  side.holder = new Bank({ currency });
  expect(side.fee).toBe(fee);
  side.holder = new Bank({ currency: 'USD' });
  expect(side.fee).toBe(1.5);
});

it('the fee and the reference of a bank come back with it from another kind of holder', () => {
  const side = new TransferSide('to');
  const stored = { toTransactionFee: 1.5, toReference: '9' };
  const transfer = between('IRR', 'USD', stored);
  side.show(transfer);
  // Taken before choose, which sets the transfer's bank to null.
  const { toBank } = transfer;
  side.choose('cash');
  expect(transfer).toMatchObject({ toBank: null, toTransactionFee: 0, toReference: '' });
  side.choose('bank');
  expect(transfer).toMatchObject({ toBank, ...stored });
});
