import { expect, it } from 'vitest';
import { DocumentType } from '../../common/enums';
import { OpenMoney, worthAt } from './open-money';

/** An amount on a contact's account, a credit below zero, and what a dollar (or, with three, a pound) is worth that day. */
type Event = [currency: 'USD' | 'GBP' | 'EUR', amount: number, dollar: number, pound?: number];

/** What the contact of a business in euros owes after all of this, by the rates of the last day. */
function owed(events: Event[], now: number): number {
  const open = new OpenMoney('EUR');
  for (const [currency, amount, dollar, pound = 0] of events) {
    const rateOf = (one: string) => ({ USD: dollar, GBP: pound })[one] ?? 1;
    const money = {
      accountId: 1,
      currency,
      units: Math.round(amount * rateOf(currency) * 100),
      ownUnits: amount * 100,
    };
    open.add({ type: DocumentType.Normal, money: [money], rateOf });
  }
  const worth = open.balances.map((money) => worthAt(money.currency === 'USD' ? now : null, money, 'EUR'));
  return worth.reduce((sum, units) => sum + units, 0) / 100;
}

const monthly = Array.from({ length: 9 }, (_, month): Event[] => {
  const rate = 1 + month / 8;
  return [
    ['USD', 100, rate],
    ['EUR', -100 * rate, rate],
  ];
});

it.each<[string, now: number, Event[], owes: number]>([
  ['each month’s dollars but the last', 2, monthly.flat().slice(0, -1), 200],
  [
    'the first of two bills',
    2,
    [
      ['USD', 100, 1],
      ['EUR', -100, 1],
      ['USD', 100, 2],
    ],
    200,
  ],
  [
    'half of the dollars',
    1.2,
    [
      ['USD', 200, 1],
      ['EUR', -120, 1.2],
    ],
    120,
  ],
  [
    'half of them, and the rate rises again',
    1.5,
    [
      ['USD', 100, 1],
      ['EUR', -60, 1.2],
    ],
    75,
  ],
  [
    'all at a higher rate',
    1.5,
    [
      ['USD', 100, 1],
      ['EUR', -120, 1.2],
    ],
    0,
  ],
  [
    'all at a lower rate',
    0.88,
    [
      ['USD', 100, 0.95],
      ['EUR', -88, 0.88],
    ],
    0,
  ],
  [
    'the balance in the books, whatever the rate',
    1.2,
    [
      ['USD', 100, 1],
      ['EUR', -100, 1.2],
    ],
    0,
  ],
  [
    'dollars, and then buys for euros',
    1.2,
    [
      ['USD', 100, 1],
      ['EUR', -120, 1.2],
      ['EUR', 50, 1.2],
    ],
    50,
  ],
  [
    'dollars in advance, for a bill in euros',
    1,
    [
      ['USD', -100, 0.9],
      ['EUR', 100, 1],
    ],
    0,
  ],
  [
    'dollars in advance, for a small bill in euros',
    1,
    [
      ['USD', -100, 0.9],
      ['EUR', 40, 1],
    ],
    -60,
  ],
  [
    'a bill in euros with dollars',
    0.88,
    [
      ['EUR', 600, 0.95],
      ['USD', -631.58, 0.95],
    ],
    0,
  ],
  [
    'a bill twice',
    1,
    [
      ['USD', 100, 0.9],
      ['EUR', -100, 1],
      ['EUR', -100, 1],
    ],
    -100,
  ],
  [
    'a bill in euros beside one in dollars',
    1.2,
    [
      ['USD', 100, 1],
      ['EUR', 40, 1],
      ['EUR', -40, 1.2],
    ],
    120,
  ],
  [
    'dollars with pounds, as exactly as pounds can',
    1.3,
    [
      ['USD', 100, 1],
      ['GBP', -60.15, 1.1, 1.8288],
    ],
    0,
  ],
])('a contact who has paid %s', (_, now, events, owes) => {
  expect(owed(events, now)).toBe(owes);
});
