import type { Language, OpenContext } from '../http/calls';
import { Refusal } from '../http/refusal';
import { randomKey } from '../signin/codes';
import { clock } from '../store/clock';
import type { Database } from '../store/database';
import { keepOutcome, outcomeOf } from '../store/request-marks';

export interface PaymentOrder {
  language: Language;
  /** The amount in tomans. */
  amount: number;
  description: string;
  /** The address to which the payer is sent back. */
  successUrl: string;
  failUrl: string;
  /**
   * The purpose names the receiver that is told of the money. The JSON tells it what the money is for, and names the
   * `businessKey`.
   */
  purpose: string;
  reference: string;
}

/** An online payment gateway: takes an order, asks the payer on a page of its own and tells us what came of it. */
export interface PaymentGateway {
  /** Answers the address of the page that the payer opens. */
  start(order: PaymentOrder): string;
  /** Answers the address of the page on which a business is connected to the gateway. */
  startAttaching(attachment: Attachment, language: Language): string;
}

/** The connection of a business, which a user begins; he or she comes back from the gateway to `returnUrl`. */
interface Attachment {
  businessKey: string;
  userId: number;
  returnUrl: string;
}

/** The milliseconds for which the gateway waits until a connection is allowed. */
const patience = 15 * 60_000;

type WaitingOrder = Omit<PaymentOrder, 'language'>;
type Receiver = (context: OpenContext, order: WaitingOrder) => void;
const receivers = new Map<string, Receiver>();

/** Registers who books the payments of a purpose. Only the gateway's own word counts, and it says it once. */
export function receivePayments(purpose: string, receiver: Receiver): void {
  receivers.set(purpose, receiver);
}

/** Stands in for the gateway: its page lies on this server, and no money moves. */
export class PaymentStandIn implements PaymentGateway {
  constructor(private readonly accounts: Database) {
    accounts.exec(`CREATE TABLE IF NOT EXISTS payment (
      key TEXT PRIMARY KEY, amount INTEGER NOT NULL, description TEXT NOT NULL, successUrl TEXT NOT NULL,
      failUrl TEXT NOT NULL, purpose TEXT NOT NULL, reference TEXT NOT NULL
    ) STRICT;
    -- An older version didn't keep who had begun a connection, and waited for ever.
    DROP TABLE IF EXISTS gatewayAttachment;
    CREATE TABLE IF NOT EXISTS gatewayAttempt (
      businessKey TEXT PRIMARY KEY REFERENCES business (key) ON DELETE CASCADE, key TEXT NOT NULL UNIQUE,
      userId INTEGER NOT NULL, returnUrl TEXT NOT NULL, endsAt INTEGER NOT NULL
    ) STRICT`);
  }

  startAttaching({ businessKey, userId, returnUrl }: Attachment, language: Language): string {
    const key = randomKey();
    const sql = 'INSERT OR REPLACE INTO gatewayAttempt VALUES (?, ?, ?, ?, ?)';
    this.accounts.run(sql, businessKey, key, userId, returnUrl, clock.time() + patience);
    return `/api/payPing/attach/${key}?language=${language}`;
  }

  /** Finds a connection that waits for its answer. */
  attaching(key: string): Attachment | undefined {
    return this.accounts.get('SELECT * FROM gatewayAttempt WHERE key = ? AND endsAt > ?', key, clock.time());
  }

  /** Ends a connection's wait, which is answered only once. */
  endAttaching(key: string): void {
    this.accounts.run('DELETE FROM gatewayAttempt WHERE key = ?', key);
  }

  start({ language, amount, description, successUrl, failUrl, purpose, reference }: PaymentOrder): string {
    const key = randomKey();
    const sql = 'INSERT INTO payment VALUES (?, ?, ?, ?, ?, ?, ?)';
    this.accounts.run(sql, key, amount, description, successUrl, failUrl, purpose, reference);
    return `/api/payment/${key}?language=${language}`;
  }

  /** Finds an order that waits for its payer; none once he or she has paid or given up. */
  waiting(key: string): WaitingOrder | undefined {
    return this.accounts.get('SELECT * FROM payment WHERE key = ?', key);
  }

  /** The address to which the payer of an order went that has ended. */
  endOf(key: string): string | undefined {
    return outcomeOf<string>(this.accounts, 'gateway', { requestMark: key })?.outcome;
  }

  /**
   * Ends an order: the payer has paid, or given up. Answers the address to which he or she goes from here, also when the
   * button is pressed once more.
   */
  finish(context: OpenContext, key: string, paid: boolean): string {
    return this.accounts.transaction(() => {
      const end = this.endOf(key);
      if (end) return end;
      const order = this.waiting(key);
      if (!order) throw new Refusal('Invalid-Key', 404);
      this.accounts.run('DELETE FROM payment WHERE key = ?', key);
      const { businessKey } = JSON.parse(order.reference) as { businessKey: string };
      // Nothing is taken for a business that has been deleted meanwhile.
      const taken = paid && !!this.accounts.get('SELECT 1 FROM business WHERE key = ?', businessKey);
      if (taken) receivers.get(order.purpose)!(context, order);
      const address = taken ? order.successUrl : order.failUrl;
      keepOutcome(this.accounts, 'gateway', { requestMark: key }, address);
      return address;
    });
  }
}
