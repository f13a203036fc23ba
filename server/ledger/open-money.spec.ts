import { expect, it } from 'vitest';
import { DocumentType } from '../../common/enums';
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
