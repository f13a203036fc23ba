/*
 * Describes a report that sums the invoices of one chosen type by contact. Its columns depend on
 * the answer: three figures get a column only when some row has them. So the order is to read the
 * rows, then build the columns again from `allData`, and the table's id follows the same test.
 */
import { Component } from '@angular/core';
import { invoiceKinds } from '@common/invoice-kinds';
import { tradeTypes } from '@common/reports/invoice-lines';
import type { ContactInvoices } from '@common/reports/invoice-lines';
import { contactCardOf } from '../cards/card-links';
import { ReportChoice } from '../frame/report-choice';
import { staysInSight } from '@kit/grid/column-options';
import { toned } from '../frame/report-columns';
import type { ReportConfig } from '../frame/report-page';
import { ReportComponent } from '../frame/report.component';
import { TradePage } from './trade-page';

type Row = ContactInvoices;

/** The invoices of one type, summed for each contact. */
@Component({
  selector: 'app-invoice-summary-by-contact-report',
  imports: [ReportComponent],
  template: `<app-report [page]="this" />`,
})
export class InvoiceSummaryByContactReportComponent extends TradePage<Row> {
  /**
   * Each choice pairs an invoice type with its title, and the value chosen is sent as
   * `invoiceType` in the request.
   */
  private readonly invoiceType = new ReportChoice(
    'Type',
    tradeTypes.map((type) => [type, invoiceKinds[type].title]),
  );

  protected describe(): ReportConfig<Row, Row[]> {
    const { column, invoiceType } = this;
    // Here the type is part of the request and so of the key, and choosing another one calls for
    // other rows.
    const asked = () => ({ ...this.period, invoiceType: invoiceType.value });
    const width = 130;
    return {
      title: 'Invoice-Summary-By-Contact',
      filters: ['dates', invoiceType, 'project'],
      key: asked,
      read: () => this.trade.getInvoiceSummaryByContact(...this.books, asked()),
      // The columns must be made anew once the rows are in, because `has` looks into them.
      // Otherwise the optional columns would still be those of the previous answer.
      answered: () => this.createGridColumns(),
      // Paid is toned green and the rest red, each only when it is not zero.
      columns: () => [
        column.link('contact.code', 'Code', {
          width: 84,
          href: (row) => contactCardOf(this.financialYear, row.contact),
        }),
        column.text('contact.displayName', 'Contact'),
        column.quantity('count', 'Invoice-Count', { width: 130, place: 'note', sign: 'Invoice(s)' }),
        column.amount('amount', 'Amount', { width }),
        column.amount('discount', 'Discount', { width }),
        column.amount('tax', 'Tax', { width }),
        ...(this.has('others') ? [column.amount('others', 'Freight-And-Others', { width, place: 'more' })] : []),
        column.amount('totalAmount', 'Total-Amount', { width, place: 'figure' }),
        column.amount('paidAmount', 'Paid', { width, ...toned((row) => !!row.paidAmount && 'green') }),
        ...(this.has('byInstallments')
          ? [column.amount('byInstallments', 'By-Installments', { width, place: 'more' })]
          : []),
        ...(this.has('returned') ? [column.amount('returned', 'Taken-Off-For-Returns', { width })] : []),
        column.amount('remaining', 'Rest', {
          ...staysInSight,
          width,
          place: 'second',
          ...toned((row) => !!row.remaining && 'red'),
        }),
      ],
      grid: { stateKey: 'grid-invoice-summary-by-contact-v2' },
      ...this.files('invoiceSummaryByContact', asked),
      // A function, because the answer decides: one optional figure is enough to give
      // 'invoiceSummaryByContact-Installments'. It has to test the same three figures as the
      // columns; a new optional column belongs in both places.
      tableId: () =>
        `invoiceSummaryByContact${this.has('others') || this.has('byInstallments') || this.has('returned') ? '-Installments' : ''}`,
    };
  }

  /**
   * Tells whether a figure is worth a column. Zeros in all rows give false, and so does a time
   * before any answer, when there is no `allData`; a single figure other than zero, even a
   * negative one, gives true.
   */
  private has(figure: 'others' | 'byInstallments' | 'returned'): boolean {
    return !!this.allData?.some((row) => row[figure]);
  }
}
