/*
 * Sends the calls for sign-in, registration, codes and profile to real test servers and reads the
 * codes from the outbox instead of a mailbox. Most tests share `server`, which shows captchas and
 * codes to the test; `strict` runs without these test aids and so checks the limits on attempts.
 * Accounts, messages and sessions pile up from test to test, so each test registers people of its
 * own, and whoever changes the clock or adds a trigger has to undo it. Time is passed by replacing
 * `clock.now` or by moving the start of the sessions back.
 */
import { createCanvas } from '@napi-rs/canvas';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { BusinessUserStatus, UserType } from '../../../common/enums';
import { speakCaptcha } from '../../signin/captcha-media';
import { codesOf } from '../../signin/codes';
import { hashPassword } from '../../signin/passwords';
import { readUser, trustTime } from '../../signin/users';
import { anyTime, testServer, type TestServer } from '../../testing';

let server: TestServer;
let strict: TestServer;
beforeAll(async () => {
  server = await testServer();
  strict = await testServer({ forTests: false });
});
afterAll(() => Promise.all([server.close(), strict.close()]));

/**
 * `phoneOf(7)` is 09120000007. Tests that need a further number take one in the millions, which
 * the counter of `register` doesn't reach.
 */
const phoneOf = (n: number) => `0912${String(n).padStart(7, '0')}`;
let people = 0;

/**
 * The test server files the digits in the outbox under the captcha's key. On `strict` nothing is
 * found there, and `captcha` is undefined.
 */
async function captcha({ app, services }: TestServer = server) {
  const { key } = (await app.inject('/api/captcha')).json();
  return { captcha: services.outbox.list(key)[0]?.text, captchaKey: key };
}
/**
 * A good answer comes parsed, any other as one text such as "400 Wrong-Captcha", so that a single
 * comparison checks status and message.
 */
async function post(path: string, body: object, token?: string) {
  const headers = token ? { authorization: `basic ${token}` } : {};
  const answer = await server.app.inject({ method: 'POST', url: `/api/user/${path}`, payload: body, headers });
  return answer.statusCode === 200 ? JSON.parse(answer.body) : `${answer.statusCode} ${answer.body}`;
}
/** The digits of the latest code that went to the address. */
const codeTo = (address: string) => /\d{5,6}/.exec(server.services.outbox.list(address)[0]?.text ?? '')?.[0];

/**
 * Changes go into the request only: the returned person keeps the generated address and password,
 * and a test that sent others must put them in itself. After a refusal the answer is a text, and
 * the token undefined.
 */
async function register(changes = {}) {
  const phone = phoneOf(++people);
  const person = { name: 'Sara', lastName: 'Karimi', email: `sara${people}@example.com`, phone, password: 'secret-1' };
  const answer = await post('register', {
    ...person,
    agentCode: '',
    queryString: '',
    ...(await captcha()),
    ...changes,
  });
  return { ...person, answer, token: answer.token as string };
}
/**
 * Code and confirmation belong to the session of the token, so the address may come from one
 * registration and the token from another.
 */
async function confirmEmail({ email, token }: Awaited<ReturnType<typeof register>>) {
  await post('SendVerificationEmail', { email }, token);
  return post('VerifyEmail', { code: codeTo(email) }, token);
}
/**
 * Each attempt fetches a captcha of its own, because one is used up by the first try.
 */
const login = async (username: string, password: string) => post('login', { username, password, ...(await captcha()) });

async function read(path: string, token: string) {
  return (await server.app.inject({ url: `/api/user/${path}`, headers: { authorization: `basic ${token}` } })).json();
}
/**
 * Makes what a client would send back to `saveProfile` from what it has read. Picture, change key
 * and PIN are emptied, as a form that nobody touched has them. The empty PIN counts as a change,
 * though: saving it removes the one that was set.
 */
async function profile(token: string) {
  return { ...(await read('getProfile', token)), image: '', imageChanged: false, changeKey: '', privacyPin: '' };
}

it('registers, and signs in by mail address or number in any digits', async () => {
  const sara = await register();
  expect(await login(sara.email.toUpperCase(), sara.password)).toHaveProperty('token');
  // Turns each digit into its Persian counterpart, as a Persian keyboard would type it.
  const persian = sara.phone.replace(/\d/g, (digit) => '۰۱۲۳۴۵۶۷۸۹'[Number(digit)]);
  expect(await login(persian, sara.password)).toHaveProperty('token');
  // Only the first zero is replaced: 09120000001 becomes "+98 9120000001".
  expect(await login(sara.phone.replace('0', '+98 '), sara.password)).toHaveProperty('token');

  expect((await register({ password: 'password' })).answer).toMatch(/^400 رمز عبور باید/);
});

it('leaves an address to whoever confirms it', async () => {
  const stranger = await register();
  await post('SendVerificationSms', { phone: stranger.phone }, stranger.token);
  await post('VerifyPhone', { code: codeTo(stranger.phone) }, stranger.token);

  const sara = await register({ email: stranger.email, password: 'saras-own-1' });
  // `register` gave back the generated address, not the stranger's that was sent, and
  // `confirmEmail` works with what stands here.
  sara.email = stranger.email;
  // While nobody has confirmed the address, it belongs to two accounts at once and the password
  // decides which one opens.
  for (const password of [stranger.password, 'saras-own-1'])
    expect(await login(sara.email, password)).toHaveProperty('token');
  expect(await confirmEmail(sara)).toMatchObject({ addressConfirmed: true });

  // The confirmation takes the address from the stranger's account. The account itself lives on
  // and opens by the phone that was confirmed in it.
  expect(await login(sara.email, stranger.password)).toBe('400 Wrong-User-Or-Password');
  expect(await login(stranger.phone, stranger.password)).toHaveProperty('token');
  const { email, token } = stranger;
  // With the address confirmed elsewhere, the stranger can't get a code for it, nor can anybody
  // register with it again.
  expect(await post('SendVerificationEmail', { email }, token)).toBe('400 Address-Of-Other-Account');
  expect((await register({ email: sara.email })).answer).toBe('400 User-Already-Exists');
});

it('closes open invitations to an address that is given up, for its phone may be stolen', async () => {
  const sara = await register();
  const call = (path: string, body: object = {}) => post(path, body, sara.token);
  const confirmPhone = async (phone: string) => {
    await call('SendVerificationSms', { phone });
    return call('VerifyPhone', { code: codeTo(phone) });
  };
  await confirmEmail(sara);
  await confirmPhone(sara.phone);
  const rights = { userType: UserType.Admin, permissions: [], limitations: [], salesmanCode: '', loginTime: anyTime };
  const invite = (emailOrPhone: string) => server.owner.post('business/inviteUser', { emailOrPhone, ...rights });
  // The business learns none of the user's other addresses.
  const invited = async () =>
    (await server.owner.get('business/users')).slice(1).map((one: any) => [one.emailOrPhone, one.status]);
  await invite(sara.phone);
  await call('sendChangeEmailOrPhoneVerificationCode');
  // The answer with the key is dropped on purpose: having entered the code is enough for the later
  // calls of the same session.
  await call('getChangeKey', { code: codeTo(sara.email) });
  const phone = phoneOf(6_100_000);
  // Confirming the new number gives up the old one, and with it the invitation that was still open
  // there.
  await confirmPhone(phone);
  expect(await invited()).toEqual([[sara.phone, BusinessUserStatus.Rejected]]);
  await invite(phone);
  // Here the number goes without a successor; the invitation sent to it has to close just the
  // same.
  await call('removePhone');
  expect(await invited()).toContainEqual([phone, BusinessUserStatus.Rejected]);
});

it('leads who has signed up twice to the account in use, and tells of an address that opens another from now on', async () => {
  const first = await register();
  const { email, phone, password } = first;
  // The same person once more, with the same password: until something is confirmed, phone and
  // password fit both accounts.
  const { token } = await register({ email, phone });
  // Mail address of the first registration, session of the second: it is the second account that
  // becomes the confirmed one.
  await confirmEmail({ ...first, token });
  // Signing in by the phone, which neither account has confirmed, has to choose the account whose
  // mail address is confirmed.
  const { token: later } = await login(phone, password);
  expect(await read('GetCurrentUser', later)).toMatchObject({ addressConfirmed: true });

  // A third account takes the phone over by confirming it. The message about this goes to the mail
  // address of the account that loses the number, not to the account that gains it.
  const other = await register({ phone });
  await post('SendVerificationSms', { phone }, other.token);
  await post('VerifyPhone', { code: codeTo(phone) }, other.token);
  expect(server.services.outbox.list(email)[0].text).toMatch(/حساب دیگری را باز می‌کند/);
  expect(server.services.outbox.list(other.email)).toEqual([]);
  expect(await login(email, password)).toHaveProperty('token');
});

it('moves an address from an account that holds nothing to that of who has a business, by a code', async () => {
  const [first, books] = [await register(), await register({ password: 'of-the-books-1' })];
  const { phone } = first;
  // If no code is sent, the refusal itself is returned: entering an old code from the outbox would
  // hide the reason.
  const verify = async ({ token }: { token: string }) => {
    const answer = await post('SendVerificationSms', { phone }, token);
    return typeof answer === 'string' ? answer : post('VerifyPhone', { code: codeTo(phone) }, token);
  };
  expect(await verify(first)).toMatchObject({ addressConfirmed: true });
  // So far neither account holds a business, so the one that confirmed the number first keeps it.
  expect(await verify(books)).toBe('400 Address-Of-Other-Account');

  const { accounts } = server.services;
  // Written directly into the accounts, as only the membership matters here; no books are opened
  // for this business.
  accounts.run("INSERT INTO business (key, createdAt) VALUES ('books', '')");
  accounts.run(
    `INSERT INTO membership (businessKey, userId, address, status)
      SELECT 'books', id, email, 1 FROM user WHERE email = ?`,
    books.email,
  );
  // The same call as before now succeeds, since only the account that asks has a business.
  expect(await verify(books)).toMatchObject({ addressConfirmed: true });
  expect(await login(phone, 'of-the-books-1')).toHaveProperty('token');
  // The emptied account loses the number but not its mail address, so its owner can still get in.
  expect(await login(first.email, first.password)).toHaveProperty('token');
  // It doesn't work the other way round: an account with a business can't lose its number to one
  // without.
  expect(await verify(first)).toBe('400 Address-Of-Other-Account');
});

it('uses a captcha up, right or wrong, and speaks it only to whom it was shown', async () => {
  const { app } = server;
  const { key, audioKey, image } = (await app.inject('/api/captcha')).json();
  expect(image).toMatch(/^data:image\/webp;base64,/);
  // The sound has a key of its own beside the captcha's, and the address needs both.
  const sound = await app.inject(`/api/captcha/read/${key}/${audioKey}`);
  // A player believes the lengths in the header.
  expect(sound.rawPayload.readUInt32LE(40)).toBe(sound.rawPayload.length - 44);
  // A script that has heard each digit once would otherwise know them all.
  expect(speakCaptcha('1', 'fa').equals(speakCaptcha('1', 'fa'))).toBe(false);
  // Knowing the captcha's key alone is not enough to have it read aloud.
  expect((await app.inject(`/api/captcha/read/${key}/other`)).statusCode).toBe(404);

  const sara = await register();
  const once = await captcha();
  const attempt = (changes = {}) =>
    post('login', { username: sara.email, password: sara.password, ...once, ...changes });
  // The wrong answer uses the captcha up, so the right one after it comes too late. Otherwise a
  // script could try all digits on one picture.
  expect(await attempt({ captcha: '0' })).toBe('400 Wrong-Captcha');
  expect(await attempt()).toBe('400 Code-Expired');
});

it('asks for a code after the password, once, for few tries', async () => {
  const sara = await register();
  await post('saveProfile', { ...(await profile(sara.token)), useOtp: true }, sara.token);
  // Taking the key out and comparing the rest with an empty object proves that the password alone
  // yields no token.
  const { otpKey, ...others } = await login(sara.phone, sara.password);
  expect(others).toEqual({});
  const otp = codeTo(sara.phone);
  // One wrong try doesn't spoil the code; the right one after it still works, but only once.
  expect(await post('validateOtp', { otpKey, otp: 'x' })).toBe('400 Wrong-Code');
  expect(await post('validateOtp', { otpKey, otp })).toHaveProperty('token');
  expect(await post('validateOtp', { otpKey, otp })).toBe('400 Code-Expired');

  const again = await login(sara.phone, sara.password);
  // Five wrong tries use the code up, so the right one is refused as the sixth.
  for (let tries = 0; tries < 5; tries++) await post('validateOtp', { otpKey: again.otpKey, otp: 'x' });
  expect(await post('validateOtp', { otpKey: again.otpKey, otp: codeTo(sara.phone) })).toBe('400 Code-Expired');

  // A browser keeps the key itself, where no script can read it: the page may be loaded anew before the code comes.
  const inBrowser = (path: string, payload: object, cookies = {}) => {
    // These calls carry an origin and cookies, unlike those of `post`, and the server answers them
    // as it answers a browser.
    const headers = { origin: 'http://localhost:80' };
    return server.app.inject({ method: 'POST', url: `/api/user/${path}`, payload, headers, cookies });
  };
  const asked = await inBrowser('login', { username: sara.phone, password: sara.password, ...(await captcha()) });
  expect(asked.json()).toMatchObject({ otpKeyKept: true });
  expect(asked.cookies).toMatchObject([{ name: 'ledgora-code', httpOnly: true, sameSite: 'Strict' }]);
  // The empty key stands for a page that was loaded anew and has forgotten it. Without the cookie
  // the code is worth nothing, and the failed try leaves it usable for the call that brings the
  // cookie.
  const kept = { otpKey: '', otp: codeTo(sara.phone) };
  expect((await inBrowser('validateOtp', kept)).body).toBe('Code-Expired');
  const [{ name, value }] = asked.cookies;
  expect(await inBrowser('validateOtp', kept, { [name]: value })).toMatchObject({ statusCode: 200 });

  // A sign-in that was begun with the old password must not be finished after the change, else
  // whoever knew that password could still get in.
  const begun = await login(sara.phone, sara.password);
  await post('changePassword', { oldPassword: sara.password, newPassword: 'new-secret-2' }, sara.token);
  expect(await post('validateOtp', { otpKey: begun.otpKey, otp: codeTo(sara.phone) })).toBe('400 Code-Expired');
});

it('resets a password by a code and signs out everywhere; an unknown address gets the same answers', async () => {
  const sara = await register();
  // Both calls take a fresh captcha each time, so no refusal here can come from a used one.
  const ask = async (emailOrPhone: string) => post('sendResetPasswordCode', { emailOrPhone, ...(await captcha()) });
  const reset = async (emailOrPhone: string, code: string, password = 'new-secret-2') =>
    post('resetPassword', { emailOrPhone, code, password, ...(await captcha()) });

  // Equal answers keep a visitor from finding out which addresses have an account. The same is
  // checked for a wrong code below.
  expect(await ask('nobody@example.com')).toBe(await ask(sara.email));
  expect(codeTo('nobody@example.com')).toBeUndefined();
  expect(await reset('nobody@example.com', 'x')).toBe(await reset(sara.email, 'x'));

  expect(await reset(sara.email, codeTo(sara.email)!)).toBeNull();
  // The answer may have been lost, but the code sets no second password.
  expect(await reset(sara.email, codeTo(sara.email)!)).toBeNull();
  // The used code is accepted again only with the password it has set. With another one it counts
  // as expired, so whoever finds the code later can't change anything by it.
  expect(await reset(sara.email, codeTo(sara.email)!, 'new-secret-3')).toBe('400 Code-Expired');
  // The session from the registration was open before the reset and ends with it.
  expect(await post('logout', {}, sara.token)).toBe('401 Password-Was-Changed');
  expect(await login(sara.email, sara.password)).toBe('400 Wrong-User-Or-Password');
  expect(await login(sara.email, 'new-secret-2')).toHaveProperty('token');

  // That has confirmed her mail address; the number, which is not confirmed, may be anybody's.
  expect(await ask(sara.phone)).toBe(await ask('nobody@example.com'));
  // A message did go to the number, but one without a code; the line below checks what it says.
  expect(codeTo(sara.phone)).toBeUndefined();
  expect(server.services.outbox.list(sara.phone)[0].text).toMatch(/تأیید نشده/);
});

it('keeps the only confirmed address as the way in until the new one is confirmed', async () => {
  const { phone, password, token } = await register({ email: '' });
  const [mistyped, right] = [phoneOf(8_000_000), phoneOf(8_000_001)];
  const call = (path: string, body: object) => post(path, body, token);
  const ask = async (emailOrPhone: string) => post('sendResetPasswordCode', { emailOrPhone, ...(await captcha()) });
  // The whole way to another number: have a code sent, trade it for the key, and save the profile
  // with both. The code is read at the old number, as that is the one still confirmed.
  const change = async (next: string, changes = {}) => {
    await call('sendChangeEmailOrPhoneVerificationCode', {});
    const { key: changeKey } = await call('getChangeKey', { code: codeTo(phone) });
    return call('saveProfile', { ...(await profile(token)), phone: next, changeKey, ...changes });
  };
  await call('SendVerificationSms', { phone });
  await call('VerifyPhone', { code: codeTo(phone) });
  // The new number is stored but not confirmed, so the old one goes on as `formerAddress` and
  // stays the way in.
  expect(await change(mistyped)).toMatchObject({ confirmed: false, addressConfirmed: true, formerAddress: phone });
  // Another save leaves it so, and the one-time code finds her, too.
  await change(mistyped, { useOtp: true });
  // The sign-in takes the old number, and the one-time code goes there too. Sent to the mistyped
  // one, it would lock her out.
  const { otpKey } = await login(phone, password);
  expect(await post('validateOtp', { otpKey, otp: codeTo(phone) })).toHaveProperty('token');

  // Whoever has the mistyped number gets into nothing by it.
  server.services.outbox.send({ kind: 'sms', to: mistyped, subject: '', text: '' });
  // The empty message just sent lies on top of any older one, so a code found now could only come
  // from this request.
  await ask(mistyped);
  expect(codeTo(mistyped)).toBeUndefined();
  // The old number is still hers while it waits to be replaced, so nobody else can register with
  // it.
  expect((await register({ phone })).answer).toBe('400 User-Already-Exists');
  await ask(phone);
  const reset = { emailOrPhone: phone, code: codeTo(phone), password: 'new-secret-2', ...(await captcha()) };
  expect(await post('resetPassword', reset)).toBeNull();

  // The reset has ended the earlier session, and with it the right to change addresses that its
  // code had given.
  const { otpKey: again } = await login(phone, 'new-secret-2');
  const { token: next } = await post('validateOtp', { otpKey: again, otp: codeTo(phone) });
  // A code to a number that was corrected meanwhile confirms nothing, and another one can be asked for at once.
  await post('SendVerificationSms', { phone: mistyped }, next);
  // This new session has shown no code to an address yet, so it may not put another number in
  // place of the mistyped one.
  expect(await post('SendVerificationSms', { phone: right }, next)).toBe('400 Change-Email-Phone-Hint');
  await post('sendChangeEmailOrPhoneVerificationCode', {}, next);
  await post('getChangeKey', { code: codeTo(phone) }, next);
  // `profile` sends an empty change key, and the save passes all the same: the session remembers
  // that the code was entered.
  await post('saveProfile', { ...(await profile(next)), phone: right }, next);
  // Nothing is left to wait, although a message went to the mistyped number a moment ago: the wait
  // belongs to the number, not to the account.
  expect(await read('GetVerificationData', next)).toMatchObject({ phone: right, remainingPhone: 0 });
  expect(await post('VerifyPhone', { code: codeTo(mistyped) }, next)).toBe('400 Code-Expired');
  await post('SendVerificationSms', { phone: right }, next);
  // Only this confirmation ends the old number's role. From here on it opens nothing, and a last
  // message tells its holder so.
  expect(await post('VerifyPhone', { code: codeTo(right) }, next)).toMatchObject({
    confirmed: true,
    formerAddress: '',
  });
  expect(await login(phone, 'new-secret-2')).toBe('400 Wrong-User-Or-Password');
  expect(server.services.outbox.list(phone)[0].text).toContain('گردانندهٔ این سرویس');
  expect(await login(right, 'new-secret-2')).toHaveProperty('otpKey');
});

it('lets back in by Google who has changed the address there for one that is not confirmed', async () => {
  const [email, mistyped] = ['gita@example.com', 'gtia@example.com'];
  // In place of a signed token the test server takes a text that names the address and the name.
  const enter = async (address = email) =>
    post('googleSignInWithIdToken', { idToken: `test:${address}:Gita`, queryString: '' });
  const { token } = await enter();
  await post('sendChangeEmailOrPhoneVerificationCode', {}, token);
  const { key: changeKey } = await post('getChangeKey', { code: codeTo(email) }, token);
  const changed = { ...(await profile(token)), email: mistyped, phone: phoneOf(7_000_000), changeKey };
  // Neither the new mail address nor the phone is confirmed, so the address known to Google has to
  // remain the way in.
  expect(await post('saveProfile', changed, token)).toMatchObject({ confirmed: false });
  // The mistyped address in the profile shows that Google's old one has opened the same account
  // and not made a new one.
  expect(await profile((await enter()).token)).toMatchObject({ email: mistyped });
  // The mistyped address only stands in the profile; whoever really owns it at Google must not
  // land in her account.
  expect(await enter(mistyped)).toBe('400 Google-Address-Not-Verified');
});

it('keeps this session and ends the others when the password changes', async () => {
  const sara = await register();
  // A second session of the same account, to be ended by a change made in the first.
  const { token: other } = await login(sara.email, sara.password);
  const change = (oldPassword: string) =>
    post('changePassword', { oldPassword, newPassword: 'new-secret-2' }, sara.token);
  expect(await change('wrong')).toBe('400 Wrong-Password');
  expect(await change(sara.password)).toMatchObject({ name: 'Sara Karimi' });
  expect(await post('logout', {}, other)).toBe('401 Password-Was-Changed');
  expect(await post('logout', {}, sara.token)).toBeNull();
});

/** The cookies that a browser has after a call. */
async function inBrowser(path: string, payload: object, cookies: Record<string, string> = { 'XSRF-TOKEN': '' }) {
  // The header repeats the cookie's value, as a page of this server would do it.
  const headers = { origin: 'http://localhost:80', 'x-xsrf-token': cookies['XSRF-TOKEN'] };
  const answer = await server.app.inject({ method: 'POST', url: `/api/user/${path}`, payload, headers, cookies });
  // Cookies in the answer replace those of the same name. If the answer sets or clears none, the
  // result equals what was passed in, and the next test relies on that.
  return { ...cookies, ...Object.fromEntries(answer.cookies.map(({ name, value }) => [name, value])) };
}
const loginInBrowser = async ({ email, password }: Awaited<ReturnType<typeof register>>) =>
  inBrowser('login', { username: email, password, ...(await captcha()) });

it.each(['changePassword', 'logout'])('leaves a browser its cookies when the disk is full for %s', async (path) => {
  const sara = await register();
  const cookies = await loginInBrowser(sara);
  const { accounts } = server.services;
  // The trigger makes the database fail as a full disk would, but only where a request mark is
  // stored. The mark in the address is what leads the call there.
  accounts.exec(`CREATE TRIGGER full BEFORE INSERT ON requestMark
    BEGIN SELECT raise(ABORT, 'database or disk is full'); END`);
  const change = { oldPassword: sara.password, newPassword: 'new-secret-2' };
  // If the answer changed the cookies although nothing was stored, the browser would be signed out
  // or hold a session that doesn't exist.
  expect(await inBrowser(`${path}?requestMark=${path}`, change, cookies)).toEqual(cookies);
  // The server is shared: left in place, the trigger would fail later calls with a mark, and the
  // second run of this test couldn't create it again.
  accounts.exec('DROP TRIGGER full');
});

it('gives a browser other cookies with the new password, as somebody may have copied the old ones', async () => {
  const sara = await register();
  const old = await loginInBrowser(sara);
  const change = { oldPassword: sara.password, newPassword: 'new-secret-2' };
  // The browser's session goes on after the change, but under new cookies; a copy of the old ones
  // is refused.
  const renewed = await inBrowser('changePassword', change, old);
  const read = (cookies: object) => server.app.inject({ url: '/api/user/getProfile', cookies: { ...cookies } });
  expect(await read(renewed)).toMatchObject({ statusCode: 200 });
  // The browser itself has only these if the answer was lost.
  expect(await read(old)).toMatchObject({ statusCode: 401, body: 'Password-Was-Changed' });
});

it('keeps a browser signed in for as long as somebody comes back in time, also while the disk is full', async () => {
  const { token } = await register();
  const { accounts, clock } = server.services;
  const { now } = clock;
  const cookies = { 'ledgora-session': token };
  // A cookie lasts 1,209,600 seconds, which is 14 days. Each visit comes 10 days after the one
  // before, so the visits on day 20 and day 30 succeed only if the earlier ones have prolonged the
  // session.
  for (const days of [10, 20, 30]) {
    clock.now = () => new Date(now().getTime() + days * 86_400_000);
    const answer = await server.app.inject({ url: '/api/user/getProfile', cookies });
    expect(answer).toMatchObject({ statusCode: 200, cookies: [{ maxAge: 1_209_600 }, { maxAge: 1_209_600 }] });
  }
  accounts.exec(`CREATE TRIGGER full BEFORE UPDATE ON session
    BEGIN SELECT raise(ABORT, 'database or disk is full'); END`);
  // One day after the last visit the session is still good. It can't be prolonged now, but that
  // must neither fail the call nor hand out cookies that promise more than is stored.
  clock.now = () => new Date(now().getTime() + 31 * 86_400_000);
  const answer = await server.app.inject({ url: '/api/user/getProfile', cookies });
  expect(answer).toMatchObject({ statusCode: 200, cookies: [] });
  accounts.exec('DROP TRIGGER full');
  // Other tests share this clock and would otherwise run a month ahead.
  clock.now = now;
});

it('confirms addresses by codes and changes a confirmed one only with a change key', async () => {
  const sara = await register();
  const call = (path: string, body: object) => post(path, body, sara.token);
  await call('SendVerificationEmail', { email: sara.email });
  // `confirmed` speaks of the whole profile: with the mail address alone it stays false until the
  // phone is confirmed too.
  expect(await call('VerifyEmail', { code: codeTo(sara.email) })).toMatchObject({ confirmed: false });
  await call('SendVerificationSms', { phone: sara.phone });
  expect(await call('VerifyPhone', { code: codeTo(sara.phone) })).toMatchObject({ confirmed: true });

  // Not by any way around.
  const phone = phoneOf(9_000_000);
  // The undefined mark drops out of the JSON. The saves below are therefore judged by the address
  // rules and not refused as saved meanwhile.
  const changed = { ...(await profile(sara.token)), phone, stateMark: undefined };
  const refusal = '400 Change-Email-Phone-Hint';
  expect(await call('SendVerificationSms', { phone })).toBe(refusal);
  expect(await call('removePhone', {})).toBe(refusal);
  expect(await call('saveProfile', changed)).toBe(refusal);

  // Who has lost the phone still reads the mail.
  await call('sendChangeEmailOrPhoneVerificationCode', {});
  // Both addresses get the same code, so either of them is enough.
  expect(codeTo(sara.phone)).toBe(codeTo(sara.email));
  await post('saveProfile', { ...(await profile(sara.token)), useOtp: true }, sara.token);
  const { otpKey } = await login(sara.phone, sara.password);
  // The one-time code of a sign-in by phone can be read in the mailbox as well, which helps who
  // has lost the phone.
  expect(await post('validateOtp', { otpKey, otp: codeTo(sara.email) })).toHaveProperty('token');
  await call('sendChangeEmailOrPhoneVerificationCode', {});
  const { key: changeKey } = await call('getChangeKey', { code: codeTo(sara.email) });
  expect(await call('SendVerificationSms', { phone })).toBe(180);
  expect(await call('saveProfile', { ...changed, changeKey })).toMatchObject({ confirmed: false });
  // The mail address can go when the new number is confirmed; without that, the old one comes back.
  const withoutMail = async () => call('saveProfile', { ...(await profile(sara.token)), email: '', changeKey });
  // With the new number unconfirmed, the mail address is the only sure way in and can't be given
  // up.
  expect(await withoutMail()).toBe('400 Verify-Mobile-First');
  // Removing a number that still waits takes the change back: the old one returns, already
  // confirmed, and after that the mail address may go.
  expect(await call('removePhone', {})).toMatchObject({ confirmed: true, formerAddress: '' });
  expect(await profile(sara.token)).toMatchObject({ phone: sara.phone, phoneConfirmed: true });
  expect(await withoutMail()).toMatchObject({ confirmed: true });
  expect(await login(sara.email, sara.password)).toBe('400 Wrong-User-Or-Password');
});

it('trusts an address that was added by the password alone after some days, and lets the older one put it out', async () => {
  const { clock, outbox } = server.services;
  const sara = await register({ email: '' });
  await post('SendVerificationSms', { phone: sara.phone }, sara.token);
  await post('VerifyPhone', { code: codeTo(sara.phone) }, sara.token);

  const email = 'another@example.com';
  const { token } = await login(sara.phone, sara.password);
  // Confirms the address in the session that is passed in. Which session did it matters later,
  // when the password is changed.
  const add = async (by = token) => {
    expect(await post('SendVerificationEmail', { email }, by)).toBe(180);
    expect(await post('VerifyEmail', { code: codeTo(email) }, by)).toMatchObject({ confirmed: true });
  };
  // The empty message covers older codes to this address, so a result other than undefined must
  // come from this very request.
  const askReset = async () => {
    outbox.send({ kind: 'email', to: email, subject: '', text: '' });
    await post('sendResetPasswordCode', { emailOrPhone: email, ...(await captcha()) });
    return codeTo(email);
  };
  await add();
  // The older address hears of the new one at once, while there is still time to act against it.
  expect(outbox.list(sara.phone)[0].text).toContain(email);
  // Confirmed once more, it is no older.
  await add();
  expect(await askReset()).toBeUndefined();
  expect(outbox.list(email)[0].text).toMatch(/یک هفته/);
  await post('sendChangeEmailOrPhoneVerificationCode', {}, token);
  // The code for changing addresses goes to the trusted phone alone. If the waiting address got it
  // too, whoever added it could change everything.
  expect([codeTo(email), codeTo(sara.phone)]).toEqual([undefined, expect.any(String)]);
  const google = { idToken: `test:${email}`, queryString: '' };
  // Google's word for the address doesn't shorten the wait either.
  expect(await post('googleSignInWithIdToken', google)).toBe('400 Address-Not-Trusted-Yet');

  // Who has added it goes on waiting with a new password; who has found a stranger's there puts it out.
  const [first, second] = [sara.password, 'new-secret-2'];
  const change = (oldPassword: string, newPassword: string, by: string) =>
    post('changePassword', { oldPassword, newPassword }, by);
  // This session has added the address itself, so its change of password leaves the address
  // waiting.
  expect(await change(first, second, token)).toMatchObject({ confirmed: true, waitingAddress: email });
  const owner = await login(sara.phone, second);
  // This session hasn't added the address, so the change counts as that of an owner who puts a
  // stranger out: the address is gone and `confirmed` is false again.
  expect(await change(second, first, owner.token)).toMatchObject({ confirmed: false });
  expect(outbox.list(sara.phone)[0].text).toMatch(/^رمز عبور حساب Ledgora شما عوض شد/);

  // Who has lost her phone gets in by it later.
  await add(owner.token);
  const { now } = clock;
  // Moves the clock on by exactly the time that an address needs to become trusted. Now it
  // receives a reset code, which it was refused before.
  clock.now = () => new Date(Date.now() + trustTime);
  expect(await askReset()).toBeDefined();
  clock.now = now;
});

it('sends codes at once to a second address only after a code in the session: an open screen is no proof', async () => {
  const { outbox } = server.services;
  const sara = await register({ email: '' });
  await post('SendVerificationSms', { phone: sara.phone }, sara.token);
  await post('VerifyPhone', { code: codeTo(sara.phone) }, sara.token);
  await post('saveProfile', { ...(await profile(sara.token)), useOtp: true }, sara.token);
  const email = 'second@example.com';
  const signIn = async () => {
    const { otpKey } = await login(sara.phone, sara.password);
    return post('validateOtp', { otpKey, otp: codeTo(sara.phone) });
  };
  // This sign-in has taken a one-time code, and still the address added next has to wait: a code
  // at the door doesn't count for it.
  const { token } = await signIn();
  const add = async () => {
    await post('SendVerificationEmail', { email }, token);
    return post('VerifyEmail', { code: codeTo(email) }, token);
  };
  const showCode = async () => {
    await post('sendChangeEmailOrPhoneVerificationCode', {}, token);
    return post('getChangeKey', { code: codeTo(sara.phone) }, token);
  };

  expect(await add()).toMatchObject({ confirmed: true, waitingAddress: email });
  expect(outbox.list(email)[0].text).toMatch(/یک هفته/);
  expect(outbox.list(sara.phone)[0].text).toContain(email);

  // Now a code is entered within the session. The address is removed and added again, because
  // confirming it once more would not end its wait.
  await showCode();
  await post('removeEmail', {}, token);
  expect(await add()).toMatchObject({ confirmed: true, waitingAddress: '' });
  await signIn();
  // The trusted address now receives the same one-time code as the phone, at the very next
  // sign-in.
  expect(codeTo(email)).toBe(codeTo(sara.phone));
});

it('keeps both confirmed addresses from who knows the password only, also while others wait in their places', async () => {
  const sara = await register();
  const call = (path: string, body: object, token = sara.token) => post(path, body, token);
  // The profile is read through the owner's session whichever token saves it, so the two saves
  // differ only in the right to change addresses.
  const save = async (changes: object, token?: string) =>
    call('saveProfile', { ...(await profile(sara.token)), ...changes }, token);
  await confirmEmail(sara);
  await call('SendVerificationSms', { phone: sara.phone });
  await call('VerifyPhone', { code: codeTo(sara.phone) });
  await call('sendChangeEmailOrPhoneVerificationCode', {});
  const { key: changeKey } = await call('getChangeKey', { code: codeTo(sara.email) });
  const [email, phone, right] = ['mistyped@example.com', phoneOf(6_000_000), phoneOf(6_000_001)];
  // Both addresses are replaced at once, and both old ones remain as ways in, joined by a slash.
  expect(await save({ email, phone, changeKey })).toMatchObject({ formerAddress: `${sara.email} / ${sara.phone}` });

  // This session knows the password and nothing more. That the new addresses are unconfirmed must
  // not let it put its own in their place.
  const { token: thief } = await login(sara.email, sara.password);
  const refusal = '400 Change-Email-Phone-Hint';
  expect(await call('SendVerificationSms', { phone: phoneOf(6_000_002) }, thief)).toBe(refusal);
  expect(await call('SendVerificationEmail', { email: 'thief@example.com' }, thief)).toBe(refusal);
  expect(await save({ phone: phoneOf(6_000_002) }, thief)).toBe(refusal);
  // She corrects hers in the session that has the key, and takes the other change back by emptying the box.
  expect(await call('SendVerificationSms', { phone: right })).toBe(180);
  // An empty box takes back the change of the mail address only, so the phone alone is left as a
  // former address.
  expect(await save({ email: '' })).toMatchObject({ formerAddress: sara.phone });
  expect(await profile(sara.token)).toMatchObject({ email: sara.email, emailConfirmed: true, phone: right });
});

it('writes over no profile that was saved in another tab, nor over an address that is confirmed meanwhile', async () => {
  const sara = await register();
  const old = await profile(sara.token);
  await post('saveProfile', { ...old, email: 'new@example.com' }, sara.token);
  // The mark and turn in the address make this a call as clients send it, and the refusal names
  // what was saved meanwhile.
  const asClients = 'saveProfile?requestMark=a&turn=a.1';
  expect(await post(asClients, { ...old, firstName: 'Sahar' }, sara.token)).toBe('400 Saved-Meanwhile-');
  expect(await profile(sara.token)).toMatchObject({ firstName: 'Sara', email: 'new@example.com' });

  await post('SendVerificationEmail', { email: 'new@example.com' }, sara.token);
  // The profile is read first, with the address still unconfirmed; then the save and the
  // confirmation run side by side. Whichever comes first, the PIN must be stored and the
  // confirmation must survive.
  const [saved] = await Promise.all([
    post('saveProfile', { ...(await profile(sara.token)), privacyPin: '0042' }, sara.token),
    post('VerifyEmail', { code: codeTo('new@example.com') }, sara.token),
  ]);
  expect(saved).toMatchObject({ privacyPinRequired: true });
  expect(await profile(sara.token)).toMatchObject({ email: 'new@example.com', emailConfirmed: true });
});

it('takes a new address or a first password only soon after the sign-in, or with the session’s change key', async () => {
  const sara = await register();
  const { token: other } = await login(sara.email, sara.password);
  // Takes the password away, as with an account that has none yet. Setting the first one asks for
  // no old password, so the age of the sign-in has to protect it.
  server.services.accounts.run('UPDATE user SET passwordHash = NULL WHERE email = ?', sara.email);
  server.services.accounts.run('UPDATE session SET startedAt = startedAt - ?', 15 * 60 * 1000);
  const stored = { ...(await profile(sara.token)), stateMark: undefined };
  // Each way is tried twice below: by a session that is merely old, then by an equally old one
  // that has entered a code.
  const ways = [
    ['SendVerificationEmail', { email: 'thief@example.com' }],
    ['SendVerificationSms', { phone: phoneOf(9_000_001) }],
    ['saveProfile', { ...stored, email: 'thief@example.com' }],
    ['saveProfile', { ...stored, phone: phoneOf(9_000_001) }],
    ['changePassword', { oldPassword: '', newPassword: 'new-secret-2' }],
  ] as const;
  // A code to the address that the account already has, and a save that touches no address, need
  // no fresh sign-in.
  expect(await post('SendVerificationEmail', { email: sara.email }, other)).toBe(180);
  expect(await post('saveProfile', { ...stored, name: 'Sara K.' }, other)).toMatchObject({ name: 'Sara K.' });

  await post('sendChangeEmailOrPhoneVerificationCode', {}, sara.token);
  await post('getChangeKey', { code: codeTo(sara.phone) }, sara.token);
  for (const [path, body] of ways) expect(await post(path, body, other), path).toBe('400 Sign-In-Again');
  // A refusal arrives as a text that begins with its status, in JSON `"400 …`. Good answers are
  // objects or numbers and don't match.
  for (const [path, body] of ways) expect(JSON.stringify(await post(path, body, sara.token)), path).not.toMatch(/^"4/);
});

it('lets who has lost the phone of the codes show the password instead, and tells that no more codes are asked for', async () => {
  const { accounts, outbox } = server.services;
  const sara = await register({ email: '' });
  await post('SendVerificationSms', { phone: sara.phone }, sara.token);
  await post('VerifyPhone', { code: codeTo(sara.phone) }, sara.token);
  await post('saveProfile', { ...(await profile(sara.token)), useOtp: true }, sara.token);
  const { otpKey } = await login(sara.phone, sara.password);
  const { token } = await post('validateOtp', { otpKey, otp: codeTo(sara.phone) });
  // Reads the profile anew before each save, so no attempt is refused for being out of date.
  const save = async (changes: object) => post('saveProfile', { ...(await profile(token)), ...changes }, token);
  accounts.run('UPDATE session SET startedAt = startedAt - ?', 15 * 60 * 1000);

  const email = 'after-the-loss@example.com';
  // Adding an address and turning the codes off both weaken the account, so an old session may do
  // neither on its own.
  for (const changes of [{ email }, { useOtp: false }]) expect(await save(changes)).toBe('400 Change-Needs-Password');
  expect(await post('showPassword', { password: 'wrong-1' }, token)).toBe('400 Wrong-Password');
  // The wrong password just shown has opened nothing.
  expect(await save({ useOtp: false })).toBe('400 Change-Needs-Password');
  expect(await post('showPassword', { password: sara.password }, token)).toBeNull();
  // The password stands in for the code here, and both changes pass in one save. The address has a
  // blank at its end and is still found without it when its code is asked for.
  expect(await save({ email: `${email} `, useOtp: false })).toMatchObject({ confirmed: false });
  expect(outbox.list(sara.phone)[0].text).toMatch(/دیگر کد یک‌بارمصرف نمی‌خواهد/);
  // The code of the sign-in is long past, so the new address has to wait.
  await post('SendVerificationEmail', { email }, token);
  expect(await post('VerifyEmail', { code: codeTo(email) }, token)).toMatchObject({ waitingAddress: email });
});

it('takes a stolen phone off the account after a code to the other address, and never the last one', async () => {
  const sara = await register();
  const call = (path: string, body: object = {}) => post(path, body, sara.token);
  await confirmEmail(sara);
  await call('SendVerificationSms', { phone: sara.phone });
  await call('VerifyPhone', { code: codeTo(sara.phone) });
  expect(await call('removePhone')).toBe('400 Change-Email-Phone-Hint');
  await call('sendChangeEmailOrPhoneVerificationCode');
  // The code is read in the mailbox, since the phone is supposed to be in other hands.
  await call('getChangeKey', { code: codeTo(sara.email) });
  expect(await call('removePhone')).toMatchObject({ mobileRequired: true, formerAddress: '' });
  // Whoever holds the phone could take the mail address off instead, so both are told, and what each can do now.
  const told = (address: string) => server.services.outbox.list(address)[0].text;
  // The messages differ in their advice: the lost phone is pointed to whoever runs the service,
  // the remaining mail address to the way for a forgotten password.
  expect([told(sara.phone), told(sara.email)]).toEqual([
    expect.stringMatching(/^۰۹.* دیگر حساب .* گردانندهٔ این سرویس/),
    expect.stringMatching(/^۰۹.* دیگر حساب .* «رمز عبور را فراموش کرده‌ام»/),
  ]);
  expect(await call('removeEmail')).toBe('400 Last-Address');
  // The rest of the profile doesn't wait for a new phone.
  const own = { ...(await profile(sara.token)), name: 'Sara K.' };
  expect(await call('saveProfile', own)).toMatchObject({ name: 'Sara K.', mobileRequired: true });
  const emptied = { ...(await profile(sara.token)), email: '' };
  // Emptying the mail address in the form is refused like removing it, though with another
  // message.
  expect(await call('saveProfile', emptied)).toBe('400 Verify-Mobile-First');
  expect(await login(sara.phone, sara.password)).toBe('400 Wrong-User-Or-Password');
  expect(await login(sara.email, sara.password)).toHaveProperty('token');
});

it('keeps picture and PIN that a save leaves alone, and never answers the PIN', async () => {
  const sara = await register();
  const save = async (changes: object) =>
    post('saveProfile', { ...(await profile(sara.token)), ...changes }, sara.token);
  const image = createCanvas(20, 20).toDataURL('image/jpeg');
  await save({ image, imageChanged: true, privacyPin: '0042' });
  // `****` means that the PIN was not touched, and without `imageChanged` the empty picture is
  // ignored as well.
  await save({ name: 'Sara K.', privacyPin: '****' });
  expect(await profile(sara.token)).toMatchObject({ name: 'Sara K.', profileImage: image, privacyPin: '' });
  expect(await post('checkPrivacyPin', { pin: '0042' }, sara.token)).toBe(true);
  expect(await post('checkPrivacyPin', { pin: '0041' }, sara.token)).toBe(false);

  // To a parser of numbers this would be a number; a PIN has to consist of digits.
  expect(await save({ privacyPin: '1e10' })).toBe('400 Invalid-Data');
  expect(await save({ image: 'data:image/jpeg;base64,PHN2Zz4=', imageChanged: true })).toBe('400 Invalid-Data');
  // An empty picture that is marked as changed removes the stored one, and the empty PIN that
  // `profile` fills in removes the PIN.
  const cleared = await save({ imageChanged: true });
  expect(cleared).toMatchObject({ privacyPinRequired: false });
  expect(cleared.profileImage).not.toBe(image);
});

describe('outside tests', () => {
  it('keeps the digits of a captcha to itself and refuses pretended Google accounts', async () => {
    expect((await captcha(strict)).captcha).toBeUndefined();
    const payload = { idToken: 'test:a@example.com', queryString: '' };
    const google = await strict.app.inject({ method: 'POST', url: '/api/user/googleSignInWithIdToken', payload });
    expect(google).toMatchObject({ statusCode: 400, body: 'Can-Not-Sign-In-Google' });
  });

  it('holds back who guesses a PIN', async () => {
    const check = () => strict.owner.send('POST', 'user/checkPrivacyPin', { pin: '1234' });
    // Five wrong PINs are answered, the sixth call is held back. It would be held back with the
    // right PIN, too, as the limit comes before the comparison is told.
    for (let tries = 0; tries < 5; tries++) expect((await check()).body).toBe('false');
    expect((await check()).body).toMatch(/^Execution-Limit-Retry-In \d+$/);
  });

  it('counts the codes of a user anew once one has come back, and no message to which somebody has answered', async () => {
    const { userId } = strict.owner;
    const { attempts, codes } = strict.services;
    // Counts under the same key as the server, so the limit is reached without sending messages:
    // five pass, the next one throws.
    const send = () => attempts.count(codesOf(userId), 5);
    for (let sent = 0; sent < 5; sent++) send();
    expect(send).toThrow('Execution-Limit');
    // A whole office signs in from one place.
    const sendFromHere = () => attempts.count('messages from 127.0.0.1', 30);
    for (let sent = 0; sent < 30; sent++) sendFromHere();
    expect(sendFromHere).toThrow('Execution-Limit');
    const { passwordHash } = readUser(strict.services.accounts, userId);
    // Puts a code in place by hand, since `strict` shows none. The password hash goes with it, as
    // a sign-in code is tied to the password it was begun with.
    codes.login.put('a-key', '12345', 60, { userId, passwordHash });
    const payload = { otpKey: 'a-key', otp: '12345' };
    const answer = await strict.app.inject({ method: 'POST', url: '/api/user/validateOtp', payload });
    expect(answer.statusCode).toBe(200);
    // The code that came back clears the user's own count, but takes only one message off the
    // place's 30. So one more passes from here, and the one after it throws.
    expect(send).not.toThrow();
    expect(sendFromHere).not.toThrow();
    expect(sendFromHere).toThrow('Execution-Limit');
  });

  it('holds back who guesses at codes, whoever they were sent to, but not the owner', async () => {
    const { captchas, codes } = strict.services;
    const enter = async (remoteAddress: string, emailOrPhone: string, code: string) => {
      // Makes the captcha on the server directly, because `strict` doesn't reveal the digits of
      // one fetched by a call.
      const { key, digits } = captchas.make();
      const payload = { emailOrPhone, code, password: 'secret-12', captcha: digits, captchaKey: key };
      return (await strict.app.inject({ method: 'POST', url: '/api/user/resetPassword', payload, remoteAddress })).body;
    };
    const addresses = ['a@example.com', 'b@example.com', 'c@example.com', 'owner@example.com'];
    for (const address of addresses) codes.reset.put(address, '123456', 60, { userId: strict.owner.userId });
    // Three addresses with five guesses each are 15 failures from one place, while no single code
    // gets more tries than it allows.
    for (const address of addresses.slice(0, 3))
      for (let tries = 0; tries < 5; tries++) expect(await enter('192.0.2.5', address, '654321')).toBe('Wrong-Code');
    // The 16th try is held back even with the right code, so changing the address doesn't buy more
    // guesses. The same code works from another place right after.
    expect(await enter('192.0.2.5', 'owner@example.com', '123456')).toMatch(/^Execution-Limit/);
    expect(await enter('192.0.2.6', 'owner@example.com', '123456')).toBe('null');
  });

  it('counts failed sign-ins only, and each visitor of a proxy by himself', async () => {
    const proxied = await testServer({ behindProxy: true, forTests: false });
    const { app, services } = proxied;
    services.accounts.run('UPDATE user SET passwordHash = ?', await hashPassword('secret-1'));
    const username = 'owner@example.com';
    const call = async (visitor: string, path: string, body: object) => {
      const { key, digits } = services.captchas.make();
      const payload = { ...body, captcha: digits, captchaKey: key };
      // The proxy adds the visitor it has seen at the end of the list; what stands before it is
      // only claimed by the client. The protocol in the second header makes the cookies secure.
      const headers = { 'x-forwarded-for': `10.0.0.9, ${visitor}`, 'x-forwarded-proto': 'https' };
      return app.inject({ method: 'POST', url: `/api/user/${path}`, payload, headers });
    };
    const login = (visitor: string, password: string) => call(visitor, 'login', { username, password });
    const office = '192.0.2.1';
    // Brings the office to 49 failures, one below the limit of 50. If good sign-ins counted, the
    // second one below would already be refused.
    for (let guess = 1; guess < 50; guess++) services.attempts.count(`from ${office}`, 50);
    for (const password of ['secret-1', 'secret-1']) expect((await login(office, password)).statusCode).toBe(200);
    // This is the 50th failure; after it even the right password is held back from this place.
    expect((await login(office, 'wrong')).body).toBe('Wrong-User-Or-Password');
    expect((await login(office, 'secret-1')).body).toMatch(/^Execution-Limit/);
    // Nor does a stranger shut out the owner, whose password he guesses at.
    for (let guess = 0; guess < 10; guess++) await login('192.0.2.3', 'wrong');
    expect((await login('192.0.2.3', 'secret-1')).body).toMatch(/^Execution-Limit/);
    // Same account, another visitor: the limit on the guesser doesn't reach the owner.
    const elsewhere = await login('192.0.2.2', 'secret-1');
    expect(elsewhere.cookies).toMatchObject([{ secure: true }, { secure: true }]);
    // Whoever reads the messages to the address is no stranger.
    services.codes.reset.put(username, '123456', 60, { userId: proxied.owner.userId, isUsed: false });
    const renewal = { emailOrPhone: username, code: '123456', password: 'secret-2' };
    // A reset by code gets through from the place that is held back, and the sign-in with the new
    // password then works from there.
    expect((await call('192.0.2.3', 'resetPassword', renewal)).statusCode).toBe(200);
    expect((await login('192.0.2.3', 'secret-2')).statusCode).toBe(200);
    await proxied.close();
  });

  it('holds back a flood with the status that clients know', async () => {
    const ask = () => strict.app.inject({ url: '/api/captcha', remoteAddress: '192.0.2.4' });
    // All 61 calls come from one address that no other test uses. The answers keep the order of
    // the calls, so the last one belongs to the call above the limit.
    const answers = await Promise.all(Array.from({ length: 61 }, ask));
    expect(answers.at(-1)).toMatchObject({ statusCode: 499, body: 'Too-Many-Request' });
  });
});
