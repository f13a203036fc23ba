/*
 * Books short histories of sales, bills and payments into `OpenMoney` and checks what the contact
 * still owes at later rates. The first tests use small stories whose results can be worked out by
 * hand. The later ones draw trades from a seeded generator and compare the balance with a simple
 * model, or with the rule that paying what was asked for leaves nothing open. Undated changes go
 * in through `add`; dated ones go to the constructor in the order of their entry, which may differ
 * from the order of their days.
 */
import { expect, it } from 'vitest';
import { DocumentType } from '../../common/enums';
import { settledIn } from '../../common/reports/contact-card';
import { type DatedChange, type Money, OpenMoney, worthAt } from './open-money';

const { SalesInvoice, BillInvoice, Receipt, Payment, Opening, Exchange } = DocumentType;

/**
 * What the contact of a business in euros owes once a dollar is worth `now`. Each event says what was sold, or paid if it
 * is below zero, and what a dollar was worth that day: "100 USD at 1.2". Another rate may be agreed: "100 USD at 1.2 for 1".
 */
function owed(events: string[], now: number, isByBooks = false): number {
  const open = new OpenMoney('EUR');
  // The euro is not in the table, so as the home currency it falls back to 1. The pound keeps one
  // rate whatever the dollar does.
  const ratesAt = (dollar: number) => (currency: string) => ({ USD: dollar, GBP: 1.8288 })[currency] ?? 1;
  for (const event of events) {
    // The skipped places hold the words "at" and "for". Without "for", the agreed rate is that of
    // the day.
    const [amount, currency, , dollar, , agreed = dollar] = event.split(' ');
    // The books take the agreed rate, while `rateOf` below tells only the day's. "100 USD at 1 for
    // 1.2" books 12,000 units for 10,000 cents, and from that ratio `learn` finds the 1.2.
    const units = Math.round(Number(amount) * ratesAt(Number(agreed))(currency) * 100);
    const money = { accountId: 1, currency, units, ownUnits: Number(amount) * 100 };
    // The sign alone picks the type, so money that goes out to the contact is booked like a sale,
    // on the same account.
    const type = units < 0 ? Receipt : SalesInvoice;
    // Without a day, the open parts stay in the order in which they were added, so the order of
    // the events decides which is the oldest.
    open.add({ type, money: [money], rateOf: ratesAt(Number(dollar)), isByBooks });
  }
  return open.balanceIn('EUR', ratesAt(now)).own;
}

/**
 * Gives 100, 125, 150 and 175 EUR as payments, and each closes the 100 USD before it at the same
 * rate. Nothing of these months may follow the dollar to 2.
 */
const eachMonth = [1, 1.25, 1.5, 1.75].flatMap((rate) => [`100 USD at ${rate}`, `${-100 * rate} EUR at ${rate}`]);

// A payment closes dollars at the rate of its own day, and only the rest follows the later rate.
// After 100 USD at 1, 60 EUR at 1.2 close 50 USD; the other 50 are worth 75 EUR at 1.5. A result
// below zero is money that the contact has in advance.
it.each<[paid: string, events: string[], now: number, owes: number]>([
  ['each month’s dollars but the last', [...eachMonth, '100 USD at 2'], 2, 200],
  ['half of the dollars', ['200 USD at 1', '-120 EUR at 1.2'], 1.2, 120],
  ['half of them before the rate rises again', ['100 USD at 1', '-60 EUR at 1.2'], 1.5, 75],
  ['all at a higher rate', ['100 USD at 1', '-120 EUR at 1.2'], 1.5, 0],
  ['all at a lower rate', ['100 USD at 0.95', '-88 EUR at 0.88'], 0.88, 0],
  ['as much as the books held, at a higher rate', ['100 USD at 1', '-100 EUR at 1.25'], 1.25, 25],
  ['what was agreed', ['100 USD at 1 for 1.2', '-50 EUR at 1', '-70 EUR at 1'], 1, 0],
  ['half of what was asked, not agreed', ['100 USD at 1 for 0.9', '-50 EUR at 1'], 1, 50],
  ['both halves of what was asked, not agreed', ['100 USD at 1 for 0.9', '-50 EUR at 1', '-50 EUR at 1'], 1, 0],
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
  // At 1.25 the payments close 72 and 8 dollars, so 20 dollars would stay open; at 0.8 they would
  // leave 20 EUR in advance. In both cases the books come to 100 - 90 - 10 = 0, and with
  // `isByBooks` that settles everything.
  expect(owed(['100 USD at 1', `-90 EUR at ${dollar}`, `-10 EUR at ${dollar}`], dollar, true)).toBe(0);
});

/** For a business in dollars. */
const rialsAt = (currency: string) => (currency === 'USD' ? 1 : 1 / 950_000);
/**
 * The id also serves as the day of the month after a fixed zero, so it has to be a single digit.
 */
const change = (documentId: number, type: DocumentType, currency: string, ownUnits: number): DatedChange => {
  const units = worthAt(rialsAt(currency), { currency, units: 0, ownUnits }, 'USD');
  const money = [{ accountId: 1, currency, units, ownUnits }];
  return { documentId, type, day: `2026-05-0${documentId}`, rateOf: rialsAt, money };
};

it('what was paid to the last cent is paid to the last rial', () => {
  // A cent is 9,500 rials here, so the sale comes to 10,526.37 cents and is booked as 10,526. The
  // 3,500 rials between them are less than a cent, so `isAll` takes the payment as full. Otherwise
  // they would still be open beside the next sale.
  const paid = [change(1, SalesInvoice, 'IRR', 100_000_500), change(2, Receipt, 'USD', -10_526)];
  const open = new OpenMoney('USD', [...paid, change(3, SalesInvoice, 'IRR', 95_000_000)]);
  expect(open.balanceIn('IRR', rialsAt)).toMatchObject({ own: 95_000_000, others: 0 });
});

it('rials and tomans are settled together, as one money', () => {
  const rateOf = (currency: string) => (currency === 'IRR' ? 0.1 : 1);
  const sold = (currency: string, ownUnits: number, units: number) => ({
    type: SalesInvoice,
    money: [{ accountId: 1, currency, units, ownUnits }],
    rateOf,
  });
  const open = new OpenMoney('IRT');
  for (const sale of [sold('IRT', 3000, 3000), sold('IRR', 50_000, 5000)]) open.add(sale);
  // Rials are summed through the fixed rate, 3000 × 10 + 50,000. Tomans are the home currency and
  // go through the day's rates, 3000 + 50,000 × 0.1.
  const owed = ['IRR', 'IRT'].map((currency) => open.balanceIn(currency, rateOf));
  expect(owed).toMatchObject([
    { own: 80_000, others: 0 },
    { own: 8000, others: 0 },
  ]);
});

it('what a payment has left pays its sale when that becomes dearer', () => {
  // The sale is worth 40 dollars and 70 are paid, so 30 dollars stay in advance.
  const [sale, paid] = [change(1, SalesInvoice, 'IRR', 38_000_000), change(2, Receipt, 'USD', -7000)];
  // It has the day of the sale but is entered after the payment. Its 57,000,000 rials are 60
  // dollars, of which the 30 in advance close half.
  const added = { ...change(1, SalesInvoice, 'IRR', 57_000_000), place: 3 };
  const { own, others } = new OpenMoney('USD', [sale, paid, added]).balanceIn('IRR', rialsAt);
  expect([own, others]).toEqual([28_500_000, 0]);
});

/** The same sequence of numbers on each run. */
function randoms(seed = 1): (below: number) => number {
  // The state moves on with each call and stays between 1 and the modulus less one, and the
  // product is small enough to be exact. Adding, removing or reordering a draw changes all the
  // cases after it. `below` must be above zero.
  return (below) => (seed = (seed * 48_271) % 2_147_483_647) % below;
}

it('a corrected opening balance opens what its rows say, and nothing on the contact’s other account', () => {
  const random = randoms();
  for (let contact = 0; contact < 300; contact++) {
    const rates: Record<string, number> = { IRR: 1, USD: 1_000_000, EUR: 1_150_000, GBP: 1_300_000 };
    // Looks the rate up at the time of the call, so this one function follows the changes that the
    // trades make to `rates`.
    const rateOf = (currency: string) => rates[currency];
    const open = new OpenMoney('IRR');
    const rows: Money[] = [];
    const moneyOn = (accountId: number, currency: string, ownUnits: number) => {
      const money = {
        accountId,
        currency,
        ownUnits,
        units: worthAt(rates[currency], { currency, units: 0, ownUnits }, 'IRR'),
      };
      const row = rows.find((one) => one.accountId === accountId && one.currency === currency);
      // Changes the row in place, so `rows` holds the running total of everything booked, whatever
      // has been closed since.
      if (row) Object.assign(row, { units: row.units + money.units, ownUnits: row.ownUnits + ownUnits });
      else rows.push({ ...money });
      return money;
    };
    const book = (type: DocumentType, ...money: Parameters<typeof moneyOn>) =>
      open.add({ type, rateOf, money: [moneyOn(...money)] });
    // Pounds that he had paid in advance went back in rials, and so on the other account.
    if (random(2)) {
      // 400 pounds at 1,300,000 are 520,000,000 rials, exactly what goes back, so nothing of this
      // should be open when the trades begin.
      book(Receipt, 1, 'GBP', -40_000);
      book(Payment, 2, 'IRR', 40_000 * 13_000);
    }
    // The test's own model of both accounts: `traded` and `left` are in cents of the foreign
    // currency, `paid` in rials. `sign` turns them into debits or credits.
    const sides = [
      { accountId: 1, sign: 1, currency: 'USD', deal: SalesInvoice, payment: Receipt, traded: 0, left: 0, paid: 0 },
      { accountId: 2, sign: -1, currency: 'EUR', deal: BillInvoice, payment: Payment, traded: 0, left: 0, paid: 0 },
    ];
    for (let trade = 4 + random(10); trade > 0; trade--) {
      const side = sides[random(2)];
      const price = rates[side.currency] / 100;
      // With less than one dollar or euro open there is too little to pay, so another deal is
      // booked.
      if (side.left < 100 || random(2)) {
        const amount = 1000 + random(90_000);
        book(side.deal, side.accountId, side.currency, side.sign * amount);
        side.traded += amount;
        side.left += amount;
      } else {
        // Pays from 1 to 100 percent of what is open at today's price, so the model never goes
        // into advance.
        const rials = Math.round((side.left * price * (1 + random(100))) / 100);
        book(side.payment, side.accountId, 'IRR', -side.sign * rials);
        side.paid += rials;
        // Closes at today's price, which may leave a fraction of a cent.
        side.left -= rials / price;
      }
      rates[side.currency] += random(200_000) - 90_000;
    }
    const [{ accountId, sign, currency, traded, left, paid }, other] = random(2) ? sides : sides.toReversed();
    // Takes away both the deals and the payments entirely, or a part of the deals alone, or a part
    // of the payments alone.
    const [lessTraded, lessPaid] = [
      [traded, paid],
      [random(traded), 0],
      [0, random(paid + 1)],
    ][random(3)];
    // `moneyOn` also adds the corrections to `rows`. These must therefore be made before `rows` is
    // handed over, because `reopen` expects rows that already include them and subtracts them to
    // find what was carried before.
    const corrections = [moneyOn(accountId, currency, -sign * lessTraded), moneyOn(accountId, 'IRR', sign * lessPaid)];
    open.add({ type: Opening, rateOf, money: corrections, opening: rows });

    const worthOn = (account: number) =>
      open.balances
        .filter((money) => money.accountId === account)
        .reduce(
          (sum, { ownUnits, currency }) => sum + (ownUnits * rates[currency]) / (currency === 'IRR' ? 1 : 100),
          0,
        );
    // What was paid for stays so while both rows can hold it.
    const paidFor = traded - left;
    // The share of the closing that survives; nothing if nothing was paid. If 1000 cents were
    // traded and 600 of them paid for, a correction by 700 leaves 300, so half is kept.
    const kept = Math.min(1, paid && 1 - lessPaid / paid, paidFor && (traded - lessTraded) / paidFor);
    // In that example no deal is open any more, 300 - 0.5 × 600, and half of the payment is money
    // in advance.
    const owed = ((traded - lessTraded - kept * paidFor) * rates[currency]) / 100 - (paid - lessPaid - kept * paid);
    const differences = [
      worthOn(accountId) - sign * owed,
      worthOn(other.accountId) - (other.sign * other.left * rates[other.currency]) / 100,
    ];
    // Less than two cents.
    expect([contact, ...differences.map((one) => Math.abs(one) < 20_000)]).toEqual([contact, true, true]);
  }
});

it('whoever pays what a record asks for has paid it, after any trade in three currencies', () => {
  const random = randoms();
  const one = <T>(of: T[]) => of[random(of.length)];
  const currencies = ['IRR', 'USD', 'EUR'];
  for (let contact = 0; contact < 300; contact++) {
    const open = new OpenMoney('IRR');
    const rates: Record<string, number> = { IRR: 1, USD: 1_000_000, EUR: 1_150_000 };
    const rateOf = (currency: string) => rates[currency];
    const book = (type: DocumentType, currency: string, ownUnits: number) => {
      // Payments out stand on another account than receipts, so settling a balance often has to
      // close parts across both accounts.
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
      // A cent is worth about 10,000 rials, so this keeps amounts in all three currencies of
      // similar size.
      book(type, currency, sign * (1 + random(90_000)) * (currency === 'IRR' ? 10_000 : 1));
      rates[one(['USD', 'EUR'])] += random(200_000) - 90_000;
    }
    const currency = one(currencies);
    const { own, others, units } = asked(currency);
    // Above zero the contact owes and pays in; below zero he gets money back. Either way the entry
    // has the opposite sign.
    if (units) book(units > 0 ? Receipt : Payment, currency, -units);
    // Where the currency's own balance and the others are debts in the same direction, the payment
    // covers only its own, so the others may stay open and are not compared.
    const isAll = own === 0 || own * others < 0 || currency === 'IRR';
    const left = open.balanceIn(currency, rateOf);
    expect([contact, left.own, isAll && left.others]).toEqual([contact, 0, isAll && 0]);
    // The next revaluation brings the books to what is open, once.
    for (const { currency, accountId, ...money } of open.balances.filter((one) => one.currency !== 'IRR')) {
      // Only the books move, by the gap to today's worth. With `ownUnits` at zero, nothing is paid
      // or opened.
      const units = worthAt(rates[currency], { currency, ...money }, 'IRR') - money.units;
      const change = { accountId, currency, units, ownUnits: 0 };
      open.add({ type: Exchange, rateOf, money: [change] });
    }
    const inBooks = open.balances.reduce((sum, { units }) => sum + units, 0);
    expect([contact, inBooks]).toEqual([contact, asked('IRR').units]);
  }
});

const accounts = { receipts: 1, payments: 2 };
/**
 * Shared by the tests below and not reset, so a document made later has a higher id.
 */
let documentId = 0;

/** A document of a business in rials. What is sold or paid out is above zero. */
function booked(type: DocumentType, day: string, rates: Record<string, number>, currency: string, ownUnits: number) {
  documentId++;
  const accountId = [SalesInvoice, Receipt].includes(type) ? accounts.receipts : accounts.payments;
  const units = worthAt(rates[currency], { currency, units: 0, ownUnits }, 'IRR');
  return {
    type,
    day,
    documentId,
    // Reads the object that was passed in, at the time of the call. A caller who changes its rates
    // afterwards must pass a copy.
    rateOf: (one: string) => rates[one],
    money: [{ accountId, currency, units, ownUnits }],
  };
}

it('a receipt dated before a sale in dollars asks for what settles the sale in advance', () => {
  const [then, now] = [1, 1.35].map((rate) => ({ IRR: 1, USD: rate * 1_000_000 }));
  const sale = booked(SalesInvoice, '2026-05-02', then, 'USD', 100);
  const asked = (day: string) => {
    const rateOf = (currency: string) => now[currency as 'USD'];
    return new OpenMoney('IRR', [sale]).balanceIn('IRR', rateOf, day).own;
  };
  // For the day before, the sale lies in the future and counts at its own rate. On its own day it
  // counts at the rate that is asked with.
  expect([asked('2026-05-01'), asked('2026-05-02')]).toEqual([1_000_000, 1_350_000]);
});

it('whoever pays what a record of an earlier day asks for has paid it, whatever was traded since', () => {
  const random = randoms(7);
  const one = <T>(of: T[]) => of[random(of.length)];
  const wrong: object[] = [];
  for (let contact = 0; contact < 300; contact++) {
    const rates = { IRR: 1, USD: 1_000_000, EUR: 1_150_000 };
    const known: (typeof rates)[] = [];
    const changes: DatedChange[] = [];
    // The limit is drawn again before each day, which gives three to ten days with one document
    // each. They stay at two digits, as days are compared as text.
    for (let day = 10; day < 13 + random(8); day++) {
      const [type, currency] = [
        one([SalesInvoice, BillInvoice, Receipt, Payment]),
        one(['IRR', 'USD', 'EUR'] as const),
      ];
      const sign = [SalesInvoice, Payment].includes(type) ? 1 : -1;
      const amount = (1 + random(90_000)) * (currency === 'IRR' ? 10_000 : 1);
      // A copy, because `rates` moves on below while the document must keep the rates of its day.
      known.push({ ...rates });
      changes.push(booked(type, `2026-05-${day}`, known.at(-1)!, currency, sign * amount));
      rates[one(['USD', 'EUR'] as const)] += random(200_000) - 90_000;
    }
    const latest = (currency: string) => rates[currency as 'USD'];
    const place = random(changes.length);
    const { day, rateOf } = changes[place];
    for (const currency of ['IRR', 'USD'] as const) {
      const asked = new OpenMoney('IRR', changes).balanceIn(currency, rateOf, day);
      const units = Math.round(settledIn(asked, rateOf(currency)!) * (currency === 'IRR' ? 1 : 100));
      const payment = booked(units > 0 ? Receipt : Payment, day, known[place], currency, -units);
      // The payment comes last in the list although its day may be earlier than others, as it is
      // entered after them.
      const left = new OpenMoney('IRR', [...changes, payment]).balanceIn('IRR', latest).own;
      // Dollars that are open are asked for by themselves, beside other debts. Nobody can pay less than a cent.
      const isAll = currency === 'IRR' || asked.own === 0;
      // The payment was rounded to a whole unit of its currency, so up to one rial, or one cent at
      // the latest rate, may remain.
      const smallest = currency === 'IRR' ? 1 : rates.USD / 100;
      if (isAll && Math.abs(left) > smallest) wrong.push({ contact, currency, left, asked });
    }
  }
  expect(wrong).toEqual([]);
});

it('what was paid stays so, in whatever order records of earlier days are entered afterwards', () => {
  const random = randoms(5);
  const rates = { IRR: 1, USD: 1_020_000, EUR: 1_150_000 };
  const latest = (currency: string) => rates[currency as 'USD'];
  const wrong: object[] = [];
  for (let contact = 0; contact < 300; contact++) {
    const changes: DatedChange[] = [];
    const enter = (type: DocumentType, currency: 'IRR' | 'USD' | 'EUR', ownUnits: number, day: number, agreed = 1) => {
      const atRate = { ...rates, [currency]: rates[currency] * (currency === 'IRR' ? 1 : agreed) };
      // The units keep the agreed rate, but `rateOf` tells the plain one, so the difference counts
      // as agreed for this document alone.
      const change = { ...booked(type, `2026-05-${day}`, atRate, currency, ownUnits), rateOf: latest };
      changes.push(change);
      return change.money[0].units;
    };
    const owed = () => new OpenMoney('IRR', changes).balanceIn('IRR', latest).own;
    let agreed = 0;
    // One to three sales in whole dollars, agreed at 0.8 to 1.1 times the rate.
    for (let sale = 1 + random(3); sale > 0; sale--)
      agreed += enter(SalesInvoice, 'USD', 100 * (1 + random(900)), 10 + random(10), 0.8 + random(4) / 10);
    // All that was agreed, or all that is asked for, at once or in parts.
    const all = random(2) ? agreed : owed();
    // Either nothing or a third; the receipt after it brings the sum to `all`.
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
      // No rate moves here and the earlier debt is settled, so a late record may change the
      // balance by its own full worth and nothing else.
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
  const changes: DatedChange[] = [];
  const owed = entries.map(([type, day, currency, ownUnits]) => {
    const entry = booked(type, `2026-05-${day}`, rates, currency, ownUnits);
    changes.push(entry);
    return new OpenMoney('IRR', changes).balanceIn('IRR', rateOf).own;
  });
  // A running sum: 500 cents are 4,567,285 rials, which the receipt in dollars takes off again
  // whole.
  expect(owed).toEqual([3_000_000, 7_567_285, 6_567_285, 3_567_285, -1_000_000, 4_000_000]);
});

it.each([
  ['all that was open on that day', 90, 60],
  ['a part of it', 45, 115],
])('a receipt that is entered after sales of later days has paid %s', (_, paid, owes) => {
  const rates = { IRR: 1, USD: 1_000_000 };
  const agreed = { ...rates, USD: 900_000 };
  const rateOf = (currency: string) => rates[currency as 'USD'];
  const sold = [
    booked(SalesInvoice, '2026-05-01', agreed, 'USD', 10_000),
    booked(SalesInvoice, '2026-05-20', rates, 'USD', 6000),
  ];
  const receipt = booked(Receipt, '2026-05-10', rates, 'IRR', -paid * 1_000_000);
  // With the plain rate as that of its day, the first sale's 900,000 counts as agreed. Thus 90
  // million pay its 100 dollars in full, while 45 million close 45 dollars at the day's rate and
  // leave 55 + 60.
  const changes = [...sold, receipt].map((change) => ({ ...change, rateOf }));
  expect(new OpenMoney('IRR', changes).balanceIn('USD', rateOf)).toMatchObject({ own: owes, others: 0 });
});
