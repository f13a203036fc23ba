import { InvoiceType, TaxInvoiceStatus } from '@common/enums';
import { translator } from '@common/localization/translator';
import {
  isLocked,
  TaxInvoicePattern,
  TaxInvoiceSubject,
  TaxInvoiceType,
  taxStatusTexts,
  taxSubjectTexts,
} from '@common/tax-invoice';
import { Invoice } from './invoice';
import { fill, type Json } from './model';

/** The further data that some types and patterns of invoices ask for. */
export class TaxInvoiceAdditionalData {
  /** The id under which a contractor's contract is registered, for an invoice by that contract. */
  crn = '';
  // The numbers by which a payment by card is known.
  terminalNumber = '';
  acceptorNumber = '';
  trackingNumber = '';

  constructor(json?: Json) {
    fill(this, json);
  }
}

/** An invoice on its way to the tax office. */
export class TaxInvoice {
  id = 0;
  invoiceType = InvoiceType.Sales;
  subject = TaxInvoiceSubject.Main;
  status = TaxInvoiceStatus.NotSend;
  serial = 0;
  taxId = '';
  /** The tax id of the invoice that it corrects or cancels. */
  reference = '';
  referenceInvoiceTaxId = '';
  /** The errors, one in each line. */
  errors = '';
  type = TaxInvoiceType.Identified;
  pattern = TaxInvoicePattern.Sales;
  /** The settlement method; 0 while none is given. */
  settlementMethod = 0;
  addDateTime: Date | null = null;
  sendDateTime: Date | null = null;
  invoice: Invoice | null = null;
  referenceInvoice: Invoice | null = null;
  additionalData: TaxInvoiceAdditionalData | null = null;

  constructor(json?: Json) {
    fill(this, json, {
      dates: ['addDateTime', 'sendDateTime'],
      links: { invoice: Invoice, referenceInvoice: Invoice, additionalData: TaxInvoiceAdditionalData },
    });
  }

  get locked(): boolean {
    return isLocked(this);
  }

  get statusText(): string {
    return translator().translate(taxStatusTexts[this.status] ?? '');
  }

  get subjectText(): string {
    return translator().translate(taxSubjectTexts[this.subject] ?? '');
  }
}
