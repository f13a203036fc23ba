/*
 * Asks for the unpaid instalments within a number of days, drops the overdue ones unless the
 * setting wants them, and lists the rest below their totals. The request carries the days alone;
 * the choice about overdue rows is applied to the answer in show. There the rows are filtered
 * first and the totals made from what is left, so the figures on top agree with the rows below.
 * Each row needs an agreement with a contact, since the template reads the contact's name without
 * a check.
 */
import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import type { WidgetSettings } from '@common/dashboard';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { InstallmentReportRow } from '@core/models/installment-agreement';
import { PageUrl } from '@core/page-url';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { SwitchComponent } from '@kit/editors/switch.component';
import { StateComponent } from '@kit/layers/state.component';
import { WholeNumbersDirective } from '@kit/whole-numbers.directive';
import { CountedTotalComponent } from '../frame/counted-total.component';
import { type CountedTotal, totalsByCurrency } from '../frame/figures';
import { ReadingWidget } from '../frame/widget';
import { WidgetFrameComponent } from '../frame/widget-frame.component';
import { DueAmountComponent } from './due-amount.component';
import { WidgetReads } from './widget-reads.service';

/**
 * The form edits the days and the switch; the title has no field there and serves as the heading.
 */
interface Settings extends WidgetSettings {
  /** The number of days ahead. */
  days: number | null;
  /**
   * Whether rows already past their day are listed and counted in the totals.
   */
  showOverdue: boolean;
}

/** Lists the unpaid instalments that are due soon. */
@Component({
  selector: 'app-installment-widget',
  imports: [
    CountedTotalComponent,
    DueAmountComponent,
    LocalDigitsPipe,
    NumberBoxComponent,
    RouterLink,
    StateComponent,
    SwitchComponent,
    TranslatePipe,
    WholeNumbersDirective,
    WidgetFrameComponent,
  ],
  template: `
    <app-widget-frame [widget]="this" [heading]="setting.title">
      <ng-template #body>
        @for (total of totals; track total.currency) {
          <app-counted-total [total]="total" />
        }
        @for (row of rows; track row.installment.id) {
          @let contact = row.agreement.contact!;
          <div class="row">
            <span class="lg-badge">{{ row.installment.number | localDigits }}</span>
            <div class="text">
              <div class="name">
                <a
                  class="lg-cut"
                  [routerLink]="businessUser.allowContactCard ? address(pageUrl.RptContactCard, contact.id) : null"
                  ><span [lgWholeNumbers]="contact.displayName | localDigits"></span
                ></a>
              </div>
              <div class="facts">
                <a [routerLink]="address(pageUrl.InstallmentAgreementView, row.agreement.id)">
                  {{ row.agreement.displayName | localDigits }}
                </a>
                @if (contact.mobile) {
                  <bdi dir="ltr">{{ contact.mobile | localDigits }}</bdi>
                }
              </div>
            </div>
            <app-due-amount
              [amount]="row.owed"
              [currency]="row.agreement.currency"
              [homeCurrency]="business.currency"
              [date]="row.installment.date"
              [overdue]="row.installment.isOverdue"
            />
          </div>
        } @empty {
          <lg-state text="Nothing-Due" />
        }
      </ng-template>
      <ng-template #settings>
        <lg-number-box
          label="Days-Before-Installment-Date"
          format="#"
          [unit]="'Days' | translate"
          [min]="1"
          [max]="10000"
          [(value)]="draft.days"
        />
        <lg-switch label="Overdue-Installment" [(value)]="draft.showOverdue" />
      </ng-template>
    </app-widget-frame>
  `,
  styleUrl: './rows.scss',
  styles: `
    .facts a {
      align-content: center;
      min-height: 24px;
    }
  `,
})
export class InstallmentWidgetComponent extends ReadingWidget<Settings, InstallmentReportRow[]> {
  /**
   * A week ahead, without overdue rows, until something else is saved.
   */
  protected readonly defaults: Settings = { title: 'Installments', days: 7, showOverdue: false };
  protected readonly pageUrl = PageUrl;

  protected rows: InstallmentReportRow[] = [];
  /**
   * One entry for each currency, as the template tracks them by currency; two entries with the
   * same one would share a key.
   */
  protected totals: CountedTotal[] = [];
  private readonly reads = inject(WidgetReads);

  protected read() {
    // The number box can leave days null when it is emptied; the request then goes out with 0.
    return this.reads.getNotPaidInstallments(...this.books, { days: this.setting.days ?? 0 });
  }

  protected show(rows: InstallmentReportRow[]): void {
    // With showOverdue on, every row passes; with it off, only those not overdue. Of five rows
    // with two overdue, three stay, and the totals below are made from these three.
    this.rows = rows.filter(({ installment }) => this.setting.showOverdue || !installment.isOverdue);
    // Reduces each row to what a total needs: the amount still owed and the currency, which
    // belongs to the agreement and not to the instalment.
    const due = this.rows.map(({ owed: amount, agreement: { currency } }) => ({ amount, currency }));
    // Without rows there is no currency to group by, so a single zero in the currency of the
    // business stands in; otherwise the body would have no total at all.
    this.totals = due.length > 0 ? totalsByCurrency(due) : [{ currency: this.business.currency, sum: 0, count: 0 }];
  }
}
