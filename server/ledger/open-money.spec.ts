import { expect, it } from 'vitest';
import { DocumentType } from '../../common/enums';
import { settledIn } from '../../common/reports/contact-card';
import { OpenMoney, worthAt } from './open-money';

/**
 * What the contact of a business in euros owes once a dollar is worth `now`. Each event says what was sold, or paid if it
 * is below zero, and what a dollar was worth that day: "100 USD at 1.2". Another rate may be agreed: "100 USD at 1.2 for 1".
 */
function owed(events: string[], now: number, isByBooks = false): number {
  const open = new OpenMoney('EUR');
  const ratesAt = (dollar: number) => (currency: string) => ({ USD: dollar, GBP: 1.8288 })[currency] ?? 1;
  for (const event of events) {
    const [amount, currency, , dollar, , agreed = dollar] = event.split(' ');
    const units = Math.round(Number(amount) * ratesAt(Number(agreed))(currency) * 100);
    const money = { accountId: 1, currency, units, ownUnits: Number(amount) * 100 };
    const type = units < 0 ? DocumentType.Receipt : DocumentType.SalesInvoice;
    open.add({ type, money: [money], rateOf: ratesAt(Number(dollar)), isByBooks });
  }
  return open.balanceIn('EUR', ratesAt(now)).own;
}

const eachMonth = [1, 1.25, 1.5, 1.75].flatMap((rate) => [`100 USD at ${rate}`, `${-100 * rate} EUR at ${rate}`]);

it.each<[paid: string, events: string[], now: number, owes: number]>([
  ['each month’s dollars but the last', [...eachMonth, '100 USD at 2'], 2, 200],
  ['half of the dollars', ['200 USD at 1', '-120 EUR at 1.2'], 1.2, 120],
  ['half of them before the rate rises again', ['100 USD at 1', '-60 EUR at 1.2'], 1.5, 75],
  ['all at a higher rate', ['100 USD at 1', '-120 EUR at 1.2'], 1.5, 0],
  ['all at a lower rate', ['100 USD at 0.95', '-88 EUR at 0.88'], 0.88, 0],
  ['as much as the books held, at a higher rate', ['100 USD at 1', '-100 EUR at 1.25'], 1.25, 25],
  ['what was agreed', ['100 USD at 1 for 1.2', '-50 EUR at 1', '-70 EUR at 1'], 1, 0],
  ['nothing, and got dollars at an old rate', ['100 USD at 1', '10 USD at 1.5 for 1'], 1.5, 165],
  ['half, and got a few dollars at an old rate', ['100 USD at 1', '10 USD at 1.5 for 1', '-75 EUR at 1.5'], 1.5, 90],
  [
    'dollars, and then buys for their gain',
    ['100 USD at 1', '-100 USD at 1.2', '15 EUR at 1.2', '5 EUR at 1.2'],
    1.2,
    20,
  ],
  ['a part after dollars', ['100 USD at 1', '-100 USD at 1.2', '30 EUR at 1.2', '-10 EUR at 1.2'], 1.2, 20],
  [
    'a part after dollars at an agreed rate',
    ['100 USD at 1', '-100 USD at 1 for 1.2', '30 EUR at 1', '-10 EUR at 1'],
    1,
    20,
  ],
  ['dollars in advance, and bought for their old worth', ['-50 USD at 1', '50 EUR at 1.2'], 1.2, -10],
  ['dollars, and then buys for euros', ['100 USD at 1', '-120 EUR at 1.2', '50 EUR at 1.2'], 1.2, 50],
  ['dollars in advance, for a bill in euros', ['-100 USD at 0.9', '100 EUR at 1'], 1, 0],
  ['dollars in advance, for a small bill in euros', ['-100 USD at 0.9', '40 EUR at 1'], 1, -60],
  ['a bill in euros with dollars', ['600 EUR at 0.95', '-631.58 USD at 0.95'], 0.88, 0],
  ['a bill twice', ['100 USD at 0.9', '-100 EUR at 1', '-100 EUR at 1'], 1, -100],
  ['a bill in euros beside one in dollars', ['100 USD at 1', '40 EUR at 1', '-40 EUR at 1.2'], 1.2, 120],
  ['dollars with pounds, as exactly as pounds can', ['100 USD at 1', '-60.15 GBP at 1.1'], 1.3, 0],
])('a contact who has paid %s', (_, events, now, owes) => {
  expect(owed(events, now)).toBe(owes);
});

it.each([0.8, 1.25])('a payment of what the books once asked for has paid all, also with a dollar at %s', (dollar) => {
  expect(owed(['100 USD at 1', `-90 EUR at ${dollar}`, `-10 EUR at ${dollar}`], dollar, true)).toBe(0);
});

// He has paid his dollars in euros, and got dollars for his pounds: the rows of these cancel out, on an account of their own.
it.each([
  ['are deleted', 0, 0],
  ['lose a part', 0.5, -495],
])('a paid debt stays paid when carried rows on the other account %s', (_, left, owes) => {
  const rates = { EUR: 1, USD: 1, GBP: 1.1 };
  const rateOf = (currency: string) => rates[currency as 'USD'];
  const row = (accountId: number, currency: string, amount: number) => {
    return { accountId, currency, ownUnits: amount * 100, units: Math.round(amount * rateOf(currency) * 100) };
  };
  const { SalesInvoice, Receipt, BillInvoice, Payment, Opening } = DocumentType;
  const debts = [row(1, 'USD', 3000), row(1, 'EUR', -3000)];
  const types = [SalesInvoice, Receipt, BillInvoice, Payment];
  const trade = [...debts, row(2, 'GBP', -900), row(2, 'USD', 990)];
  const open = new OpenMoney(
    'EUR',
    trade.map((money, place) => ({ type: types[place], money: [money], rateOf })),
  );
  const gone = [row(2, 'GBP', left ? 0 : 900), row(2, 'USD', (left - 1) * 990)];
  const opening = [...debts, row(2, 'GBP', left && -900), row(2, 'USD', left * 990)];
  rates.USD = 1.5;
  open.add({ type: Opening, money: gone, opening, rateOf });
  expect(open.balanceIn('EUR', rateOf).own).toBe(owes);
});

it('whoever pays what a record asks for has paid it, after any trade in three currencies', () => {
  let seed = 1;
  const random = (below: number) => (seed = (seed * 48_271) % 2_147_483_647) % below;
  const one = <T>(of: T[]) => of[random(of.length)];
  const { SalesInvoice, BillInvoice, Receipt, Payment, Exchange } = DocumentType;
  const currencies = ['IRR', 'USD', 'EUR'];
  for (let contact = 0; contact < 300; contact++) {
    const open = new OpenMoney('IRR');
    const rates: Record<string, number> = { IRR: 1, USD: 1_000_000, EUR: 1_150_000 };
    const rateOf = (currency: string) => rates[currency];
    const book = (type: DocumentType, currency: string, ownUnits: number) => {
      const accountId = [SalesInvoice, Receipt].includes(type) ? 1 : 2;
      const units = worthAt(rates[currency], { currency, units: 0, ownUnits }, 'IRR');
      open.add({ type, rateOf, money: [{ accountId, currency, units, ownUnits }] });
    };
    const asked = (currency: string) => {
      const balance = open.balanceIn(currency, rateOf);
      return { ...balance, units: Math.round(settledIn(balance, rates[currency]) * (currency === 'IRR' ? 1 : 100)) };
    };
    for (let trade = 3 + random(8); trade > 0; trade--) {
      const [type, currency] = [one([SalesInvoice, BillInvoice, Receipt, Payment]), one(currencies)];
      const sign = [SalesInvoice, Payment].includes(type) ? 1 : -1;
      book(type, currency, sign * (1 + random(90_000)) * (currency === 'IRR' ? 10_000 : 1));
      rates[one(['USD', 'EUR'])] += random(200_000) - 90_000;
    }
    const currency = one(currencies);
    const { own, others, units } = asked(currency);
    if (units) book(units > 0 ? Receipt : Payment, currency, -units);
    const isAll = own === 0 || own * others < 0 || currency === 'IRR';
    const left = open.balanceIn(currency, rateOf);
    expect([contact, left.own, isAll && left.others]).toEqual([contact, 0, isAll && 0]);
    // The next revaluation brings the books to what is open, once.
    for (const { currency, accountId, ...money } of open.balances.filter((one) => one.currency !== 'IRR')) {
      const units = worthAt(rates[currency], { currency, ...money }, 'IRR') - money.units;
      const change = { accountId, currency, units, ownUnits: 0 };
      open.add({ type: Exchange, rateOf, money: [change] });
    }
    const inBooks = open.balances.reduce((sum, { units }) => sum + units, 0);
    expect([contact, inBooks]).toEqual([contact, asked('IRR').units]);
  }
});
