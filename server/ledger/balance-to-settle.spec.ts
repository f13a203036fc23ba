import { expect, it } from 'vitest';
import { DocumentType } from '../../common/enums';
import { settledIn } from '../../common/reports/contact-card';
import { settledOn } from './balance-to-settle';
import { type DatedChange, OpenMoney, worthAt } from './open-money';

const { SalesInvoice, BillInvoice, Receipt, Payment } = DocumentType;
const accounts = { receipts: 1, payments: 2 };

/** A document of a business in rials. What is sold or paid out is above zero. */
function booked(type: DocumentType, day: string, rates: Record<string, number>, currency: string, ownUnits: number) {
  const accountId = [SalesInvoice, Receipt].includes(type) ? accounts.receipts : accounts.payments;
  const units = worthAt(rates[currency], { currency, units: 0, ownUnits }, 'IRR');
  return { type, day, rateOf: (one: string) => rates[one], money: [{ accountId, currency, units, ownUnits }] };
}

it('a receipt dated before a sale in dollars asks for what settles the sale in advance', () => {
  const [then, now] = [1, 1.35].map((rate) => ({ IRR: 1, USD: rate * 1_000_000 }));
  const sale = booked(SalesInvoice, '2026-05-02', then, 'USD', 100);
  const asked = (day: string) => {
    const rateOf = (currency: string) => now[currency as 'USD'];
    return settledOn({ day, currency: 'IRR', rateOf, accounts }, [sale], 'IRR', rateOf).own;
  };
  expect([asked('2026-05-01'), asked('2026-05-02')]).toEqual([1_000_000, 1_350_000]);
});

it('whoever pays what a record of an earlier day asks for has paid it, whatever was traded since', () => {
  let seed = 7;
  const random = (below: number) => (seed = (seed * 48_271) % 2_147_483_647) % below;
  const one = <T>(of: T[]) => of[random(of.length)];
  const wrong: object[] = [];
  for (let contact = 0; contact < 300; contact++) {
    const rates = { IRR: 1, USD: 1_000_000, EUR: 1_150_000 };
    const known: (typeof rates)[] = [];
    const changes: DatedChange[] = [];
    for (let day = 10; day < 13 + random(8); day++) {
      const [type, currency] = [
        one([SalesInvoice, BillInvoice, Receipt, Payment]),
        one(['IRR', 'USD', 'EUR'] as const),
      ];
      const sign = [SalesInvoice, Payment].includes(type) ? 1 : -1;
      const amount = (1 + random(90_000)) * (currency === 'IRR' ? 10_000 : 1);
      known.push({ ...rates });
      changes.push(booked(type, `2026-05-${day}`, known.at(-1)!, currency, sign * amount));
      rates[one(['USD', 'EUR'] as const)] += random(200_000) - 90_000;
    }
    const latest = (currency: string) => rates[currency as 'USD'];
    const place = random(changes.length);
    const { day, rateOf } = changes[place];
    for (const currency of ['IRR', 'USD'] as const) {
      const asked = settledOn({ day, currency, rateOf, accounts }, changes, 'IRR', latest);
      const units = Math.round(settledIn(asked, rateOf(currency)!) * (currency === 'IRR' ? 1 : 100));
      const payment = booked(units > 0 ? Receipt : Payment, day, known[place], currency, -units);
      const left = new OpenMoney('IRR', changes.toSpliced(place + 1, 0, payment)).balanceIn('IRR', latest).own;
      // Dollars that are open are asked for by themselves, beside other debts. Nobody can pay less than a cent.
      const isAll = currency === 'IRR' || asked.own === 0;
      const smallest = currency === 'IRR' ? 1 : rates.USD / 100;
      if (isAll && Math.abs(left) > smallest) wrong.push({ contact, currency, left, asked });
    }
  }
  expect(wrong).toEqual([]);
});
