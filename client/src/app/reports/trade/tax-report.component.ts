/*
 * Reads the tax rows of a period and works out the rest here: rowsOf() applies the chosen type,
 * contacts, tax and grouping, and sets the totals under the grid as it goes. The same choices
 * travel with print and Excel export. Apart from the grid, the download button opens a form with
 * the taxpayer's data, prefilled from the report's dates, and its OK sends that data for the tax
 * office's file.
 */
import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ContactType } from '@common/enums';
import { calendars } from '@common/localization/calendar';
import { isSale, passesTaxChoice, taxRows } from '@common/reports/invoice-lines';
import type { Grid } from '@core/api/file-api';
import { SettingService } from '@core/api/setting.service';
import { TranslatePipe } from '@core/localization/pipes';
import { InvoiceItemReportRow } from '@core/models/report-rows';
import { TaxpayerInfo } from '@core/models/settings';
import { ButtonComponent } from '@kit/buttons/button.component';
import { CurrencyAmountComponent } from '@shared/currency-amount.component';
import { ReportChoice } from '../frame/report-choice';
import { staysInSight } from '@kit/grid/column-options';
import { type ReportColumn } from '../frame/report-columns';
import type { ReportConfig } from '../frame/report-page';
import { ReportComponent } from '../frame/report.component';
import { TaxDetailFragmentComponent } from './tax-detail-fragment.component';
import { TradePage } from './trade-page';

type Row = InvoiceItemReportRow;

/**
 * Shows the tax that was charged and paid, with what the tax office asks of each contact; and gives the season's file
 * for it.
 */
@Component({
  selector: 'app-tax-report',
  imports: [ButtonComponent, CurrencyAmountComponent, ReportComponent, TaxDetailFragmentComponent, TranslatePipe],
  template: `
    <app-report #report [page]="this">
      <ng-template #buttons>
        <lg-button icon="download" hint="TTMS-Export" [disabled]="loading" (click)="askTaxDetail()" />
      </ng-template>
      <ng-template #below>
        <div class="totals">
          @if (report.isFiltered) {
            <span>{{ 'Without-This-Filter' | translate }}:</span>
          }
          <dl>
            @for (total of totals; track total[0]) {
              <div>
                <dt>{{ total[0] | translate }}</dt>
                <dd><app-currency-amount [amount]="total[1]" [currency]="business.currency" /></dd>
              </div>
            }
          </dl>
        </div>
      </ng-template>
    </app-report>
    @if (taxDetailVisible) {
      <app-tax-detail-fragment
        [business]="business"
        [taxDetail]="taxDetail"
        [loading]="loading"
        (okClick)="exportTtms()"
        (closeClick)="taxDetailVisible = false"
      />
    }
  `,
  styles: `
    .totals {
      display: flex;
      flex-wrap: wrap;
      gap: 4px 32px;
      padding: 6px var(--lg-pad);
      border-top: 1px solid var(--lg-line-2);
      background: var(--lg-sunken);
    }
    dl {
      display: contents;
      div {
        display: flex;
        gap: 8px;
      }
    }
    :host-context(.app-mobile) .totals {
      column-gap: 16px;
      font-size: var(--lg-small);
    }
    dd {
      margin: 0;
      font-weight: 600;
    }
  `,
})
export class TaxReportComponent extends TradePage<Row> {
  /**
   * Starts as an empty object, so the form can be opened before the saved data has come, or
   * without it.
   */
  protected taxDetail = new TaxpayerInfo();
  protected taxDetailVisible = false;
  /** The totals of both sides, whichever the grid shows. */
  protected totals: [caption: Message, amount: number][] = [];

  private readonly invoiceType = new ReportChoice('Type', ['Sales', 'Purchase', 'All'], { width: 120 });
  private readonly contactType = new ReportChoice('Contacts', ['All', 'With-National-Code', 'Without-National-Code'], {
    width: 190,
  });
  private readonly taxType = new ReportChoice('Tax', ['All', 'With-Tax', 'Without-Tax'], { width: 140 });
  /**
   * The value is the position in this list: 0 for lines, 1 for invoices, 2 for contacts. The table
   * names in describe(), the `available` flags in columns() and the test in rowsOf() all rely on
   * this order.
   */
  private readonly aggregation = new ReportChoice('One-Row-For', ['Invoice-Items', 'Invoice', 'Contact'], {
    width: 150,
    // The grouping decides which columns are available, so they have to be built anew with it.
    changed: () => this.createGridColumns(),
  });

  /**
   * takeUntilDestroyed() without an argument works only in an injection context, so the request
   * has to start here. It also drops an answer that comes after the page has been left.
   */
  constructor() {
    super();
    // After a failure, which has been told, the form is filled in by hand.
    inject(SettingService)
      .getTaxDetail(this.business)
      .pipe(takeUntilDestroyed())
      .subscribe((detail) => (this.taxDetail = detail));
  }

  protected describe(): ReportConfig<Row, Row[]> {
    const { invoiceType, contactType, taxType, aggregation } = this;
    // Gathers the choices at the moment of printing or exporting, along with the options of the
    // grid.
    const asked = (gridOptions: Grid) => ({
      ...this.period,
      invoiceType: invoiceType.value,
      contactType: contactType.value,
      taxType: taxType.value,
      aggregation: aggregation.value,
      gridOptions,
    });
    return {
      title: 'Tax-Report',
      filters: ['dates', invoiceType, contactType, taxType, aggregation, 'project'],
      // Only the books and the period go to the server. The other choices need nothing beyond the
      // rows that this brings.
      read: () => this.trade.getTaxReport(...this.books, this.period),
      // Besides giving the rows for the grid, this sets `totals`.
      rows: (all) => this.rowsOf(all),
      columns: () => this.columns(),
      grid: { stateKey: 'grid-tax' },
      file: 'tax',
      // Picked by position, in the same order as the captions of `aggregation`.
      tableId: () => ['taxReport', 'taxReport-Aggregate-Invoice', 'taxReport-Aggregate-Contact'][aggregation.value],
      print: (tableSetting, grid) => this.printService.taxReport(...this.books, { ...asked(grid), tableSetting }),
      excel: (grid) => this.exportService.taxReport(...this.books, asked(grid)),
    };
  }

  /** The form begins with the season that the report shows. */
  protected askTaxDetail(): void {
    // Turns both ends of the period into a year and a season of the Persian calendar.
    const [first, last] = [this.start, this.end].map((day) => {
      const { year, month } = calendars.Persian.read(day);
      // Puts the months 0 to 2 in season 1 and 9 to 11 in season 4. Month 5, for example, gives
      // floor(5 / 3) + 1 = 2.
      return { year, season: Math.floor(month / 3) + 1 };
    });
    // The year is taken from the end of the period, even if the period began in the year before.
    this.taxDetail.year = last.year;
    // The season is set only if the period lies within a single one. From month 2 to month 4 the
    // seasons are 1 and 2, so the form keeps the season it had and the user chooses. The years are
    // compared too, because the same season of two years isn't one season.
    if (first.year === last.year && first.season === last.season) this.taxDetail.season = last.season;
    this.taxDetailVisible = true;
  }

  protected exportTtms(): void {
    // The form calls this only after its fields have passed validation. The time comes from the
    // year and season in `detail`, not from the dates of the report, and neither the invoice type
    // nor the grouping is sent.
    const { taxDetail: detail, projectId } = this;
    const [contactType, taxType] = [this.contactType.value, this.taxType.value];
    this.deliverAs('ttms.zip', this.exportService.ttms(...this.books, { detail, contactType, taxType, projectId }));
  }

  private rowsOf(all: Row[]): Row[] {
    // The order here has to match the names on the left, since the values are taken apart by
    // position.
    const [invoiceType, contactType, taxType, aggregation] = [
      this.invoiceType,
      this.contactType,
      this.taxType,
      this.aggregation,
    ].map(({ value }) => value);
    const choice = { invoiceType, contactType, taxType, aggregation };
    // Adds one figure over all rows of one side that pass the choice. The side comes from the
    // `sales` argument: a sale of 100 and a purchase of 40 that both pass go into separate sums,
    // 100 and 40. With no such rows the sum is 0.
    const total = (sales: boolean, figure: 'netAmount' | 'netTax') =>
      all.reduce((sum, row) => sum + (isSale(row) === sales && passesTaxChoice(row, choice) ? row[figure] : 0), 0);
    // These sums are made before the grid applies its own column filters, which is why the
    // template adds a note as soon as the grid is filtered.
    this.totals = [
      ['Sell-Amount', total(true, 'netAmount')],
      ['Sales-Tax', total(true, 'netTax')],
      ['Buy-Amount', total(false, 'netAmount')],
      ['Purchase-Tax', total(false, 'netTax')],
    ];
    const rows = taxRows(all, choice);
    // With grouping 0 the rows are handed on as they are. The groups for 1 and 2 are made into
    // report rows first, so that the grid gets the same class of row either way.
    return aggregation ? rows.map((group) => new InvoiceItemReportRow(group)) : rows;
  }

  private columns(): ReportColumn<Row>[] {
    const { column } = this;
    // True for lines and for invoices, 0 and 1. A row for a contact can gather several invoices,
    // so it has no single number, reference or date to show.
    const ofInvoice = { available: this.aggregation.value < 2 };
    // Shared by the three amount columns, which all have a total.
    const figure = { ...staysInSight, total: true };
    // The product belongs to a line alone, so its columns go as soon as rows are gathered.
    const ofLine = { available: this.aggregation.value === 0 };
    const ofContact = (field: string, caption: Message, width = 110) =>
      column.text(`contact.${field}`, caption, { width });
    // Keyed by the enum's values, so that the column can look up the caption by the contact type
    // in the row.
    const kinds = { [ContactType.LegalPerson]: 'Legal-Person', [ContactType.NaturalPerson]: 'Natural-Person' };
    // Two columns carry the caption Contact, and exactly one is available at a time: `contactName`
    // while a row belongs to an invoice, `contact.displayName` when it stands for a contact. Both
    // claim the title's place, so their conditions must stay opposites.
    return [
      column.number('documentNumber', 'Document-Title', { ...ofInvoice, width: 96, place: 'more' }),
      column.link('invoice.number', 'Number', {
        ...ofInvoice,
        width: 84,
        open: (row) => this.views.showInvoice(row.invoice.id, row.invoiceType),
      }),
      column.text('invoice.reference', 'Reference', { ...ofInvoice, width: 98, place: 'more' }),
      column.date('invoice.dateTime', 'Date', ofInvoice),
      column.text('contactName', 'Contact', { ...ofInvoice, width: 150, place: 'title' }),
      column.text('contact.displayName', 'Contact', {
        available: !ofInvoice.available,
        width: 200,
        place: 'title',
      }),
      column.text('product.code', 'Code', { ...ofLine, width: 84, place: 'more' }),
      column.text('product.productCode', 'Product-Code', {
        ...ofLine,
        width: 118,
        place: 'more',
        cellTemplate: 'code',
      }),
      column.text('product.name', 'Name', { ...ofLine, width: 150 }),
      column.flag('isReturn', 'Return', { allowHeaderFiltering: false, width: 70 }),
      column.amount('netAmount', 'Amount', { ...figure, width: 130, cssClass: '' }),
      column.amount('netTax', 'Tax', { ...figure, width: 120, cssClass: '', place: 'second' }),
      column.amount('netTotalAmount', 'Total-Amount', { ...figure, width: 130 }),
      column.named('contact.contactType', 'Type', kinds, { width: 100, allowHeaderFiltering: false }),
      ofContact('postalCode', 'Postal-Code'),
      ofContact('phone', 'Phone'),
      ofContact('address', 'Address', 200),
      ofContact('economicCode', 'Economic-Code', 130),
      ofContact('nationalCode', 'National-Code', 130),
      ofContact('country', 'Country'),
      ofContact('state', 'State'),
      ofContact('city', 'City'),
    ];
  }
}
