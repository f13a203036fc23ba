/*
 * Shows a line with a name and an amount, and below it the number, the date and, where there are
 * any, the project and the item's description. Number, date, project and currency come from the
 * receipt even when an item is shown.
 */
import { Component, Input } from '@angular/core';
import { LocalDatePipe, LocalDigitsPipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { Receipt, ReceiptItem } from '@core/models/receipt';
import { MoneyComponent } from '../fields/money.component';

/** One receipt or payment in a list, or one of its items. */
@Component({
  selector: 'app-receipt-list-view',
  imports: [LocalDatePipe, LocalDigitsPipe, MoneyComponent],
  template: `
    <div class="line">
      <span class="name">{{
        item?.contact?.displayName ?? item?.account?.name ?? receipt.description | localDigits
      }}</span>
      <app-money [amount]="(item ?? receipt).amount" [currency]="receipt.currency" [business]="business" />
    </div>
    <div class="facts">
      <span>{{ receipt.number | localDigits }}</span>
      <span>{{ receipt.dateTime | localDate }}</span>
      @if (receipt.project; as project) {
        <span>{{ project.title | localDigits }}</span>
      }
      @if (item?.description; as description) {
        <span>{{ description | localDigits }}</span>
      }
    </div>
  `,
  styleUrl: '../list-view.scss',
})
export class ReceiptListViewComponent {
  @Input({ required: true }) receipt!: Receipt;
  @Input({ required: true }) business!: Business;
  /**
   * When set, its amount replaces the receipt's total, and the name is its contact's, or else its
   * account's. With null, or an item that has neither, the receipt's description serves as the
   * name.
   */
  @Input() item: ReceiptItem | null = null;
}
