/*
 * Holds the texts, switches and times of the automatic notices, copied from JSON by `fill`, which
 * turns the entries of `templates` into `SmsTemplate` objects. Without JSON the switches are off
 * and the texts empty.
 */
import { fill, type Json } from './model';

export class SmsTemplate {
  name = '';
  template = '';

  constructor(json?: Json) {
    fill(this, json);
  }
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
  /**
   * No other notice here has a mobile field of its own.
   */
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
    // Turns a missing list into an empty one, so that readers can loop over it without a check.
    this.templates ??= [];
  }
}
