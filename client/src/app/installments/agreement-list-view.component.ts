/*
 * Draws one agreement as a compact three-row entry: contact and loan, then number, date, invoice
 * and status, then the two counts. It holds no state and emits nothing; both inputs go straight
 * into the template. The invoice part is left out when the agreement has no invoice text.
 */
import { Component, Input } from '@angular/core';
import { MoneyComponent } from '@app/treasury/fields/money.component';
import { LocalDatePipe, LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { InstallmentAgreement } from '@core/models/installment-agreement';
import { StatusMarkComponent } from '@shared/status-mark.component';

/** One agreement in a list. */
@Component({
  selector: 'app-installment-agreement-list-view',
  imports: [LocalDatePipe, LocalDigitsPipe, MoneyComponent, StatusMarkComponent, TranslatePipe],
  template: `
    <div class="line">
      <span class="name">{{ agreement.contact?.displayName | localDigits }}</span>
      <app-money [amount]="agreement.loan" [currency]="agreement.currency" [business]="business" />
    </div>
    <div class="facts">
      <span>{{ agreement.number | localDigits }}</span>
      <span>{{ agreement.date | localDate }}</span>
      @if (agreement.invoiceText) {
        <span>{{ 'Invoice' | translate }}: {{ agreement.invoiceText | localDigits }}</span>
      }
      <app-status-mark [status]="agreement.statusText" />
    </div>
    <div class="facts">
      <span>{{ 'Installment-Count' | translate }}: {{ agreement.installmentCount | localDigits }}</span>
      <span>{{ 'Received-Count' | translate }}: {{ agreement.paidCount | localDigits }}</span>
    </div>
  `,
  styleUrl: '../treasury/list-view.scss',
  styles: 'app-status-mark { margin-inline-start: auto; }',
})
export class InstallmentAgreementListViewComponent {
  /**
   * The first render already reads its fields, so it must be set by then; of the nested objects
   * only the contact may be missing.
   */
  @Input({ required: true }) agreement!: InstallmentAgreement;
  /**
   * Not shown itself, only handed on to the money field beside the agreement's currency.
   */
  @Input({ required: true }) business!: Business;
}
