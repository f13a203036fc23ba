/*
 * Draws a received cheque as a check row and puts a line of facts inside it. The caller's type
 * picks the facts, not the status of the cheque; with the default 0 no case matches and the line
 * stays empty. The payer's bank goes to the row as its party, and a cheque without a payer gets an
 * empty name.
 */
import { Component, Input } from '@angular/core';
import { LocalDatePipe, LocalDigitsPipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { Check } from '@core/models/check';
import { CheckRowComponent } from './check-row.component';

/** One received cheque in a list. */
@Component({
  selector: 'app-received-check-list-view',
  imports: [CheckRowComponent, LocalDatePipe, LocalDigitsPipe],
  template: `
    <app-check-row [check]="check" [business]="business" [name]="check.payer?.getDisplayName() ?? ''" [party]="bank">
      <div class="facts">
        @switch (type) {
          @case (2) {
            <span class="green framed">{{ check.depositDate | localDate }}</span>
            <span>{{ check.depositBank?.displayName | localDigits }}</span>
            <span>{{ check.depositBankReference | localDigits }}</span>
          }
          @case (3) {
            <span class="green framed">{{ check.clearDate | localDate }}</span>
            <span>{{ check.clearReference | localDigits }}</span>
          }
          @case (4) {
            <span class="red framed">{{ check.refundDate | localDate }}</span>
          }
        }
      </div>
    </app-check-row>
  `,
  styleUrl: '../list-view.scss',
  host: { '[style.padding]': '0' },
})
export class ReceivedCheckListViewComponent {
  @Input({ required: true }) check!: Check;
  @Input({ required: true }) business!: Business;
  /** The row also shows the details of the cheque's deposit (2), its clearing (3) or its refund (4). */
  @Input() type = 0;

  /**
   * Empty parts are dropped before joining, so no lone dash appears: bank 'A' with branch 'B'
   * gives 'A - B', 'A' without a branch gives 'A', and neither gives an empty text.
   */
  protected get bank(): string {
    return [this.check.payerBank, this.check.payerBankBranch].filter((text) => text).join(' - ');
  }
}
