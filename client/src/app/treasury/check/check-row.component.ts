import { Component, Input } from '@angular/core';
import { LocalDatePipe, LocalDigitsPipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { Check } from '@core/models/check';
import { MoneyComponent } from '../fields/money.component';
import { CheckStatusComponent } from './check-status.component';

/** What the rows of received and paid cheques have alike; further lines stand inside it. */
@Component({
  selector: 'app-check-row',
  imports: [CheckStatusComponent, LocalDatePipe, LocalDigitsPipe, MoneyComponent],
  template: `
    <div class="line">
      <span class="name">{{ name | localDigits }}</span>
      <app-money [amount]="check.amount" [currency]="check.currency" [business]="business" />
    </div>
    <div class="facts">
      <bdi dir="ltr">{{ check.number | localDigits }}</bdi>
      <span [class.red]="check.dueDatePassed">{{ check.date | localDate }}</span>
      @if (party) {
        <span>{{ party | localDigits }}</span>
      }
      <app-check-status [check]="check" />
    </div>
    <ng-content />
  `,
  styleUrl: '../list-view.scss',
})
export class CheckRowComponent {
  @Input({ required: true }) check!: Check;
  @Input({ required: true }) business!: Business;
  /** The name of the one who pays the cheque. */
  @Input() name = '';
  /** The name of the other party on the cheque. */
  @Input() party = '';
}
