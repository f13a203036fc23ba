/*
 * Runs transfers through the calls of a test server and checks the ledger lines, balances,
 * refusals and printed text that come of them. The server and its holders are set up once and
 * shared by all tests, so what one test leaves behind counts in the next. That is why tests that
 * book on the shared bank delete their transfer at the end. The helper transfer builds a valid
 * request of 500 from cash to bank, and each case changes only what it is about.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { Permission } from '../../../common/permission';
import { defaultTableSetting } from '../../../common/print/table-columns';
import { printed } from '../../print/testing';
import { type TestClient, type TestServer, testServer } from '../../testing';
import { addTreasury, booked, day, refusal } from './testing';

let server: TestServer;
let owner: TestClient;
let cast: Awaited<ReturnType<typeof addTreasury>>;
let euros: object;

beforeAll(async () => {
  server = await testServer();
  owner = server.owner;
  cast = await addTreasury(server);
  euros = await owner.post('cash/save', { name: 'Euros', currency: 'EUR' });
});
afterAll(() => server.close());

const transfer = (more = {}) => ({
  id: 0,
  dateTime: day,
  fromCash: cast.cash,
  toBank: cast.bank,
  fromAmount: 500,
  toAmount: 500,
  ...more,
});

describe('transfers', () => {
  it('book both sides and their fees, and go with their document', async () => {
    // A rate of 9 is sent for the side in the business's own currency, and 1 is expected back. The
    // bank ends at 495: 500 came in and its fee of 5 went out.
    const saved = await owner.post('moneyTransfer/save', transfer({ toTransactionFee: 5, fromCurrencyRate: 9 }));
    expect(saved).toMatchObject({
      description: 'انتقال از Desk به Mellat',
      fromCurrencyRate: 1,
      toBank: { balance: 495 },
    });
    expect(booked(server, saved.document)).toEqual(['Bank 500', 'Cash -500', 'BankFees 5', 'Bank -5']);
    expect((await printed(owner, 'print/transfer', { idList: [saved.id] })).text).toMatch(
      /Five hundred rials.*Desk.*Mellat/,
    );
    expect(
      (await printed(owner, 'print/transferList', { tableSetting: defaultTableSetting('transferList') })).text,
    ).toContain('Mellat');
    // Deleting must take the ledger entry along, fee included, so the balance returns to 0. The
    // test on filtering by balance below also counts on that.
    await owner.post('moneyTransfer/delete', [saved.id]);
    expect((await owner.get(`bank/get/${cast.bank.id}`)).balance).toBe(0);
  });

  it('take each side at its own rate, and book the gap', async () => {
    const saved = await owner.post(
      'moneyTransfer/save',
      transfer({ toBank: cast.dollars, toAmount: 1.66, toCurrencyRate: 300 }),
    );
    // The 1.66 dollars are worth 1.66 × 300 = 498 against the 500 that left, so a loss of 2 closes
    // the entry.
    expect(booked(server, saved.document)).toEqual(['Bank 498', 'Cash -500', 'ExchangeLoss 2']);
    expect(saved.toBank.currencyBalance).toBe(1.66);
    // Only the target changes here. The stored rate of 300 belonged to dollars and must not be
    // carried over to euros, so the save is refused for want of a rate.
    const toEuros = { id: saved.id, toBank: null, toCash: euros };
    expect(await refusal(owner, 'moneyTransfer/save', toEuros)).toContain('There is no rate for EUR');
  });

  // The changes are functions because this table is built before beforeAll has run, when cast and
  // euros are still undefined.
  it.each<[string, () => object]>([
    ['Choose-One-Holder', () => ({ fromBank: cast.bank })],
    ['Choose-One-Holder', () => ({ toBank: null })],
    ['Transfer-Sides-Are-The-Same', () => ({ toBank: null, toCash: cast.cash })],
    ['Transfer-Amounts-Differ', () => ({ toAmount: 499 })],
    [
      'Transfer-Between-Foreign-Currencies',
      () => ({ fromCash: euros, fromCurrencyRate: 400, toBank: cast.dollars, toCurrencyRate: 300 }),
    ],
    ['There is no rate for USD. Enter it in the exchange rates first.', () => ({ toBank: cast.dollars })],
    ['Amount-Must-Be-Above-Zero', () => ({ fromAmount: 0.4, toAmount: 0.4 })],
  ])('refuse: %s', async (text, change) => {
    expect(await refusal(owner, 'moneyTransfer/save', transfer(change()))).toBe(`400 ${text}`);
  });

  it('give no balance away to who filters by it without the right to see it', async () => {
    const { id } = await owner.post('moneyTransfer/save', transfer());
    // Matches only if the shared bank holds exactly 500, the amount of this one transfer. The same
    // filter finds the row with Reports_51 and nothing without it, so a balance can't be guessed
    // by trying values.
    const found = async (client: TestClient) =>
      (await client.post('moneyTransfer/list', { filter: ['toBank.balance', '=', 500] })).data.length;
    expect(await found(server.member(Permission.Transfer_View, Permission.Reports_51))).toBe(1);
    expect(await found(server.member(Permission.Transfer_View))).toBe(0);
    await owner.post('moneyTransfer/delete', [id]);
  });

  it('are shown to whoever may see one of their sides, with no more than the name of the other', async () => {
    const toBank = await owner.post('bank/save', { name: 'Saderat', currency: 'IRR', accountNumber: '8812' });
    const { id } = await owner.post('moneyTransfer/save', transfer({ toBank }));
    const { Transfer_View, Transfer_Print, Bank_Limit, Cash_Limit } = Permission;
    const paper = async (client: TestClient) => (await printed(client, 'print/transfer', { idList: [id] })).text;
    expect(await paper(owner)).toContain('Saderat - 8812');
    // The lookahead demands that the account number is absent while the bank's name is still
    // there.
    expect(await paper(server.member(Transfer_Print, Bank_Limit))).toMatch(/^(?!.*8812).*Saderat/);
    const opened = (...limits: Permission[]) =>
      refusal(server.member(Transfer_View, ...limits), `moneyTransfer/get/${id}`, undefined, 'GET');
    expect(await opened(Bank_Limit)).toMatch(/^200/);
    // With one side closed the transfer still opens; with both closed it is reported as not found
    // rather than forbidden.
    expect(await opened(Bank_Limit, Cash_Limit)).toBe('404 Transfer-Not-Found');
    await owner.post('moneyTransfer/delete', [id]);
  });
});
