/*
 * Answers the calls of the message panel: the carrier's lines and credit, sending, and the list of
 * what was sent. A sending picks recipients together with their field values, composes the texts,
 * checks the price against the credit, and then dispatches and logs. Later calls work on the
 * stored messages through `message`, which limits them to what the member may see.
 */
import type { Body } from '../../../common/calls/described';
import { loadOptions } from '../../../common/calls/parts';
import { ActionType, SmsFilterType, SmsStatus } from '../../../common/enums';
import { maySendSms } from '../../../common/rights';
import { mobileOf, smsStatusTitles } from '../../../common/sms';
import { toWireDateTime } from '../../../common/wire-date';
import { businessRead, yearAction, type YearContext, yearQuery, yearRead, yearRemove } from '../../http/calls';
import { notAllowed, Refusal, refuse } from '../../http/refusal';
import { contact } from '../../kinds/contact';
import { defineExport, listRows } from '../../print/define-table';
import { table } from '../../print/table';
import { inClosedYear } from '../../records/define-record';
import { fieldFault, textOf } from '../../records/faults';
import { sendOnce } from '../../records/once';
import { invoicePlaceholders, invoiceToTell } from '../invoices/sending';
import { compose, countMessages, dispatch, message } from './message';
import { businessPlaceholders } from './placeholders';
import { findRecipients, type Recipient, toContacts } from './recipients';

// The answer is "inactive" for members who may not send, since screens offer text messages by it.
businessRead('sms/status', null, ({ carrier, business, member }) => ({
  active: maySendSms(member),
  lines: carrier.lines,
  credit: carrier.credit(business.key),
}));
yearRead('sms/lines', null, ({ carrier }) => carrier.lines);

/**
 * Throws, so a handler must call it before it does any work. The status call does without it and
 * answers "inactive".
 */
function refuseReaders({ member }: YearContext): void {
  if (!maySendSms(member)) throw notAllowed();
}

// ---------------------------------------------------------------------------------------------- sending

yearQuery('sms/recipientsCount', null, (context, body) => {
  refuseReaders(context);
  // A request without a template is counted as an empty text.
  return countMessages(context, body, body.template ?? '');
});

/** The panel also sends what was chosen for other filters, so each filter reads only its own part. */
function recipientsOf(context: YearContext, body: Body<'sms/send'>): Recipient[] {
  if (body.filterType === SmsFilterType.Contacts) {
    // Missing ids give an empty list, which the sending then refuses because no one is selected.
    return toContacts(context, [...contact.rows(context, body.contactIds ?? []).values()]);
  }
  if (body.filterType !== SmsFilterType.Numbers) return findRecipients(context, body);
  // Typed numbers have no record of their own. If an invoice is named, its fields are available to
  // them, and just the first id is read. Otherwise the fields of the business are all there is.
  const about = body.invoiceIds?.length ? invoiceToTell(context, body.invoiceIds[0]) : null;
  const values = about ? invoicePlaceholders(context, about) : businessPlaceholders(context.business);
  return (body.phoneNumbers ?? []).map((typed) => {
    const mobile = mobileOf(typed);
    // One wrong number refuses the whole request and is named in the answer, so no part of the
    // list is sent to.
    if (!mobile) throw new Refusal(textOf(context.language, 'Sms-Wrong-Number', typed));
    return { mobile, values: () => values };
  });
}

/** Sends to all recipients or to none, and no text with a field that is closed to the sender. */
yearAction(
  'sms/send',
  null,
  (context, body) => {
    const { carrier, business, language, log } = context;
    refuseReaders(context);
    // The line comes from the request, so it has to be one that the carrier offers.
    refuse(!carrier.lines.includes(body.line) && 'Invalid-Data');
    const recipients = recipientsOf(context, body);
    refuse(recipients.length === 0 && 'Sms-No-One-Selected');
    // Handed to `compose`, which runs before anything is priced or dispatched, so a closed field
    // stops the sending as a whole.
    const refuseField = (field: string) => {
      throw new Refusal(textOf(language, 'Sms-Field-Closed', field));
    };
    const dispatchAll = () => {
      const messages = compose(body.template, recipients, refuseField);
      // Recipients alone do not guarantee a message, for example when the text is just a check
      // field and the numbers were typed.
      if (messages.length === 0) throw fieldFault(language, 'Validation-Required', 'Sms-Text');
      // Priced text by text, since filled fields give the messages different lengths. Credit equal
      // to the price is enough.
      const price = messages.reduce((sum, { text }) => sum + carrier.priceOf(text), 0);
      refuse(price > carrier.credit(business.key) && 'Not-Enough-Sms-Credit');
      dispatch(context, body.line, messages);
      log(ActionType.SmsSend, 0, numbersOf(messages));
    };
    // The marks differ from try to try, so they are blanked to let the same message be recognised
    // under a new mark.
    const sent = { ...body, requestMark: '', stateMark: '' };
    // Runs `dispatchAll` at most once for a request mark, so a repeated request neither sends nor
    // charges again.
    sendOnce(context, context.db, 'sms', body, sent, dispatchAll);
  },
  { ...inClosedYear, adds: true },
);

/** The recipients for the log: the first few numbers, and how many more there are. */
function numbersOf(messages: { mobile: string }[]): string {
  const named = messages.slice(0, 5).map(({ mobile }) => mobile);
  // Seven messages give five numbers followed by " +2", and five or fewer give no suffix.
  return named.join(', ') + (messages.length > named.length ? ` +${messages.length - named.length}` : '');
}

// ---------------------------------------------------------------------------------------------- what was sent

yearQuery('sms/messageList', null, loadOptions, (context, body) => {
  const page = message.page(context, body);
  const data = page.data.map(({ sentAt, ...row }) => ({ ...row, dateTime: toWireDateTime(new Date(sentAt)) }));
  return { ...page, data };
});

/** The messages that the request names, as far as they still exist and the member may see them. */
const chosen = (context: YearContext, ids: number[]) => [
  ...message.rows(context, [...message.seen(context, ids)]).values(),
];

yearAction(
  'sms/updateStatus',
  null,
  (context, ids) =>
    context.db.transaction(() => {
      // Messages whose outcome is already known are left alone, and the carrier is asked about the
      // rest.
      const onTheirWay = chosen(context, ids).filter(({ status }) => status === SmsStatus.SentToCommunicationCenter);
      for (const row of onTheirWay) message.update(context.db, row.id, { status: context.carrier.statusOf(row) });
    }),
  inClosedYear,
);

yearAction(
  'sms/delete',
  null,
  (context, ids) =>
    context.db.transaction(() => {
      refuseReaders(context);
      // Ids that are gone or hidden from the member drop out silently, so a deletion can end with
      // no rows and is then not logged.
      const rows = chosen(context, ids);
      rows.forEach((row) => message.erase(context.db, row));
      if (rows.length > 0) context.log(ActionType.SmsDelete, 0, numbersOf(rows));
    }),
  inClosedYear,
);

yearRemove(
  'sms/deleteAll',
  'admin',
  (context) =>
    context.db.transaction(() => {
      // The same limit that governs the list goes into the statement, so an administrator with
      // closed contacts deletes no more than he can see.
      const { text, values } = message.where(context);
      context.db.run(`DELETE FROM smsMessage AS t WHERE ${text}`, ...values);
      context.log(ActionType.SmsDeleteAll, 0, '');
    }),
  inClosedYear,
);

defineExport('export/smsMessages', null, (context, body) =>
  table({
    title: 'Sms-Messages',
    rows: listRows(message, context, body),
    currency: 'IRR',
    columns: {
      Date: { date: (row) => new Date(row.sentAt), format: 'shortDateShortTime' },
      From: { code: (row) => row.line },
      Mobile: { code: (row) => row.mobile },
      'Sms-Text': { text: (row) => row.text },
      'Sms-Cost': { title: 'Expense', amount: (row) => row.cost, sum: true },
      Status: { message: (row) => smsStatusTitles[row.status] },
    },
  }),
);
