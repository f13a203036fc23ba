import { madeText } from '../../common/localization/message';
import { build } from '../../common/version';
import { isStrongPassword } from '../../common/password';
import { addressOf } from '../../common/phone';
import type { OpenContext, UserContext } from '../http/calls';
import { refuse, Refusal } from '../http/refusal';
import { clock } from '../store/clock';
import type { Database } from '../store/database';
import { translators } from '../texts';
import { renewAddresses } from './members';
import { passwordFits } from './passwords';

export interface User {
  id: number;
  /** The addresses as the user gave them last. */
  email: string | null;
  phone: string | null;
  /** Those that codes have shown to be the user's. Each holds until the one that was given in its place is confirmed. */
  confirmedEmail: string | null;
  confirmedPhone: string | null;
  /** The times from which these open the account without its password; see `trustedAddresses`. */
  emailTrustedFrom: number;
  phoneTrustedFrom: number;
  /** The name that others see. */
  name: string;
  firstName: string;
  lastName: string;
  passwordHash: string | null;
  privacyPinHash: string | null;
  useOtp: number;
  autoLogout: number;
  image: Uint8Array | null;
  /** The sales agent who brought the user. */
  agentCode: string;
  lastLoginAt: string | null;
}

/**
 * Adds a user, whose number is the second, and so one that nobody has had: books name users by their numbers, also those
 * of whom the accounts no longer know since a copy of them was put back.
 */
export function addUser(accounts: Database, user: Partial<User> & { campaign?: string }): number {
  const columns = Object.keys(user);
  const sql = `INSERT INTO user (id, createdAt, ${columns.join(', ')})
    VALUES (max(?, (SELECT ifnull(max(id), 0) + 1 FROM user)), ?${', ?'.repeat(columns.length)}) RETURNING id`;
  const second = Math.floor(clock.time() / 1000);
  return accounts.get<{ id: number }>(sql, second, clock.now().toISOString(), ...Object.values(user))!.id;
}

/**
 * Whose the address is; while it is nobody's, those who gave it, the first ones first. Who has a business comes before who
 * hasn't, for people sign up once more when the first time was broken off.
 */
export function usersOf(accounts: Database, address: string): User[] {
  const sql = `SELECT * FROM user
    WHERE email = ?1 OR phone = ?1 OR confirmedEmail = ?1 OR confirmedPhone = ?1
    ORDER BY id NOT IN (SELECT userId FROM membership WHERE userId IS NOT NULL), id`;
  const users = accounts.all<User>(sql, addressOf(address));
  const owner = users.find((user) => confirmedAddresses(user).includes(addressOf(address)));
  return owner ? [owner] : users;
}

/**
 * The addresses that are the user's for certain: they sign in, codes go there, and nobody else can take them. An address
 * that was only given does none of this beside them, for it may be mistyped, or a stranger's.
 */
export function confirmedAddresses({ confirmedEmail, confirmedPhone }: User): string[] {
  return [confirmedEmail, confirmedPhone].filter((address) => address !== null);
}

/** The milliseconds for which an address waits that somebody has added who has shown no more than the password. */
export const trustTime = 7 * 24 * 60 * 60 * 1000;

/**
 * The confirmed addresses that open the account without its password: codes go there. Who has learned the password can
 * confirm an address of his own, so that one waits for some days, in which the older ones can put it out again.
 */
export function trustedAddresses(user: User): string[] {
  const now = clock.time();
  const trusted = [
    user.emailTrustedFrom <= now ? user.confirmedEmail : null,
    user.phoneTrustedFrom <= now ? user.confirmedPhone : null,
  ].filter((address) => address !== null);
  return trusted.length > 0 ? trusted : confirmedAddresses(user);
}

/** The addresses that are the user's, but have to wait until they are trusted. */
export function waitingAddresses(user: User): string[] {
  const trusted = trustedAddresses(user);
  return confirmedAddresses(user).filter((address) => !trusted.includes(address));
}

/** Whether the mail address or number that the user gave last is confirmed. */
export function areConfirmed(user: User) {
  return {
    emailConfirmed: user.email !== null && user.email === user.confirmedEmail,
    phoneConfirmed: user.phone !== null && user.phone === user.confirmedPhone,
  };
}

/**
 * For somebody who has repeated a code that went to the address. The one that it replaces counts for nothing now, and an
 * account without a business lets it go (see `refuseTaken`).
 */
export function confirmAddress(accounts: Database, userId: number, address: string, trustedFrom = 0): void {
  const { email, confirmedEmail, confirmedPhone } = readUser(accounts, userId);
  const replaced = email === address ? confirmedEmail : confirmedPhone;
  accounts.run(
    `UPDATE user SET confirmedEmail = nullif(confirmedEmail, ?2), confirmedPhone = nullif(confirmedPhone, ?2)
      WHERE id <> ?1 AND ?2 IN (confirmedEmail, confirmedPhone)`,
    userId,
    address,
  );
  accounts.run(
    `UPDATE user SET confirmedEmail = iif(email = ?2, email, confirmedEmail),
        emailTrustedFrom = iif(email = ?2, ?3, emailTrustedFrom),
        confirmedPhone = iif(phone = ?2, phone, confirmedPhone),
        phoneTrustedFrom = iif(phone = ?2, ?3, phoneTrustedFrom) WHERE id = ?1`,
    userId,
    address,
    trustedFrom,
  );
  dropForsaken(accounts, userId, address);
  renewAddresses(accounts, userId, replaced === address ? null : replaced);
}

/**
 * Deletes the accounts of a sign-up that was broken off, when the same person has signed up again and confirms the address:
 * they have no other address, hold nothing, and would only be opened by mistake.
 */
function dropForsaken(accounts: Database, userId: number, address: string): void {
  accounts.run(
    `DELETE FROM user WHERE id IN (
      SELECT other.id FROM user AS other JOIN user AS own ON own.id = ?1 AND other.id <> own.id
        WHERE ?2 IN (other.email, other.phone) AND other.confirmedEmail IS NULL AND other.confirmedPhone IS NULL
          AND ifnull(other.email, own.email) IS own.email AND ifnull(other.phone, own.phone) IS own.phone
          AND NOT EXISTS (SELECT 1 FROM membership WHERE userId = other.id)
          AND NOT EXISTS (SELECT 1 FROM agent WHERE userId = other.id))`,
    userId,
    address,
  );
}

/**
 * Stores a new password. With the old one goes an address that is not trusted yet: it must be confirmed once more. One that
 * waits until `ownFrom` stays.
 */
export function setPassword(accounts: Database, userId: number, passwordHash: string, ownFrom = 0): void {
  const user = readUser(accounts, userId);
  const trusted = trustedAddresses(user);
  const kept = (address: string | null, from: number) =>
    address && (trusted.includes(address) || from === ownFrom) ? address : null;
  const [email, phone] = [
    kept(user.confirmedEmail, user.emailTrustedFrom),
    kept(user.confirmedPhone, user.phoneTrustedFrom),
  ];
  const sql = 'UPDATE user SET passwordHash = ?, confirmedEmail = ?, confirmedPhone = ? WHERE id = ?';
  accounts.run(sql, passwordHash, email, phone, userId);
}

/**
 * Who may set a new password by a code to the address. Older accounts can have businesses and no confirmed address: only
 * the password opens them, for the address may be mistyped. An empty account that gave the same one, mostly in a sign-up
 * that was broken off, doesn't pass for the account with the businesses. Of several empty ones the newest is meant: somebody
 * else may have mistyped the address before.
 */
export function userToReset(accounts: Database, address: string): number | undefined {
  const users = usersOf(accounts, address);
  const owner = users.find((user) => trustedAddresses(user).includes(address));
  if (owner) return owner.id;
  const isInUse = users.some(({ id }) => hasBusiness(accounts, id));
  return isInUse ? undefined : users.findLast((user) => !trustedAddresses(user).length)?.id;
}

export function readUser(accounts: Database, id: number): User {
  return accounts.get<User>('SELECT * FROM user WHERE id = ?', id)!;
}

/**
 * Where the codes go of a user whose password or session has been shown: to all trusted addresses, for one of them may
 * be lost. Without any, to those that the user gave and that are no other account's.
 */
export function addressesOf(accounts: Database, user: User): string[] {
  const trusted = trustedAddresses(user);
  if (trusted.length > 0) return trusted;
  const given = [user.email, user.phone].filter((address) => address !== null);
  return given.filter((address) => usersOf(accounts, address).some(({ id }) => id === user.id));
}

const hasBusiness = (accounts: Database, userId: number): boolean =>
  !!accounts.get('SELECT 1 FROM membership WHERE userId = ?', userId);

/**
 * Refuses an address that belongs to another account. One that holds nothing doesn't keep it from who has a business: mostly
 * it is the same person's, who has signed up twice, and a code must be repeated first.
 */
export function refuseTaken(accounts: Database, userId: number, ...addresses: (string | null)[]): void {
  for (const address of addresses) {
    const [other] = address ? usersOf(accounts, address) : [];
    if (!other || other.id === userId || !confirmedAddresses(other).includes(address!)) continue;
    const isHeld = hasBusiness(accounts, other.id) || !!findAgent(accounts, other.id);
    const refusal = userId ? 'Address-Of-Other-Account' : 'User-Already-Exists';
    refuse((isHeld || !hasBusiness(accounts, userId)) && refusal);
  }
}

export interface Agent {
  approved: number;
  code: string;
  adminComments: string;
  birthDate: string;
  nationalCode: string;
  cardNumber: string;
  iban: string;
  bank: string;
}

/** The user as a sales agent; undefined for who never applied. */
export function findAgent(accounts: Database, userId: number): Agent | undefined {
  return accounts.get('SELECT * FROM agent WHERE userId = ?', userId);
}

/** The code of an agent, if there is one with it. */
export function knownAgent(accounts: Database, code: string): string {
  return accounts.get<{ code: string }>('SELECT code FROM agent WHERE code = ?', addressOf(code))?.code ?? '';
}

export function refuseWeak(password: string, { language }: OpenContext): void {
  const translator = translators[language];
  if (!isStrongPassword(password)) {
    throw new Refusal(madeText(translator.translate('Validation-Password', translator.translate('Password'))));
  }
}

export const hasChangeKey = ({ codes, session, user }: UserContext) =>
  codes.changeKeys.peek(String(user.id))?.data.sessionId === session.id;

/**
 * Refuses what opens the account, its books or their money to others (an address, a first password, a sign-in without
 * its code, the keys of programs, members, the gateway, an agent's payouts) to a session that has not proved itself of
 * late: whoever finds one open would else make them his own.
 * Showing the password is enough, for who has lost the phone to which the codes go could not sign in again.
 */
export function refuseStale(context: UserContext): void {
  if (hasChangeKey(context) || context.sessions.isFresh(context.session.id)) return;
  throw new Refusal(
    readUser(context.accounts, context.user.id).passwordHash ? 'Change-Needs-Password' : 'Sign-In-Again',
  );
}

/** For what only the signed-in person may do, and not somebody who found the screen open. */
export async function checkPassword({ accounts, attempts, user }: UserContext, password: string): Promise<void> {
  attempts.count(`password ${user.id}`, 10);
  if (!(await passwordFits(readUser(accounts, user.id).passwordHash, password))) throw new Refusal('Wrong-Password');
  attempts.forget(`password ${user.id}`);
}

/** The signed-in person, as clients know him or her. */
export function cloudUser({ accounts, user: { id } }: UserContext) {
  const user = readUser(accounts, id);
  const { emailConfirmed, phoneConfirmed } = areConfirmed(user);
  const confirmed = confirmedAddresses(user);
  return {
    id,
    name: user.name,
    profileImage: imageAddress(user.image),
    lastLoginDate: user.lastLoginAt,
    confirmed: (!user.email || emailConfirmed) && (!user.phone || phoneConfirmed),
    addressConfirmed: confirmed.length > 0,
    formerAddress: confirmed.filter((address) => ![user.email, user.phone].includes(address)).join(' / '),
    waitingAddress: waitingAddresses(user).join(' / '),
    mobileRequired: !user.phone,
    privacyPinRequired: user.privacyPinHash !== null,
    autoLogout: user.autoLogout,
    version: build,
  };
}

/** A head and shoulders, for people without a picture. */
export const emptyImage = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24"><path fill="#e4e9f0" d="M0 0h24v24H0z"/>' +
    '<circle cx="12" cy="9.5" r="4" fill="#8a9bb0"/><path fill="#8a9bb0" d="M4 24a8 8 0 0 1 16 0z"/></svg>',
)}`;

/** Pictures of people are small: they travel as their own address, which needs no further request. */
export function imageAddress(image: Uint8Array | null): string {
  return image ? `data:image/jpeg;base64,${Buffer.from(image).toString('base64')}` : emptyImage;
}
