/*
 * Posts sales, receipts, cheques and corrections to a test server and checks what a contact owes
 * when rials pay dollars and dollars pay rials. A typical test enters its trades, makes one change
 * such as a new price, a deletion or a merge, and reads the balance from a report. The server, its
 * currency table and its clock are shared, so a rate that one test enters stays for those after
 * it. Tests that need another day move the clock and set it back before they compare. The first
 * test counts debtors over the whole server, so it has to run before the others add contacts that
 * owe.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { AccountType, SmsFilterType, TransactionType } from '../../common/enums';
import { invoiceBody, invoiceLine } from '../areas/invoices/testing';
import { addTreasury, byBank, byCheck, day, receiptBody } from '../areas/treasury/testing';
import { accountOf } from '../kinds/account';
import { printed } from '../print/testing';
import { type TestServer, testServer } from '../testing';

let server: TestServer;
let cast: Awaited<ReturnType<typeof addTreasury>>;
let service: { id: number };

/**
 * The rate agreed for one trade, which may differ from the currency table. A sale of 9 dollars at
 * 110 is booked as 990 rials even on a day whose rate is 100.
 */
const dollarsAt = (currencyRate: number) => ({ currency: 'USD', currencyRate });
/**
 * Sells one unit, so the price is also the total, in rials unless more names a currency. The
 * contact is read from cast at each call, because beforeAll replaces cast.ali, and callers put
 * another contact in more.
 */
const sell = (price: number, more = {}) =>
  server.owner.post('sales/saveApproved', invoiceBody(cast.ali, [invoiceLine(service, 1, price)], more));
const receive = (amount: number, rate: number) =>
  server.owner.post(
    'receipt/save',
    receiptBody('receipt', cast.ali, amount, [byBank(cast.dollars, amount)], dollarsAt(rate)),
  );

beforeAll(async () => {
  server = await testServer();
  const { owner, services } = server;
  cast = await addTreasury(server);
  const about = { mobile: '09120000001', contactCredit: 1000 };
  // Spreads the stored contact first, so that the save changes just the two fields in about. The
  // saved form then replaces cast.ali, and later calls send that one.
  cast.ali = await owner.post('contact/save', { ...(await owner.get(`contact/get/${cast.ali.id}`)), ...about });
  const [category] = await owner.get('category/list/2');
  service = await owner.post('product/save', { name: 'Repair', category, productType: 2 });
  // Enters two rates, each with the clock on its own day: 95 from 20 April and 100 on day. The
  // order matters beyond the rates, for the clock is left on day, and later tests take that as the
  // time to return to.
  for (const [today, rate] of [
    ['2026-04-20', 95],
    [day.slice(0, 10), 100],
  ] as const) {
    services.clock.now = () => new Date(`${today}T10:00:00`);
    await owner.post('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate }] });
  }
  // The receipt prints the balance because of this setting, while the sale invoice is asked for it
  // in the print call itself.
  await owner.post('setting/updatePrintSetting', { showContactBalanceInReceipt: true });
});
afterAll(() => server.close());

it('tells a contact what he owes at the day’s rates, not what the books hold until the next revaluation', async () => {
  const { owner } = server;
  const year = { start: '2026-03-21', end: '2027-03-20', projectId: 0 };
  // Gathers the same debt from the places where it is told: the printed invoice, the printed
  // receipt, the contact card report and the number of debtors for text messages. They must agree,
  // for a contact may see more than one of them.
  const told = async (invoice: object, receipt: object) => {
    const paper = async (path: string, of: object, more = {}) =>
      (await printed(owner, path, { idList: [(of as { id: number }).id], ...more })).text;
    const asked = { contactId: cast.ali.id, days: 1, showOtherAccounts: false };
    const { key } = await owner.post('contact/getContactCardKey', asked);
    const { card } = await owner.get(`public/contact/${key}`);
    const { stillOpen } = await owner.post('report/getContactCard', { ...year, contactId: cast.ali.id });
    // The public card may carry a sign, while the report gives a plain amount, so the two are
    // compared by size.
    expect(Math.abs(card.balance)).toBe(stillOpen[0].amount);
    return [
      /Account balance \([^)]*\) \| ([\d,]+)/.exec(
        await paper('print/saleInvoice', invoice, { showContactBalance: true }),
      )?.[1],
      /([\d,]+) rials/.exec(await paper('print/receipt2', receipt))?.[1],
      stillOpen.find(({ currency }: { currency: string }) => !currency)?.amount,
      await owner.post('sms/recipientsCount', { filterType: SmsFilterType.Debtors }),
    ];
  };
  // Of 9 dollars sold at 110, 5 are paid. The 4 that are open count at the day's rate of 100,
  // which makes 400, while the books still hold 990 - 500 = 490.
  const sale = await sell(9, dollarsAt(110));
  const part = await receive(5, 100);
  expect(await told(sale, part)).toEqual(['400', '400', 400, 1]);
  // The last 4 dollars clear the debt, so the amounts fall to 0 and the contact is no longer
  // counted as a debtor.
  const rest = await receive(4, 100);
  expect(await told(sale, rest)).toEqual(['0', '0', 0, 0]);
  // The books keep the difference between the two rates, 9 × 110 - 9 × 100 = 90, although no
  // dollar is open. This proves that the zeros above were not read from the stored balance.
  expect(await owner.get(`contact/get/${cast.ali.id}`)).toMatchObject({ balance: 90, contactCredit: 1000 });
  // With the 90 left in the books this sale would bring the contact to 1040, above his
  // contactCredit of 1000. At the day's rates he owes 950, which is below it.
  await sell(950);
  // The paper of an earlier receipt goes on telling what was owed then.
  expect(await told(sale, part)).toEqual(['950', '400', 950, 1]);
});

/**
 * Makes a second receivable account by copying the existing one under id 0, so that it shares the
 * type and other settings. Tests use it to hold debts of a contact apart from his usual ones, and
 * then move or merge them.
 */
const addReceivable = async (name: string) => {
  const { db, owner } = server;
  const like = await owner.get(`account/get/${accountOf(db, AccountType.AccountsReceivable)}`);
  return owner.post('account/save', { ...like, id: 0, code: '', name, stateMark: undefined });
};
const save = (sale: object) => server.owner.post('sales/saveApproved', sale);
/**
 * Keeps the id of the sale, so that saving the result corrects it instead of adding another. The
 * list is rebuilt from the first line alone, which suits sales made by sell, as they have just
 * one.
 */
const priced = (sale: any, unitPrice: number) => ({ ...sale, items: [{ ...sale.items[0], unitPrice }] });

// The sale is 100 dollars at 90, paid with 9000 rials, on a day whose rate is 100. A dollar added
// later is open at the day's rate and gives 100, while a dollar taken off frees the 90 rials that
// had paid it. If the sale itself gets the rate 100, the 9000 rials pay 90 of its 101 dollars, and
// 11 × 100 = 1100 stay open.
it.each<[correction: string, owes: number, correct: (sale: any, receipt: any) => Promise<unknown>]>([
  ['is moved to a day with another rate', 0, (sale) => save({ ...sale, dateTime: '2026-04-20T00:00:00' })],
  ['becomes a dollar dearer', 100, (sale) => save(priced(sale, 101))],
  ['becomes a dollar cheaper', -90, (sale) => save(priced(sale, 99))],
  [
    'gets another rate after that',
    1100,
    async (sale) => save({ ...(await save(priced(sale, 101))), currencyRate: 100 }),
  ],
  [
    'becomes dearer before a note is written on the receipt',
    100,
    async (sale, receipt) => {
      await save(priced(sale, 101));
      // Only the description differs, but the receipt is saved anew. It must not be matched again
      // at the rate of 100, or the agreed 90 would be lost and more than the one added dollar
      // would be open.
      await server.owner.post('receipt/save', { ...receipt, description: 'By phone' });
    },
  ],
  [
    'becomes dearer before two later sales are deleted',
    100,
    async (sale) => {
      await save(priced(sale, 101));
      const more = { ...dollarsAt(100), contact: sale.contact };
      // Both sales are made before the first is deleted, so the array is complete when the loop
      // starts. Once they are gone, the debt has to be what it was before them: the one dollar by
      // which the sale had become dearer.
      for (const { id } of [await sell(10, more), await sell(20, more)]) await server.owner.post('sales/delete', [id]);
    },
  ],
])('dollars that were paid as agreed stay paid when their sale %s', async (_, owes, correct) => {
  const { owner } = server;
  const [category] = await owner.get('category/list/3');
  const contact = await owner.post('contact/save', { displayName: 'Sam', category });
  const sale = await sell(100, { ...dollarsAt(90), contact });
  const receipt = await owner.post('receipt/save', receiptBody('receipt', contact, 9000, [byBank(cast.bank, 9000)]));
  const owed = async () => {
    const asked = { contactId: contact.id, currency: 'IRR', dateTime: day };
    const { own, others } = await owner.post('report/getContactBalance', asked);
    // The report splits the balance into the currency asked for and the others. The sum counts
    // open dollars in rials at the rate of the day asked about.
    return own + others;
  };
  // Makes sure that 9000 rials have paid the 100 dollars in full at the agreed 90. At the day's
  // 100 they would have paid only 90 dollars, and 1000 would be owed here.
  expect(await owed()).toBe(0);
  await correct(sale, receipt);
  expect(await owed()).toBe(owes);
});

// The sales are 9000 rials' worth of dollars at 90 and 10,000 in rials, so 19,000 pays both. The
// rate then rises to 200, which makes a dollar reopened by mistake easy to see. Only a dollar that
// is really added may count at 200, while a change of the sale in rials moves the debt by just its
// own 1000.
it.each<[change: string, owes: number, paid: number[], change: (sales: any[], receipt: any) => Promise<unknown>]>([
  // This one comes first, for the others enter the next rate, too.
  [
    'the receipt is moved to a day before the next rate',
    0,
    [19_000],
    (_, receipt) => server.owner.post('receipt/save', { ...receipt, dateTime: '2026-05-19T00:00:00' }),
  ],
  ['the one in rials becomes dearer', 1000, [19_000], ([, rials]) => save(priced(rials, 11_000))],
  ['the one in rials becomes cheaper', -1000, [19_000], ([, rials]) => save(priced(rials, 9000))],
  ['the one in dollars becomes dearer', 200, [19_000], ([dollars]) => save(priced(dollars, 101))],
  [
    'a receipt of today is moved to another day and back, after today’s rate was entered',
    0,
    [19_000],
    async ([{ contact }]) => {
      const { owner } = server;
      const today = { contact, dateTime: '2026-05-20T00:00:00' };
      // This sale and its receipt are worth 20,000 rials at the rate of 200 and settle each other.
      // The table then gets 210 for the same day, at which 20,000 rials would pay only about 95
      // dollars when the receipt comes back to it.
      await sell(100, { ...dollarsAt(200), ...today });
      const paid = { ...receiptBody('receipt', contact, 20_000, [byBank(cast.bank, 20_000)]), ...today };
      const { id } = await owner.post('receipt/save', paid);
      await owner.post('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate: 210 }] });
      await owner.post('receipt/save', { ...paid, id, dateTime: '2026-05-19T00:00:00' });
      await owner.post('receipt/save', { ...paid, id });
    },
  ],
  ['the one in dollars is deleted', -9000, [19_000], ([{ id }]) => server.owner.post('sales/delete', [id])],
  [
    'the one in rials is moved to another account',
    -10_000,
    [19_000],
    async ([, { contact, document }]) => {
      const { db, owner } = server;
      // The 10,000 in rials then stand on an account that the expected balance leaves out. What
      // remains is the sale in dollars, 9000, less the receipt of 19,000, which gives -10,000.
      const dstAccountId = (await addReceivable('Loans')).id;
      await owner.post('document/changeTransactionsAccount', {
        srcAccountId: accountOf(db, AccountType.AccountsReceivable),
        srcSubAccountId: contact.id,
        dstAccountId,
        dstSubAccountId: contact.id,
        documentNumbers: [],
        documentReferences: [(await owner.get(`document/get/${document.id}`)).reference],
      });
    },
  ],
  // 70 dollars were open before.
  ['the one in rials becomes dearer, paid in part', 15_000, [13_000], ([, rials]) => save(priced(rials, 11_000))],
  [
    // Of the dollars, 80 of 90 rials each are owed again.
    'a cheque comes back',
    16_000,
    [11_800, 7200],
    (_, { transactions }) =>
      server.owner.post('receivedCheck/refund', { checkId: transactions[1].check.id, dateTime: day }),
  ],
])('of two sales that were paid together, what changes is owed: %s', async (_, owes, [bank, check = 0], change) => {
  const { owner, services } = server;
  const [category] = await owner.get('category/list/3');
  const contact = await owner.post('contact/save', { displayName: 'Ann', category });
  // The order is relied on by the cases, which take the sale in dollars as the first element and
  // the one in rials as the second.
  const sales = [await sell(100, { ...dollarsAt(90), contact }), await sell(10_000, { contact })];
  // The bank line comes first and the cheque, if there is one, second. The refund case finds the
  // cheque at transactions[1] for that reason.
  const money = [byBank(cast.bank, bank), ...(check ? [byCheck(check, { payer: contact })] : [])];
  const receipt = await owner.post('receipt/save', receiptBody('receipt', contact, bank + check, money));
  const { now } = services.clock;
  services.clock.now = () => new Date('2026-05-20T10:00:00');
  // Entered afresh for each case, since the case with today's receipt leaves 210 for this day.
  await owner.post('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate: 200 }] });
  const owed = async () => {
    const asked = { contactId: contact.id, currency: 'IRR', dateTime: '2026-05-20T00:00:00' };
    const { own, others } = await owner.post('report/getContactBalance', asked);
    return own + others;
  };
  await change(sales, receipt);
  const left = await owed();
  // Set back before the comparison, so that a wrong balance fails this case alone and does not
  // leave the next ones on a day in May.
  services.clock.now = now;
  expect(left).toBe(owes);
});

// The cheque of 6000 and the 4000 from the bank pay 100 dollars at 100. When the cheque comes
// back, exactly its share is open again: 6000 / 100 = 60 dollars, and nothing in rials.
it('dollars are owed again when the cheque in rials that had paid them comes back', async () => {
  const { owner } = server;
  const [category] = await owner.get('category/list/3');
  const contact = await owner.post('contact/save', { displayName: 'Kim', category });
  await sell(100, { ...dollarsAt(100), contact });
  const paid = [byCheck(6000, { payer: contact }), byBank(cast.bank, 4000)];
  const { transactions } = await owner.post('receipt/save', receiptBody('receipt', contact, 10_000, paid));
  const owed = async () => {
    const asked = { contactId: contact.id, currency: 'USD', dateTime: day };
    const { own, others } = await owner.post('report/getContactBalance', asked);
    return [own, others];
  };
  expect(await owed()).toEqual([0, 0]);
  // The cheque was given first in paid, so it is the first transaction of the receipt.
  await owner.post('receivedCheck/refund', { checkId: transactions[0].check.id, dateTime: day });
  expect(await owed()).toEqual([60, 0]);
});

// Two cheques of 50 dollars at 100 pay 10,000 of 20,000 rials. One returns on a day with the rate
// 150, yet it had paid 5000 and must reopen just that: 20,000 - 5000 = 15,000. At 150 it would
// reopen 7500 and eat into what the other cheque has paid.
it('a cheque in dollars that comes back at another rate leaves the others as they have paid', async () => {
  const { owner, services } = server;
  const [category] = await owner.get('category/list/3');
  const contact = await owner.post('contact/save', { displayName: 'Sam', category });
  await sell(20_000, { contact });
  const checks = [50, 50].map((amount) => byCheck(amount, { payer: contact }));
  const { transactions } = await owner.post(
    'receipt/save',
    receiptBody('receipt', contact, 100, checks, dollarsAt(100)),
  );
  const { now } = services.clock;
  const dateTime = '2026-05-20T00:00:00';
  services.clock.now = () => new Date('2026-05-20T10:00:00');
  await owner.post('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate: 150 }] });
  await owner.post('receivedCheck/refund', { checkId: transactions[0].check.id, dateTime });
  const asked = { contactId: contact.id, currency: 'IRR', dateTime };
  const { own, others } = await owner.post('report/getContactBalance', asked);
  services.clock.now = now;
  expect([own, others]).toEqual([15_000, 0]);
});

// Runs once with the cheque paid ahead of the sale and once after it, because the match between
// them is made by whichever is entered last. The result must be the same.
it.each(['cheque', 'sale'])(
  'a cheque that was returned by mistake pays again what it had paid: %s first',
  async (first) => {
    const { owner, services } = server;
    const [category] = await owner.get('category/list/3');
    const contact = await owner.post('contact/save', { displayName: 'Lea', category });
    const pay = () =>
      owner.post('receipt/save', receiptBody('receipt', contact, 10_000, [byCheck(10_000, { payer: contact })]));
    // False when the sale goes first, and then the payment is made below, after the sale.
    const early = first === 'cheque' && (await pay());
    await sell(100, { ...dollarsAt(100), contact });
    const { transactions } = early || (await pay());
    const { now } = services.clock;
    services.clock.now = () => new Date('2026-05-20T10:00:00');
    await owner.post('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate: 200 }] });
    const owed = async () => {
      const asked = { contactId: contact.id, currency: 'IRR', dateTime: '2026-05-20T00:00:00' };
      return (await owner.post('report/getContactBalance', asked)).own;
    };
    const checkId = transactions[0].check.id;
    const balances = [await owed()];
    // The return takes back the payment of 100 dollars, which at the later rate of 200 are worth
    // 20,000.
    await owner.post('receivedCheck/refund', { checkId, dateTime: day });
    balances.push(await owed());
    // Undoes the return. The 10,000 rials have to pay the 100 dollars at 100 again, for at 200
    // they would cover only half of them.
    await owner.delete(`receivedCheck/deleteDocuments/${checkId}`);
    balances.push(await owed());
    services.clock.now = now;
    expect(balances).toEqual([0, 20_000, 0]);
  },
);

// Sales in dollars, at 100 rials where no other rate is named, and receipts in rials below zero.
it.each<[what: string, owes: number, trades: [amount: number, rate?: number][], first: number]>([
  ['a receipt', 0, [[100], [-10_000], [-10_000]], 1],
  ['a sale', 0, [[100], [100], [-10_000]], 0],
  ['a receipt that had paid a part of another sale, too', 10, [[100], [10], [-10_000], [-10_000]], 2],
  ['a sale whose receipt has paid another one, too', 0, [[10], [100], [100], [-11_000]], 1],
  ['a receipt of which a later sale has used the rest', 26, [[70], [-10_000], [-10_000], [50, 125]], 1],
])('deleting the first of what was entered twice leaves the right debt: %s', async (_, owes, trades, first) => {
  const { owner } = server;
  const [category] = await owner.get('category/list/3');
  const contact = await owner.post('contact/save', { displayName: 'Twice', category });
  const made: number[] = [];
  // The sign tells the kind of trade, and the order of the list is the order of entry. In the last
  // case the remaining receipt pays 70 dollars with 7000 rials, and its other 3000 pay 24 of the
  // 50 dollars sold at 125, so 26 stay open.
  for (const [amount, rate = 100] of trades) {
    const money = [byBank(cast.bank, -amount)];
    const { id } =
      amount > 0
        ? await sell(amount, { ...dollarsAt(rate), contact })
        : await owner.post('receipt/save', receiptBody('receipt', contact, -amount, money));
    made.push(id);
  }
  // The index first points into trades and made alike, since each trade adds one id. The sign of
  // the amount picks the matching delete call.
  await owner.post(`${trades[first][0] > 0 ? 'sales' : 'receipt'}/delete`, [made[first]]);
  const asked = { contactId: contact.id, currency: 'USD', dateTime: day };
  expect(await owner.post('report/getContactBalance', asked)).toMatchObject({ own: owes, others: 0 });
});

// 12,000 rials had paid 120 dollars. At a price of 100 dollars, 20 of those are free and go to the
// later sale of 50, which leaves 30. The freed money must not stay beside an open debt.
it('what a paid sale in dollars costs less than before pays the next one', async () => {
  const { owner } = server;
  const [category] = await owner.get('category/list/3');
  const contact = await owner.post('contact/save', { displayName: 'Less', category });
  const sale = await sell(120, { ...dollarsAt(100), contact });
  await owner.post('receipt/save', receiptBody('receipt', contact, 12_000, [byBank(cast.bank, 12_000)]));
  await sell(50, { ...dollarsAt(100), contact });
  await save(priced(sale, 100));
  const asked = { contactId: contact.id, currency: 'USD', dateTime: day };
  expect(await owner.post('report/getContactBalance', asked)).toMatchObject({ own: 30, others: 0 });
});

// 4750 rials pay only a part of 100 dollars, so the rate of the day decides how many. On 22 April
// the rate of 95 holds and 50 dollars are paid, while on 25 May the rate of 250 pays 19 and leaves
// 81.
it.each([
  // This one comes first, for the others enter that day's rate, too.
  ['receipt', 'a later day, with a rate of its own', '2026-05-25T00:00:00', 81],
  ['receipt', 'an earlier day', '2026-04-22T00:00:00', 50],
  ['return', 'an earlier day', '2026-04-22T00:00:00', 50],
])('a %s that is moved to %s pays dollars at the rate of that day', async (what, _, dateTime, owes) => {
  const { owner, services } = server;
  const [category] = await owner.get('category/list/3');
  const pay = (contact: { id: number }, more: object) =>
    what === 'receipt'
      ? owner.post('receipt/save', { ...receiptBody('receipt', contact, 4750, [byBank(cast.bank, 4750)]), ...more })
      : owner.post('salesReturn/saveApproved', { ...invoiceBody(contact, [invoiceLine(service, 1, 4750)]), ...more });
  const contacts: { id: number }[] = [];
  // The second contact is the yardstick: his payment is entered with the right date from the
  // start. Moving a payment must lead to the same debt as that.
  for (const displayName of ['Moved', 'Right at once']) {
    const contact = await owner.post('contact/save', { displayName: `${displayName} ${what}`, category });
    await sell(100, { ...dollarsAt(90), contact, dateTime: '2026-04-21T00:00:00' });
    contacts.push(contact);
  }
  // First entered without a date of its own here, and matched before the move. That first match
  // has to be given up when the date changes.
  const moved = await pay(contacts[0], {});
  const { now } = services.clock;
  services.clock.now = () => new Date('2026-05-25T10:00:00');
  await owner.post('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate: 250 }] });
  // The fields of moved carry the id, so this saves the same entry again. dateTime comes last to
  // replace the old date.
  await pay(contacts[0], { ...moved, dateTime });
  await pay(contacts[1], { dateTime });
  const asked = { currency: 'USD', dateTime: '2026-05-25T00:00:00' };
  const owed = contacts.map(({ id }) => owner.post('report/getContactBalance', { ...asked, contactId: id }));
  const left = await Promise.all(owed);
  services.clock.now = now;
  expect(left.map(({ own }) => own)).toEqual([owes, owes]);
});

// Dollars paid ahead could settle the 2000 rials, and 20 of them would be gone at 100. The invoice
// gets its own money afterwards, so the dollars must be whole again: 50 in advance, or 10 once a
// sale of 40 has used its part. For a vendor the sign is turned round.
it.each([
  ['in advance by a customer', 'sales', 'receipt', 0, -50],
  ['beyond a sale', 'sales', 'receipt', 40, -10],
  ['in advance to a vendor', 'bill', 'payment', 0, 50],
] as const)(
  'an invoice in rials that has its own money uses no dollars that were paid %s',
  async (_, trade, money, dollars, owes) => {
    const { owner } = server;
    const [category] = await owner.get('category/list/3');
    const contact = await owner.post('contact/save', { displayName: 'Own money', category });
    // Hides the outer save within this test, because the trade may be a bill as well as a sale.
    const save = (price: number, more = {}) =>
      owner.post(`${trade}/saveApproved`, invoiceBody(contact, [invoiceLine(service, 1, price)], more));
    const invoice = await save(2000);
    if (dollars) await save(dollars, dollarsAt(100));
    await owner.post(`${money}/save`, receiptBody(money, contact, 50, [byBank(cast.dollars, 50)], dollarsAt(100)));
    // The items are emptied and the invoice is named instead, which ties this money to that
    // invoice rather than to the contact's debts in general.
    await owner.post(`${money}/save`, {
      ...receiptBody(money, contact, 0, [byBank(cast.bank, 2000)]),
      items: [],
      invoice,
    });
    const asked = { contactId: contact.id, currency: 'USD', dateTime: day };
    expect(await owner.post('report/getContactBalance', asked)).toMatchObject({ own: owes, others: 0 });
  },
);

// Each contact owes 10,000 rials in all, but at different rates: Tom 50 dollars at 90 and 5500
// rials, Tim 50 dollars at 110 and 4500 rials. After the merge these stand side by side, and
// matching them anew at one rate would give another debt than the payments left.
it.each<[what: string, owes: number, paying: number[], dearer: number[]]>([
  // The other one owes 50 dollars of 100 rials each, and 4500 rials.
  ['one paid', 9500, [0], []],
  ['both paid by one receipt', 0, [0, 1], []],
  ['both paid, and the first one’s sale became dearer', 1000, [0, 1], [0]],
  ['both paid, and the second one’s sale became dearer', 1000, [0, 1], [1]],
  ['both paid, and both sales became dearer', 2000, [0, 1], [0, 1]],
])('what two contacts had paid stays paid once they are merged: %s', async (_, owes, paying, dearer) => {
  const { owner, services } = server;
  const [category] = await owner.get('category/list/3');
  const twins: { id: number }[] = [];
  const sales: { items: { unitPrice: number }[] }[] = [];
  for (const [displayName, rate] of [
    ['Tom', 90],
    ['Tim', 110],
  ] as const) {
    const contact = await owner.post('contact/save', { displayName, category });
    twins.push(contact);
    await sell(50, { ...dollarsAt(rate), contact });
    // Fills the sale in dollars up to 10,000, so that one round amount pays either contact in
    // full.
    sales.push(await sell(10_000 - 50 * rate, { contact }));
  }
  const items = paying.map((place) => ({ contact: twins[place], amount: 10_000 }));
  const money = byBank(cast.bank, 10_000 * items.length);
  // A single receipt pays for the contacts in items, which replace the one that receiptBody made
  // for cast.ali. Its bank line holds 10,000 for each of them.
  await owner.post('receipt/save', { ...receiptBody('receipt', cast.ali, 0, [money]), items });
  const { now } = services.clock;
  services.clock.now = () => new Date('2026-05-20T10:00:00');
  await owner.post('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate: 200 }] });
  for (const sale of dearer.map((place) => sales[place])) await save(priced(sale, sale.items[0].unitPrice + 1000));
  await owner.post('contact/merge', { mainContactId: twins[0].id, contactsId: [twins[1].id] });
  // Asked for day, where the rate is still 100, although the corrections and the merge are made on
  // 20 May.
  const asked = { contactId: twins[0].id, currency: 'IRR', dateTime: day };
  const { own, others } = await owner.post('report/getContactBalance', asked);
  services.clock.now = now;
  expect(own + others).toBe(owes);
});

// The sale and the receipt belonged to two contacts, so neither had paid the other before the
// merge. After a wrong price or amount has come and gone, 100 dollars at 200 less 5000 rials must
// remain, which is 15,000. Had the 5000 paid 50 dollars at the old rate of 100, only 10,000 would
// be owed.
it.each([
  ['a dearer sale', 150, 5000],
  ['a cheaper sale', 50, 5000],
  ['a higher receipt', 100, 9000],
])('merged contacts owe what they did once a correction is taken back: %s', async (_, price, amount) => {
  const { owner, services } = server;
  const [category] = await owner.get('category/list/3');
  const add = (displayName: string) => owner.post('contact/save', { displayName, category });
  const [owing, paying] = [await add('Pat'), await add('Pam')];
  const sale = await sell(100, { ...dollarsAt(90), contact: owing });
  const receiptOf = (paid: number) => receiptBody('receipt', paying, paid, [byBank(cast.bank, paid)]);
  const { id } = await owner.post('receipt/save', receiptOf(5000));
  await owner.post('contact/merge', { mainContactId: owing.id, contactsId: [paying.id] });
  // The first round enters the mistake and the second the true values. Both save the sale and the
  // receipt, though a case changes only one of them.
  for (const [asked, paid] of [
    [price, amount],
    [100, 5000],
  ]) {
    // Both rounds start from the sale as it was first saved, so its stateMark is left out.
    await save({ ...priced(sale, asked), stateMark: undefined });
    await owner.post('receipt/save', { ...receiptOf(paid), id });
  }
  const { now } = services.clock;
  services.clock.now = () => new Date('2026-05-20T10:00:00');
  await owner.post('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate: 200 }] });
  const asked = { contactId: owing.id, currency: 'IRR', dateTime: '2026-05-20T00:00:00' };
  const { own, others } = await owner.post('report/getContactBalance', asked);
  services.clock.now = now;
  expect(own + others).toBe(100 * 200 - 5000);
});

// At 4500 the sale needs only 45 of the 60 dollars, and 15 are free when the new sale is entered.
// Once the price is 9000 again, they must be back at the old rate: 9000 - 6000 + 10,000 = 13,000.
// Had they stayed with the new sale at 200, they would count as 3000 and the debt would be 11,500.
it('a mistake that is put right leaves no other debt, though something new was entered meanwhile', async () => {
  const { owner, services } = server;
  const [category] = await owner.get('category/list/3');
  const contact = await owner.post('contact/save', { displayName: 'Mina', category });
  const sale = await sell(9000, { contact });
  const paid = [byBank(cast.dollars, 60)];
  await owner.post('receipt/save', receiptBody('receipt', contact, 60, paid, dollarsAt(100)));
  const { now } = services.clock;
  services.clock.now = () => new Date('2026-05-20T10:00:00');
  await owner.post('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate: 200 }] });
  const dateTime = '2026-05-20T00:00:00';
  await save({ ...priced(sale, 4500), stateMark: undefined });
  await sell(10_000, { contact, dateTime });
  await save({ ...priced(sale, 9000), stateMark: undefined });
  const { own, others } = await owner.post('report/getContactBalance', {
    contactId: contact.id,
    currency: 'IRR',
    dateTime,
  });
  services.clock.now = now;
  expect(own + others).toBe(9000 - 60 * 100 + 10_000);
});

it('what was paid on either account stays paid once they are merged', async () => {
  const { db, owner } = server;
  const [category] = await owner.get('category/list/3');
  const contact = await owner.post('contact/save', { displayName: 'Joe', category });
  const loans = await addReceivable('Advances');
  // Books a debt by a plain document instead of a sale, since this way the account can be chosen.
  // The debit keeps its currency, and the credit goes to revenue in rials.
  const lend = async (amount: number, rate: number, currency: string) => {
    const line = { currency, currencyAmount: amount, amount: amount * rate };
    const transactions = [
      { ...line, account: loans, contact, type: TransactionType.Debit },
      {
        ...line,
        account: { id: accountOf(db, AccountType.OtherRevenue) },
        currency: 'IRR',
        type: TransactionType.Credit,
      },
    ];
    await owner.post('document/save', { id: 0, dateTime: day, description: 'Lent', transactions });
  };
  // With an account the payment is meant for the debts there. Without one it pays the sale on the
  // usual receivable account.
  const pay = async (amount: number, account?: object) =>
    owner.post('receipt/save', {
      ...receiptBody('receipt', contact, amount, [byBank(cast.bank, amount)]),
      items: [{ contact, amount, account }],
    });
  // The order leaves each account with a clear state: on loans 50 dollars are paid with 4500 rials
  // and then 1000 rials stay open, while on the other 100 dollars are paid with 9000. After the
  // merge just those 1000 may be owed, so the payments must not move to older or other debts.
  await lend(50, 90, 'USD');
  await pay(4500, loans);
  await lend(1000, 1, 'IRR');
  await sell(100, { ...dollarsAt(90), contact });
  await pay(9000);
  await owner.post('account/merge', { mainId: accountOf(db, AccountType.AccountsReceivable), accountId: loans.id });
  const asked = { contactId: contact.id, currency: 'IRR', dateTime: day };
  const { own, others } = await owner.post('report/getContactBalance', asked);
  expect(own + others).toBe(1000);
});

// Each change brings in something that could claim the dollars paid ahead, mostly a debt older
// than the sale they have paid. If 1000 rials were taken from them at 90, about 11 dollars of that
// sale would be open at 200. Instead the new debt stands by itself at 1000.
it.each<[change: string, owes: number, change: (contact: { id: number }, sale: object) => Promise<unknown>]>([
  ['a sale of before becomes dearer', 1000, (_, sale) => save(priced(sale, 11_000))],
  ['a sale of before is entered late', 1000, (contact) => sell(1000, { contact, dateTime: '2026-04-21T00:00:00' })],
  [
    'the contact takes over what another one has owed since before',
    1000,
    async (contact) => {
      const other = await server.owner.post('contact/save', { ...contact, id: 0, code: '', displayName: 'Max' });
      await sell(1000, { contact: other, dateTime: '2026-04-21T00:00:00' });
      await server.owner.post('contact/merge', { mainContactId: contact.id, contactsId: [other.id] });
    },
  ],
  [
    'the contact takes over what another one has paid ahead',
    // Ten dollars of 200 rials each.
    -1000,
    async (contact) => {
      const other = await server.owner.post('contact/save', { ...contact, id: 0, code: '', displayName: 'Max' });
      const money = [byBank(cast.dollars, 10)];
      await server.owner.post('receipt/save', receiptBody('receipt', other, 10, money, dollarsAt(100)));
      // The 1000 rials stay apart from the ten dollars that the other contact has paid. At the
      // rate of 200 those are worth 2000, and 1000 - 2000 gives the expected -1000.
      await sell(1000, { contact, dateTime: '2026-05-02T00:00:00' });
      await server.owner.post('contact/merge', { mainContactId: contact.id, contactsId: [other.id] });
    },
  ],
  [
    'an account on which he has owed since before is merged into that of his debts',
    1000,
    async (contact) => {
      const { db, owner } = server;
      const loans = await addReceivable('Old debts');
      const [receivable, revenue] = [AccountType.AccountsReceivable, AccountType.OtherRevenue].map((role) =>
        accountOf(db, role as AccountType.OtherRevenue),
      );
      const line = { currency: 'IRR', currencyAmount: 1000, amount: 1000 };
      const transactions = [
        { ...line, account: loans, contact, type: TransactionType.Debit },
        { ...line, account: { id: revenue }, type: TransactionType.Credit },
      ];
      // Dated before the dollars were received on 22 April, so that after the merge this debt is
      // older than the payment.
      await owner.post('document/save', { id: 0, dateTime: '2026-04-21T00:00:00', description: 'Lent', transactions });
      await owner.post('account/merge', { mainId: receivable, accountId: loans.id });
    },
  ],
])('a sale in dollars that was paid ahead stays paid when %s', async (_, owes, change) => {
  const { owner, services } = server;
  const [category] = await owner.get('category/list/3');
  const contact = await owner.post('contact/save', { displayName: 'Eva', category });
  const before = { contact, dateTime: '2026-04-20T00:00:00' };
  const sale = await sell(10_000, before);
  // Hides the outer receive, which knows only cast.ali and the dollar account. Here the contact is
  // Eva, and the bank and the date are chosen by the call.
  const receive = async (amount: number, bank: { id: number }, more: object) =>
    owner.post('receipt/save', receiptBody('receipt', contact, amount, [byBank(bank, amount)], more));
  await receive(10_000, cast.bank, before);
  // Nothing is open at this point, so the 100 dollars wait as money paid ahead until the sale
  // below uses them. Their rate of 90 differs from the 100 of that sale, but dollars pay dollars
  // one for one.
  await receive(100, cast.dollars, { dateTime: '2026-04-22T00:00:00', ...dollarsAt(90) });
  await sell(100, { ...dollarsAt(100), contact });
  const { now } = services.clock;
  services.clock.now = () => new Date('2026-05-20T10:00:00');
  await owner.post('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate: 200 }] });
  await change(contact, sale);
  const asked = { contactId: contact.id, currency: 'IRR', dateTime: '2026-05-20T00:00:00' };
  const { own, others } = await owner.post('report/getContactBalance', asked);
  services.clock.now = now;
  expect(own + others).toBe(owes);
});

// The double brackets are needed because it.each spreads a row into arguments, and the whole list
// has to arrive as one. Both lists add up to 1550, the 10 dollars at 155, and the second pays them
// as 6 and 4.
it.each([[[1550]], [[930, 620]]])('who has paid what was owed on a day has paid it, however late: %j', async (paid) => {
  const { owner, services } = server;
  const { now } = services.clock;
  const [category] = await owner.get('category/list/3');
  const contact = await owner.post('contact/save', { displayName: 'Hans', category });
  const on = (today: string) => (services.clock.now = () => new Date(`${today}T10:00:00`));
  const enterRate = (rate: number) =>
    owner.post('setting/setCurrencyTable', { items: [{ from: 'USD', to: 'IRR', rate }] });
  on('2026-09-10');
  await enterRate(155);
  await sell(10, { contact, dateTime: '2026-09-10T00:00:00', ...dollarsAt(155) });
  on('2026-10-12');
  // The day of this rate is nearer to that of the payment.
  await enterRate(165);
  // The payment lies between the two rates, so 155 is the last one entered for a day before it. At
  // 165 the 1550 rials would pay only about 9.4 dollars and leave a rest.
  const dateTime = '2026-10-05T00:00:00';
  // Entered one after another, since the second amount has to meet what the first has left open.
  for (const amount of paid)
    await owner.post(
      'receipt/save',
      receiptBody('receipt', contact, amount, [byBank(cast.bank, amount)], { dateTime }),
    );
  const asked = { contactId: contact.id, currency: 'IRR', dateTime: '2026-10-12T00:00:00' };
  const { own, others } = await owner.post('report/getContactBalance', asked);
  services.clock.now = now;
  expect([own, others]).toEqual([0, 0]);
});
