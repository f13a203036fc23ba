/*
 * Shows one entry line as stacked text instead of grid cells: the account, the sub-account's name,
 * the description, then the amount with its side. The template takes its data from `item`, and two
 * getters, worked out anew at each change detection, choose the side's style and label and whether
 * the line's own currency follows in brackets. The amount block is left out when both amounts are
 * zero or absent.
 */
import { booleanAttribute, Component, Input } from '@angular/core';
import { TransactionType } from '@common/enums';
import { LocalCurrencyPipe, LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import { AccountGridCellComponent } from './account-grid-cell.component';
import { type EntryRow, isForeign } from './entry';

/** One line of a document on a phone: a debit stands at the start, a credit at the end. */
@Component({
  selector: 'app-entry-item-list-view',
  imports: [AccountGridCellComponent, LocalCurrencyPipe, LocalDigitsPipe, TranslatePipe],
  template: `
    <app-account-grid-cell [account]="item.account" />
    @if (!aggregation && item.detailName) {
      <div>{{ item.detailName | localDigits }}</div>
    }
    <div class="description">{{ item.description | localDigits }}</div>
    @if (item.amount || item.currencyAmount) {
      <div class="amount" [class.credit]="isCredit">
        <b>{{ item.amount | localCurrency: { currency: business.currency } }}</b>
        <span>{{ (isCredit ? 'Credit-Short' : 'Debit-Short') | translate }}</span>
        @if (foreign) {
          <bdi>({{ item.currencyAmount | localCurrency: { currency: item.currency } }} {{ item.currency }})</bdi>
        }
      </div>
    }
  `,
  styles: `
    :host {
      display: block;
      padding-block: var(--lg-gap);
      overflow-wrap: anywhere;
    }
    .description {
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
    }
    .amount {
      display: flex;
      gap: 6px;
      color: var(--lg-debit);
    }
    .credit {
      justify-content: end;
      color: var(--lg-credit);
    }
    b {
      font-weight: 600;
    }
  `,
})
export class EntryItemListViewComponent {
  @Input({ required: true }) item!: EntryRow;
  @Input({ required: true }) business!: Business;
  /**
   * The transform lets the bare attribute `aggregation` in a template count as true. When set, the
   * sub-account's name and the foreign amount are both left out.
   */
  @Input({ transform: booleanAttribute }) aggregation = false;

  protected get isCredit(): boolean {
    return this.item.type === TransactionType.Credit;
  }

  /** Whether to tell the amount in the line's own currency. A revaluation moves none of it. */
  protected get foreign(): boolean {
    const { aggregation, business, item } = this;
    // With a business in USD and a line of 110 whose own currency is EUR and `currencyAmount` 100,
    // the template adds "(100 EUR)" in its formats. A line without a currency counts as the
    // business's own, because `isForeign` needs a non-empty one.
    return !aggregation && business.supportMultiCurrency && isForeign(item, business) && !!item.currencyAmount;
  }
}
