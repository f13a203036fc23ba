import { Component, Input } from '@angular/core';
import { LocalDatePipe, LocalDigitsPipe } from '@core/localization/pipes';
import type { StockTaking } from '@core/models/stock-taking';
import { StockTakingStatusComponent } from './stock-taking-status.component';

/** One stock taking in a list. */
@Component({
  selector: 'app-stock-taking-list-view',
  imports: [LocalDatePipe, LocalDigitsPipe, StockTakingStatusComponent],
  template: `
    <div class="first">
      <b>{{ stockTaking.number | localDigits }}</b>
      <app-stock-taking-status [finished]="stockTaking.finished" />
      <span>{{ stockTaking.dateTime | localDate }}</span>
    </div>
    <div class="notes">{{ stockTaking.notes | localDigits }}</div>
    <div class="facts">
      <bdi>{{ stockTaking.warehouse?.displayName | localDigits }}</bdi>
    </div>
  `,
  styleUrl: '../record-list-view.scss',
})
export class StockTakingListViewComponent {
  @Input({ required: true }) stockTaking!: StockTaking;
}
