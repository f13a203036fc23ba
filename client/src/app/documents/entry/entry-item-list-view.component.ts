import { booleanAttribute, Component, Input } from '@angular/core';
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
    @if (item.debit > 0 || item.credit > 0) {
      <div class="amount" [class.credit]="item.credit > 0">
        <b>{{ item.amount | localCurrency: { currency: business.currency } }}</b>
        <span>{{ (item.credit > 0 ? 'Credit-Short' : 'Debit-Short') | translate }}</span>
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
  @Input({ transform: booleanAttribute }) aggregation = false;

  protected get foreign(): boolean {
    return !this.aggregation && this.business.supportMultiCurrency && isForeign(this.item, this.business);
  }
}
