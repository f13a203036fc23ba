import { createHash, createHmac, randomBytes } from 'node:crypto';
import { toDay } from '../../common/wire-date';
import { clock } from './clock';
import type { Database } from './database';

/**
 * A link for somebody without an account. It opens a contact's statement, a payment that is asked for, or an invoice.
 */
export interface PublicLink {
  kind: 'contactCard' | 'payment' | 'invoice' | 'installment';
  businessKey: string;
  yearNumber: number;
  contactId: number;
  /** For a statement: whether what is booked on other accounts is shown too. */
  showOtherAccounts?: boolean;
  /** For a payment: the amount that is asked for. */
  amount?: number;
  /** For a payment: how much of what is asked for or suggested was owed when the link was made. */
  owed?: number;
  projectId?: number;
  installment?: { agreementId: number; number: number };
  /** For an instalment agreement: its id. */
  agreementId?: number;
  /** For an invoice: its id, and whether it may be paid there; missing in links of older versions. */
  invoiceId?: number;
  enablePayment?: boolean;
  /** The member who made the link; missing in those of older versions and in the business's own messages. */
  userId?: number;
  /** The language of whoever has made the link. */
  language?: 'fa' | 'en';
}

/** What is kept of a link's key. */
export const hashOfKey = (key: string) => createHash('sha256').update(key).digest('base64url');

/** A phone that makes a link of the address in a message leaves out a sign at its end: new keys have none. */
export const tappable = (key: string) => key.replace(/[-_]$/, '0');

/** What is kept of the key in an address, where those of older versions may lack such a sign. */
export function keptHash(accounts: Database, key: string): string {
  const hashes = ['', '-', '_'].map((end) => hashOfKey(key + end));
  const sql = 'SELECT keyHash FROM publicLink WHERE keyHash IN (?, ?, ?)';
  return accounts.get<{ keyHash: string }>(sql, ...hashes)?.keyHash ?? hashes[0];
}

/** An ended link still tells who comes back by it, perhaps from paying, what it was; but not for more days than these. */
const keptDays = 30;

/** The days for which a permanent link works. */
export const forEver = 100 * 365;

/** Makes a link that works up to the given number of days from today; answers its key. */
export function addPublicLink(accounts: Database, link: PublicLink, days: number): string {
  const key = tappable(randomBytes(24).toString('base64url'));
  const today = toDay(clock.now());
  accounts.run("DELETE FROM publicLink WHERE lastDay < date(?, ? || ' days')", today, -keptDays);
  const sql = "INSERT INTO publicLink VALUES (?, ?, date(?, ? || ' days'))";
  accounts.run(sql, hashOfKey(key), JSON.stringify(link), today, days);
  return key;
}

/** The key of a link that was made from another: it is the same each time, and doesn't give the other one away. */
export const keyFrom = (otherKey: string, link: PublicLink) =>
  tappable(createHmac('sha256', otherKey).update(JSON.stringify(link)).digest('base64url'));

/** Makes a link from another, such as one that a page for outsiders offers. It ends with the other one. */
export function addLinkFrom(accounts: Database, otherKey: string, link: PublicLink): string {
  const key = keyFrom(otherKey, link);
  const sql = 'INSERT OR IGNORE INTO publicLink SELECT ?, ?, lastDay FROM publicLink WHERE keyHash = ?';
  accounts.run(sql, hashOfKey(key), JSON.stringify(link), keptHash(accounts, otherKey));
  return key;
}

/** The link that a key opens; null when it is unknown or its time was over on the given day. */
export function findPublicLink(accounts: Database, key: string, day = toDay(clock.now())): PublicLink | null {
  const sql = 'SELECT link FROM publicLink WHERE keyHash = ? AND lastDay >= ?';
  const row = accounts.get<{ link: string }>(sql, keptHash(accounts, key), day);
  return row ? (JSON.parse(row.link) as PublicLink) : null;
}
