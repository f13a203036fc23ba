/*
 * Puts together the services that the server works with, and closes the databases behind them. The
 * accounts database is opened first, because sessions, businesses, the outbox and others are built
 * on that one connection. The caller keeps the returned object and hands it to `closeServices` at
 * the end.
 */
import { mkdirSync } from 'node:fs';
import type { Services } from './http/services';
import { BankStandIn } from './outside/bank';
import { BankLogins } from './outside/bank-logins';
import { GoogleStandIn } from './outside/google';
import { PaymentStandIn } from './outside/payments';
import { RegistriesStandIn } from './outside/registries';
import { SmsStandIn } from './outside/sms-carrier';
import type { Settings } from './settings';
import { ApiAccess } from './signin/api-access';
import { Attempts } from './signin/attempts';
import { Captchas } from './signin/captcha';
import { dropUnmetRights } from './signin/member-rights';
import { renewAddresses } from './signin/members';
import { Codes } from './signin/one-time-codes';
import { Sessions } from './signin/sessions';
import { openAccounts } from './store/accounts';
import { Businesses } from './store/businesses';
import { clock } from './store/clock';
import { Outbox } from './store/outbox';

/** Those that are only for reading work beside others, which have opened the same files before. */
export function openServices(settings: Settings, readOnly = false): Services {
  // Nobody else on the machine reads the books.
  mkdirSync(settings.dataFolder, { recursive: true, mode: 0o700 });
  const accounts = openAccounts(settings.dataFolder, readOnly);
  // Both go over the accounts before any service is built on them; whoever only reads leaves this
  // to the one who opened the files for writing.
  if (!readOnly) {
    dropUnmetRights(accounts);
    renewAddresses(accounts);
  }
  // Captchas, the carrier and the caller share this one instance, so what either service puts into
  // it can be found under `outbox`.
  const outbox = new Outbox(accounts);
  return {
    settings,
    accounts,
    sessions: new Sessions(accounts),
    api: new ApiAccess(settings.dataFolder, accounts),
    captchas: new Captchas(settings, outbox),
    codes: new Codes(),
    attempts: new Attempts(settings.forTests),
    businesses: new Businesses(settings.dataFolder, accounts),
    outbox,
    google: new GoogleStandIn(settings.forTests),
    payments: new PaymentStandIn(accounts),
    carrier: new SmsStandIn(accounts, outbox),
    clock,
    bankLogins: new BankLogins(accounts),
    openBank: new BankStandIn(),
    registries: new RegistriesStandIn(),
  };
}

/**
 * Businesses were given the accounts database, so they close while it is still open. Services
 * built on the accounts can't query them afterwards.
 */
export function closeServices({ accounts, businesses }: Services): void {
  businesses.close();
  accounts.close();
}
