import { addressOf } from '../../../common/phone';
import { provinces } from '../../../common/provinces';
import { userAction, userQuery, userRead, type UserContext } from '../../http/calls';
import { readJpeg } from '../../http/jpeg';
import { refuse } from '../../http/refusal';
import { codeSeconds, countMessage, randomDigits, randomKey, sendCode, sendOwnCode } from '../../signin/codes';
import { hashPassword, passwordFits } from '../../signin/passwords';
import {
  checkPassword,
  cloudUser,
  emptyImage,
  findAgent,
  imageAddress,
  keptAddress,
  knownAgent,
  readUser,
  refuseTaken,
  refuseWeak,
} from '../../signin/users';

/** For so many seconds after a right code was typed, changes are allowed. */
const changeKeySeconds = 30 * 60;

/**
 * Refuses a new way into the account, an address or a first password, to a session that has not proved itself of late:
 * whoever finds one open would else make the account his own.
 */
function refuseStale({ codes, session, sessions, user }: UserContext): void {
  const hasChangeKey = codes.changeKeys.peek(String(user.id))?.data.sessionId === session.id;
  refuse(!hasChangeKey && !sessions.isFresh(session.id) && 'Sign-In-Again');
}

userRead('user/GetCurrentUser', null, cloudUser);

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
    send: 'user/SendVerificationEmail',
    verify: 'user/VerifyEmail',
    remove: 'user/removeEmail',
  },
  {
    column: 'phone',
    send: 'user/SendVerificationSms',
    verify: 'user/VerifyPhone',
    remove: 'user/removePhone',
  },
] as const;

for (const { column, send, verify, remove } of channels) {
  const confirmedColumn = `${column}Confirmed` as const;

  userAction(send, null, (context, body) => {
    const { accounts, codes, user } = context;
    const address = addressOf((body as Record<string, string>)[column]);
    refuse(!address && 'Invalid-Data');
    const stored = readUser(accounts, user.id);
    refuseTaken(accounts, user.id, address);
    // A confirmed address changes on the profile, which asks for a code sent to it.
    refuse(stored[confirmedColumn] && stored[column] !== address && 'Change-Email-Phone-Hint');
    if (stored[column] !== address) refuseStale(context);
    countMessage(context, address);
    accounts.run(`UPDATE user SET ${column} = ? WHERE id = ?`, address, user.id);
    const code = randomDigits(6);
    codes[column].put(String(user.id), code, codeSeconds, { address });
    sendCode(context, address, code);
    return codeSeconds;
  });

  userAction(verify, null, (context, { code }) => {
    const { accounts, codes, user } = context;
    const { address } = codes[column].use(String(user.id), code);
    refuseTaken(accounts, user.id, address);
    // Confirms nothing if the address was changed after the code was sent.
    accounts.run(`UPDATE user SET ${confirmedColumn} = 1 WHERE id = ? AND ${column} = ?`, user.id, address);
    return cloudUser(context);
  });

  userAction(remove, null, null, (context) => {
    const { accounts, user } = context;
    const stored = readUser(accounts, user.id);
    refuse((!stored.email || !stored.phone) && 'Last-Address');
    refuse(stored[confirmedColumn] && 'Change-Email-Phone-Hint');
    accounts.run(`UPDATE user SET ${column} = NULL WHERE id = ?`, user.id);
    return cloudUser(context);
  });
}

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

const keptPin = '****';

userAction('user/saveProfile', null, async (context, body) => {
  const { accounts, codes, user } = context;
  const stored = readUser(accounts, user.id);
  const [email, phone] = [addressOf(body.email) || null, body.phone];
  const [newEmail, newPhone] = [email !== stored.email, phone !== stored.phone];
  if ((newEmail && stored.emailConfirmed) || (newPhone && stored.phoneConfirmed)) {
    refuse(codes.changeKeys.peek(String(user.id))?.code !== body.changeKey && 'Change-Email-Phone-Hint');
  }
  if ((newEmail && email) || newPhone) refuseStale(context);
  refuseTaken(accounts, user.id, newEmail ? email : null, newPhone ? phone : null);
  const agent = findAgent(accounts, user.id);
  const newAgentCode = stored.agentCode ? '' : body.agentCode;
  const agentCode = stored.agentCode || knownAgent(accounts, newAgentCode);
  refuse(newAgentCode && (!agentCode || agentCode === agent?.code) && 'Wrong-Code');
  const image = body.image ? readJpeg(body.image, 200_000) : null;
  const { formerAddress, formerUntil } = keptAddress(stored, email);
  const pinHash = body.privacyPin && body.privacyPin !== keptPin ? await hashPassword(body.privacyPin) : null;
  accounts.run(
    `UPDATE user SET name = ?, firstName = ?, lastName = ?, email = ?, phone = ?, emailConfirmed = ?,
        phoneConfirmed = ?, formerAddress = ?, formerUntil = ?, autoLogout = ?, image = ?, privacyPinHash = ?,
        agentCode = ?, useOtp = ? WHERE id = ?`,
    body.name,
    // An approved agent's names were checked, so they stay as they are.
    agent?.approved ? stored.firstName : body.firstName,
    agent?.approved ? stored.lastName : body.lastName,
    email,
    phone,
    newEmail ? 0 : stored.emailConfirmed,
    newPhone ? 0 : stored.phoneConfirmed,
    formerAddress,
    formerUntil,
    body.autoLogout,
    body.imageChanged ? image : stored.image,
    body.privacyPin === keptPin ? stored.privacyPinHash : pinHash,
    agentCode,
    Number(body.useOtp),
    user.id,
  );
  return cloudUser(context);
});

userAction('user/changePassword', null, async (context, body) => {
  const { accounts, sessions, session, user } = context;
  if (readUser(accounts, user.id).passwordHash) await checkPassword(context, body.oldPassword);
  else refuseStale(context);
  refuseWeak(body.newPassword, context);
  accounts.run('UPDATE user SET passwordHash = ? WHERE id = ?', await hashPassword(body.newPassword), user.id);
  sessions.endOthers(user.id, session.id);
  return cloudUser(context);
});

userAction('user/sendChangeEmailOrPhoneVerificationCode', null, (context) => {
  const { accounts, codes, user } = context;
  const code = randomDigits(6);
  sendOwnCode(context, readUser(accounts, user.id), code);
  codes.change.put(String(user.id), code, codeSeconds, null);
  return codeSeconds;
});

/** The key is a secret that nothing keeps, so this is no action, whose answer could be told again. */
userQuery('user/getChangeKey', null, ({ codes, session, user }, { code }) => {
  codes.change.use(String(user.id), code);
  const key = randomKey();
  codes.changeKeys.put(String(user.id), key, changeKeySeconds, { sessionId: session.id });
  return { key };
});

userQuery('user/checkPrivacyPin', null, async ({ accounts, attempts, user }, { pin }) => {
  attempts.count(`pin ${user.id}`, 5);
  const fits = await passwordFits(readUser(accounts, user.id).privacyPinHash, pin);
  if (fits) attempts.forget(`pin ${user.id}`);
  return fits;
});

userQuery('user/getAllCities', null, null, () => provinces);
