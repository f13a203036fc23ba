import { Business } from '@core/models/business';
import { MoneyTransfer } from '@core/models/money-transfer';
import { TransferRates } from './transfer-rates';

const currencyConversionTable = { items: [{ from: 'USD', to: 'IRR', rate: 600_000 }] };
const rates = () => new TransferRates(new Business({ currencyConversionTable }));
const between = (from: string, to: string, more = {}) =>
  new MoneyTransfer({ fromCash: { currency: from }, toBank: { currency: to }, ...more });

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

it.each(['USD', 'EUR'])(
  'a stored transfer into %s is worked out at its own rate, whether the table has one or not',
  (currency) => {
    const transfer = between('IRR', currency, { fromAmount: 1_000_000, toCurrencyRate: 500_000 });
    const own = rates();
    own.adopt(transfer);
    own.apply(transfer);
    expect(transfer).toMatchObject({ toAmount: 2, fromCurrencyRate: 1, toCurrencyRate: 500_000 });
  },
);
