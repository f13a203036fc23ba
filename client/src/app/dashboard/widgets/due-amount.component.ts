/*
 * Draws an amount with up to two small additions: the name of its currency when that differs from
 * homeCurrency, and a date when there is one. It keeps no state and decides nothing about
 * lateness; both come in through the inputs.
 */
import { Component, Input } from '@angular/core';
import { currencyName } from '@common/localization/currency-name';
import { translator } from '@common/localization/translator';
import { LocalDatePipe, TranslatePipe } from '@core/localization/pipes';
import { IconComponent } from '@kit/icons/icon.component';
import { CurrencyAmountComponent } from '@shared/currency-amount.component';

/** An amount at the end of a row, over the day on which it is due. Only a foreign currency is named. */
@Component({
  selector: 'app-due-amount',
  imports: [CurrencyAmountComponent, IconComponent, LocalDatePipe, TranslatePipe],
  template: `
    <div class="lg-figures">
      <app-currency-amount [amount]="amount" [currency]="currency" />
      @if (currency !== homeCurrency) {
        <small>{{ unit }}</small>
      }
      @if (date) {
        <small dir="ltr" [class.red]="overdue">
          @if (overdue) {
            <lg-icon name="alert" aria-hidden="false" [attr.aria-label]="'Overdue' | translate" />
          }
          {{ date | localDate }}
        </small>
      }
    </div>
  `,
  styleUrl: './rows.scss',
})
export class DueAmountComponent {
  @Input({ required: true }) amount = 0;
  @Input({ required: true }) currency = '';
  @Input({ required: true }) homeCurrency = '';
  @Input() date: Date | null = null;
  /**
   * Matters only along with a date, since the alert icon and the red colour belong to the date's
   * own element.
   */
  @Input() overdue = false;

  /**
   * The template reads this only for a foreign currency, so no name is looked up for an amount in
   * the home currency.
   */
  protected get unit(): string {
    return currencyName(translator(), this.currency);
  }
}
