import { InvoiceStatus, InvoiceType, SmsFilterType } from '../../../common/enums';
import { parseTimeFormat, type TimedNotice, timedNotices } from '../../../common/sms';
import { toDay, toWireDateTime } from '../../../common/wire-date';
import type { Origin } from '../../http/own-address';
import type { Services } from '../../http/services';
import { everyMinute } from '../../http/timers';
import { smsSetting } from '../../kinds/settings';
import { addDays } from '../../ledger/periods';
import type { ReadScope } from '../../records/fields';
import { readBusiness, readYears } from '../../store/business';
import { atOnce } from '../../store/database';
import { invoice, invoiceListeners } from '../invoices/invoice';
import { invoiceTemplate } from '../invoices/sending';
import { compose, dispatch, type Dispatcher } from './message';
import type { Sender } from './placeholders';
import { findRecipients, type Recipient, toBuyers } from './recipients';

const filters: Record<TimedNotice, SmsFilterType> = {
  invoiceDueDate: SmsFilterType.InvoiceDueDate,
  check: SmsFilterType.CheckDate,
  paidCheck: SmsFilterType.PaidCheckDate,
  debtors: SmsFilterType.Debtors,
  installment: SmsFilterType.InstallmentDate,
  birthDate: SmsFilterType.BirthDate,
  weddingDate: SmsFilterType.WeddingDate,
  membershipDate: SmsFilterType.MembershipDate,
};

type Place = Omit<Dispatcher, 'language' | 'can' | 'member'>;

/** Sends a notice in the business's own name, with dates and figures in the language of its text. */
function notify(place: Place, template: string, find: (sender: Sender) => Recipient[]): void {
  const language = /\p{Script=Arabic}/u.test(template) ? 'fa' : 'en';
  const sender: Dispatcher = { ...place, member: null, can: () => true, language };
  dispatch(sender, place.carrier.lines[0], compose(template, find(sender)));
}

// The customer is told of a sale once, when it is approved.
invoiceListeners.saved.push((context, { id, invoiceType, status }, old) => {
  const isNewSale = invoiceType === InvoiceType.Sales && status === InvoiceStatus.Approved && old?.status !== status;
  if (!isNewSale || !smsSetting.read(context).autoSendInvoice) return;
  // The message waits for the end of the save, which may still be taken back. A fault of the message then undoes no
  // sale.
  queueMicrotask(() => {
    try {
      const saved = [...invoice.rows(context, [id]).values()].filter((row) => row.status === status);
      atOnce(context, () => notify(context, invoiceTemplate(context), (sender) => toBuyers(sender, saved)));
    } catch (error) {
      console.error('The message about an invoice failed', error);
    }
  });
});

/** Switches a copied business's notices off, or its customers would hear everything twice. Texts and times stay. */
export function stopNotices(scope: Pick<ReadScope, 'db' | 'business'>): void {
  const off = Object.fromEntries(timedNotices.map((notice) => [`${notice}Active`, false]));
  smsSetting.set(scope, { ...off, autoSendInvoice: false });
}

/**
 * The hour up to which each business's notices were sent. It lies beside the business's file, so that a restored backup
 * repeats none.
 */
const rounds = `CREATE TABLE IF NOT EXISTS smsRound (
  businessKey TEXT PRIMARY KEY REFERENCES business (key) ON DELETE CASCADE, hour TEXT NOT NULL
) STRICT`;

/** An hour as text, such as "2026-03-21T08". */
const hourOf = (date: Date) => toWireDateTime(date).slice(0, 13);

/**
 * Sends the notices whose hour has come. Those that a stopped server missed are made up on the same day only: later
 * their texts would be wrong.
 */
export function sendDueNotices(services: Services, request: Origin): void {
  const { accounts, businesses, clock } = services;
  const now = clock.now();
  accounts.exec(rounds);
  // A business without an owner is still being copied.
  const waiting = accounts.all<{ key: string; hour: string | null }>(
    `SELECT key, hour FROM business LEFT JOIN smsRound ON businessKey = key
     WHERE ifnull(hour, '') < ? AND key IN (SELECT businessKey FROM membership)`,
    hourOf(now),
  );
  for (const { key, hour } of waiting) {
    try {
      const db = businesses.open(key)!;
      const place = { ...services, db, request, business: readBusiness(db, key), year: readYears(db, key)[0] };
      atOnce(place, () => {
        sendSince(place, hour?.startsWith(toDay(now)) ? Number(hour.slice(-2)) : -1, now);
        accounts.run('INSERT OR REPLACE INTO smsRound VALUES (?, ?)', key, hourOf(now));
      });
    } catch (error) {
      console.error(`The notices of business ${key} failed`, error);
    }
  }
}
everyMinute(sendDueNotices);

/** Today's notices after the hour `done`. */
function sendSince(place: Place, done: number, now: Date): void {
  const setting = smsSetting.read(place);
  // A notice for hour 24 is due in the last hour of the day.
  const isDue = (hour: number) => Math.min(hour, 23) > done && Math.min(hour, 23) <= now.getHours();
  for (const notice of timedNotices.filter((one) => setting[`${one}Active`])) {
    const slots = parseTimeFormat(setting[`${notice}TimeFormat`]).filter(({ hour }) => isDue(hour));
    const days = [...new Set(slots.map(({ day }) => day))];
    const daysAhead = notice !== 'debtors' ? days : days.includes(now.getDay()) ? [0] : [];
    notify(place, setting[`${notice}Template`], (sender) =>
      daysAhead.flatMap((ahead) =>
        findRecipients(sender, { filterType: filters[notice], dateTime1: addDays(toDay(now), ahead), operator: '=' }),
      ),
    );
  }
}
