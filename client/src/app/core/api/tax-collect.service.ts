/*
 * Asks the server for tax invoices and for what is done with them. The two reading methods build a
 * header from business and year, use HttpService directly and turn the answers into TaxInvoice
 * models. The other calls are functions made by one shared caller, and they name no model for
 * their answers.
 */
import { Injectable, inject } from '@angular/core';
import type { LoadOptions, Page } from '@common/filter';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { TaxInvoice } from '../models/tax-invoice';
import { toList, toPage } from './answers';
import { BusinessService } from './business.service';
import { caller } from './caller';

/** Dealings with the tax office. */
@Injectable({ providedIn: 'root' })
export class TaxCollectService {
  private readonly http = inject(HttpService);
  /**
   * It has to stand above the fields that use it: field initializers run from top to bottom, and
   * generateCsr calls it while the service is being constructed.
   */
  private readonly call = caller();

  /** A certificate signing request in PEM form. Its private key stays on the server. */
  readonly generateCsr = this.call('taxCollect/generateCsr');

  list(business: Business, year: FinancialYear, options: LoadOptions): Promise<Page<TaxInvoice>> {
    const header = BusinessService.getHeader(business, year);
    // The caller gets a promise of one page here, whereas getByInvoiceId returns the request
    // itself, which can still be piped.
    return this.http.post('taxCollect/list', options, header).pipe(toPage(TaxInvoice)).toPromise();
  }

  getByInvoiceId(business: Business, year: FinancialYear, invoiceId: number): HttpRequest<TaxInvoice[]> {
    const header = BusinessService.getHeader(business, year);
    // Even for a single invoice id the answer is read as a list, so callers must not count on
    // exactly one record.
    return this.http.get(`taxCollect/getByInvoiceId/${invoiceId}`, header).pipe(toList(TaxInvoice));
  }

  readonly createTaxInvoices = this.call('taxCollect/createTaxInvoices');
  readonly delete = this.call('taxCollect/delete');
  readonly send = this.call('taxCollect/send');
  readonly inquiry = this.call('taxCollect/inquiry');
  readonly changeInvoiceStatus = this.call('taxCollect/changeInvoiceStatus');
  readonly changeInvoiceType = this.call('taxCollect/changeInvoiceType');
  readonly changeInvoicePattern = this.call('taxCollect/changeInvoicePattern');
  readonly changeInvoiceSubject = this.call('taxCollect/changeInvoiceSubject');
  readonly changeSettlementMethod = this.call('taxCollect/changeSettlementMethod');
  readonly changeReference = this.call('taxCollect/changeReference');
  readonly changeSerial = this.call('taxCollect/changeSerial');
  readonly setAdditionalData = this.call('taxCollect/setAdditionalData');
}
