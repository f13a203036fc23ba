import type { Language } from '../http/calls';
import { Refusal } from '../http/refusal';
import { randomKey } from '../signin/codes';
import { clock } from '../store/clock';
import type { Database } from '../store/database';

/** The milliseconds for which the bank waits for a login or a late renewal, and for which an access lasts. */
const patience = 15 * 60_000;
const accessTime = 60 * 60_000;

type Login = { businessKey: string; accountId: number };

/**
 * Stands in for the bank's login and the access that it grants: to one account of a business at a time. Both lie
 * beside the business's file, so that no copy or backup of the books brings an access along.
 */
export class BankLogins {
  constructor(private readonly accounts: Database) {
    accounts.exec(`CREATE TABLE IF NOT EXISTS bankLogin (
      businessKey TEXT PRIMARY KEY REFERENCES business (key) ON DELETE CASCADE, key TEXT NOT NULL UNIQUE,
      accountId INTEGER NOT NULL, endsAt INTEGER NOT NULL
    ) STRICT;
    CREATE TABLE IF NOT EXISTS bankAccess (
      businessKey TEXT PRIMARY KEY REFERENCES business (key) ON DELETE CASCADE, accountId INTEGER NOT NULL,
      endsAt INTEGER NOT NULL
    ) STRICT`);
  }

  /** Answers the address of the page on which the account's holder signs in. */
  start(businessKey: string, accountId: number, language: Language): string {
    const key = randomKey();
    const sql = 'INSERT OR REPLACE INTO bankLogin VALUES (?, ?, ?, ?)';
    this.accounts.run(sql, businessKey, key, accountId, clock.time() + patience);
    return `/api/faraboom/login/${key}?language=${language}`;
  }

  waiting(key: string): Login {
    const login = this.accounts.get<Login>('SELECT * FROM bankLogin WHERE key = ? AND endsAt > ?', key, clock.time());
    if (!login) throw new Refusal('Invalid-Key', 404);
    return login;
  }

  /** Ends a login, which is answered only once. */
  finish(key: string, allowed: boolean): Login {
    const login = this.waiting(key);
    this.accounts.run('DELETE FROM bankLogin WHERE key = ?', key);
    const sql = 'INSERT OR REPLACE INTO bankAccess VALUES (?, ?, ?)';
    if (allowed) this.accounts.run(sql, login.businessKey, login.accountId, clock.time() + accessTime);
    return login;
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
