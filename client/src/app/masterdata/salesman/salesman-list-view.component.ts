import { booleanAttribute, Component, Input } from '@angular/core';
import { HttpService } from '@core/http.service';
import { LocalDigitsPipe, LocalNumberPipe, TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import { Salesman } from '@core/models/salesman';
import { RecordRowComponent } from '@shared/record-row.component';
import { contactPicture } from '../contact/contact-picture';

/** One salesman in a list; in detail with what the commissions are and where they are booked. */
@Component({
  selector: 'app-salesman-list-view',
  imports: [LocalDigitsPipe, LocalNumberPipe, RecordRowComponent, TranslatePipe],
  template: `
    <app-record-row round [picture]="imageUrl()" [code]="salesman.code" [name]="salesman.name">
      @if (showDetail && salesman.addJournalRecord) {
        @if (salesman.contact; as contact) {
          <span>{{ contact.displayName | localDigits }}</span>
        }
        <span>{{ 'Sales-Percent' | translate }}: {{ salesman.salesPercent | localNumber }}</span>
        <span>{{ 'Sales-Return-Percent' | translate }}: {{ salesman.salesReturnPercent | localNumber }}</span>
        <span>{{ 'Expense-Account' | translate }}: {{ salesman.expenseAccount?.name | localDigits }}</span>
      }
    </app-record-row>
  `,
})
export class SalesmanListViewComponent {
  @Input() salesman = new Salesman();
  @Input({ required: true }) business!: Business;
  @Input({ transform: booleanAttribute }) showDetail = false;

  /** The contact's, if one is linked. */
  protected imageUrl(): string {
    const { contact } = this.salesman;
    return contact?.imageKey ? contactPicture(contact, this.business) : `${HttpService.apiUrl}bdata/other/salesman.jpg`;
  }
}
