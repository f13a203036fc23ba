import { Injectable } from '@angular/core';
import { Contact } from '../models/contact';
import { Invoice } from '../models/invoice';
import { Product } from '../models/product';
import { InvoiceItemReportRow, InvoiceReportRow, ProductNetRow } from '../models/report-rows';
import { toList, toPage, toRows } from './answers';
import { caller } from './caller';

const toLines = toRows(InvoiceItemReportRow, { invoice: Invoice, contact: Contact, product: Product });

/** The reports on approved invoices: by product, line, invoice, contact and salesman. */
@Injectable({ providedIn: 'root' })
export class TradeReportService {
  private readonly call = caller();

  readonly getSalesByProduct = this.call('report/getSalesByProduct', toList(ProductNetRow));
  readonly getPurchaseByProduct = this.call('report/getPurchaseByProduct', toList(ProductNetRow));
  /** The lines of sales or of purchases, with their returns. */
  readonly getInvoiceItems = this.call('report/getInvoiceItems', toLines);
  /** The lines of sales and purchases, with what the tax office asks of their contacts. */
  readonly getTaxReport = this.call('report/getTaxReport', toLines);
  readonly getInvoiceProfit = this.call('report/getInvoiceProfit', toRows(InvoiceReportRow, { contact: Contact }));
  readonly getInvoiceSummaryByContact = this.call('report/getInvoiceSummaryByContact');
  /** A page of the invoices that have a salesman; the next call gives a page of their lines. */
  readonly getInvoiceBySalesman = this.call('report/getInvoiceBySalesman', toPage(InvoiceReportRow));
  readonly getInvoiceItemsBySalesman = this.call('report/getInvoiceItemsBySalesman', toPage(InvoiceReportRow));
}
