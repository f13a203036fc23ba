/*
 * Shows figures about the invoices of one type: a total with a bar for the settled part, then a
 * row for each further figure. read asks the invoice service with the type from the setting and
 * the scope of the widget, and show puts the answer in place of the whole stats object. The
 * figures, the remaining and the average among them, are shown as they come; nothing is calculated
 * here. The rows for instalments, returns and the last date appear only when there is a value.
 */
import { Component, inject } from '@angular/core';
import type { WidgetSettings } from '@common/dashboard';
import { InvoiceType } from '@common/enums';
import { InvoiceService } from '@core/api/invoice.service';
import { LocalCurrencyPipe, LocalDatePipe, LocalNumberPipe, TranslatePipe } from '@core/localization/pipes';
import { InvoiceStats } from '@core/models/invoice';
import { HorizontalBarChartComponent } from '../frame/horizontal-bar-chart.component';
import { ReadingWidget } from '../frame/widget';
import { WidgetFrameComponent } from '../frame/widget-frame.component';
import { WidgetTotalComponent } from '../frame/widget-total.component';

interface Settings extends WidgetSettings {
  /**
   * Settles which invoices are asked for and the wording of the settled row. The heading comes
   * from the title instead, so the two have to be saved as a matching pair.
   */
  invoiceType: InvoiceType;
}

/** Shows the total of the approved sales or purchase invoices of a period, and how much of it is settled. */
@Component({
  selector: 'app-invoice-stats-widget',
  imports: [
    HorizontalBarChartComponent,
    LocalCurrencyPipe,
    LocalDatePipe,
    LocalNumberPipe,
    TranslatePipe,
    WidgetFrameComponent,
    WidgetTotalComponent,
  ],
  template: `
    <app-widget-frame [widget]="this" [heading]="setting.title">
      <ng-template #body>
        <app-widget-total
          basis="Invoice-Totals-With-Tax"
          [amount]="stats.total"
          [currency]="business.currency"
          [period]="period"
        />
        <app-horizontal-bar-chart color2="#2ca01c" [max]="stats.total" [value]="stats.paid" />
        <div class="row green">
          <span class="text">{{ (sales ? 'Received' : 'Paid') | translate }}</span>
          <span class="lg-figures">{{ stats.paid | localCurrency: money }}</span>
        </div>
        @if (stats.byInstallments) {
          <div class="row">
            <span class="text">{{ 'By-Installments' | translate }}</span>
            <span class="lg-figures">{{ stats.byInstallments | localCurrency: money }}</span>
          </div>
        }
        @if (stats.returned) {
          <div class="row">
            <span class="text">{{ 'Taken-Off-For-Returns' | translate }}</span>
            <span class="lg-figures">{{ stats.returned | localCurrency: money }}</span>
          </div>
        }
        <div class="row">
          <span class="text">{{ 'Remaining' | translate }}</span>
          <span class="lg-figures">{{ stats.remaining | localCurrency: money }}</span>
        </div>
        <div class="row">
          <span class="text">{{ 'Count' | translate }}</span>
          <span class="lg-figures">{{ stats.count | localNumber }}</span>
        </div>
        <div class="row">
          <span class="text">{{ 'Average-Invoice' | translate }}</span>
          <span class="lg-figures">{{ stats.average | localCurrency: money }}</span>
        </div>
        @if (stats.lastDate) {
          <div class="row">
            <span class="text">{{ 'Last-Invoice' | translate }}</span>
            <span class="lg-figures">{{ stats.lastDate | localDate }}</span>
          </div>
        }
      </ng-template>
    </app-widget-frame>
  `,
  styleUrl: './rows.scss',
  styles: `
    app-horizontal-bar-chart {
      flex: none;
      margin-block: auto;
    }
  `,
})
export class InvoiceStatsWidgetComponent extends ReadingWidget<Settings, InvoiceStats> {
  /**
   * These two override members of the base class. The request passes on this.scope and the total
   * shows this.period, so the figures and the caption depend on what the base class makes of them.
   */
  override readonly byPeriod = true;
  override readonly byProject = true;
  /**
   * Title and type go together here: a heading for sales over sales figures. The template has no
   * settings form, so another type can only come with a stored setting.
   */
  protected readonly defaults: Settings = { title: 'Sales-Invoice', invoiceType: InvoiceType.Sales };

  /**
   * Starts as an empty object rather than undefined, so the template can read its fields before
   * the first answer has arrived.
   */
  protected stats = new InvoiceStats();
  private readonly invoiceService = inject(InvoiceService);

  /**
   * Chooses between Received and Paid for the settled row: money comes in for sales, while every
   * other type gets Paid.
   */
  protected get sales(): boolean {
    return this.setting.invoiceType === InvoiceType.Sales;
  }

  protected read() {
    // The type is an argument of its own beside the scope. It is read from the setting at each
    // call, so a changed type needs a new read.
    return this.invoiceService.getStats(...this.books, this.setting.invoiceType, this.scope);
  }

  /**
   * Replaces the object as a whole, so no figure of an earlier type or scope stays behind. With a
   * total of 400 and 300 paid, the bar gets 400 as its max and 300 as its value.
   */
  protected show(answer: InvoiceStats): void {
    this.stats = answer;
  }
}
