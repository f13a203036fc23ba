/*
 * Runs the wallet calls against one test server: paying in through the gateway's page, transfers
 * between two users' wallets, and the question asked before a like transfer. The server and its
 * balances carry over from one test to the next, so the owner's balance is read first and compared
 * by difference. Money comes in only by starting a payment and then pressing a button on the page
 * behind the returned address.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { Permission } from '../../../common/permission';
import { emptyBusiness } from '../../store/business';
import { testServer, testYear, type TestClient, type TestServer } from '../../testing';

let server: TestServer;
beforeAll(async () => {
  server = await testServer();
});
afterAll(() => server.close());

const returns = { successUrl: 'http://localhost:80/payment-result/success', failUrl: 'http://localhost:80/x' };
/**
 * Starting a payment moves no money yet; the caller decides when to call press, and may do so
 * twice. The query is cut off the address before the ending, paid or canceled, is added as the
 * last part of its path.
 */
async function charge(client: TestClient, amount: number, ending = 'paid') {
  const { url } = await client.post('wallet/startPay', { amount, ...returns });
  const press = () =>
    server.app.inject({
      method: 'POST',
      url: `${url.split('?')[0]}/${ending}`,
      headers: { 'content-type': 'application/x-www-form-urlencoded' },
      payload: '',
    });
  return { page: await server.app.inject(url), press };
}
/**
 * Gives the answer's raw text: the code of a refusal, or the text "null" when a transfer succeeds.
 */
const refusal = async (client: TestClient, path: string, body: object) => (await client.send('POST', path, body)).body;

it('books what the gateway confirms, once, and nothing when the payer gives up', async () => {
  const { owner } = server;
  const { debit } = await owner.get('wallet/get');
  const { page, press } = await charge(owner, 200_000);
  expect(page.body).toContain('۲۰۰٬۰۰۰');
  expect((await press()).headers.location).toBe(returns.successUrl);
  // A second tap, or a page sent again, pays nothing more and leads to the same place.
  expect((await press()).headers.location).toBe(returns.successUrl);
  const canceled = await charge(owner, 50_000, 'canceled');
  expect((await canceled.press()).headers.location).toBe(returns.failUrl);
  // Of 200,000 pressed twice and 50,000 canceled, just 200,000 is added.
  expect(await owner.get('wallet/get')).toMatchObject({ debit: debit + 200_000, currency: 'IRT', locked: false });

  // This begins with the same characters as the accepted addresses, so comparing prefixes alone
  // would let it through.
  const elsewhere = { amount: 10_000, ...returns, successUrl: 'http://localhost:80.example.com/' };
  expect(await refusal(owner, 'wallet/startPay', elsewhere)).toBe('Invalid-Data');
});

it('takes nothing for a business that was deleted while the payer was at the gateway', async () => {
  const { app, owner, services } = server;
  const doomed = services.businesses.create(owner.userId, emptyBusiness, testYear, 'fa');
  // The header points this one call at the second business, so the shared one survives the
  // deletion.
  const headers = { 'ledgora-business-key': doomed };
  const { url } = JSON.parse(
    (await owner.send('POST', 'wallet/startPay', { amount: 10_000, ...returns }, headers)).body,
  );
  await services.businesses.delete(doomed);
  const paid = await app.inject({ method: 'POST', url: `${url.split('?')[0]}/paid` });
  expect(paid).toMatchObject({ statusCode: 303, headers: { location: returns.failUrl } });
});

it('moves money between wallets, never more than there is', async () => {
  const { owner, stranger } = server;
  const { press } = await charge(owner, 10_000);
  await press();
  const before = (await owner.get('wallet/get')).debit;
  const own = (await owner.get('wallet/get')).address;
  const { address } = await stranger.get('wallet/get');
  const transfer = (amount: number, to = address) =>
    refusal(owner, 'wallet/transfer', { address: to, amount, note: 'rent' });

  // Each refused transfer breaks one rule only, so its code shows which check answered.
  expect(await transfer(before + 1)).toBe('Wallet-Balance-Too-Low');
  expect(await transfer(1000, own)).toBe('Wallet-Not-Found');
  expect(await transfer(1000.5)).toBe('Invalid-Data');
  await owner.post('wallet/changeLockStatus', { locked: true });
  expect(await transfer(1000)).toBe('Wallet-Locked');
  await owner.post('wallet/changeLockStatus', { locked: false });
  expect(await transfer(4000)).toBe('null');

  expect((await owner.get('wallet/get')).debit).toBe(before - 4000);
  // The exact sum holds because no earlier test sends the stranger anything.
  expect((await stranger.get('wallet/get')).debit).toBe(4000);
  const viewer = server.member(Permission.Wallet_Transactions);
  const { data, totalCount } = await viewer.post('wallet/list', { filter: ['amount', '<', 0], take: 5 });
  expect({ data, totalCount }).toMatchObject({ data: [{ amount: -4000, note: 'rent' }], totalCount: 1 });
});

it('asks before the like is sent again within a day, whatever form it comes from', async () => {
  const { owner, stranger, services } = server;
  // The four transfers that succeed below take 6,100 of this.
  const { press } = await charge(owner, 20_000);
  await press();
  const { address } = await stranger.get('wallet/get');
  const send = async (amount: number, asks = '?asksFirst=true') =>
    (await owner.send('POST', `wallet/transfer${asks}`, { address, amount, note: '' })).body;
  expect(await send(1500)).toBe('null');
  expect(await send(1500)).toMatch(/^Asks-First-/);
  // Without the query flag, even a like transfer goes through unasked.
  expect(await send(1500, '')).toBe('null');
  expect(await send(1600)).toBe('null');
  const { now } = services.clock;
  const later = 25 * 60 * 60 * 1000;
  services.clock.now = () => new Date(Date.now() + later);
  // Sessions move along with the clock, or they would suddenly be 25 hours older.
  services.accounts.run('UPDATE session SET startedAt = startedAt + ?', later);
  expect(await send(1500)).toBe('null');
  services.clock.now = now;
});
