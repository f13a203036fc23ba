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
}

/**
 * Stands in for the bank's login and the access that it grants: to one account of a business at a time. Both lie
 * beside the business's file, so that no copy or backup of the books brings an access along.
 */
export class BankLogins {
  constructor(private readonly accounts: Database) {
    accounts.exec(`
    -- An older version didn't keep who had begun a login.
    DROP TABLE IF EXISTS bankLogin;
    CREATE TABLE IF NOT EXISTS bankAttempt (
      businessKey TEXT PRIMARY KEY REFERENCES business (key) ON DELETE CASCADE, key TEXT NOT NULL UNIQUE,
      userId INTEGER NOT NULL, accountId INTEGER NOT NULL, endsAt INTEGER NOT NULL
    ) STRICT;
    CREATE TABLE IF NOT EXISTS bankAccess (
      businessKey TEXT PRIMARY KEY REFERENCES business (key) ON DELETE CASCADE, accountId INTEGER NOT NULL,
      endsAt INTEGER NOT NULL
    ) STRICT`);
  }

  /** Answers the address of the page on which the account's holder signs in. */
  start({ businessKey, userId, accountId }: Login, language: Language): string {
    const key = randomKey();
    const sql = 'INSERT OR REPLACE INTO bankAttempt VALUES (?, ?, ?, ?, ?)';
    this.accounts.run(sql, businessKey, key, userId, accountId, clock.time() + patience);
    return `/api/faraboom/login/${key}?language=${language}`;
  }

  /** Finds a login that waits for its answer. */
  waiting(key: string): Login | undefined {
    return this.accounts.get('SELECT * FROM bankAttempt WHERE key = ? AND endsAt > ?', key, clock.time());
  }

  /** Ends a login, which is answered only once. */
  finish({ businessKey, accountId }: Login, allowed: boolean): void {
    this.accounts.run('DELETE FROM bankAttempt WHERE businessKey = ?', businessKey);
    const sql = 'INSERT OR REPLACE INTO bankAccess VALUES (?, ?, ?)';
    if (allowed) this.accounts.run(sql, businessKey, accountId, clock.time() + accessTime);
  }

  /** Renews an access; answers whether there was one. */
  renew(businessKey: string, accountId: number): boolean {
    const sql = 'UPDATE bankAccess SET endsAt = ? WHERE businessKey = ? AND accountId = ? AND endsAt > ?';
    return this.accounts.run(sql, clock.time() + accessTime, businessKey, accountId, clock.time() - patience) > 0;
  }

  /** The account to which access is granted, with the seconds that are left. */
  access(businessKey: string): { accountId: number; expiresIn: number } | undefined {
    return this.accounts.get(
      'SELECT accountId, (endsAt - ?) / 1000.0 AS expiresIn FROM bankAccess WHERE businessKey = ? AND expiresIn > 0',
      clock.time(),
      businessKey,
    );
  }

  drop(businessKey: string, accountId: number): void {
    this.accounts.run('DELETE FROM bankAccess WHERE businessKey = ? AND accountId = ?', businessKey, accountId);
  }
}
