/*
 * Trades at random with sixty contacts over four days of changing rates, correcting some trades on
 * the way, and then lets everyone who owes pay in full. On a fifth day, at yet another rate, it
 * changes each payer's books and compares what is owed with what that change alone is worth.
 */
import { expect, it } from 'vitest';
import { AccountType, DocumentType } from '../../common/enums';
import { addTreasury } from '../areas/treasury/testing';
import { emptyBusiness, updateBusiness } from '../store/business';
import { testServer, testYear } from '../testing';
import { balanceToSettle } from './balance-to-settle';
import { keepEnteredRates } from './entered-rates';
import { post, roleLines, unpost } from './posting';

interface Trade {
  /** Above zero for a sale, below zero for a receipt. */
  amount: number;
  currency: string;
  day: number;
  id?: number;
}

it('who has paid everything owes only what is changed afterwards, whatever was traded and corrected before', async () => {
  const { db, owner, services, close } = await testServer();
  await addTreasury({ db, owner } as Awaited<ReturnType<typeof testServer>>);
  updateBusiness(db, { supportMultiCurrency: true, otherCurrencies: 'USD' });
  let seed = 3;
  // The fixed seed gives the same trades on every run, so a failure can be repeated. The product
  // stays below 2^53 and is exact.
  const random = (below: number) => (seed = (seed * 48_271) % 2_147_483_647) % below;
  const days = ['2026-04-21', '2026-05-01', '2026-05-10', '2026-05-20', '2026-05-25'];
  const rates = [100, 125, 160, 130, 200];
  const books = { db, business: emptyBusiness, year: { ...testYear, number: 1 } };
  const { debit, credit } = roleLines(db);
  const write = (detailId: number, trade: Trade) => {
    const { amount, currency, day, id } = trade;
    const worth = amount * (currency === 'USD' ? rates[day] : 1);
    const lines = [
      debit(AccountType.AccountsReceivable, worth, { detailId, currency, currencyAmount: amount }),
      credit(AccountType.OtherRevenue, worth),
    ];
    const type = amount > 0 ? DocumentType.SalesInvoice : DocumentType.Receipt;
    // The id is kept on the trade, so writing the same object again corrects its document instead
    // of adding one.
    trade.id = post(books, { type, date: days[day], description: '', lines }, id);
    return trade;
  };
  const someTrade = (today: number): Trade => {
    const [isSale, isForeign] = [random(2) > 0, random(2) > 0];
    const amount = (isForeign ? 10 : 1000) * (1 + random(9)) * (isSale ? 1 : -1);
    return { amount, currency: isForeign ? 'USD' : 'IRR', day: random(3) ? today : random(today + 1) };
  };
  const [category] = await owner.get('category/list/3');
  const contacts: { id: number; trades: Trade[] }[] = [];
  for (let name = 0; name < 60; name++)
    contacts.push({ ...(await owner.post('contact/save', { displayName: `Trader ${name}`, category })), trades: [] });
  // Clock and rate move together, before anything is written on that day, because a trade's own
  // date may lie earlier than the day it is entered.
  const begin = (day: number) => {
    services.clock.now = () => new Date(`${days[day]}T10:00:00`);
    db.run('UPDATE currencyTable SET items = ?', JSON.stringify([{ from: 'USD', to: 'IRR', rate: rates[day] }]));
    keepEnteredRates(db);
  };
  await owner.post('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate: 100 }] });
  for (const day of [0, 1, 2, 3]) {
    begin(day);
    for (const { id, trades } of contacts) {
      for (let more = 1 + random(2); more > 0; more--) trades.push(write(id, someTrade(day)));
      const trade = trades[random(trades.length)];
      // Changes the stored trade as well as its document, so that `trades` still tells what is
      // booked. The amount becomes 0.5 to 1.4 times what it was.
      if (random(2)) write(id, Object.assign(trade, { amount: Math.ceil(trade.amount * (0.5 + random(10) / 10)) }));
      else if (random(2)) write(id, Object.assign(trade, { day: random(day + 1) }));
    }
  }
  const owed = (id: number, day: number) => {
    const { own, others } = balanceToSettle({ ...books, member: null } as never, id, 'IRR', days[day]);
    return own + others;
  };
  const owing = contacts.filter(({ id }) => owed(id, 3) > 0);
  for (const { id } of owing) write(id, { amount: -owed(id, 3), currency: 'IRR', day: 3 });
  begin(4);
  const wrong: object[] = [];
  for (const { id, trades } of owing) {
    const sale = trades.findLast(({ amount }) => amount > 0)!;
    const late = write(id, { amount: 10, currency: 'USD', day: 1 });
    const found = [owed(id, 4)];
    unpost(db, late.id!);
    found.push(owed(id, 4));
    // A copy is written, so `sale` keeps the amount that the next step puts back.
    write(id, { ...sale, amount: sale.amount + 7 });
    found.push(owed(id, 4));
    write(id, sale);
    found.push(owed(id, 4));
    // What is entered today counts at today's rate of 200, even if dated earlier: 10 dollars make
    // 2000, not the 1250 of their date, and 7 more make 1400. Removing or restoring leads back to
    // zero.
    const expected = [2000, 0, sale.currency === 'USD' ? 1400 : 7, 0];
    if (found.some((one, step) => Math.abs(one - expected[step]) > 2)) wrong.push({ id, found, expected, trades });
  }
  // Without enough payers, the loop above would prove little and still find nothing wrong.
  expect(owing.length).toBeGreaterThan(20);
  expect(wrong).toEqual([]);
  await close();
});
