/*
 * Sends injected requests to a whole test server and checks what it gives to whom: the first page,
 * scripts, the demo account, the outbox, sessions and answers to other origins. `beforeAll` starts
 * one server on a tiny client in a temporary folder, and most tests share it with its data. Tests
 * that need other settings start their own server and close it. What a test changes in the shared
 * one stays for the next, so the demo password is put back for the login at the end.
 */
import { execFile } from 'node:child_process';
import { createHash } from 'node:crypto';
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { readSettings } from './settings';
import { testServer, type TestServer } from './testing';

let server: TestServer;
/**
 * What the page says of itself. The first test expects these values unchanged beside those that
 * the server adds, such as `api`.
 */
const own = { iran: false, publicUrl: 'https://books.example/', films: { newBusiness: 'https://films.example/1' } };

/** A built client whose first page says so much. */
function clientWith(environment: object): string {
  const clientFolder = mkdtempSync(join(tmpdir(), 'client-'));
  mkdirSync(join(clientFolder, 'fonts'));
  writeFileSync(
    join(clientFolder, 'index.html'),
    `<script>again()</script><script id="environment" type="application/json">${JSON.stringify(environment)}</script>`,
  );
  // The first test asks for this script, and for one with a name of the same form that isn't here.
  writeFileSync(join(clientFolder, 'main-ABCD2345.js'), 'start()');
  return clientFolder;
}

beforeAll(async () => {
  server = await testServer({ clientFolder: clientWith(own) });
});
afterAll(() => server.close());

it('serves the first page at every address of the client, but no page for a missing file', async () => {
  const get = (url: string) => server.app.inject({ url });
  // The dot in the query must not make this address pass for that of a file.
  const page = await get('/u/login?ret=%2Fx.y');
  expect(page.headers['content-type']).toContain('text/html');
  const environment = JSON.parse(/application\/json">(.*)<\/script>/.exec(page.body)![1]);
  expect(environment).toMatchObject({ ...own, api: '/api/', demoAccount: { username: 'demo@ledgora.example' } });

  // The film's address comes from the page's own environment, and the browser may show it in a
  // frame only if the policy names its origin. An inline script runs only if the policy has the
  // hash of its exact text, here `again()`.
  const policy = page.headers['content-security-policy'];
  expect(policy).toMatch(/frame-src [^;]*https:\/\/films.example/);
  const { body: script } = /<script>(?<body>.*?)<\/script>/.exec(page.body)!.groups!;
  expect(policy).toContain(`script-src 'self' 'sha256-${createHash('sha256').update(script).digest('base64')}'`);

  // Pages answer to HEAD as well. A missing script must give 404 rather than the first page, which
  // the browser would try to read as a script.
  expect((await server.app.inject({ method: 'HEAD', url: '/public/invoice/key' })).statusCode).toBe(200);
  expect((await get('/main-ABCD2345.js')).headers['cache-control']).toContain('immutable');
  expect((await get('/main-OLD12345.js')).statusCode).toBe(404);
  expect(await get('/api/no/such/call')).toMatchObject({ statusCode: 404, body: 'Page-Not-Found' });
});

it('shows the demo account and the outbox only to whoever sits at this machine', async () => {
  // Answers two things: whether the page names the demo account, and whether the outbox can be
  // read.
  const shown = async ({ app }: TestServer, headers = {}) => [
    (await app.inject({ url: '/', headers })).body.includes('demoAccount'),
    (await app.inject({ url: '/api/outbox', headers })).statusCode === 200,
  ];
  expect(await shown(server)).toEqual([true, true]);
  // The injected request counts as local until its headers say otherwise: a foreign host name, or
  // a sender for whom a proxy forwarded it.
  expect(await shown(server, { host: 'rebound.example' })).toEqual([false, false]);
  expect(await shown(server, { 'x-forwarded-for': '203.0.113.7' })).toEqual([false, false]);
  const { behindProxy } = readSettings({ LEDGORA_BEHIND_PROXY: '1' });
  const proxied = await testServer({ clientFolder: server.services.settings.clientFolder, behindProxy });
  // Behind a proxy even a request without such headers counts as foreign.
  expect(await shown(proxied)).toEqual([false, false]);

  // Somebody sets another password, and later the first one again.
  const { accounts } = server.services;
  const { passwordHash } = accounts.get<{ passwordHash: string }>(
    'SELECT passwordHash FROM user WHERE email LIKE ?',
    'demo@%',
  )!;
  const setHash = (hash: string) => accounts.run("UPDATE user SET passwordHash = ? WHERE email LIKE 'demo@%'", hash);
  // The page names the account only while its known password still holds; the outbox doesn't
  // depend on that.
  setHash('another');
  expect(await shown(server)).toEqual([false, true]);
  // The login test below reads the account from the page and signs in with it.
  setHash(passwordHash);
  await proxied.close();
});

it('hands the messages of a server for others to who can read its data folder, and says so on its page', async () => {
  const { app, services, close } = await testServer({
    clientFolder: server.services.settings.clientFolder,
    host: '0.0.0.0',
  });
  // A server that listens on all addresses refuses the outbox even to a local request, and its
  // answer names the command to use instead.
  expect((await app.inject('/')).body).toContain('"messagesStay":true');
  expect(await app.inject('/api/outbox')).toMatchObject({
    statusCode: 404,
    body: expect.stringContaining('npm run outbox'),
  });

  // The text holds an escape sequence that would clear a terminal, and a second line made to look
  // like the heading of another message.
  services.outbox.send({
    kind: 'email',
    to: 'sara@example.com',
    text: 'Code: 123456\u001b[2J\n2026-01-01 · a forged head',
  });
  const env = { ...process.env, LEDGORA_DATA: services.settings.dataFolder };
  const { stdout } = await promisify(execFile)('npm', ['run', 'outbox'], { env, shell: true });
  // The escape character is gone, which leaves a harmless `[2J`, and the forged heading is
  // indented like the rest of the text, so it can't pass for a real one.
  expect(stdout).toMatch(/this minute · sara@example.com · \n {2}Code: 123456\[2J\n {2}2026/);
  await close();
});

it.each([false, true])(
  'shows everybody the demo account that the page itself names (behind a proxy: %s)',
  async (behindProxy) => {
    const demoAccount = { username: 'demo@books.example', password: 'demo' };
    const { app, close } = await testServer({ clientFolder: clientWith({ demo: true, demoAccount }), behindProxy });
    // The forwarded request, which gets no account in the test above, sees this one, because it
    // stands in the page's own environment.
    for (const headers of [{}, { 'x-forwarded-for': '203.0.113.7' }]) {
      expect((await app.inject({ url: '/', headers })).body).toContain(JSON.stringify(demoAccount));
    }
    await close();
  },
);

it.each([
  ['https://books.example/payment-result/success', 200],
  ['https://books.example.org/payment-result/success', 400],
])('lets a payment of the phone’s app return to %s: %d', async (successUrl, status) => {
  const body = { amount: 10_000, successUrl, failUrl: successUrl };
  const answer = await server.owner.send('POST', 'wallet/startPay', body, { origin: 'https://localhost' });
  expect(answer.statusCode).toBe(status);
});

it('answers clients elsewhere only where they are expected', async () => {
  const other = await testServer({ clientOrigins: ['https://app.example.com'] });
  // Asks as a browser does before a DELETE from another origin. Both must be granted: the origin
  // by its own name, and the method.
  const allowed = async ({ app }: TestServer, origin: string) => {
    const asked = { 'access-control-request-method': 'DELETE', 'access-control-request-headers': 'language' };
    const answer = await app.inject({ method: 'OPTIONS', url: '/api/bank/delete/1', headers: { origin, ...asked } });
    const [allowedOrigin, methods] = ['origin', 'methods'].map(
      (name) => answer.headers[`access-control-allow-${name}`],
    );
    return allowedOrigin === origin && String(methods).includes('DELETE');
  };
  expect(await allowed(other, 'https://app.example.com')).toBe(true);
  expect(await allowed(other, 'https://example.com')).toBe(false);
  expect(await allowed(server, 'https://app.example.com')).toBe(false);
  await other.close();
});

it('signs a browser in by cookies and believes a change only with the proof that the page sent it', async () => {
  const { app, services } = server;
  const page = (await app.inject('/')).body;
  const { demoAccount } = JSON.parse(/application\/json">(.*)<\/script>/.exec(page)![1]);
  // Each attempt fetches a new captcha and reads its solution from the outbox, where it lies under
  // its key.
  const login = async (password: string) => {
    const { key } = (await app.inject('/api/captcha')).json();
    const captcha = { captcha: services.outbox.list(key)[0].text, captchaKey: key };
    const headers = { origin: 'http://localhost:80' };
    return app.inject({
      method: 'POST',
      url: '/api/user/login',
      headers,
      payload: { ...demoAccount, password, ...captcha },
    });
  };
  expect(await login('wrong')).toMatchObject({ statusCode: 400, body: 'Wrong-User-Or-Password' });

  const answer = await login(demoAccount.password);
  // The body is empty: the session comes as a cookie, which `httpOnly` keeps from the page's
  // scripts.
  expect(answer.json()).toEqual({});
  const cookies = Object.fromEntries(answer.cookies.map(({ name, value }) => [name, value]));
  expect(answer.cookies.find(({ name }) => name === 'ledgora-session')).toMatchObject({ httpOnly: true });
  expect((await app.inject({ url: '/api/business/list', cookies })).json()).toHaveLength(1);
  // The page of another address signs in for itself.
  const elsewhere = { origin: 'https://app.example.com' };
  // The same cookies don't count when the request names another origin.
  expect((await app.inject({ url: '/api/business/list', cookies, headers: elsewhere })).statusCode).toBe(401);

  const logout = (headers = {}) => app.inject({ method: 'POST', url: '/api/user/logout', cookies, headers });
  // Reading works with the cookies alone, but a change must repeat the `XSRF-TOKEN` cookie in a
  // header. A foreign page can make the browser send cookies, but can't read them to do that.
  expect((await logout()).statusCode).toBe(401);
  expect((await logout({ 'x-xsrf-token': cookies['XSRF-TOKEN'] })).statusCode).toBe(200);
  // The old cookies are sent again on purpose: the session has to end on the server, not just in
  // the browser.
  expect((await app.inject({ url: '/api/business/list', cookies })).statusCode).toBe(401);
});
