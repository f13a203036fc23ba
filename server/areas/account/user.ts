import type { Body } from '../../../common/calls/described';
import { addressOf } from '../../../common/phone';
import { provinces } from '../../../common/provinces';
import { userAction, userQuery, userRead, type UserContext } from '../../http/calls';
import { readJpeg } from '../../http/jpeg';
import { refuse } from '../../http/refusal';
import { keptWhole } from '../../records/kept-whole';
import {
  codeSeconds,
  countMessage,
  randomDigits,
  randomKey,
  sendCode,
  sendOwnCode,
  takeBackMessage,
  tellNamesakes,
  tellOwner,
  useCode,
} from '../../signin/codes';
import { renewAddresses } from '../../signin/members';
import { hashPassword, passwordFits } from '../../signin/passwords';
import { OpenedBy } from '../../signin/sessions';
import {
  areConfirmed,
  checkPassword,
  cloudUser,
  confirmAddress,
  emptyImage,
  findAgent,
  hasChangeKey,
  imageAddress,
  knownAgent,
  readUser,
  refuseStale,
  refuseTaken,
  refuseWeak,
  setPassword,
  trustedAddresses,
  trustTime,
  type User,
} from '../../signin/users';
import { clock } from '../../store/clock';
import type { Database } from '../../store/database';

/** For so many seconds after a right code was typed, changes are allowed. */
const changeKeySeconds = 30 * 60;

userAction('user/showPassword', null, async (context, { password }) => {
  await checkPassword(context, password);
  return () => context.sessions.refresh(context.session.id);
});

/**
 * Refuses another address in place of a confirmed one also to who knows the password only. For one beside it no code can be
 * asked for, as the confirmed one may be lost: it has to wait until it is trusted.
 */
function refuseNewAddress(context: UserContext, confirmed: string | null): void {
  refuse(confirmed && !hasChangeKey(context) && 'Change-Email-Phone-Hint');
  refuseStale(context);
}

userRead('user/GetCurrentUser', null, cloudUser);

userRead('user/GetVerificationData', null, ({ accounts, codes, user }) => {
  const stored = readUser(accounts, user.id);
  // A code to an address that was changed meanwhile confirms nothing any more, so a new one can be asked for at once.
  const remaining = (column: 'email' | 'phone') => {
    const sent = codes[column].peek(String(user.id));
    return sent?.data.address === stored[column] ? codes[column].remaining(String(user.id)) : 0;
  };
  return {
    email: stored.email ?? '',
    phone: stored.phone ?? '',
    ...areConfirmed(stored),
    remainingEmail: remaining('email'),
    remainingPhone: remaining('phone'),
    remainingChange: codes.change.remaining(String(user.id)),
  };
});

/** The two kinds of address are verified, and removed, in the same way. */
const channels = [
  {
    column: 'email',
    confirmed: 'confirmedEmail',
    send: 'user/SendVerificationEmail',
    verify: 'user/VerifyEmail',
    remove: 'user/removeEmail',
  },
  {
    column: 'phone',
    confirmed: 'confirmedPhone',
    send: 'user/SendVerificationSms',
    verify: 'user/VerifyPhone',
    remove: 'user/removePhone',
  },
] as const;

for (const { column, confirmed, send, verify, remove } of channels) {
  userAction(send, null, (context, body) => {
    const { accounts, codes, user } = context;
    const address = addressOf((body as Record<string, string>)[column]);
    refuse(!address && 'Invalid-Data');
    const stored = readUser(accounts, user.id);
    refuseTaken(accounts, user.id, address);
    if (![stored[column], stored[confirmed]].includes(address)) refuseNewAddress(context, stored[confirmed]);
    countMessage(context, address);
    accounts.run(`UPDATE user SET ${column} = ? WHERE id = ?`, address, user.id);
    const code = randomDigits(6);
    codes[column].put(String(user.id), code, codeSeconds, { address });
    sendCode(context, address, code, 'Code-For-Address');
    return codeSeconds;
  });

  userAction(verify, null, (context, { code }) => {
    const { accounts, codes, session, sessions, user } = context;
    const { address } = useCode(context, codes[column], String(user.id), code);
    takeBackMessage(context);
    const stored = readUser(accounts, user.id);
    // The address may have been changed after the code was sent.
    refuse(stored[column] !== address && 'Code-Expired');
    if (stored[confirmed] === address) return cloudUser(context);
    refuseTaken(accounts, user.id, address);
    const replaced = stored[confirmed];
    const isNew = sessions.openedBy(session.id) === OpenedBy.SignUp;
    const older = isNew ? [] : trustedAddresses(stored).filter((one) => one !== replaced);
    // One that takes the place of a confirmed address was given with a code already. A code that came at the sign-in
    // doesn't count: somebody else may sit there by now.
    const isProved = older.length === 0 || replaced || hasChangeKey(context);
    const trustedFrom = isProved ? 0 : clock.time() + trustTime;
    tellNamesakes(context, user.id, address);
    confirmAddress(accounts, user.id, address, trustedFrom);
    tellOwner(context, older, 'New-Address-Message', address);
    if (replaced) tellOwner(context, [replaced], 'Address-Shut-Out-Message', replaced);
    if (!isProved) {
      sessions.noteAddress(session.id, trustedFrom);
      tellOwner(context, [address], 'Address-Not-Trusted-Yet');
    }
    return cloudUser(context);
  });

  userAction(remove, null, null, (context) => {
    const { accounts, user } = context;
    const stored = readUser(accounts, user.id);
    const isConfirmed = stored[confirmed] !== null && stored[column] === stored[confirmed];
    refuse(isConfirmed && !hasChangeKey(context) && 'Change-Email-Phone-Hint');
    const isLast = isConfirmed
      ? trustedAddresses(stored).every((address) => address === stored[confirmed])
      : !stored[confirmed] && (!stored.email || !stored.phone);
    refuse(isLast && 'Last-Address');
    // An address that was to be replaced stays. A confirmed one goes, for its phone may be stolen.
    const next = isConfirmed ? null : stored[confirmed];
    accounts.run(`UPDATE user SET ${column} = ?1, ${confirmed} = ?1 WHERE id = ?2`, next, user.id);
    renewAddresses(accounts, user.id, isConfirmed ? stored[confirmed] : null);
    if (isConfirmed) tellRemoved(context, stored, stored[confirmed]!);
    return cloudUser(context);
  });
}

function tellRemoved(context: UserContext, before: User, address: string): void {
  const others = trustedAddresses(before).filter((one) => one !== address);
  tellOwner(context, others, 'Address-Removed-Message', address);
  tellOwner(context, [address], 'Address-Shut-Out-Message', address);
}

const keptProfile = keptWhole(({ db }: { db: Database }, userId: number) =>
  db.get('SELECT name, firstName, lastName, email, phone, autoLogout, useOtp FROM user WHERE id = ?', userId),
);

userRead('user/getProfile', null, ({ accounts, user }) => {
  const stored = readUser(accounts, user.id);
  const agent = findAgent(accounts, user.id);
  return {
    name: stored.name,
    firstName: stored.firstName,
    lastName: stored.lastName,
    email: stored.email ?? '',
    phone: stored.phone ?? '',
    ...areConfirmed(stored),
    profileImage: imageAddress(stored.image),
    emptyProfileImage: emptyImage,
    needOldPassword: stored.passwordHash !== null,
    autoLogout: stored.autoLogout,
    agentActivated: agent?.approved === 1,
    agentCode: stored.agentCode,
    allowChangeAgentCode: stored.agentCode === '',
    useOtp: stored.useOtp === 1,
    stateMark: keptProfile.mark({ db: accounts }, user.id),
  };
});

const keptPin = '****';

userAction('user/saveProfile', null, async (context, body) => {
  const pinHash = body.privacyPin && body.privacyPin !== keptPin ? await hashPassword(body.privacyPin) : null;
  return () => saveProfile(context, body, pinHash);
});

function saveProfile(context: UserContext, body: Body<'user/saveProfile'>, pinHash: string | null) {
  const { accounts, user } = context;
  const stored = readUser(accounts, user.id);
  // Who empties the box of an address that waits takes the change back.
  const email = addressOf(body.email) || (stored.email === stored.confirmedEmail ? null : stored.confirmedEmail);
  const phone = body.phone || stored.phone;
  const newEmail = ![stored.email, stored.confirmedEmail].includes(email);
  const newPhone = ![stored.phone, stored.confirmedPhone].includes(phone);
  if (newEmail) refuseNewAddress(context, stored.confirmedEmail);
  if (newPhone) refuseNewAddress(context, stored.confirmedPhone);
  const endsCodes = stored.useOtp === 1 && !body.useOtp;
  if (endsCodes) refuseStale(context);
  // A number that is being replaced may be lost, and the new one mistyped.
  const hasOther = stored.confirmedPhone && phone === stored.confirmedPhone;
  refuse(stored.confirmedEmail && !email && !hasOther && 'Verify-Mobile-First');
  refuseTaken(accounts, user.id, newEmail ? email : null, newPhone ? phone : null);
  const agent = findAgent(accounts, user.id);
  const newAgentCode = stored.agentCode ? '' : body.agentCode;
  const agentCode = stored.agentCode || knownAgent(accounts, newAgentCode);
  refuse(newAgentCode && (!agentCode || agentCode === agent?.code) && 'Wrong-Code');
  const image = body.image ? readJpeg(body.image, 200_000) : null;
  const sql = `UPDATE user SET name = ?, firstName = ?, lastName = ?, email = ?, phone = ?, confirmedEmail = ?,
    autoLogout = ?, image = ?, privacyPinHash = ?, agentCode = ?, useOtp = ? WHERE id = ?`;
  const values = [
    body.name,
    // An approved agent's names were checked, so they stay as they are.
    agent?.approved ? stored.firstName : body.firstName,
    agent?.approved ? stored.lastName : body.lastName,
    email,
    phone,
    email && stored.confirmedEmail,
    body.autoLogout,
    body.imageChanged ? image : stored.image,
    body.privacyPin === keptPin ? stored.privacyPinHash : pinHash,
    agentCode,
    Number(body.useOtp),
    user.id,
  ];
  const save = () => {
    accounts.run(sql, ...values);
    const removed = email ? null : stored.confirmedEmail;
    renewAddresses(accounts, user.id, removed);
    if (removed) tellRemoved(context, stored, removed);
    if (endsCodes) tellOwner(context, trustedAddresses(stored), 'Codes-Ended-Message');
    return cloudUser(context);
  };
  return keptProfile.save({ db: accounts }, body.stateMark, save, user.id);
}

userAction('user/changePassword', null, async (context, body) => {
  const { accounts, reply, request, sessions, session, user } = context;
  if (readUser(accounts, user.id).passwordHash) await checkPassword(context, body.oldPassword);
  else refuseStale(context);
  refuseWeak(body.newPassword, context);
  const passwordHash = await hashPassword(body.newPassword);
  return () => {
    // An address that was confirmed in another session may be a thief's who has learned the old password.
    setPassword(accounts, user.id, passwordHash, sessions.notedAddress(session.id));
    sessions.endOthers(user.id, session.id);
    sessions.renew(session.id, request, reply);
    tellOwner(context, trustedAddresses(readUser(accounts, user.id)), 'New-Password-Message');
    return cloudUser(context);
  };
});

userAction('user/sendChangeEmailOrPhoneVerificationCode', null, (context) => {
  const { accounts, codes, user } = context;
  const code = randomDigits(6);
  const stored = readUser(accounts, user.id);
  sendOwnCode(context, stored, code, 'Code-For-Change');
  codes.change.put(String(user.id), code, codeSeconds, null);
  return codeSeconds;
});

/** The key is a secret that nothing keeps, so this is no action, whose answer could be told again. */
userQuery('user/getChangeKey', null, (context, { code }) => {
  const { codes, session, user } = context;
  useCode(context, codes.change, String(user.id), code);
  takeBackMessage(context);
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
