/*
 * Lets visitors sign in, register and reset a password, and lets signed-in users see and change
 * their own account. Calls that send a code first store it for a limited time, and a later call
 * uses it up: sign-in looks it up by a random key, password reset by address, the others by user
 * id. Attempts and messages are counted before a password is compared or a code is sent. Every way
 * in ends in signIn, which starts the session. A confirmed address changes in three calls: a code
 * is sent, the code is exchanged for a change key, and the profile is saved with that key.
 */
import { provinces } from '../../../common/provinces';
import { toWireDateTime } from '../../../common/wire-date';
import { openAction, userAction, userQuery, userRead, type OpenContext, type UserContext } from '../../http/calls';
import { readJpeg } from '../../http/jpeg';
import { refuse, Refusal } from '../../http/refusal';
import { Type } from '../../http/schema';
import type { GoogleUser } from '../../outside/google';
import { randomDigits, randomKey, sendCode } from '../../signin/codes';
import { hashPassword, passwordFits } from '../../signin/passwords';
import {
  addressOf,
  checkPassword,
  cloudUser,
  emptyImage,
  findAgent,
  findUser,
  imageAddress,
  knownAgent,
  readUser,
  refuseTaken,
  refuseWeak,
  type User,
} from '../../signin/users';
import type { Database } from '../../store/database';

/**
 * Without a minLength an empty string passes: Line(200) takes 0 to 200 characters, Line(30, 3)
 * takes 3 to 30.
 */
const Line = (maxLength: number, minLength = 0) => Type.String({ maxLength, minLength });
const Email = Type.String({ maxLength: 200, pattern: '^$|^[^\\s@]+@[^\\s@]+\\.[^\\s@]+$' });
/**
 * Unlike Email this can't be empty: exactly eleven digits.
 */
const Phone = Type.String({ pattern: '^[0-9]{11}$' });
const Password = Line(200);
const Code = Line(10);
/**
 * Spread into the body of calls that hand the whole body to captchas.check.
 */
const Captcha = { captcha: Line(10), captchaKey: Line(50) };
const Campaign = Line(2000);

/** Seconds for which a code works, and for which the client counts down. */
const otpSeconds = 120;
/**
 * Also the answer of the calls that send such a code, so the client's countdown follows this
 * number.
 */
const codeSeconds = 180;
/**
 * The key has to last while a profile form is filled in: 1800 seconds, ten times as long as a
 * code.
 */
const changeKeySeconds = 30 * 60;

/** For calls behind a captcha that tell whether a guess was right. */
function countGuess({ attempts, request }: OpenContext, account: string): void {
  // The first counter follows one sender over many accounts, the second one account over many
  // senders. The second name must be built as in user/login, which clears it after a right
  // password.
  attempts.count(`from ${request.ip}`, 50);
  attempts.count(`account ${addressOf(account)}`, 10);
}

/** Messages cost money and patience. */
function countMessage({ attempts, request }: OpenContext, address: string): void {
  // Callers count before they store or send a code, so a call stopped here leaves no new code
  // behind.
  attempts.count(`messages from ${request.ip}`, 30);
  attempts.count(`messages to ${address}`, 5);
}

/**
 * Before a new way into the account is taken, an address or a first password: whoever finds a session open would else
 * make the account his own.
 */
function refuseStale({ codes, session, sessions, user }: UserContext): void {
  // Change keys are stored per user, not per session. Comparing the session id keeps a key that
  // was fetched in one session from vouching for another.
  const hasChangeKey = codes.changeKeys.peek(String(user.id))?.data.sessionId === session.id;
  // refuse gets either a falsy value, which lets the call go on, or the text of the refusal. Here
  // a matching change key or a fresh session is enough.
  refuse(!hasChangeKey && !sessions.isFresh(session.id) && 'Sign-In-Again');
}

/**
 * What sessions.start returns is also the answer of the calls that end here.
 */
function signIn({ accounts, sessions, request, reply }: OpenContext, userId: number) {
  accounts.run('UPDATE user SET lastLoginAt = ? WHERE id = ?', toWireDateTime(new Date()), userId);
  return sessions.start(userId, request, reply);
}

// Answers in two shapes: the result of signIn, or an otpKey that the client sends to
// user/validateOtp together with the code from the message.
openAction(
  'user/login',
  null,
  Type.Object({ username: Line(200), password: Password, ...Captcha }),
  async (context, body) => {
    const { accounts, attempts, captchas, codes } = context;
    captchas.check(body);
    // Counted before the password is compared, so wrong guesses count too.
    countGuess(context, body.username);
    const user = findUser(accounts, body.username);
    // An unknown name takes the same path and gets the same refusal as a wrong password, so the
    // answer doesn't tell which of the two was wrong.
    const fits = await passwordFits(user?.passwordHash, body.password);
    if (!user || !fits) throw new Refusal('Wrong-User-Or-Password');
    // Only the counter of the account is cleared; the one for the sender's IP address goes on.
    attempts.forget(`account ${addressOf(body.username)}`);
    if (!user.useOtp) return signIn(context, user.id);

    // Each code brings new tries, so who has the password alone gets few of them.
    countMessage(context, ownAddress(user));
    // The key goes back in the answer and the code by message, so the second step needs both. The
    // password hash is stored with them for user/validateOtp to compare.
    const [otpKey, code] = [randomKey(), randomDigits(5)];
    // A little longer than the countdown shows, for the way there and back.
    codes.login.put(otpKey, code, otpSeconds + 10, { userId: user.id, passwordHash: user.passwordHash });
    sendCode(context, ownAddress(user), code);
    return { otpKey };
  },
);

// The user id comes from what user/login stored under the key, not from the body, so a client
// can't choose whose account it opens.
openAction('user/validateOtp', null, Type.Object({ otpKey: Line(50), otp: Code }), (context, { otpKey, otp }) => {
  const { userId, passwordHash } = context.codes.login.use(otpKey, otp);
  // A new password also ends the sign-ins that were begun with the old one.
  refuse(readUser(context.accounts, userId).passwordHash !== passwordHash && 'Code-Expired');
  return signIn(context, userId);
});

/** Where the user's codes go: the phone, unless only the mail address is confirmed. */
function ownAddress({ email, phone, phoneConfirmed, emailConfirmed }: User): string {
  // With both or neither confirmed the phone wins; with only the mail address confirmed, that one
  // does; without a phone, the mail address is used. The ! relies on the account having at least
  // one address, which the remove calls guard with 'Last-Address'.
  return (phone && (phoneConfirmed || !emailConfirmed || !email) ? phone : email)!;
}

openAction(
  'user/register',
  null,
  Type.Object({
    name: Line(30, 3),
    lastName: Line(50, 3),
    email: Email,
    phone: Phone,
    password: Password,
    agentCode: Line(6),
    queryString: Campaign,
    ...Captcha,
  }),
  async (context, body) => {
    const { accounts, captchas, attempts, request } = context;
    captchas.check(body);
    refuseWeak(body.password, context);
    // Whether an address is taken must be told here; how many can be tried is limited.
    attempts.count(`from ${request.ip}`, 50);
    // An empty address is stored as NULL, not as an empty text that many accounts would share.
    const email = addressOf(body.email) || null;
    const passwordHash = await hashPassword(body.password);
    // Nothing is awaited from here to the insert, so no other call in this process can take the
    // address in between. The slow hashing has to stay above this check.
    refuseTaken(accounts, 0, email, body.phone);
    // The display name joins both names, cut to the 30 characters that the profile allows. With a
    // first name of 29 letters the cut ends on the space, which trim then removes.
    const { id } = accounts.get<{ id: number }>(
      `INSERT INTO user (email, phone, name, firstName, lastName, passwordHash, agentCode, campaign, createdAt)
        VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?) RETURNING id`,
      email,
      body.phone,
      `${body.name} ${body.lastName}`.slice(0, 30).trim(),
      body.name,
      body.lastName,
      passwordHash,
      // It may come from an old link: that keeps nobody out.
      knownAgent(accounts, body.agentCode),
      body.queryString,
      new Date().toISOString(),
    )!;
    return signIn(context, id);
  },
);

userAction('user/logout', null, null, ({ sessions, session, reply }) => sessions.end(session.id, reply));

// Calls such as user/saveProfile and user/changePassword answer with cloudUser too, so the client
// has the new state without asking again.
userRead('user/GetCurrentUser', null, cloudUser);

// The two Google calls differ only in the kind of token they exchange for a Google user. If that
// yields null, signInByGoogle refuses.
openAction(
  'user/googleSignInWithIdToken',
  null,
  Type.Object({ idToken: Line(5000), queryString: Campaign }),
  async (context, body) => signInByGoogle(context, await context.google.byIdToken(body.idToken), body.queryString),
);

openAction(
  'user/googleSignInWithAccessToken',
  null,
  Type.Object({ accessToken: Line(5000), queryString: Campaign }),
  async (context, body) =>
    signInByGoogle(context, await context.google.byAccessToken(body.accessToken), body.queryString),
);

function signInByGoogle(context: OpenContext, google: GoogleUser | null, campaign: string) {
  if (!google) throw new Refusal('Can-Not-Sign-In-Google');
  const email = addressOf(google.email);
  const user = findUser(context.accounts, email);
  // Somebody may have signed up with an address that is not his or hers, and would then share the account.
  refuse(user && !user.emailConfirmed && 'User-Already-Exists');
  // A new account starts with its mail address confirmed, because it came from Google. No phone or
  // password is inserted, so user/changePassword has to cope with accounts that have no old
  // password.
  const id =
    user?.id ??
    context.accounts.get<{ id: number }>(
      'INSERT INTO user (email, emailConfirmed, name, campaign, createdAt) VALUES (?, 1, ?, ?, ?) RETURNING id',
      email,
      google.name.slice(0, 30),
      campaign,
      new Date().toISOString(),
    )!.id;
  return signIn(context, id);
}

/** Once an account has a confirmed address, the other one doesn't count: it may be mistyped, or a stranger's. */
function userToReset(accounts: Database, address: string): number | undefined {
  // An unknown address and one that doesn't count both give undefined, so callers can't tell them
  // apart.
  const user = findUser(accounts, address);
  if (!user) return undefined;
  // An unconfirmed address yields 0 or null here and is filtered out. With neither confirmed,
  // either address may reset; with only the mail address confirmed, the phone may not.
  const confirmed = [user.emailConfirmed && user.email, user.phoneConfirmed && user.phone].filter(Boolean);
  return confirmed.length === 0 || confirmed.includes(address) ? user.id : undefined;
}

openAction(
  'user/sendResetPasswordCode',
  null,
  Type.Object({ emailOrPhone: Line(200, 1), ...Captcha }),
  (context, body) => {
    const { accounts, captchas, codes } = context;
    captchas.check(body);
    const address = addressOf(body.emailOrPhone);
    // Counted before the user is looked up, so known and unknown addresses meet the same limits.
    countMessage(context, address);
    const userId = userToReset(accounts, address);
    const code = randomDigits(6);
    // The same for an unknown address, but nothing is sent: nobody learns here who has an account.
    codes.reset.put(address, code, codeSeconds, { userId });
    if (userId) sendCode(context, address, code);
    return codeSeconds;
  },
);

// In the update, IS gives 0 for a missing address. With = it would give NULL, and 0 OR NULL would
// put NULL in the confirmed column.
openAction(
  'user/resetPassword',
  null,
  Type.Object({ emailOrPhone: Line(200), code: Code, password: Password, ...Captcha }),
  async (context, body) => {
    const { accounts, captchas, codes, sessions } = context;
    captchas.check(body);
    // Comes before the code is used, so a weak password doesn't cost the user the code.
    refuseWeak(body.password, context);
    const address = addressOf(body.emailOrPhone);
    const { userId } = codes.reset.use(address, body.code);
    // No userId means that the code was stored for an address without a matching account. The
    // second look-up catches a change since then, such as the other address having been confirmed.
    if (!userId || userToReset(accounts, address) !== userId) throw new Refusal('Wrong-Code');
    // Who has the code reads the address's messages: it is confirmed as well.
    accounts.run(
      `UPDATE user SET passwordHash = ?1, emailConfirmed = emailConfirmed OR email IS ?2,
        phoneConfirmed = phoneConfirmed OR phone IS ?2 WHERE id = ?3`,
      await hashPassword(body.password),
      address,
      userId,
    );
    // Nobody is signed in during a reset, so there is no session to spare, unlike in
    // user/changePassword.
    sessions.endOthers(userId, null);
  },
);

// The remaining times come from the same stores, under the same user id, that the send calls below
// fill, so a reloaded page can take up its countdown again.
userRead('user/GetVerificationData', null, ({ accounts, codes, user }) => {
  const { email, phone, emailConfirmed, phoneConfirmed } = readUser(accounts, user.id);
  return {
    email: email ?? '',
    phone: phone ?? '',
    emailConfirmed: emailConfirmed === 1,
    phoneConfirmed: phoneConfirmed === 1,
    remainingEmail: codes.email.remaining(String(user.id)),
    remainingPhone: codes.phone.remaining(String(user.id)),
  };
});

/** The two kinds of address are verified, and removed, in the same way. */
const channels = [
  {
    column: 'email',
    schema: Email,
    send: 'user/SendVerificationEmail',
    verify: 'user/VerifyEmail',
    remove: 'user/removeEmail',
  },
  {
    column: 'phone',
    schema: Phone,
    send: 'user/SendVerificationSms',
    verify: 'user/VerifyPhone',
    remove: 'user/removePhone',
  },
] as const;

// Registers three calls for each kind of address. The column names become part of the SQL text, so
// they must come from the constants above and never from a request.
for (const { column, schema, send, verify, remove } of channels) {
  // The const assertion keeps the exact column names as the type, so that stored[confirmedColumn]
  // can be checked.
  const confirmedColumn = `${column}Confirmed` as const;

  userAction(send, null, Type.Object({ [column]: schema }), (context, body) => {
    const { accounts, codes, user } = context;
    const address = addressOf((body as Record<string, string>)[column]);
    // The pattern for mail addresses lets an empty string through, but there is nowhere to send a
    // code then.
    refuse(!address && 'Invalid-Data');
    const stored = readUser(accounts, user.id);
    refuseTaken(accounts, user.id, address);
    // A confirmed address changes on the profile, which asks for a code sent to it.
    refuse(stored[confirmedColumn] && stored[column] !== address && 'Change-Email-Phone-Hint');
    // Sending another code to the address already stored needs no fresh sign-in; only a different
    // address does.
    if (stored[column] !== address) refuseStale(context);
    countMessage(context, address);
    // The address is stored before it is verified. Its confirmed flag can stay as it is: a
    // confirmed address can only be the same one here, and a different one got this far only
    // because the flag was 0.
    accounts.run(`UPDATE user SET ${column} = ? WHERE id = ?`, address, user.id);
    const code = randomDigits(6);
    // The address is kept with the code, so that verifying confirms the address the code was sent
    // to and no other.
    codes[column].put(String(user.id), code, codeSeconds, { address });
    sendCode(context, address, code);
    return codeSeconds;
  });

  // If the address has changed meanwhile, the update matches no row, and the answer still shows
  // the address as unconfirmed.
  userAction(verify, null, Type.Object({ code: Code }), (context, { code }) => {
    const { accounts, codes, user } = context;
    const { address } = codes[column].use(String(user.id), code);
    // The address may have been changed since the code was sent.
    accounts.run(`UPDATE user SET ${confirmedColumn} = 1 WHERE id = ? AND ${column} = ?`, user.id, address);
    return cloudUser(context);
  });

  userAction(remove, null, null, (context) => {
    const { accounts, user } = context;
    const stored = readUser(accounts, user.id);
    // Both addresses must be there before one can go, so the account keeps a way to be reached.
    refuse((!stored.email || !stored.phone) && 'Last-Address');
    refuse(stored[confirmedColumn] && 'Change-Email-Phone-Hint');
    // The flag needs no reset, as a confirmed address was refused above.
    accounts.run(`UPDATE user SET ${column} = NULL WHERE id = ?`, user.id);
    return cloudUser(context);
  });
}

// needOldPassword tells the client which way user/changePassword will go, and allowChangeAgentCode
// mirrors the rule in user/saveProfile that an agent code, once set, stays.
userRead('user/getProfile', null, ({ accounts, user }) => {
  const stored = readUser(accounts, user.id);
  const agent = findAgent(accounts, user.id);
  return {
    name: stored.name,
    firstName: stored.firstName,
    lastName: stored.lastName,
    email: stored.email ?? '',
    phone: stored.phone ?? '',
    emailConfirmed: stored.emailConfirmed === 1,
    phoneConfirmed: stored.phoneConfirmed === 1,
    profileImage: imageAddress(stored.image),
    emptyProfileImage: emptyImage,
    needOldPassword: stored.passwordHash !== null,
    autoLogout: stored.autoLogout,
    agentActivated: agent?.approved === 1,
    agentCode: stored.agentCode,
    allowChangeAgentCode: stored.agentCode === '',
    useOtp: stored.useOtp === 1,
  };
});

/**
 * Stands for a PIN that is left unchanged. In user/saveProfile 1234 is hashed and stored, ****
 * keeps the stored hash, and an empty string removes it.
 */
const keptPin = '****';

userAction(
  'user/saveProfile',
  null,
  Type.Object({
    name: Line(30, 3),
    firstName: Line(50),
    lastName: Line(70),
    email: Email,
    phone: Phone,
    autoLogout: Type.Union([0, 5, 10, 15, 20, 30].map((minutes) => Type.Literal(minutes))),
    image: Line(400_000),
    imageChanged: Type.Boolean(),
    changeKey: Line(50),
    privacyPin: Type.String({ pattern: '^([0-9]{4}|\\*{4}|)$' }),
    agentCode: Line(6),
    useOtp: Type.Boolean(),
  }),
  async (context, body) => {
    const { accounts, codes, user } = context;
    const stored = readUser(accounts, user.id);
    const [email, phone] = [addressOf(body.email) || null, body.phone];
    // Clearing the mail address counts as a change as well, since null differs from the stored
    // address.
    const [newEmail, newPhone] = [email !== stored.email, phone !== stored.phone];
    if ((newEmail && stored.emailConfirmed) || (newPhone && stored.phoneConfirmed)) {
      // In changeKeys the code is the key that user/getChangeKey returned. Without a stored key
      // this compares undefined with a string, which is refused.
      refuse(codes.changeKeys.peek(String(user.id))?.code !== body.changeKey && 'Change-Email-Phone-Hint');
    }
    // Clearing the mail address opens no new way in, so it needs no fresh sign-in. The phone can't
    // be empty, so any change of it does.
    if ((newEmail && email) || newPhone) refuseStale(context);
    refuseTaken(accounts, user.id, email, phone);
    const agent = findAgent(accounts, user.id);
    // A stored agent code wins and the one in the body is ignored. Otherwise a code that
    // knownAgent doesn't return, or the user's own, is refused, while an empty one passes.
    const newAgentCode = stored.agentCode ? '' : body.agentCode;
    const agentCode = stored.agentCode || knownAgent(accounts, newAgentCode);
    refuse(newAgentCode && (!agentCode || agentCode === agent?.code) && 'Wrong-Code');
    // Null removes the picture, but only if imageChanged is set; otherwise the update writes the
    // stored one back.
    const image = body.image ? readJpeg(body.image, 200_000) : null;
    // Null for an empty PIN and for the mark alike; the update tells the two apart.
    const pinHash = body.privacyPin && body.privacyPin !== keptPin ? await hashPassword(body.privacyPin) : null;
    // Values are bound by position, so their order must follow the columns. A changed address
    // loses its confirmed flag even when a change key allowed the change, and has to be verified
    // anew.
    accounts.run(
      `UPDATE user SET name = ?, firstName = ?, lastName = ?, email = ?, phone = ?, emailConfirmed = ?,
        phoneConfirmed = ?, autoLogout = ?, image = ?, privacyPinHash = ?, agentCode = ?, useOtp = ? WHERE id = ?`,
      body.name,
      // Checked names stay as they are.
      agent?.approved ? stored.firstName : body.firstName,
      agent?.approved ? stored.lastName : body.lastName,
      email,
      phone,
      newEmail ? 0 : stored.emailConfirmed,
      newPhone ? 0 : stored.phoneConfirmed,
      body.autoLogout,
      body.imageChanged ? image : stored.image,
      body.privacyPin === keptPin ? stored.privacyPinHash : pinHash,
      agentCode,
      Number(body.useOtp),
      user.id,
    );
    return cloudUser(context);
  },
);

userAction(
  'user/changePassword',
  null,
  Type.Object({ oldPassword: Password, newPassword: Password }),
  async (context, body) => {
    const { accounts, sessions, session, user } = context;
    // An account without a password, such as one made through Google, has no old one to check, so
    // a fresh sign-in or a change key takes its place.
    if (readUser(accounts, user.id).passwordHash) await checkPassword(context, body.oldPassword);
    else refuseStale(context);
    refuseWeak(body.newPassword, context);
    accounts.run('UPDATE user SET passwordHash = ? WHERE id = ?', await hashPassword(body.newPassword), user.id);
    // The session that made the change goes on; the user's others end.
    sessions.endOthers(user.id, session.id);
    return cloudUser(context);
  },
);

userAction('user/sendChangeEmailOrPhoneVerificationCode', null, null, (context) => {
  const { accounts, codes, user } = context;
  // The code goes to an address that the account already has, not to the new one, which this call
  // doesn't even receive.
  const address = ownAddress(readUser(accounts, user.id));
  countMessage(context, address);
  const code = randomDigits(6);
  codes.change.put(String(user.id), code, codeSeconds, null);
  sendCode(context, address, code);
  return codeSeconds;
});

userAction('user/getChangeKey', null, Type.Object({ code: Code }), ({ codes, session, user }, { code }) => {
  codes.change.use(String(user.id), code);
  const key = randomKey();
  // The key takes the place of the code in this store: user/saveProfile compares the key itself,
  // refuseStale the session id kept with it.
  codes.changeKeys.put(String(user.id), key, changeKeySeconds, { sessionId: session.id });
  return { key };
});

userQuery(
  'user/checkPrivacyPin',
  null,
  Type.Object({ pin: Line(4) }),
  async ({ accounts, attempts, user }, { pin }) => {
    // Counted before the comparison, so guesses sent at the same time count as well. Four digits
    // allow only 10,000 PINs, which makes the limit of 5 matter.
    attempts.count(`pin ${user.id}`, 5);
    const fits = await passwordFits(readUser(accounts, user.id).privacyPinHash, pin);
    if (fits) attempts.forget(`pin ${user.id}`);
    return fits;
  },
);

userQuery('user/getAllCities', null, null, () => provinces);
