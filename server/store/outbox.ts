import { clock } from './clock';
import type { Database } from './database';

/** A message that would leave the house: a mail, a text message, a code. It stays in a table and can be read there. */
export interface OutboxMessage {
  kind: 'email' | 'sms' | 'captcha';
  /** The mail address, the phone number or, for a captcha, its key. */
  to: string;
  subject?: string;
  text: string;
}

export class Outbox {
  constructor(private readonly accounts: Database) {
    accounts.exec(`CREATE TABLE IF NOT EXISTS outbox (
      id INTEGER PRIMARY KEY, kind TEXT NOT NULL, recipient TEXT NOT NULL, subject TEXT NOT NULL, text TEXT NOT NULL,
      sentAt TEXT NOT NULL
    ) STRICT`);
  }

  send({ kind, to, subject = '', text }: OutboxMessage): void {
    this.accounts.run(
      'INSERT INTO outbox (kind, recipient, subject, text, sentAt) VALUES (?, ?, ?, ?, ?)',
      kind,
      to,
      subject,
      text,
      clock.now().toISOString(),
    );
  }

  /** The latest messages to anybody, newest first. */
  latest(count: number): (OutboxMessage & { sentAt: string })[] {
    return this.accounts.all(
      `SELECT kind, recipient AS "to", subject, text, sentAt FROM outbox WHERE kind <> 'captcha'
        ORDER BY id DESC LIMIT ?`,
      count,
    );
  }

  /** The messages to one address, newest first. */
  list(to: string): OutboxMessage[] {
    return this.accounts.all(
      'SELECT kind, recipient AS "to", subject, text FROM outbox WHERE recipient = ? ORDER BY id DESC',
      to,
    );
  }
}
