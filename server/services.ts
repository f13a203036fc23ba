import { mkdirSync } from 'node:fs';
import { Captchas } from './signin/captcha';
import { Sessions } from './signin/sessions';
import { Outbox } from './outside/outbox';
import type { Settings } from './settings';
import { openAccounts } from './store/accounts';
import { Businesses } from './store/businesses';
import type { Database } from './store/database';

/** What one running server has once, and every call is given. */
export interface Services {
  settings: Settings;
  /** Users, sessions, memberships. */
  accounts: Database;
  sessions: Sessions;
  captchas: Captchas;
  businesses: Businesses;
  outbox: Outbox;
}

export function openServices(settings: Settings): Services {
  // Nobody else on the machine reads the books.
  mkdirSync(settings.dataFolder, { recursive: true, mode: 0o700 });
  const accounts = openAccounts(settings.dataFolder);
  const outbox = new Outbox(accounts);
  return {
    settings,
    accounts,
    sessions: new Sessions(accounts),
    captchas: new Captchas(settings, outbox),
    businesses: new Businesses(settings.dataFolder, accounts),
    outbox,
  };
}

export function closeServices({ accounts, businesses }: Services): void {
  businesses.close();
  accounts.close();
}
