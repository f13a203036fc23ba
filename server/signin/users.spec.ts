/*
 * The tests run the account functions against a real accounts store in a temporary folder. Rows
 * are put in by plain SQL, so that a test can build states that a sign-up would not give, and
 * `ways` then asks `usersOf`, `userToReset` and `refuseTaken` what each of four addresses can do.
 * The tables of cases compare its answers before and after `confirmAddress`, and after an older
 * form of the user table has been opened again. Two further tests cover the choice between several
 * accounts with one address, and the numbers that `addUser` gives.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { openAccounts } from '../store/accounts';
import { clock } from '../store/clock';
import type { Database } from '../store/database';
import { addressesOf, addUser, confirmAddress, readUser, refuseTaken, userToReset, usersOf } from './users';

let folder: string;
let accounts: Database;
beforeEach(() => {
  // The store lies on disk and not in memory, because the tests of older files close it and open
  // the same folder again.
  folder = mkdtempSync(join(tmpdir(), 'ledgora-'));
  accounts = openAccounts(folder);
});
afterEach(() => {
  // Closed before the folder goes, since some systems don't delete files that are open. A test
  // that opens the store anew must assign it to `accounts`, or the wrong one is closed here.
  accounts.close();
  rmSync(folder, { recursive: true });
});

const [mail, newMail, phone, newPhone] = ['sara@firm.example', 'sara@home.example', '09121111111', '09122222222'];
/**
 * The number of the first row that `add` puts into the empty table. Each case must therefore add
 * her before anybody else.
 */
const sara = 1;

type Address = string | null;
/**
 * Leaves the number to the database, where `addUser` would start from the clock: so the first
 * account is 1.
 */
const add = (email: Address, phone: Address) =>
  accounts.get<{ id: number }>(
    "INSERT INTO user (email, phone, name, createdAt) VALUES (?, ?, '', '') RETURNING id",
    email,
    phone,
  )!.id;
const addConfirmed = (email: Address, phone: Address) => {
  const id = add(email, phone);
  // Confirming does more than set a column: it takes the address from another account that had it
  // confirmed, and may delete an empty account that gave it.
  for (const address of [email, phone]) if (address) confirmAddress(accounts, id, address);
};
/** She gives other addresses, none of which is confirmed. */
const change = (email: Address, phone: Address) =>
  accounts.run(`UPDATE user SET email = ?, phone = ? WHERE id = ${sara}`, email, phone);

/** What can be done with each address: sign in with her password, set a new one, and register it for somebody else. */
function ways(): string[] {
  // The answers come in this order, and so do the four texts that each case expects.
  return [mail, newMail, phone, newPhone].map((address) => {
    const signsIn = usersOf(accounts, address).some(({ id }) => id === sara);
    const resets = userToReset(accounts, address) === sara;
    let isFree = true;
    try {
      // The user 0 has no business, so an address that another account has confirmed is refused,
      // whether or not that account holds anything.
      refuseTaken(accounts, 0, address);
    } catch {
      isFree = false;
    }
    // An address that only somebody else has confirmed gives an empty text: she can't use it, and
    // nobody can register it.
    return [signsIn && 'sign in', resets && 'reset', isFree && 'free'].filter(Boolean).join(', ');
  });
}
/**
 * In turn: a confirmed address; one only given, beside another that is confirmed or in an account
 * with a business; one given in an empty account without any confirmed address; and one that leads
 * to no account.
 */
const [own, nameOnly, unproved, nothing] = ['sign in, reset', 'sign in, free', 'sign in, reset, free', 'free'];

it.each<[string, () => void, string[], string[]]>([
  ['a new account', () => add(mail, phone), [unproved, nothing, unproved, nothing], [mail, phone]],
  [
    'a new account that gives another’s number',
    () => {
      add(mail, phone);
      // The second account confirms the number but doesn't delete hers, since hers also gave a
      // mail address that the second one lacks.
      addConfirmed(null, phone);
    },
    [unproved, nothing, '', nothing],
    [mail],
  ],
  [
    'the only address replaced, and once more',
    () => {
      addConfirmed(null, phone);
      // This number is never confirmed, so replacing it again leaves the first one, `phone`, as
      // the confirmed one.
      change(null, '09123333333');
      change(newMail, newPhone);
    },
    [nothing, nameOnly, own, nameOnly],
    [phone],
  ],
  [
    'both replaced, by one that somebody else confirms',
    () => {
      addConfirmed(mail, phone);
      change(newMail, newPhone);
      addConfirmed(null, newPhone);
    },
    [own, nameOnly, own, ''],
    [mail, phone],
  ],
  [
    'both replaced, and one of the new ones confirmed',
    () => {
      addConfirmed(mail, phone);
      change(newMail, newPhone);
      // Only the number changes hands: `phone` is given up for `newPhone`, while `mail` stays
      // confirmed because `newMail` is not.
      confirmAddress(accounts, sara, newPhone);
    },
    [own, nameOnly, nothing, own],
    [mail, newPhone],
  ],
])('tells which addresses open an account and get its codes: %s', (_, act, expected, codes) => {
  act();
  expect(ways()).toEqual(expected);
  expect(addressesOf(accounts, readUser(accounts, sara))).toEqual(codes);
});

/** Makes the table of the users as an older version has left it, which may have kept the replaced address for a time. */
function makeOlder(formerUntil: number | null): void {
  // With both settings, renaming leaves the references of other tables pointing at `user`, the
  // name that the rebuilt table takes. The two flags are worked out before the columns they come
  // from are dropped.
  accounts.exec(`PRAGMA foreign_keys = OFF; PRAGMA legacy_alter_table = ON; ALTER TABLE user RENAME TO newUser;
    CREATE TABLE user AS SELECT *, confirmedEmail IS NOT NULL AS emailConfirmed,
      confirmedPhone IS NOT NULL AS phoneConfirmed FROM newUser;
    DROP TABLE newUser; ALTER TABLE user DROP COLUMN confirmedEmail; ALTER TABLE user DROP COLUMN confirmedPhone`);
  // Null leaves the table without the two former columns. 0 is a value like others and adds them.
  if (formerUntil === null) return;
  accounts.exec(`ALTER TABLE user ADD COLUMN formerAddress TEXT; ALTER TABLE user ADD COLUMN formerUntil INTEGER;
    UPDATE user SET formerAddress = '${mail}', formerUntil = ${formerUntil}`);
}
/**
 * Makes her a member of a new business that knows her by this address. From then on `userToReset`
 * gives no account for an address that is hers but not confirmed.
 */
const known = (address: string, business = 'first') =>
  accounts.exec(`INSERT INTO business (key, createdAt) VALUES ('${business}', '');
    INSERT INTO membership (businessKey, userId, address, status) VALUES ('${business}', ${sara}, '${address}', 1)`);

it.each<[string, () => void, number | null, string[]]>([
  ['its confirmed addresses', () => addConfirmed(mail, phone), null, [own, nothing, own, nothing]],
  [
    'those that she gives and by which businesses know her',
    () => {
      add(mail, phone);
      known(mail);
      known(phone, 'second');
    },
    null,
    [own, nothing, own, nothing],
  ],
  [
    'no such one that is another account’s by now',
    () => {
      add(mail, phone);
      known(phone);
      // Both accounts gave the number and a business knows her by it, but the confirmation of the
      // other one counts for more.
      addConfirmed(null, phone);
    },
    null,
    [nameOnly, nothing, '', nothing],
  ],
  [
    'no code to one that she has corrected, nor to one that may be mistyped',
    () => {
      add(newMail, newPhone);
      // The business knows her by `mail`, which she no longer gives, and neither address that she
      // does give is vouched for.
      known(mail);
    },
    null,
    [nothing, nameOnly, nothing, nameOnly],
  ],
  [
    'the confirmed one that she has replaced',
    () => {
      add(newMail, phone);
      known(mail);
    },
    1,
    [own, nameOnly, nameOnly, nothing],
  ],
  [
    'none that she has removed',
    () => {
      add(null, phone);
      known(mail);
    },
    0,
    [nothing, nothing, nameOnly, nothing],
  ],
])('opens accounts of older files by %s', (_, act, formerUntil, expected) => {
  act();
  makeOlder(formerUntil);
  // Opening is what brings the table up to date: `ways` reads the confirmed columns, which
  // `makeOlder` has dropped.
  accounts.close();
  accounts = openAccounts(folder);
  expect(ways()).toEqual(expected);
  // The check yields a row for each reference that leads nowhere, so undefined means that the
  // memberships still find their users after the table was rebuilt.
  expect(accounts.get('PRAGMA foreign_key_check')).toBeUndefined();
});

it('sets no new password for an empty account that gave the address of one with a business', () => {
  add(mail, phone);
  confirmAddress(accounts, sara, mail);
  add('mistyped@example.com', phone);
  const forsaken = add(null, phone);
  // All three accounts gave the number and none has confirmed it. Hers is passed over because its
  // mail address is trusted, and of the two empty ones the later is taken.
  expect(userToReset(accounts, phone)).toBe(forsaken);
  known(mail);
  // With a business among the three, nobody gets a code by the number; her confirmed mail address
  // still works.
  expect(userToReset(accounts, phone)).toBeUndefined();
  expect(userToReset(accounts, mail)).toBe(sara);
});

it('gives no number again of which accounts from a copy do not know', () => {
  const number = (name: string) => addUser(accounts, { name });
  const first = number('Babak');
  const second = number('Nobody');
  // Both are mostly added within the same second, where the highest number plus one decides and
  // not the clock.
  expect(second).toBeGreaterThan(first);
  accounts.run('DELETE FROM user');
  // With the table empty, only the clock keeps the numbers apart. Ten seconds ahead is more than
  // the one by which the second number can have run past it.
  vi.spyOn(clock, 'time').mockReturnValue(Date.now() + 10_000);
  expect(number('Sara')).toBeGreaterThan(second);
  vi.restoreAllMocks();
});
