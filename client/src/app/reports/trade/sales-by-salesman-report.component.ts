/*
 * Shows sales or sales returns with their salesman on two tabs, invoices on the first and invoice
 * lines on the second. The filters and the tab are kept in the component, and describe() hands the
 * report frame functions that read them when they run, so that reading, printing and exporting put
 * the same question. Rows come a page at a time, and the sums that come with a page go through
 * showApart(), which builds the columns anew when a column for instalments or returns has to
 * appear or go.
 */
import { Component } from '@angular/core';
import { invoicePages } from '@app/invoices/invoice-pages';
import { categoryColumn } from '@app/masterdata/category/category-column';
import { SalesmanSelectComponent } from '@app/masterdata/salesman/salesman-select.component';
import { CategoryType, InvoiceType } from '@common/enums';
import { invoiceKinds } from '@common/invoice-kinds';
import type { ContactInvoices } from '@common/reports/invoice-lines';
import type { InvoiceReportRow } from '@core/models/report-rows';
import type { Salesman } from '@core/models/salesman';
import type { GridOptions } from '@kit/grid/grid-settings.directive';
import { TabsComponent } from '@kit/layers/tabs.component';
import { contactCardOf } from '../cards/card-links';
import { ReportChoice } from '../frame/report-choice';
import { type ReportColumn, toned } from '../frame/report-columns';
import { ReportGridComponent } from '../frame/report-grid.component';
import type { ReportConfig } from '../frame/report-page';
import { ReportComponent } from '../frame/report.component';
import { TradePage } from './trade-page';

type Row = InvoiceReportRow;
/**
 * Both tabs spread these settings, and the data source takes its key column from `key` too, so
 * grid and source agree on what identifies a row.
 */
const paged = { serverSide: true, key: 'rowId', pageSize: 10 };

/** The sales, or their returns, that have a salesman: by invoice and by line, page by page from the server. */
@Component({
  selector: 'app-sales-by-salesman-report',
  imports: [ReportComponent, ReportGridComponent, SalesmanSelectComponent, TabsComponent],
  template: `
    <app-report [page]="this">
      <ng-template #filters>
        <app-salesman-select
          label="Salesman"
          showClearButton
          [businessUser]="businessUser"
          [financialYear]="financialYear"
          [disabled]="loading"
          [value]="salesman"
          (valueChange)="salesman = $event; updateReport()"
        />
      </ng-template>
      <ng-template #body>
        <lg-tabs
          [items]="tabs"
          [selectedIndex]="tab"
          (selectedIndexChange)="tab = $event; createGridColumns(); updateReport()"
        />
        @for (shown of tabs; track $index) {
          @if ($index === tab) {
            <app-report-grid
              [label]="shown.text"
              [dataSource]="dataSource"
              [columns]="gridColumns"
              [settings]="shown.settings"
            />
          }
        }
      </ng-template>
    </app-report>
  `,
})
export class SalesBySalesmanReportComponent extends TradePage<Row> {
  /**
   * With null the question carries salesmanId 0.
   */
  protected salesman: Salesman | null = null;
  /**
   * Position in `tabs`: 0 for invoices, 1 for lines. It is also used as a number and as a truth
   * value, so the order of the tabs can't change alone.
   */
  protected tab = 0;
  /**
   * The tabs have separate state keys because their grids have different columns.
   */
  protected readonly tabs: { text: MessageKey; settings: Partial<GridOptions> }[] = [
    { text: 'Invoice', settings: { ...paged, stateKey: 'grid-invoice-by-salesman-v1' } },
    { text: 'Invoice-Items', settings: { ...paged, stateKey: 'grid-invoice-Items-by-salesman-v2' } },
  ];

  /**
   * Worked out once, when the component is made. Sales stands first and so is the default where
   * both are allowed; a user who may view returns alone starts with returns.
   */
  private readonly allowed = [InvoiceType.Sales, InvoiceType.SalesReturn].filter((type) =>
    this.businessUser.allowInvoiceView(type),
  );
  /**
   * The -1 stands in when the user may view neither type. No data is asked for then, because the
   * key in describe() is null.
   */
  private readonly invoiceType = new ReportChoice(
    'Type',
    this.allowed.map((type) => [type, invoiceKinds[type].title]),
    { value: this.allowed[0] ?? -1 },
  );
  /**
   * Made once and used again by columns(), which builds the other columns anew at each call.
   */
  private readonly category = categoryColumn([CategoryType.Product, CategoryType.Service], 'product.');
  private changes = 0;
  /** What instalment agreements have taken on of the invoices, and what came back, on all pages together. */
  private apart: Partial<ContactInvoices> = {};

  protected describe(): ReportConfig<Row, Row[]> {
    const { invoiceType } = this;
    // A function, so that print and export take the filters as they are at the click, together
    // with the load options that the grid used last.
    const asked = () => ({
      ...this.period,
      invoiceType: invoiceType.value,
      salesmanId: this.salesman?.id ?? 0,
      loadOptions: this.lastLoadOptions,
    });
    return {
      title: 'Sales-By-Salesman',
      filters: ['dates', invoiceType, 'own', 'project'],
      own: ['salesman', 'tab'],
      // The key is always new, so that every change reads anew.
      key: () => (this.allowed.length > 0 ? ++this.changes : null),
      // The filters are taken once for each data source, so all its pages answer the same question
      // even if a filter changes while one is loading. The load options of the request at hand
      // replace those in `filters`.
      paged: () => {
        const read = this.trade[this.tab === 1 ? 'getInvoiceItemsBySalesman' : 'getInvoiceBySalesman'];
        const filters = asked();
        // A column that the list needs stays, whatever somebody filters by.
        let needed: Partial<ContactInvoices> = {};
        return {
          keyColumn: paged.key,
          loadFunction: async (loadOptions) => {
            const page = await read(...this.books, { ...filters, loadOptions }).toPromise();
            // Only the answer to the latest request may change the columns. One that comes late is
            // still returned to its caller, but its sums are passed over.
            if (page.sums && loadOptions === this.lastLoadOptions) {
              const { byInstallments, returned } = page.sums;
              // A sum that was once above zero is kept for the life of this data source. If the
              // first answer has byInstallments 500 and a filter then brings 0, `0 || 500` keeps
              // 500 and the column stays, so its filter can still be taken off.
              needed = {
                byInstallments: byInstallments || needed.byInstallments,
                returned: returned || needed.returned,
              };
              this.showApart(needed);
            }
            return page;
          },
        };
      },
      columns: () => this.columns(),
      file: 'sales-by-salesman',
      // The print has a table of its own for invoices with either extra column, so the name
      // follows `apart` just as columns() does.
      tableId: () =>
        this.tab
          ? 'invoiceItemsBySalesman'
          : `invoiceBySalesman${this.apart.byInstallments || this.apart.returned ? '-Installments' : ''}`,
      // The print counts its kinds from 1: invoices are 1 and lines are 2.
      print: (tableSetting) =>
        this.printService.invoiceBySalesman(...this.books, { ...asked(), kind: this.tab + 1, tableSetting }),
      excel: () => this.exportService.invoiceBySalesman(...this.books, asked()),
    };
  }

  private showApart(sums: Partial<ContactInvoices>): void {
    const { byInstallments, returned } = this.apart;
    // Must be set before createGridColumns(), because columns() reads it.
    this.apart = sums;
    // Compares only whether there is a sum, not how much it is. From 500 to 300 the columns stay
    // as they are; from 0 or undefined to 300 they are built anew.
    if (!byInstallments !== !sums.byInstallments || !returned !== !sums.returned) this.createGridColumns();
  }

  private columns(): ReportColumn<Row>[] {
    const { column } = this;
    // `more` is spread last, so a caller can override the width and the class given here.
    const amount = (field: string, caption: Message, more = {}) =>
      column.amount(field, caption, { width: 120, cssClass: '', ...more });
    // Called only when the link of a row is made, so the page is looked up for the type chosen
    // then, and the -1 of a user without any type isn't looked up while the columns are built.
    const viewUrl = () => this.address(invoicePages[this.invoiceType.value as InvoiceType].viewUrl);
    const ofInvoices = [
      amount('amount', 'Amount', { place: 'figure' }),
      column.quantity('quantity'),
      column.amount('commission', 'Commission', { width: 120, place: 'second' }),
      amount('paidAmount', 'Received'),
      ...(this.apart.byInstallments ? [amount('byInstallments', 'By-Installments')] : []),
      ...(this.apart.returned ? [amount('returned', 'Taken-Off-For-Returns')] : []),
      amount('remaining', 'Rest'),
      column.dueDate(
        'dueDate',
        'Due-Date',
        toned((row) => row.dueDatePassed && 'red'),
      ),
      this.stateColumn(),
      column.text('reference', 'Reference', { width: 90 }),
      column.text('contactTitle', 'Title', { width: 150 }),
    ];
    // In a row of this tab `amount` belongs to the whole invoice and `totalAmount` to the line,
    // which is why the latter takes the place of the main figure here.
    const ofLines = [
      column.text('product.name', 'Product', { place: 'title' }),
      column.counted('lineQuantity', 'Quantity', (row) => row.unit),
      amount('unitPrice', 'Unit-Price'),
      amount('discount', 'Discount'),
      amount('tax', 'Tax'),
      amount('totalAmount', 'Total-Amount', { place: 'figure' }),
      column.amount('lineCommission', 'Commission', { width: 120, place: 'second' }),
      this.category,
      amount('amount', 'Invoice-Amount'),
      this.stateColumn(),
    ];
    return [
      column.text('salesman.name', 'Salesman', { width: 130 }),
      column.link('number', 'Number', { width: 84, href: (row) => `${viewUrl()}/${row.id}` }),
      column.date('dateTime'),
      column.link('contact.displayName', 'Contact', {
        minWidth: 170,
        href: (row) => contactCardOf(this.financialYear, row.contact),
      }),
      ...(this.tab ? ofLines : ofInvoices),
      column.text('project.title', 'Project', { width: 130 }),
    ];
  }
}
