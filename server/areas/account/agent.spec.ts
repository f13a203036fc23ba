/*
 * Sends the agent calls to a test server as its owner and follows one balance through them. Both
 * tests share the server, and the first leaves no agent behind, as its applications are all
 * refused. Commissions are written straight into the accounts, since these calls only ever ask for
 * payouts.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { testServer, type TestServer } from '../../testing';

let server: TestServer;
beforeAll(async () => {
  server = await testServer();
});
afterAll(() => server.close());

const application = {
  firstName: 'سارا',
  lastName: 'کریمی',
  birthDate: '1990-05-01T00:00:00',
  nationalCode: '0499370899',
  cardNumber: '6037701689095443',
  iban: 'IR820540102680020817909002',
};
/**
 * Gives the raw body, so a refusal can be compared as plain text; a good answer still has to be
 * parsed.
 */
const send = async (path: string, body: object) => (await server.owner.send('POST', `agent/${path}`, body)).body;

it.each([
  ['nationalCode', '0499370898', 'کد/شناسهٔ ملی'],
  ['cardNumber', '6037701689095444', 'شمارهٔ کارت'],
  ['iban', 'IR820540102680020817909003', 'شبا'],
])('refuses an application with a wrong %s and says which', async (field, value, title) => {
  const before = await server.owner.get('agent/profile');
  expect(await send('approve', { ...application, [field]: value })).toContain(title);
  expect(await server.owner.get('agent/profile')).toEqual(before);
});

it('pays out commissions, one request at a time, and takes back what is canceled', async () => {
  const { owner, services } = server;
  const { code } = await owner.post('agent/approve', application);
  expect(code).toMatch(/^\d{6}$/);
  services.accounts.run('UPDATE user SET agentCode = ? WHERE id = ?', code, server.stranger.userId);
  const earn = (amount: number) =>
    services.accounts.run(
      `INSERT INTO agentLine (userId, dateTime, amount, description, businessName, userName)
        VALUES (?, '2026-05-01T10:00:00', ?, '', 'Second', 'stranger')`,
      owner.userId,
      amount,
    );
  // Two commissions make 60,000, enough for the 20,000 asked: it is their number that refuses, not
  // the balance.
  [30_000, 30_000].forEach(earn);
  const withdraw = (amount: number) => send('withdrawalRequest', { amount, memo: '' });
  expect(await withdraw(20_000)).toBe('Too-Few-Commissions');
  earn(30_000);
  // Three times 30,000 is 90,000, so this asks for one more than there is.
  expect(await withdraw(90_001)).toBe('Wallet-Balance-Too-Low');

  expect(JSON.parse(await withdraw(20_000))).toMatchObject({ balance: 70_000, users: [{ name: 'stranger' }] });
  expect(await withdraw(20_000)).toBe('Withdrawal-Already-Requested');
  const { transactions } = await owner.post('agent/discountTokenRequest', { amount: 50_000 });
  expect(transactions[0]).toMatchObject({ amount: -50_000, discountToken: expect.stringMatching(/^\w{10}$/) });

  // The balance stands at 90,000 - 20,000 - 50,000 = 20,000. The two cancellations bring back
  // 20,000 and then 50,000.
  await owner.post('agent/cancelWithdrawalRequest');
  const cancel = { code: transactions[0].discountToken };
  expect(await owner.post('agent/cancelDiscountToken', cancel)).toMatchObject({ balance: 90_000 });
  expect(await send('cancelDiscountToken', cancel)).toBe('Invalid-Key');

  // Whoever finds the session open pays himself nothing.
  services.accounts.run(`UPDATE user SET passwordHash = 'any' WHERE id = ?`, owner.userId);
  // Moves the start of each session a quarter of an hour back, so that the sign-in no longer
  // counts as fresh.
  services.accounts.run('UPDATE session SET startedAt = startedAt - ?', 15 * 60 * 1000);
  const ways = [
    ['approve', application],
    ['withdrawalRequest', { amount: 20_000, memo: '' }],
    ['discountTokenRequest', { amount: 20_000 }],
  ] as const;
  for (const [path, body] of ways) expect(await send(path, body), path).toBe('Change-Needs-Password');
});
