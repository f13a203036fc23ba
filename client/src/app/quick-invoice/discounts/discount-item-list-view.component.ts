/*
 * Draws a rule as a compact row: the title, the full description, and the amount beside the period
 * in which the rule holds. It keeps no state and sends no events; the list hands in the rule and
 * the currency through its item template.
 */
import { Component, Input } from '@angular/core';
import { DiscountAmountComponent } from '@app/invoices/discounts/discount-amount.component';
import { LocalDatePipe, LocalDigitsPipe } from '@core/localization/pipes';
import type { DiscountItem } from '@core/models/discount-item';
import { WholeNumbersDirective } from '@kit/whole-numbers.directive';

/** One discount rule on a phone. */
@Component({
  selector: 'app-discount-item-list-view',
  imports: [DiscountAmountComponent, LocalDatePipe, LocalDigitsPipe, WholeNumbersDirective],
  template: `
    <div class="title lg-cut" [lgWholeNumbers]="item.title | localDigits"></div>
    <div class="facts">{{ item.fullDescription | localDigits }}</div>
    <div class="facts">
      <app-discount-amount [item]="item" [currency]="currency" />
      <span [class.expired]="item.expired">{{ item.validFrom | localDate }} - {{ item.validTo | localDate }}</span>
    </div>
  `,
  styles: `
    :host {
      display: block;
      padding-block: 8px;
    }
    .title {
      font-weight: 500;
    }
    .facts {
      display: flex;
      flex-wrap: wrap;
      gap: 0 12px;
      justify-content: space-between;
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
    }
    .expired {
      color: var(--lg-red);
      text-decoration: line-through;
    }
  `,
})
export class DiscountItemListViewComponent {
  /**
   * Its `expired` flag changes just the look of the period, which is then red and struck through.
   * The title, the description and the amount are drawn alike for a rule that has run out.
   */
  @Input({ required: true }) item!: DiscountItem;
  /** The currency of the business. */
  @Input({ required: true }) currency!: string;
}
