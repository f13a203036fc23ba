import { TaxInvoiceStatus } from './enums';

/** The tax office's codes, and what they are shown as. */

export enum TaxInvoiceType {
  /** The buyer is known to the tax office. */
  Identified = 1,
  Anonymous,
  /** A payment by card stands for the invoice. */
  CardPayment,
}
export enum TaxInvoicePattern {
  Sales = 1,
  Contracting = 4,
}
export enum TaxInvoiceSubject {
  Main = 1,
  Corrective,
  Cancellation,
}

export const taxStatusTexts: Record<number, MessageKey> = {
  [TaxInvoiceStatus.NotSend]: 'Not-Sent',
  [TaxInvoiceStatus.Sent]: 'Sent',
  [TaxInvoiceStatus.Error]: 'Error',
  [TaxInvoiceStatus.Completed]: 'Approved',
};
export const taxTypeTexts: Record<number, string> = { 1: '1', 2: '2', 3: '3' };
export const taxPatternTexts: Record<number, MessageKey> = {
  [TaxInvoicePattern.Sales]: 'Sales',
  [TaxInvoicePattern.Contracting]: 'Tax-Pattern-Contracting',
};
export const taxSubjectTexts: Record<number, MessageKey> = {
  [TaxInvoiceSubject.Main]: 'Tax-Subject-Main',
  [TaxInvoiceSubject.Corrective]: 'Tax-Subject-Corrective',
  [TaxInvoiceSubject.Cancellation]: 'Tax-Subject-Cancellation',
};
export const settlementMethodTexts: Record<number, MessageKey> = {
  1: 'Settlement-Method-Cash',
  2: 'Settlement-Method-Credit',
};

export const taxIdLength = 22;
export const highestTaxSerial = 99_999_999_999;

/** The tax office has it: it can't be changed, deleted or sent again. */
export const isLocked = ({ status }: { status: TaxInvoiceStatus }) =>
  status === TaxInvoiceStatus.Sent || status === TaxInvoiceStatus.Completed;

/** The contact's name, and behind it the title that the invoice gives where that is another. */
export function buyerName(invoice: { contactTitle: string; contact: { displayName: string } | null }): string {
  const name = invoice.contact?.displayName ?? invoice.contactTitle;
  return name === invoice.contactTitle ? name : `${name} (${invoice.contactTitle})`;
}
