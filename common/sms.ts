import { SmsStatus } from './enums';
import { toLatinDigits } from './localization/digits';
import { dialedInIran } from './phone';

/** The most characters of a message as it is written, before its fields are filled in. */
export const longestSms = 1000;

/**
 * A number as it is dialed; null for a text that is none. The mobiles of Iran have one form, whether the country stands
 * before them or a spreadsheet has dropped their zero.
 */
export function mobileOf(typed: string): string | null {
  const mobile = toLatinDigits(typed).replace(/[\s()-]/g, '');
  const inIran = dialedInIran(mobile.replace(/^\+(?=98)/, '')).replace(/^9\d{9}$/, '0$&');
  if (isMobileOfIran(inIran)) return inIran;
  return /^\+?\d{5,15}$/.test(mobile) ? mobile : null;
}

export const isMobileOfIran = (mobile: string): boolean => /^09\d{9}$/.test(mobile);

/** How many parts a text is sent and charged as. One letter beyond Latin-1 makes all parts shorter. */
export function countSms(text: string) {
  const isUnicode = /[\u0100-\uffff]/.test(text);
  const partSize = isUnicode ? 70 : 160;
  const smsCount = Math.ceil(text.length / partSize);
  return { charCount: text.length, smsCount, remainedChars: smsCount * partSize - text.length };
}

/** When a notice is sent. */
export interface SmsTimeSlot {
  /** Days before the event, 0 to 30; for debtors the weekday, from Sunday. */
  day: number;
  /** 0 to 24. */
  hour: number;
}

/** Reads "0-10,2-8"; empty when one of the pairs can't be read. */
export function parseTimeFormat(text: string): SmsTimeSlot[] {
  const slots = text.split(',').map((pair) => /^(\d+)-(\d+)$/.exec(pair)?.slice(1).map(Number) ?? [-1, -1]);
  const valid = slots.every(([day, hour]) => day >= 0 && day <= 30 && hour <= 24);
  return valid ? slots.map(([day, hour]) => ({ day, hour })) : [];
}

export function createTimeFormat(slots: SmsTimeSlot[]): string {
  return slots.map(({ day, hour }) => `${day}-${hour}`).join(',');
}

/** The notices that go out at set times. In the settings each has `…Active`, `…Template` and `…TimeFormat`. */
export const timedNotices = [
  'invoiceDueDate',
  'check',
  'paidCheck',
  'debtors',
  'installment',
  'birthDate',
  'weddingDate',
  'membershipDate',
] as const;
export type TimedNotice = (typeof timedNotices)[number];

/** What the user is told of a message's way, as message keys: several states read alike. */
export const smsStatusTitles = {
  [SmsStatus.SentToMobile]: 'Sms-Delivered',
  [SmsStatus.BlackListMobileNumber]: 'Sms-Black-Listed',
  [SmsStatus.FailedToMobile]: 'Sms-Failed',
  [SmsStatus.FailedToCommunicationCenter]: 'Sms-Failed',
  [SmsStatus.Indeterminate]: 'Sms-Undetermined',
  [SmsStatus.Unknown]: 'Sms-Undetermined',
  [SmsStatus.Pending]: 'Sms-On-Its-Way',
  [SmsStatus.SentToCommunicationCenter]: 'Sms-On-Its-Way',
} as const satisfies Record<SmsStatus, string>;
