import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { openAccounts } from '../store/accounts';
import { clock } from '../store/clock';
import type { Database } from '../store/database';
import { addressesOf, keptAddress, readUser, refuseTaken, type User, userToReset, usersOf } from './users';

const { now } = clock;
let folder: string;
let accounts: Database;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'ledgora-'));
  accounts = openAccounts(folder);
});
afterEach(() => {
  clock.now = now;
  accounts.close();
  rmSync(folder, { recursive: true });
});

const [mail, newMail, phone, newPhone] = ['sara@firm.example', 'sara@home.example', '09121111111', '09122222222'];
type Addresses = Pick<User, 'email' | 'phone' | 'emailConfirmed' | 'phoneConfirmed'>;
const sara = 1;

function add({ email, phone, emailConfirmed, phoneConfirmed }: Addresses): void {
  accounts.run(
    `INSERT INTO user (email, phone, emailConfirmed, phoneConfirmed, name, createdAt) VALUES (?, ?, ?, ?, '', '')`,
    email,
    phone,
    emailConfirmed,
    phoneConfirmed,
  );
}
const given = (email: string | null, phone: string | null): Addresses => ({
  email,
  phone,
  emailConfirmed: 0,
  phoneConfirmed: 0,
});
const proved = (email: string | null, phone: string | null): Addresses => ({
  email,
  phone,
  emailConfirmed: Number(email !== null),
  phoneConfirmed: Number(phone !== null),
});
/** Saves her profile with new addresses, none of which is confirmed. */
function change(email: string | null, phone: string): void {
  const { formerAddress, formerUntil } = keptAddress(readUser(accounts, sara), email);
  accounts.run(
    `UPDATE user SET email = ?, phone = ?, emailConfirmed = 0, phoneConfirmed = 0, formerAddress = ?, formerUntil = ?
        WHERE id = ${sara}`,
    email,
    phone,
    formerAddress,
    formerUntil,
  );
}
const wait = (days: number) => (clock.now = () => new Date(now().getTime() + days * 86_400_000));

/** What can be done with each address: sign in with her password, set a new one, and register it for somebody else. */
function ways(): Record<string, string> {
  const waysBy = (address: string) => {
    const signsIn = usersOf(accounts, address).some(({ id }) => id === sara);
    const resets = userToReset(accounts, address) === sara;
    let isFree = true;
    try {
      refuseTaken(accounts, 0, address);
    } catch {
      isFree = false;
    }
    return [signsIn && 'sign in', resets && 'reset', isFree && 'free'].filter(Boolean).join(', ');
  };
  return Object.fromEntries([mail, newMail, phone, newPhone].map((address) => [address, waysBy(address)]));
}
const [own, nameOnly, unproved, nothing] = ['sign in, reset', 'sign in, free', 'sign in, reset, free', 'free'];

it.each<[string, Addresses, () => void, string[]]>([
  ['a new account, by all it gave', given(mail, phone), () => {}, [unproved, nothing, unproved, nothing]],
  ['the only phone replaced', proved(null, phone), () => change(null, newPhone), [nothing, nothing, own, nameOnly]],
  [
    'the same when the profile is saved again, until the time has run out',
    proved(null, phone),
    () => {
      change(null, newPhone);
      wait(29);
      change(null, newPhone);
      wait(31);
    },
    [nothing, nothing, nameOnly, nameOnly],
  ],
  [
    'mail removed and phone replaced',
    proved(mail, phone),
    () => change(null, newPhone),
    [nothing, nothing, own, nameOnly],
  ],
  ['the only mail replaced', proved(mail, null), () => change(newMail, newPhone), [own, nameOnly, nothing, nameOnly]],
  ['the only mail removed', proved(mail, null), () => change(null, phone), [nameOnly, nothing, nameOnly, nothing]],
  [
    'the old phone typed again',
    proved(null, phone),
    () => {
      change(null, newPhone);
      change(null, phone);
      wait(31);
    },
    [nothing, nothing, own, nothing],
  ],
  [
    'the old phone confirmed by others when the time has run out',
    proved(null, phone),
    () => {
      change(null, newPhone);
      wait(31);
      add(proved(null, phone));
    },
    [nothing, nothing, '', nameOnly],
  ],
])('tells which addresses open an account: %s', (_, before, act, expected) => {
  add(before);
  act();
  expect(Object.values(ways())).toEqual(expected);
});

it('sends codes to no address that somebody else has confirmed, and to the old one for a while', () => {
  add(proved(null, phone));
  change(null, newPhone);
  expect(addressesOf(accounts, readUser(accounts, sara))).toEqual([newPhone, phone]);
  add(proved(null, newPhone));
  expect(addressesOf(accounts, readUser(accounts, sara))).toEqual([phone]);
  wait(31);
  expect(addressesOf(accounts, readUser(accounts, sara))).toEqual([]);
});

it.each([
  ['the one that she has changed, only with the password', phone, false, [nameOnly, nameOnly]],
  ["that one, another account's by now", phone, true, ['', nameOnly]],
  ['the one that she still gives', newPhone, false, [nothing, own]],
])('opens older accounts by the address that their businesses know: %s', (_, known, isTaken, expected) => {
  add(given(null, newPhone));
  accounts.exec(`INSERT INTO business (key, createdAt) VALUES ('first', '');
    INSERT INTO membership (businessKey, userId, address, status) VALUES ('first', ${sara}, '${known}', 1);
    DROP INDEX userByFormerAddress; ALTER TABLE user DROP COLUMN formerAddress; ALTER TABLE user DROP COLUMN formerUntil`);
  if (isTaken) add(proved(null, phone));
  accounts.close();
  accounts = openAccounts(folder);
  expect(Object.values(ways()).slice(2)).toEqual(expected);
});
