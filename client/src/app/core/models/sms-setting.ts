import { fill, type Json } from './model';

export class SmsTemplate {
  name = '';
  template = '';

  constructor(json?: Json) {
    fill(this, json);
  }
}

/** When a notice is sent: how many days before or after, and at which hour. */
export interface SmsTimeSlot {
  /** 0 to 30. */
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

/** The notices that the service sends by itself, with their texts and times. */
export class SmsSetting {
  templates: SmsTemplate[] = [];
  autoSendInvoice = false;
  invoiceTemplate = '';

  invoiceDueDateActive = false;
  invoiceDueDateTemplate = '';
  invoiceDueDateTimeFormat = '';

  checkActive = false;
  checkTemplate = '';
  checkTimeFormat = '';

  paidCheckActive = false;
  paidCheckTemplate = '';
  paidCheckTimeFormat = '';
  paidCheckMobile = '';

  debtorsActive = false;
  debtorsTemplate = '';
  debtorsTimeFormat = '';

  installmentActive = false;
  installmentTemplate = '';
  installmentTimeFormat = '';

  birthDateActive = false;
  birthDateTemplate = '';
  birthDateTimeFormat = '';

  weddingDateActive = false;
  weddingDateTemplate = '';
  weddingDateTimeFormat = '';

  membershipDateActive = false;
  membershipDateTemplate = '';
  membershipDateTimeFormat = '';

  constructor(json?: Json) {
    fill(this, json, { lists: { templates: SmsTemplate } });
    this.templates ??= [];
  }
}
