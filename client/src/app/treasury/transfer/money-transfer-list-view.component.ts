/*
 * Shows one transfer as a list entry: description and amount, then number and date, then the names
 * of both sides. The amount is the outgoing one in its own currency, so for a transfer between
 * currencies the entry doesn't tell what arrived. It draws on its two inputs alone and changes
 * neither.
 */
import { Component, Input } from '@angular/core';
import { LocalDatePipe, LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { MoneyTransfer } from '@core/models/money-transfer';
import { MoneyComponent } from '../fields/money.component';

/** One transfer in a list. */
@Component({
  selector: 'app-money-transfer-list-view',
  imports: [LocalDatePipe, LocalDigitsPipe, MoneyComponent, TranslatePipe],
  template: `
    <div class="line">
      <span class="name">{{ moneyTransfer.description | localDigits }}</span>
      <app-money [amount]="moneyTransfer.fromAmount" [currency]="moneyTransfer.fromCurrency" [business]="business" />
    </div>
    <div class="facts">
      <span>{{ moneyTransfer.number | localDigits }}</span>
      <span>{{ moneyTransfer.dateTime | localDate }}</span>
    </div>
    <div class="facts">
      <span
        >{{ 'From' | translate }} <bdi class="red">{{ moneyTransfer.fromName | localDigits }}</bdi></span
      >
      <span
        >{{ 'To' | translate }} <bdi class="green">{{ moneyTransfer.toName | localDigits }}</bdi></span
      >
    </div>
  `,
  styleUrl: '../list-view.scss',
})
export class MoneyTransferListViewComponent {
  @Input({ required: true }) moneyTransfer!: MoneyTransfer;
  /**
   * Passed on to `app-money` beside the transfer's own currency, which may differ from the
   * business's.
   */
  @Input({ required: true }) business!: Business;
}
