import { Injectable } from '@angular/core';
import { unpackRows } from '@common/reports/packed-rows';
import { map } from 'rxjs';
import { InvoiceItemReportRow, InvoiceReportRow, ProductNetRow } from '../models/report-rows';
import { toList, toPage } from './answers';
import { caller } from './caller';

/** What approved invoices come to: by product, line, invoice, contact and salesman. */
@Injectable({ providedIn: 'root' })
export class TradeReportService {
  private readonly call = caller();

  readonly getSalesByProduct = this.call('report/getSalesByProduct', toList(ProductNetRow));
  readonly getPurchaseByProduct = this.call('report/getPurchaseByProduct', toList(ProductNetRow));
  /** The lines of sales or of purchases, with their returns. */
  readonly getInvoiceItems = this.call('report/getInvoiceItems', map(unpackRows), toList(InvoiceItemReportRow));
  /** The lines of both, with what the tax office asks of their contacts. */
  readonly getTaxReport = this.call('report/getTaxReport', map(unpackRows), toList(InvoiceItemReportRow));
  readonly getInvoiceProfit = this.call('report/getInvoiceProfit', toList(InvoiceReportRow));
  readonly getInvoiceSummaryByContact = this.call('report/getInvoiceSummaryByContact');
  /** A page of the invoices that have a salesman, and one of their lines. */
  readonly getInvoiceBySalesman = this.call('report/getInvoiceBySalesman', toPage(InvoiceReportRow));
  readonly getInvoiceItemsBySalesman = this.call('report/getInvoiceItemsBySalesman', toPage(InvoiceReportRow));
}
