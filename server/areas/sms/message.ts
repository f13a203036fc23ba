import { SmsStatus, UserType } from '../../../common/enums';
import { seesAllDocuments } from '../../../common/rights';
import { toWireDate } from '../../../common/wire-date';
import type { Services } from '../../http/services';
import type { Sms } from '../../outside/sms-carrier';
import { choice, day, number, text } from '../../records/fields';
import { RecordKind } from '../../records/record-kind';
import { nextId } from '../../store/book';
import { fieldsIn, fillPlaceholders, type Sender } from './placeholders';
import { type Audience, countRecipients, findRecipients, type Recipient } from './recipients';

/** The messages that were sent, in all years. */
export const message = new RecordKind('smsMessage', {
  rights: { view: null, save: null, delete: null },
  notFound: 'Invalid-Data',
  fields: {
    /** Filters ask for the day; within a day, messages are ordered by `sentAt`, which is in milliseconds. */
    dateTime: day({ sortedBy: 'sentAt' }),
    sentAt: number(),
    line: text(20),
    mobile: text(16),
    text: text(20_000),
    cost: number(),
    status: choice(SmsStatus, SmsStatus.Indeterminate),
  },
  // Only administrators to whom nothing is closed see the messages of others and of the business itself, for the texts
  // hold names, amounts and links that a limit may hide.
  limit: (member) =>
    member.userType === UserType.Admin && seesAllDocuments(member) ? null : ['createdBy', '=', member.userId],
  indexes: [['sentAt']],
});

/**
 * Writes the messages to some recipients. No number gets an empty text, or the same one twice. `closed` is called with a
 * field that the sender may not tell.
 */
export function compose(template: string, recipients: Recipient[], closed?: (field: string) => never): Sms[] {
  const written = recipients
    .map(({ mobile, values }) => ({ mobile, text: fillPlaceholders(template, values(), closed).trim() }))
    .filter(({ text }) => text);
  return [...new Map(written.map((one) => [`${one.mobile} ${one.text}`, one])).values()];
}

/** How many messages a text makes for those whom a filter finds: where it names invoices, a buyer gets one for each. */
export function countMessages(sender: Sender, audience: Audience, template: string): number {
  const fields = fieldsIn(template);
  if (fields.length === 0) return countRecipients(sender, audience);
  const recipients = findRecipients(sender, audience);
  // No two links are alike, and they are made only for what is sent.
  return fields.some((field) => field.endsWith('Link')) ? recipients.length : compose(template, recipients).length;
}

export type Dispatcher = Sender & Pick<Services, 'carrier' | 'clock'>;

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
