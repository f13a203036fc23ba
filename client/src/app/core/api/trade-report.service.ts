import { inject, Injectable } from '@angular/core';
import type { LoadOptions, Page } from '@common/filter';
import { unpackRows } from '@common/reports/packed-rows';
import { map } from 'rxjs';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { type ContactInvoicesRow, InvoiceItemReportRow, InvoiceReportRow, ProductNetRow } from '../models/report-rows';
import { toList, toPage } from './answers';
import { BusinessService } from './business.service';

type Year = FinancialYear;

/** Days, both included, and a project: 0 for all, -1 for none. A record's id of 0 likewise means all. */
export interface ReportPeriod {
  start: Date;
  end: Date;
  projectId: number;
}

export type SalesmanQuestion = ReportPeriod & { invoiceType: number; salesmanId: number };

/** What approved invoices come to: by product, line, invoice, contact and salesman. */
@Injectable({ providedIn: 'root' })
export class TradeReportService {
  private readonly http = inject(HttpService);

  getSalesByProduct(business: Business, year: Year, asked: ReportPeriod & { salesmanId: number }) {
    return this.ask(business, year, 'getSalesByProduct', asked).pipe(toList(ProductNetRow));
  }

  getPurchaseByProduct(business: Business, year: Year, asked: ReportPeriod) {
    return this.ask(business, year, 'getPurchaseByProduct', asked).pipe(toList(ProductNetRow));
  }

  /** The lines of sales or of purchases, with their returns. */
  getInvoiceItems(business: Business, year: Year, asked: ReportPeriod & { productId: number; sales: boolean }) {
    return this.ask(business, year, 'getInvoiceItems', asked).pipe(map(unpackRows), toList(InvoiceItemReportRow));
  }

  /** The lines of both, with what the tax office asks of their contacts. */
  getTaxReport(business: Business, year: Year, start: Date, end: Date, projectId: number) {
    return this.ask(business, year, 'getTaxReport', { start, end, projectId }).pipe(
      map(unpackRows),
      toList(InvoiceItemReportRow),
    );
  }

  getInvoiceProfit(business: Business, year: Year, asked: ReportPeriod & { contactId: number }) {
    return this.ask(business, year, 'getInvoiceProfit', asked).pipe(toList(InvoiceReportRow));
  }

  getInvoiceSummaryByContact(
    business: Business,
    year: Year,
    asked: ReportPeriod & { invoiceType: number },
  ): HttpRequest<ContactInvoicesRow[]> {
    return this.ask(business, year, 'getInvoiceSummaryByContact', asked);
  }

  /** A page of the invoices that have a salesman, or of their lines. */
  getBySalesman(
    business: Business,
    year: Year,
    lines: boolean,
    asked: SalesmanQuestion,
    loadOptions: LoadOptions,
  ): Promise<Page<InvoiceReportRow>> {
    const path = lines ? 'getInvoiceItemsBySalesman' : 'getInvoiceBySalesman';
    return this.ask(business, year, path, { ...asked, loadOptions })
      .pipe(toPage(InvoiceReportRow))
      .toPromise();
  }

  private ask(business: Business, year: Year, path: string, body: object) {
    return this.http.post(`report/${path}`, body, BusinessService.getHeader(business, year));
  }
}
