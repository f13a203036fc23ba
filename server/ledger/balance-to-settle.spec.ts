/*
 * Tests that a payment of exactly the sum asked for leaves nothing open, and that later entries on
 * earlier days don't disturb it. The helper turns a type, day, rates and amount into a change,
 * numbered by a counter that all tests share. The tests put such changes in order, let settledOn
 * or OpenMoney work out what is open, and compare this in rials. Two of them draw their cases from
 * a seeded generator, so each run meets the same ones.
 */
import { expect, it } from 'vitest';
import { DocumentType } from '../../common/enums';
import { settledIn } from '../../common/reports/contact-card';
import { settledOn } from './balance-to-settle';
import { type DatedChange, OpenMoney, withPayoffs, worthAt } from './open-money';

const { SalesInvoice, BillInvoice, Receipt, Payment } = DocumentType;
const accounts = { receipts: 1, payments: 2 };
let documentId = 0;

/** A document of a business in rials. What is sold or paid out is above zero. */
function booked(type: DocumentType, day: string, rates: Record<string, number>, currency: string, ownUnits: number) {
  // A higher number means entered later, whatever the day; the second random test sorts by it
  // within a day.
  documentId++;
  const accountId = [SalesInvoice, Receipt].includes(type) ? accounts.receipts : accounts.payments;
  // Foreign amounts are in hundredths: 100 of USD at 1,000,000 is 1,000,000 rials.
  const units = worthAt(rates[currency], { currency, units: 0, ownUnits }, 'IRR');
  return {
    type,
    day,
    documentId,
    // This reads the object that was passed, not a copy, so a caller that changes its rates later
    // must pass a copy.
    rateOf: (one: string) => rates[one],
    money: [{ accountId, currency, units, ownUnits }],
  };
}

it('a receipt dated before a sale in dollars asks for what settles the sale in advance', () => {
  const [then, now] = [1, 1.35].map((rate) => ({ IRR: 1, USD: rate * 1_000_000 }));
  const sale = booked(SalesInvoice, '2026-05-02', then, 'USD', 100);
  const asked = (day: string) => {
    const rateOf = (currency: string) => now[currency as 'USD'];
    return settledOn({ day, currency: 'IRR', rateOf, accounts }, [sale], 'IRR', rateOf).own;
  };
  // The day before the sale asks for the dollar at the sale's own rate; the sale's day asks for it
  // at the present one.
  expect([asked('2026-05-01'), asked('2026-05-02')]).toEqual([1_000_000, 1_350_000]);
});

it('whoever pays what a record of an earlier day asks for has paid it, whatever was traded since', () => {
  let seed = 7;
  // The product stays far below 2^53, so it is exact. One more or one fewer draw changes all cases
  // after it.
  const random = (below: number) => (seed = (seed * 48_271) % 2_147_483_647) % below;
  const one = <T>(of: T[]) => of[random(of.length)];
  const wrong: object[] = [];
  for (let contact = 0; contact < 300; contact++) {
    const rates = { IRR: 1, USD: 1_000_000, EUR: 1_150_000 };
    const known: (typeof rates)[] = [];
    const changes: DatedChange[] = [];
    // The limit is drawn anew before each round: days 10 to 12 always come, and day 19 is the last
    // possible.
    for (let day = 10; day < 13 + random(8); day++) {
      const [type, currency] = [
        one([SalesInvoice, BillInvoice, Receipt, Payment]),
        one(['IRR', 'USD', 'EUR'] as const),
      ];
      const sign = [SalesInvoice, Payment].includes(type) ? 1 : -1;
      const amount = (1 + random(90_000)) * (currency === 'IRR' ? 10_000 : 1);
      // Without the copy, the drift at the end of the round would also change the rates of records
      // already booked.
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
      // The payment goes right behind the chosen record, before all that was traded since, though
      // its number is the highest.
      const left = new OpenMoney('IRR', withPayoffs('IRR', changes).toSpliced(place + 1, 0, payment)).balanceIn(
        'IRR',
        latest,
      ).own;
      // Dollars that are open are asked for by themselves, beside other debts. Nobody can pay less than a cent.
      const isAll = currency === 'IRR' || asked.own === 0;
      const smallest = currency === 'IRR' ? 1 : rates.USD / 100;
      if (isAll && Math.abs(left) > smallest) wrong.push({ contact, currency, left, asked });
    }
  }
  expect(wrong).toEqual([]);
});

it('what was paid stays so, in whatever order records of earlier days are entered afterwards', () => {
  let seed = 5;
  const random = (below: number) => (seed = (seed * 48_271) % 2_147_483_647) % below;
  const rates = { IRR: 1, USD: 1_020_000, EUR: 1_150_000 };
  const latest = (currency: string) => rates[currency as 'USD'];
  const wrong: object[] = [];
  for (let contact = 0; contact < 300; contact++) {
    const changes: DatedChange[] = [];
    const enter = (type: DocumentType, currency: 'IRR' | 'USD' | 'EUR', ownUnits: number, day: number, agreed = 1) => {
      const atRate = { ...rates, [currency]: rates[currency] * (currency === 'IRR' ? 1 : agreed) };
      // The units keep the agreed rate, while the change itself answers with the common one.
      const change = { ...booked(type, `2026-05-${day}`, atRate, currency, ownUnits), rateOf: latest };
      changes.push(change);
      changes.sort((one, other) => one.day.localeCompare(other.day) || one.documentId - other.documentId);
      return change.money[0].units;
    };
    const owed = () => new OpenMoney('IRR', changes).balanceIn('IRR', latest).own;
    let agreed = 0;
    for (let sale = 1 + random(3); sale > 0; sale--)
      agreed += enter(SalesInvoice, 'USD', 100 * (1 + random(900)), 10 + random(10), 0.8 + random(4) / 10);
    // All that was agreed, or all that is asked for, at once or in parts.
    const all = random(2) ? agreed : owed();
    // Either 0 or a third: of 900, 300 are paid first and 600 after, so both receipts always add
    // up to the whole.
    const part = random(2) && Math.round(all / 3);
    if (part) enter(Receipt, 'IRR', -part, 20);
    enter(Receipt, 'IRR', part - all, 20 + random(2));
    const afterwards = [owed()];
    const expected = [0];
    for (let late = 1 + random(4); late > 0; late--) {
      const isSale = random(2) > 0;
      const currency = isSale ? (['USD', 'EUR'] as const)[random(2)] : 'IRR';
      const units = isSale ? 100 * (1 + random(900)) : -1_000_000 * (1 + random(900));
      enter(isSale ? SalesInvoice : Receipt, currency, units, 10 + random(11));
      // A late entry may move the balance only by its own worth: 500 cents at 1,020,000 add
      // 5,100,000 rials.
      expected.push(expected.at(-1)! + (units * latest(currency)) / (isSale ? 100 : 1));
      afterwards.push(owed());
    }
    if (afterwards.some((one, place) => Math.abs(one - expected[place]) > 1))
      wrong.push({ contact, afterwards, expected });
  }
  expect(wrong).toEqual([]);
});

it('receipts that are entered late change nothing of what is owed while no rate changes', () => {
  const rates = { IRR: 1, USD: 913_457 };
  const rateOf = (currency: string) => rates[currency as 'USD'];
  const entries = [
    [SalesInvoice, '10', 'IRR', 3_000_000],
    [SalesInvoice, '14', 'USD', 500],
    [Receipt, '19', 'IRR', -1_000_000],
    [Receipt, '10', 'IRR', -3_000_000],
    [Receipt, '14', 'USD', -500],
    [SalesInvoice, '20', 'IRR', 5_000_000],
  ] as const;
  let changes: DatedChange[] = [];
  const owed = entries.map(([type, day, currency, ownUnits]) => {
    const entry = booked(type, `2026-05-${day}`, rates, currency, ownUnits);
    // The payoffs found so far are carried into the next round, before the new entry can take a
    // place among them.
    changes = withPayoffs('IRR', changes);
    // Only days are compared, and the sort is stable, so entries of one day stay in the order in
    // which they were made.
    changes = [...changes, entry].toSorted((one, other) => (one.day < other.day ? -1 : Number(one.day > other.day)));
    return new OpenMoney('IRR', changes).balanceIn('IRR', rateOf).own;
  });
  // The 500 cents are worth 4,567,285 rials, so the second sum is 3,000,000 + 4,567,285.
  expect(owed).toEqual([3_000_000, 7_567_285, 6_567_285, 3_567_285, -1_000_000, 4_000_000]);
});
