import { SmsStatus } from '../../common/enums';
import { countSms } from '../../common/sms';
import type { Database } from '../store/database';
import type { Outbox } from '../store/outbox';

export interface Sms {
  mobile: string;
  text: string;
}

/** The company that carries a business's text messages, and keeps its credit. Amounts are rials. */
export interface SmsCarrier {
  /** The numbers from which the carrier sends. */
  readonly lines: readonly string[];
  credit(businessKey: string): number;
  priceOf(text: string): number;
  /** Charges a message and sends it; false when the credit is too low. */
  send(businessKey: string, line: string, message: Sms): boolean;
  /** How far a message has come that the carrier took. */
  statusOf(message: Sms): SmsStatus;
}

/** Nothing here sells credit, so every business begins with some. */
export const startingCredit = 20_000_000;
export const partPrice = 1500;
export const standInLines = ['30001000', '50002000'];

/**
 * Stands in for the carrier: what is sent stays in the outbox. The credit lies beside the businesses' files, so that
 * restoring a backup gives none back.
 */
export class SmsStandIn implements SmsCarrier {
  readonly lines = standInLines;

  constructor(
    private readonly accounts: Database,
    private readonly outbox: Outbox,
  ) {
    accounts.exec(`CREATE TABLE IF NOT EXISTS smsAccount (
      businessKey TEXT PRIMARY KEY REFERENCES business (key) ON DELETE CASCADE, credit INTEGER NOT NULL
    ) STRICT`);
  }

  credit(businessKey: string): number {
    const sql = 'SELECT credit FROM smsAccount WHERE businessKey = ?';
    return this.accounts.get<{ credit: number }>(sql, businessKey)?.credit ?? startingCredit;
  }

  priceOf(text: string): number {
    return countSms(text).smsCount * partPrice;
  }

  send(businessKey: string, _line: string, { mobile, text }: Sms): boolean {
    const rest = this.credit(businessKey) - this.priceOf(text);
    if (rest < 0) return false;
    this.accounts.run('INSERT OR REPLACE INTO smsAccount VALUES (?, ?)', businessKey, rest);
    this.outbox.send({ kind: 'sms', to: mobile, text });
    return true;
  }

  /** Messages reach Iranian mobile phones, except those that end in four zeros: they have blocked such messages. */
  statusOf({ mobile }: Sms): SmsStatus {
    if (!/^(\+98|0098|98|0)?9\d{9}$/.test(mobile)) return SmsStatus.FailedToMobile;
    return mobile.endsWith('0000') ? SmsStatus.BlackListMobileNumber : SmsStatus.SentToMobile;
  }
}
