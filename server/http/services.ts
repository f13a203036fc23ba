import type { Settings } from '../settings';
import type { ApiAccess } from '../signin/api-access';
import type { Attempts } from '../signin/attempts';
import type { Captchas } from '../signin/captcha';
import type { Codes } from '../signin/one-time-codes';
import type { Sessions } from '../signin/sessions';
import type { Businesses } from '../store/businesses';
import type { clock } from '../store/clock';
import type { Database } from '../store/database';
import type { Outbox } from '../store/outbox';

/**
 * What one running server has once, and every call is given. `outside/services.ts` adds the banks, gateways and other
 * parties outside the house; `server/services.ts` opens them all.
 */
export interface Services {
  settings: Settings;
  /** The database of users, sessions and memberships. */
  accounts: Database;
  sessions: Sessions;
  api: ApiAccess;
  captchas: Captchas;
  codes: Codes;
  attempts: Attempts;
  businesses: Businesses;
  outbox: Outbox;
  /** The clock that all of the server asks. Tests set it. */
  clock: typeof clock;
}
