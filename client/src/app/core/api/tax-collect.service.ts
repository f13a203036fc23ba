import { Injectable, inject } from '@angular/core';
import type { TaxInvoiceStatus } from '@common/enums';
import type { LoadOptions, Page } from '@common/filter';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { TaxInvoice, type TaxInvoiceAdditionalData } from '../models/tax-invoice';
import { toList, toPage } from './answers';
import { BusinessService } from './business.service';

/** Dealings with the tax office. */
@Injectable({ providedIn: 'root' })
export class TaxCollectService {
  private readonly http = inject(HttpService);

  /** A certificate signing request in PEM form. Its private key stays on the server. */
  generateCsr(
    business: Business,
    year: FinancialYear,
    name: string,
    englishName: string,
    nationalCode: string,
    email: string,
  ): HttpRequest<string> {
    return this.post(business, year, 'generateCsr', { name, englishName, nationalCode, email });
  }

  list(business: Business, year: FinancialYear, options: LoadOptions): Promise<Page<TaxInvoice>> {
    return this.post(business, year, 'list', options).pipe(toPage(TaxInvoice)).toPromise();
  }

  getByInvoiceId(business: Business, year: FinancialYear, invoiceId: number): HttpRequest<TaxInvoice[]> {
    const header = BusinessService.getHeader(business, year);
    return this.http.get(`taxCollect/getByInvoiceId/${invoiceId}`, header).pipe(toList(TaxInvoice));
  }

  createTaxInvoices(business: Business, year: FinancialYear, invoiceIds: number[]) {
    return this.post(business, year, 'createTaxInvoices', invoiceIds);
  }

  delete(business: Business, year: FinancialYear, ids: number[]) {
    return this.post(business, year, 'delete', ids);
  }

  send(business: Business, year: FinancialYear, ids: number[]) {
    return this.post(business, year, 'send', ids);
  }

  /** Asks what has become of those that were sent. */
  inquiry(business: Business, year: FinancialYear, ids: number[]) {
    return this.post(business, year, 'inquiry', ids);
  }

  changeInvoiceStatus(business: Business, year: FinancialYear, idList: number[], status: TaxInvoiceStatus) {
    return this.post(business, year, 'changeInvoiceStatus', { idList, status });
  }

  /** The type travels as its digit. */
  changeInvoiceType(business: Business, year: FinancialYear, idList: number[], type: string) {
    return this.post(business, year, 'changeInvoiceType', { idList, type });
  }

  changeInvoicePattern(business: Business, year: FinancialYear, idList: number[], pattern: number) {
    return this.post(business, year, 'changeInvoicePattern', { idList, pattern });
  }

  changeInvoiceSubject(business: Business, year: FinancialYear, idList: number[], subject: number) {
    return this.post(business, year, 'changeInvoiceSubject', { idList, subject });
  }

  changeSettlementMethod(business: Business, year: FinancialYear, idList: number[], method: number) {
    return this.post(business, year, 'changeSettlementMethod', { idList, method });
  }

  changeReference(business: Business, year: FinancialYear, id: number, reference: string) {
    return this.post(business, year, 'changeReference', { id, reference });
  }

  changeSerial(business: Business, year: FinancialYear, id: number, serial: number) {
    return this.post(business, year, 'changeSerial', { id, serial });
  }

  setAdditionalData(business: Business, year: FinancialYear, id: number, data: TaxInvoiceAdditionalData) {
    return this.post(business, year, 'setAdditionalData', { id, data });
  }

  private post(business: Business, year: FinancialYear, path: string, body: unknown): HttpRequest<any> {
    return this.http.post2(`taxCollect/${path}`, body, BusinessService.getHeader(business, year));
  }
}
