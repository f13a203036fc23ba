import { Component, Input } from '@angular/core';
import { LocalDatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { Check } from '@core/models/check';
import { CheckRowComponent } from './check-row.component';

/** One of the business's own cheques in a list. */
@Component({
  selector: 'app-paid-check-list-view',
  imports: [CheckRowComponent, LocalDatePipe],
  template: `
    <app-check-row
      [check]="check"
      [business]="business"
      [name]="check.payBank?.displayName ?? ''"
      [party]="check.payee"
    >
      @if (type === 2) {
        <div class="facts">
          <span class="green framed">{{ check.clearDate | localDate }}</span>
        </div>
      }
    </app-check-row>
  `,
  styleUrl: '../list-view.scss',
  host: { '[style.padding]': '0' },
})
export class PaidCheckListViewComponent {
  @Input({ required: true }) check!: Check;
  @Input({ required: true }) business!: Business;
  /** With 2, the row also shows the day on which the cheque was cleared. */
  @Input() type = 0;
}
