/*
 * Sends requests to one test server and checks that callers who may not make a call are refused
 * with the right status and text. Most tests pick calls from the register by scope, right or
 * effect and hand them to `wrong`, which returns those that answered otherwise; an empty list is a
 * pass. The server and its data are shared by all tests, so their order matters.
 */
import { afterAll, beforeAll, expect, it } from 'vitest';
import { updateYear } from '../store/business';
import { testServer, type TestServer } from '../testing';
import { calls, yearAction, type Call } from './calls';

// The tests go through all declared calls, so a new one is covered by being declared.

const openToAll = [
  'bdata/other/:name',
  'bdata/other/:name/16',
  'bdata/banks/:name',
  'bdata/:business/logo',
  'bdata/:business/product/:key',
  'bdata/template/:language/:name',
  'captcha',
  'captcha/read/:key/:audioKey',
  'faraboom/close.js',
  'faraboom/login/:key',
  'faraboom/login/:key/allow',
  'faraboom/login/:key/deny',
  'outbox',
  'payment/:key',
  'payment/:key/paid',
  'payment/:key/canceled',
  'payPing/attach/:key',
  'payPing/attach/:key/allow',
  'payPing/attach/:key/deny',
  'public/contact/:key',
  'public/contactCheckPrint',
  'public/contactExcel',
  'public/contactPrint',
  'public/contactTransactions/:key/:accountId',
  'public/getInstallmentPaymentKey/:key/:installmentId',
  'public/installmentAgreement/:key',
  'public/invoice/:key',
  'public/payment/:key',
  'public/paymentPicture/:key',
  'public/priceList/:key',
  'public/startInvoicePayment',
  'public/startOnlinePayment',
  'rates/v1/widget/tmp',
  'user/login',
  'user/validateOtp',
  'user/register',
  'user/googleSignInWithIdToken',
  'user/googleSignInWithAccessToken',
  'user/sendResetPasswordCode',
  'user/resetPassword',
];
// Has no right and no `inClosedYear`, so only a closed year can refuse it to a member.
yearAction('test/book', null, null, () => 'booked');

let server: TestServer;
beforeAll(async () => {
  server = await testServer();
});
afterAll(() => server.close());

const ofBusiness = ({ scope }: Call) => ['owner', 'business', 'year'].includes(scope);

/** The calls that do not answer as they should, with their answers. */
async function wrong(chosen: Call[], headers: object, expected: string): Promise<string[]> {
  // With nothing chosen, the loop would find no faults and the test would pass unseen.
  expect(chosen.length).toBeGreaterThan(0);
  const { app, owner } = server;
  const faults: string[] = [];
  for (const { method, path } of chosen) {
    // The business goes in first, or the second pattern would turn it into "1" too:
    // "bdata/:business/product/:key" keeps the owner's key and ends in "/product/1".
    const url = `/api/${path.replace(':business', owner.business).replace(/:\w+/g, '1')}`;
    const { statusCode, body } = await app.inject({ method, url, headers: { ...headers } });
    if (`${statusCode} ${body}` !== expected) faults.push(`${method} ${path}: ${statusCode} ${body}`);
  }
  return faults;
}

it('asks who calls', async () => {
  const signedIn = calls.filter(({ scope }) => scope !== 'open');
  expect(await wrong(signedIn, {}, '401 Not-Signed-In')).toEqual([]);
  const { app, owner } = server;
  const ask = async (pageOf: number) =>
    (await app.inject({ url: `/api/user/getProfile?pageOf=${pageOf}`, headers: owner.headers })).body;
  expect(await ask(owner.userId)).toContain('stateMark');
  expect(await ask(owner.userId + 1)).toBe('Signed-In-As-Other');
  // Who adds a call that everybody may make names it in the list above, as a sign that it is meant so.
  expect(
    calls
      .filter(({ scope }) => scope === 'open')
      .map(({ path }) => path)
      .sort(),
  ).toEqual(openToAll.sort());
});

it('refuses the key of a business to which the caller does not belong', async () => {
  // Membership is looked up by the part of the key before "y", so a year's key serves calls of all
  // three scopes.
  const headers = { ...server.stranger.headers, 'ledgora-business-key': server.owner.year };
  expect(await wrong(calls.filter(ofBusiness), headers, '401 Object-Access-Denied')).toEqual([]);
});

it('tells a member whose tab still shows a deleted year', async () => {
  // The owner passes the membership check, which ignores "y9"; only the search among the years
  // fails.
  const { statusCode, body } = await server.owner.inYear(`${server.owner.business}y9`).send('GET', 'bank/list');
  expect([statusCode, body]).toEqual([404, 'Financial-Year-Not-Found']);
});

it('refuses a member without the right', async () => {
  // A right of null admits any member, so those calls would not be refused here.
  const guarded = calls.filter((call) => ofBusiness(call) && call.right !== null);
  expect(await wrong(guarded, server.member().headers, '401 Object-Access-Denied')).toEqual([]);
});

it('changes nothing in a closed year', async () => {
  // Nothing opens the year again: a test added below this one would find it closed.
  updateYear(server.db, 1, { closed: true });
  // Calls of scope "owner" leave `contextOf` before it looks at the year.
  const inYears = calls.filter((call) => ofBusiness(call) && call.scope !== 'owner');
  const booking = inYears.filter((call) => call.changes && !call.options.inClosedYear);
  // Rights are checked before the closed year, so the owner asks, who holds them all.
  expect(await wrong(booking, server.owner.headers, '400 Financial-Year-Is-Closed')).toEqual([]);
});
