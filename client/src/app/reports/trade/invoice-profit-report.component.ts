/*
 * Describes a report that sets the amount of each sale or sales return against the cost of its
 * goods. The figures arrive ready in the rows, and nothing is calculated here. `describe` hands
 * `app-report` the request, columns and files, and choosing a contact stores it and calls
 * `updateReport`, which leads to a request with the new contact.
 */
import { Component } from '@angular/core';
import { ContactSelectComponent } from '@app/masterdata/contact/contact-select.component';
import { InvoiceType } from '@common/enums';
import { invoiceKinds } from '@common/invoice-kinds';
import type { Contact } from '@core/models/contact';
import type { InvoiceReportRow } from '@core/models/report-rows';
import type { ReportConfig } from '../frame/report-page';
import { ReportComponent } from '../frame/report.component';
import { TradePage } from './trade-page';

type Row = InvoiceReportRow;
/**
 * Taken out of the enum to serve as computed keys in the names of the type column.
 */
const { Sales, SalesReturn } = InvoiceType;

/** Shows what each sale earned over the cost of its goods. */
@Component({
  selector: 'app-invoice-profit-report',
  imports: [ContactSelectComponent, ReportComponent],
  template: `
    <app-report [page]="this">
      <ng-template #filters>
        <app-contact-select
          label="Contact"
          style="--width: 340px"
          showClearButton
          [businessUser]="businessUser"
          [financialYear]="financialYear"
          [disabled]="loading"
          [value]="contact"
          (valueChange)="contact = $event; updateReport()"
        />
      </ng-template>
    </app-report>
  `,
})
export class InvoiceProfitReportComponent extends TradePage<Row> {
  /**
   * Null, also after the clear button, stands for all contacts.
   */
  protected contact: Contact | null = null;

  protected describe(): ReportConfig<Row, Row[]> {
    const { column } = this;
    // Evaluated at each call, so `key`, `read` and the files agree on the period and contact of
    // the moment. Without a contact the id sent is 0.
    const asked = () => ({ ...this.period, contactId: this.contact?.id ?? 0 });
    return {
      title: 'Invoice-Profit',
      filters: ['dates', 'own', 'project'],
      own: ['contact'],
      key: asked,
      read: () => this.trade.getInvoiceProfit(...this.books, asked()),
      // The type column has names for sales and sales returns only; a further type in the answer
      // would need its name added. Amount, cost and profit are summed, but the percent is not,
      // since percentages of different invoices cannot be added up.
      columns: () => [
        column.link('number', 'Number', { width: 96, open: (row) => this.views.showInvoice(row.id, row.invoiceType) }),
        column.date('dateTime'),
        column.named(
          'invoiceType',
          'Type',
          { [Sales]: invoiceKinds[Sales].title, [SalesReturn]: invoiceKinds[SalesReturn].title },
          { width: 170 },
        ),
        column.text('contact.displayName', 'Contact'),
        column.amount('amount', 'Amount', { total: true, place: 'second' }),
        column.amount('cost', 'Cost-Of-Goods', { total: true }),
        column.amount('profit', 'Profit', { total: true, place: 'figure' }),
        column.quantity('percent', 'Percent'),
        this.stateColumn(),
      ],
      grid: { stateKey: 'grid-invoice-profit-v1' },
      ...this.files('invoiceProfit', asked),
    };
  }
}
