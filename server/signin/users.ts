import { madeText } from '../../common/localization/message';
import { build } from '../../common/version';
import { isStrongPassword } from '../../common/password';
import { addressOf } from '../../common/phone';
import type { OpenContext, UserContext } from '../http/calls';
import { refuse, Refusal } from '../http/refusal';
import { clock } from '../store/clock';
import type { Database } from '../store/database';
import { translators } from '../texts';
import { passwordFits } from './passwords';

export interface User {
  id: number;
  email: string | null;
  phone: string | null;
  emailConfirmed: number;
  phoneConfirmed: number;
  /** The last address that was confirmed, for `ownAddresses`; null for who never had one. */
  formerAddress: string | null;
  /** The time until which it counts as the user's, in milliseconds. */
  formerUntil: number;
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

/** Whose the address is; while it is nobody's, those who gave it, the first ones first. */
export function usersOf(accounts: Database, address: string): User[] {
  const sql = `SELECT * FROM user WHERE email = ?1 OR phone = ?1
    OR (formerAddress = ?1 AND NOT emailConfirmed AND NOT phoneConfirmed) ORDER BY id`;
  const users = accounts.all<User>(sql, addressOf(address));
  const owner = users.find((user) => ownAddresses(user).includes(addressOf(address)));
  return owner ? [owner] : users;
}

export function confirmedAddresses({ email, emailConfirmed, phone, phoneConfirmed }: User): string[] {
  return [emailConfirmed ? email : null, phoneConfirmed ? phone : null].filter((address) => address !== null);
}

/** A mistyped number is noticed by then, and one that was given up doesn't belong to somebody else yet. */
const formerTime = 30 * 24 * 60 * 60 * 1000;

/**
 * The addresses that are the user's for certain: codes go there, also for a new password, and nobody else can take them.
 * Who replaces the only one keeps it for a while, until a new one is confirmed: with a slip in that, the account would be
 * out of reach. Later the old one still names the account beside its password, as long as nobody else has confirmed it.
 */
export function ownAddresses(user: User): string[] {
  const confirmed = confirmedAddresses(user);
  const { formerAddress: former, formerUntil } = user;
  if (confirmed.length > 0 || !former) return confirmed;
  return clock.time() < formerUntil || [user.email, user.phone].includes(former) ? [former] : [];
}

/** What `ownAddresses` needs to know of a user whose addresses are about to change. */
export function keptAddress(user: User, newEmail: string | null): Pick<User, 'formerAddress' | 'formerUntil'> {
  const last = confirmedAddresses(user).at(-1);
  if (!last) return user;
  // A mail address can be removed, not only replaced: it may be that of a firm that the user has left.
  const isRemoved = !user.phoneConfirmed && !newEmail;
  return { formerAddress: last, formerUntil: isRemoved ? 0 : clock.time() + formerTime };
}

/**
 * Who may set a new password by a code to the address. Once an address has proved to be the user's, one that hasn't
 * doesn't count: it may be mistyped, or a stranger's.
 */
export function userToReset(accounts: Database, address: string): number | undefined {
  return usersOf(accounts, address).find((user) => {
    const isNew = confirmedAddresses(user).length === 0 && user.formerAddress === null;
    return isNew || ownAddresses(user).includes(address);
  })?.id;
}

export function readUser(accounts: Database, id: number): User {
  return accounts.get<User>('SELECT * FROM user WHERE id = ?', id)!;
}

/**
 * Where the codes go of a user whose password or session has been shown: to all confirmed addresses, for one of them may
 * be lost. Without any, to the phone first, and to the address that was confirmed before; but to no other account's.
 */
export function addressesOf(accounts: Database, user: User): string[] {
  const confirmed = confirmedAddresses(user);
  if (confirmed.length > 0) return confirmed;
  const given = new Set([(user.phone ?? user.email)!, ...ownAddresses(user)]);
  return [...given].filter((address) => usersOf(accounts, address).some(({ id }) => id === user.id));
}

/** Refuses an address that belongs to another account. */
export function refuseTaken(accounts: Database, userId: number, ...addresses: (string | null)[]): void {
  for (const address of addresses) {
    const [other] = address ? usersOf(accounts, address) : [];
    refuse(other && other.id !== userId && ownAddresses(other).includes(address!) && 'User-Already-Exists');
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

/** For what only the signed-in person may do, and not somebody who found the screen open. */
export async function checkPassword({ accounts, attempts, user }: UserContext, password: string): Promise<void> {
  attempts.count(`password ${user.id}`, 10);
  if (!(await passwordFits(readUser(accounts, user.id).passwordHash, password))) throw new Refusal('Wrong-Password');
  attempts.forget(`password ${user.id}`);
}

/** The signed-in person, as clients know him or her. */
export function cloudUser({ accounts, user: { id } }: UserContext) {
  const user = readUser(accounts, id);
  return {
    id,
    name: user.name,
    profileImage: imageAddress(user.image),
    lastLoginDate: user.lastLoginAt,
    confirmed: (!user.email || user.emailConfirmed === 1) && (!user.phone || user.phoneConfirmed === 1),
    addressConfirmed: confirmedAddresses(user).length > 0,
    formerAddress: ownAddresses(user).find((address) => ![user.email, user.phone].includes(address)) ?? '',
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
