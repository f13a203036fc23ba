/*
 * Shows the average due date of some cheques or invoices in a popup, with a table of the counted
 * amounts. On start the input is brought into one shape, sorted and kept; the currencies found
 * there feed the selection, which appears only for more than one. Each change of start date or
 * currency runs calc again on the kept entries, and the template reads the result.
 */
import { Component, EventEmitter, Input, type OnInit, Output } from '@angular/core';
import { DateHelper } from '@core/date-helper';
import { LocalCurrencyPipe, LocalDatePipe, LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { BusinessUser } from '@core/models/business-user';
import type { Check } from '@core/models/check';
import type { FinancialYear } from '@core/models/financial-year';
import type { Invoice } from '@core/models/invoice';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { CurrencySelectComponent } from '../fields/currency-select.component';
import { averageDueDate, type DueDateAverage, type DueDateEntry } from './average-due-date';

/** A popup that works out one due date for several cheques or invoices. */
@Component({
  selector: 'app-due-date-average',
  imports: [
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    CurrencySelectComponent,
    DateBoxComponent,
    LocalCurrencyPipe,
    LocalDatePipe,
    LocalDigitsPipe,
    TranslatePipe,
  ],
  template: `
    <app-adaptive-fragment-container [width]="500" height="auto" maxHeight="90%" (close)="closeClick.emit()">
      <ng-template #template>
        <app-app-header title="Average-Due-Date" [applyTitle]="false" (backClick)="closeClick.emit()" />
        <div class="fields">
          <lg-date-box label="Start-Date" required [(value)]="startDate" (valueChange)="calc()" />
          @if (currencies.length > 1) {
            <app-currency-select [codes]="currencies" [(value)]="selectedCurrency" (valueChange)="calc()" />
          }
        </div>
        <table>
          <thead>
            <tr>
              <th>{{ 'Date' | translate }}</th>
              <th class="lg-num">{{ 'Amount' | translate }}</th>
              <th class="lg-num">{{ 'Days' | translate }}</th>
            </tr>
          </thead>
          <tbody>
            @for (line of average.lines; track $index) {
              <tr>
                <td>{{ line.date | localDate }}</td>
                <td class="lg-num">{{ line.amount | localCurrency: { currency: selectedCurrency } }}</td>
                <td class="lg-num">{{ line.days | localDigits }}</td>
              </tr>
            }
          </tbody>
          <tfoot>
            <tr>
              <th>{{ 'Sum' | translate }}</th>
              <td class="lg-num">{{ average.amount | localCurrency: { currency: selectedCurrency } }}</td>
              <td></td>
            </tr>
          </tfoot>
        </table>
        <p role="status">
          {{ 'Average-Due-Date-Message' | translate }}
          <b
            >{{ average.days | localDigits }} {{ 'Days' | translate: average.days }} - ({{
              average.date | localDate
            }})</b
          >
        </p>
      </ng-template>
    </app-adaptive-fragment-container>
  `,
  styles: `
    .fields {
      display: grid;
      grid-template-columns: 1fr 1fr;
      gap: 12px;
      padding: 12px var(--lg-pad);
    }
    table {
      width: 100%;
      border-collapse: collapse;
    }
    th,
    td {
      height: var(--lg-row);
      padding: 0 var(--lg-pad);
    }
    th:first-child {
      text-align: start;
    }
    thead,
    tfoot {
      border-block: 1px solid var(--lg-line);
      font-weight: 600;
    }
    thead,
    tfoot {
      background: var(--lg-sunken);
    }
    tbody tr + tr {
      border-top: 1px solid var(--lg-line);
    }
    thead {
      font-size: var(--lg-small);

      th::first-letter {
        text-transform: uppercase;
      }
    }
    p {
      margin: var(--lg-pad);
    }
    b {
      display: inline-block;
      font-weight: 600;
    }
  `,
})
export class DueDateAverageComponent implements OnInit {
  /**
   * Takes precedence over invoices whenever it is not null, so even an empty list of cheques hides
   * them.
   */
  @Input() checks: Check[] | null = null;
  /** The invoices that are counted if no cheques are given. */
  @Input() invoices: Invoice[] | null = null;
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input() financialYear?: FinancialYear;
  @Output() readonly closeClick = new EventEmitter<void>();

  protected currencies: string[] = [];
  protected selectedCurrency = '';
  /**
   * Null once the user empties the date box.
   */
  protected startDate: Date | null = DateHelper.today();
  /**
   * Set by calc during ngOnInit, before the template first reads it. That works because startDate
   * begins with today.
   */
  protected average!: DueDateAverage;
  /**
   * The entries of all currencies, latest due date first; averageDueDate picks those of the
   * selected currency and keeps this order for the table.
   */
  private objects: DueDateEntry[] = [];

  /**
   * Reads the inputs once, so cheques or invoices that are replaced later are not picked up.
   */
  ngOnInit(): void {
    // Renames dueDate and totalAmount to the names that a cheque uses, so that one chain can
    // handle both.
    const invoices = this.invoices?.map(({ dueDate, totalAmount, currency }) => ({
      date: dueDate,
      amount: totalAmount,
      currency,
    }));
    // An entry without a currency counts in that of the business. Those without a date must be
    // dropped before the sort, which calls getTime on each date. The sort works on a new array, so
    // the caller's list keeps its order.
    this.objects = (this.checks ?? invoices ?? [])
      .map(({ date, amount, currency }) => ({
        date,
        amount,
        currency: currency || this.businessUser.business.currency,
      }))
      .filter(({ date }) => date)
      .sort((a, b) => b.date.getTime() - a.date.getTime());
    // A Set keeps the order of first appearance, so the currency of the latest due date leads and
    // is selected first. Entries in USD, EUR and USD give USD and EUR.
    this.currencies = [...new Set(this.objects.map(({ currency }) => currency))];
    // Without any entries the business's currency is used, and the popup shows a sum of 0 and 0
    // days.
    this.selectedCurrency = this.currencies[0] ?? this.businessUser.business.currency;
    this.calc();
  }

  /**
   * Without a start date the last average stays on screen. Otherwise it is replaced as a whole:
   * 100 due in 10 days and 300 due in 20, both in the selected currency, give 400 and 18 days.
   */
  protected calc(): void {
    if (this.startDate) this.average = averageDueDate(this.objects, this.selectedCurrency, this.startDate);
  }
}
