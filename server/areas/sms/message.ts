import { SmsStatus, UserType } from '../../../common/enums';
import { toWireDate } from '../../../common/wire-date';
import type { Services } from '../../http/services';
import type { Sms } from '../../outside/sms-carrier';
import { choice, day, number, text } from '../../records/fields';
import { RecordKind } from '../../records/record-kind';
import { nextId } from '../../store/book';
import { fillPlaceholders, type Sender } from './placeholders';
import type { Recipient } from './recipients';

/** What was sent, in all years. */
export const message = new RecordKind('smsMessage', {
  rights: { view: null, save: null, delete: null },
  notFound: 'Invalid-Data',
  fields: {
    /** Filters ask for the day; `sentAt`, in milliseconds, orders the messages within it. */
    dateTime: day({ sortedBy: 'sentAt' }),
    sentAt: number(),
    line: text(20),
    mobile: text(16),
    text: text(20_000),
    cost: number(),
    status: choice(SmsStatus, SmsStatus.Indeterminate),
  },
  // Their texts hold amounts and links that a member's rights may hide.
  limit: ({ userType, userId }) => (userType === UserType.Admin ? null : ['createdBy', '=', userId]),
  indexes: [['sentAt']],
});

/** The messages to some recipients. No number gets the same text twice, or an empty one. */
export function compose(template: string, recipients: Recipient[]): Sms[] {
  const written = recipients
    .map(({ mobile, values }) => ({ mobile, text: fillPlaceholders(template, values()).trim() }))
    .filter(({ text }) => text);
  return [...new Map(written.map((one) => [`${one.mobile} ${one.text}`, one])).values()];
}

export type Dispatcher = Sender & Pick<Services, 'carrier' | 'clock'>;

/** Links, charges and outbox lie in the accounts, the list in the business's file: both are written, or neither. */
export const atOnce = <T>({ db, accounts }: Pick<Sender, 'db' | 'accounts'>, work: () => T): T =>
  db.transaction(() => accounts.transaction(work));

/** Hands messages to the carrier and lists them; those for which the credit doesn't reach are listed as failed. */
export function dispatch({ db, business, member, carrier, clock }: Dispatcher, line: string, messages: Sms[]): void {
  const now = clock.now();
  for (const one of messages) {
    const outcome = carrier.send(business.key, line, one)
      ? { status: SmsStatus.SentToCommunicationCenter, cost: carrier.priceOf(one.text) }
      : { status: SmsStatus.FailedToCommunicationCenter, cost: 0 };
    const row = { id: nextId(db), dateTime: toWireDate(now), sentAt: now.getTime(), line, ...one, ...outcome };
    message.write(db, row, member?.userId);
  }
}
