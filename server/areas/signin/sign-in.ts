import { addressOf } from '../../../common/phone';
import { toWireDateTime } from '../../../common/wire-date';
import { openAction, userAction, type OpenContext } from '../../http/calls';
import { refuse, Refusal } from '../../http/refusal';
import type { GoogleUser } from '../../outside/google';
import {
  codeSeconds,
  countMessage,
  randomDigits,
  randomKey,
  sendCode,
  codesOf,
  sendOwnCode,
  takeBackMessage,
  tellNamesakes,
  tellOwner,
  useCode,
} from '../../signin/codes';
import { hashPassword, passwordFits } from '../../signin/passwords';
import { keepCodeKey, keptCodeKey, OpenedBy } from '../../signin/sessions';
import {
  addUser,
  confirmAddress,
  confirmedAddresses,
  knownAgent,
  readUser,
  refuseTaken,
  refuseWeak,
  setPassword,
  trustedAddresses,
  userToReset,
  usersOf,
  waitingAddresses,
} from '../../signin/users';
import { clock } from '../../store/clock';

/** Seconds for which the code of the second step works: a little longer than the client counts, for the way there and back. */
const otpSeconds = 130;

function signIn({ accounts, sessions, request, reply }: OpenContext, userId: number, openedBy: OpenedBy) {
  accounts.run('UPDATE user SET lastLoginAt = ? WHERE id = ?', toWireDateTime(clock.now()), userId);
  return sessions.start(userId, request, reply, openedBy);
}

/** By what name the attempts to guess the password of an address are counted. */
const accountAt = (address: string) => `account ${address}`;

openAction('user/login', null, async (context, body) => {
  const { accounts, attempts, captchas, codes, request, reply } = context;
  captchas.check(body);
  attempts.count(`from ${request.ip}`, 50);
  const account = accountAt(addressOf(body.username));
  attempts.countOn(account, request.ip, 10, 50);
  const users = usersOf(accounts, body.username).slice(0, 5);
  const hashes = users.length > 0 ? users.map(({ passwordHash }) => passwordHash) : [null];
  const fits = await Promise.all(hashes.map((hash) => passwordFits(hash, body.password)));
  if (!fits.includes(true)) throw new Refusal('Wrong-User-Or-Password');
  const user = users[fits.indexOf(true)];
  attempts.takeBack(`from ${request.ip}`);
  attempts.forgetOn(account, request.ip);
  return () => {
    if (!user.useOtp) return signIn(context, user.id, OpenedBy.SignIn);

    const [otpKey, code] = [randomKey(), randomDigits(5)];
    sendOwnCode(context, user, code, 'Code-For-Sign-In');
    codes.login.put(otpKey, code, otpSeconds, { userId: user.id, passwordHash: user.passwordHash });
    return { otpKey, ...(keepCodeKey(otpKey, otpSeconds, request, reply) && { otpKeyKept: true }) };
  };
});

openAction('user/validateOtp', null, (context, { otpKey, otp }) => {
  const { userId, passwordHash } = useCode(context, context.codes.login, otpKey || keptCodeKey(context.request), otp);
  // A new password also ends the sign-ins that were begun with the old one.
  refuse(readUser(context.accounts, userId).passwordHash !== passwordHash && 'Code-Expired');
  context.attempts.forget(codesOf(userId));
  takeBackMessage(context);
  return signIn(context, userId, OpenedBy.SignIn);
});

openAction('user/register', null, async (context, body) => {
  const { accounts, captchas, attempts, request } = context;
  captchas.check(body);
  refuseWeak(body.password, context);
  // Whether an address is taken must be told here; how many can be tried is limited.
  attempts.count(`from ${request.ip}`, 50);
  const email = addressOf(body.email) || null;
  const passwordHash = await hashPassword(body.password);
  return () => {
    refuseTaken(accounts, 0, email, body.phone);
    // Phones put a space behind a name that they complete.
    const [firstName, lastName] = [body.name.trim(), body.lastName.trim()];
    const id = addUser(accounts, {
      email,
      phone: body.phone,
      name: `${firstName} ${lastName}`.slice(0, 30).trim(),
      firstName,
      lastName,
      passwordHash,
      // An unknown agent's code is passed over: it may come from an old link, and must keep nobody out.
      agentCode: knownAgent(accounts, body.agentCode),
      campaign: body.queryString,
    });
    return signIn(context, id, OpenedBy.SignUp);
  };
});

userAction('user/logout', null, null, ({ sessions, session, reply }) => sessions.end(session.id, reply));

openAction('user/googleSignInWithIdToken', null, async (context, body) => {
  const google = await context.google.byIdToken(body.idToken);
  return () => signInByGoogle(context, google, body.queryString);
});

openAction('user/googleSignInWithAccessToken', null, async (context, body) => {
  const google = await context.google.byAccessToken(body.accessToken);
  return () => signInByGoogle(context, google, body.queryString);
});

function signInByGoogle(context: OpenContext, google: GoogleUser | null, campaign: string) {
  if (!google) throw new Refusal('Can-Not-Sign-In-Google');
  const email = addressOf(google.email);
  const [user] = usersOf(context.accounts, email);
  // Somebody may have signed up with an address that is not his or hers, and would then share the account.
  refuse(user && !confirmedAddresses(user).includes(email) && 'Google-Address-Not-Verified');
  refuse(user && waitingAddresses(user).includes(email) && 'Address-Not-Trusted-Yet');
  const name = google.name.slice(0, 30);
  const id = user?.id ?? addUser(context.accounts, { email, confirmedEmail: email, name, campaign });
  return signIn(context, id, user ? OpenedBy.SignIn : OpenedBy.SignUp);
}

openAction('user/sendResetPasswordCode', null, (context, body) => {
  const { accounts, captchas, codes } = context;
  captchas.check(body);
  const address = addressOf(body.emailOrPhone);
  countMessage(context, address);
  const userId = userToReset(accounts, address);
  const code = randomDigits(6);
  // An unknown address gets the same answer, though nothing is sent: nobody learns here who has an account.
  codes.reset.put(address, code, codeSeconds, { userId });
  if (userId) sendCode(context, address, code, 'Code-For-Password');
  else {
    const users = usersOf(accounts, address);
    const isWaiting = users.some((user) => waitingAddresses(user).includes(address));
    const hasOther = users.some((user) => trustedAddresses(user).length > 0);
    if (hasOther) tellOwner(context, [address], isWaiting ? 'Address-Not-Trusted-Yet' : 'Address-Not-Confirmed');
  }
  return codeSeconds;
});

openAction('user/resetPassword', null, async (context, body) => {
  const { accounts, attempts, captchas, codes, request, sessions } = context;
  captchas.check(body);
  refuseWeak(body.password, context);
  const address = addressOf(body.emailOrPhone);
  const passwordHash = await hashPassword(body.password);
  const { userId, isUsed } = useCode(context, codes.reset, address, body.code);
  if (!userId || userToReset(accounts, address) !== userId) throw new Refusal('Wrong-Code');
  if (isUsed) refuse(!(await passwordFits(readUser(accounts, userId).passwordHash, body.password)) && 'Code-Expired');
  return () => {
    // Whoever has got no answer sends the same again, with another captcha, and is told that it is done.
    codes.reset.put(address, body.code, codeSeconds, { userId, isUsed: true });
    if (isUsed) return;
    takeBackMessage(context);
    // Whoever has the code reads the messages to the address, so the address is confirmed too.
    setPassword(accounts, userId, passwordHash);
    tellNamesakes(context, userId, address);
    confirmAddress(accounts, userId, address);
    const own = trustedAddresses(readUser(accounts, userId));
    for (const one of own) attempts.forgetOn(accountAt(one), request.ip);
    sessions.endOthers(userId, null);
    tellOwner(
      context,
      own.filter((other) => other !== address),
      'New-Password-Message',
    );
  };
});
