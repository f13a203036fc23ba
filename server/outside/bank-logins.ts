import type { Language } from '../http/calls';
import { randomKey } from '../signin/codes';
import { clock } from '../store/clock';
import type { Database } from '../store/database';

/** The milliseconds for which the bank waits for a login or a late renewal, and for which an access lasts. */
const patience = 15 * 60_000;
const accessTime = 60 * 60_000;

/** A user begins a login to one account of the business. */
interface Login {
  businessKey: string;
  userId: number;
  accountId: number;
  accountNumber: string;
}

/** What the bank grants: access to the account that has this number. */
type Access = Pick<Login, 'businessKey' | 'accountId' | 'accountNumber'>;

/**
 * Stands in for the bank's login and the access that it grants: to one account of a business at a time. Both lie
 * beside the business's file, so that no copy or backup of the books brings an access along.
 */
export class BankLogins {
  constructor(private readonly accounts: Database) {
    accounts.exec(`
    -- Older versions didn't keep who had begun a login, nor to which number it led.
    DROP TABLE IF EXISTS bankLogin;
    DROP TABLE IF EXISTS bankAttempt;
    DROP TABLE IF EXISTS bankAccess;
    CREATE TABLE IF NOT EXISTS bankRequest (
      businessKey TEXT PRIMARY KEY REFERENCES business (key) ON DELETE CASCADE, key TEXT NOT NULL UNIQUE,
      userId INTEGER NOT NULL, accountId INTEGER NOT NULL, accountNumber TEXT NOT NULL, endsAt INTEGER NOT NULL
    ) STRICT;
    CREATE TABLE IF NOT EXISTS bankGrant (
      businessKey TEXT PRIMARY KEY REFERENCES business (key) ON DELETE CASCADE, accountId INTEGER NOT NULL,
      accountNumber TEXT NOT NULL, endsAt INTEGER NOT NULL
    ) STRICT`);
  }

  /** Answers the address of the page on which the account's holder signs in. */
  start({ businessKey, userId, accountId, accountNumber }: Login, language: Language): string {
    const key = randomKey();
    const sql = 'INSERT OR REPLACE INTO bankRequest VALUES (?, ?, ?, ?, ?, ?)';
    this.accounts.run(sql, businessKey, key, userId, accountId, accountNumber, clock.time() + patience);
    return `/api/faraboom/login/${key}?language=${language}`;
  }

  /** Finds a login that waits for its answer. */
  waiting(key: string): Login | undefined {
    return this.accounts.get('SELECT * FROM bankRequest WHERE key = ? AND endsAt > ?', key, clock.time());
  }

  /** Ends a login, which is answered only once. */
  finish({ businessKey, accountId, accountNumber }: Login, allowed: boolean): void {
    this.accounts.run('DELETE FROM bankRequest WHERE businessKey = ?', businessKey);
    const sql = 'INSERT OR REPLACE INTO bankGrant VALUES (?, ?, ?, ?)';
    if (allowed) this.accounts.run(sql, businessKey, accountId, accountNumber, clock.time() + accessTime);
  }

  /** Renews an access; answers whether there was one. */
  renew({ businessKey, accountId, accountNumber }: Access): boolean {
    const sql = `UPDATE bankGrant SET endsAt = ?
      WHERE businessKey = ? AND accountId = ? AND accountNumber = ? AND endsAt > ?`;
    const now = clock.time();
    return this.accounts.run(sql, now + accessTime, businessKey, accountId, accountNumber, now - patience) > 0;
  }

  /** The account to which access is granted, with the seconds that are left. */
  access(businessKey: string): (Access & { expiresIn: number }) | undefined {
    return this.accounts.get(
      'SELECT *, (endsAt - ?) / 1000.0 AS expiresIn FROM bankGrant WHERE businessKey = ? AND expiresIn > 0',
      clock.time(),
      businessKey,
    );
  }

  drop(businessKey: string, accountId: number): void {
    this.accounts.run('DELETE FROM bankGrant WHERE businessKey = ? AND accountId = ?', businessKey, accountId);
  }
}
