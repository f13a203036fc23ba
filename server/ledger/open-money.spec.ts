import { expect, it } from 'vitest';
import { DocumentType } from '../../common/enums';
import { settledIn } from '../../common/reports/contact-card';
import { OpenMoney, worthAt } from './open-money';
import { addDays } from './periods';

/**
 * What the contact of a business in euros owes once a dollar is worth `now`. Each event says what was booked on the
 * account, a credit below zero, and what a dollar was worth that day: "100 USD at 1.2".
 */
function owed(events: string[], now: number): number {
  const open = new OpenMoney('EUR');
  events.forEach((event, documentId) => {
    const [amount, currency, , dollar] = event.split(' ');
    const day = addDays('2026-05-01', documentId);
    const rates: Record<string, number> = { USD: Number(dollar), GBP: 1.8288 };
    const rateOf = (one: string) => ({ rate: rates[one] ?? 1, day, afterId: documentId });
    const units = Math.round(Number(amount) * rateOf(currency).rate * 100);
    const money = { accountId: 1, currency, units, ownUnits: Number(amount) * 100 };
    open.add({ type: DocumentType.Normal, documentId, day, money: [money], rateOf });
  });
  const worth = open.balances.map((money) => worthAt(money.currency === 'USD' ? now : null, money, 'EUR'));
  return worth.reduce((sum, units) => sum + units, 0) / 100;
}

const eachMonth = [1, 1.25, 1.5, 1.75].flatMap((rate) => [`100 USD at ${rate}`, `${-100 * rate} EUR at ${rate}`]);

it.each<[paid: string, events: string[], now: number, owes: number]>([
  ['each month’s dollars but the last', [...eachMonth, '100 USD at 2'], 2, 200],
  ['half of the dollars', ['200 USD at 1', '-120 EUR at 1.2'], 1.2, 120],
  ['half of them before the rate rises again', ['100 USD at 1', '-60 EUR at 1.2'], 1.5, 75],
  ['all at a higher rate', ['100 USD at 1', '-120 EUR at 1.2'], 1.5, 0],
  ['all at a lower rate', ['100 USD at 0.95', '-88 EUR at 0.88'], 0.88, 0],
  ['the balance in the books, whatever the rate', ['100 USD at 1', '-100 EUR at 1.2'], 1.2, 0],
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

it('whoever pays what a record asks for has paid it, after any trade in three currencies', () => {
  let seed = 1;
  const random = (below: number) => (seed = (seed * 48_271) % 2_147_483_647) % below;
  const one = <T>(of: T[]) => of[random(of.length)];
  const { SalesInvoice, BillInvoice, Receipt, Payment, Exchange } = DocumentType;
  const currencies = ['IRR', 'USD', 'EUR'];
  for (let contact = 0; contact < 300; contact++) {
    const open = new OpenMoney('IRR');
    const rates: Record<string, number> = { IRR: 1, USD: 1_000_000, EUR: 1_150_000 };
    let documentId = 0;
    const today = () => {
      const [day, afterId] = [addDays('2026-05-01', documentId), documentId];
      return { day, rateOf: (currency: string) => ({ rate: rates[currency], day, afterId }) };
    };
    const book = (type: DocumentType, currency: string, ownUnits: number) => {
      documentId++;
      const accountId = [SalesInvoice, Receipt].includes(type) ? 1 : 2;
      const units = worthAt(rates[currency], { currency, units: 0, ownUnits }, 'IRR');
      open.add({ type, documentId, ...today(), money: [{ accountId, currency, units, ownUnits }] });
    };
    const asked = (currency: string) => {
      const balance = open.balanceIn(currency, today());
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
    const left = open.balanceIn(currency, today());
    expect([contact, left.own, isAll && left.others]).toEqual([contact, 0, isAll && 0]);
    // The next revaluation brings the books to what is open, once.
    for (const { currency, accountId, ...money } of open.balances.filter((one) => one.currency !== 'IRR')) {
      const units = worthAt(rates[currency], { currency, ...money }, 'IRR') - money.units;
      const change = { accountId, currency, units, ownUnits: 0 };
      open.add({ type: Exchange, documentId, ...today(), money: [change] });
    }
    const inBooks = open.balances.reduce((sum, { units }) => sum + units, 0);
    expect([contact, inBooks]).toEqual([contact, asked('IRR').units]);
  }
});
