import { booleanAttribute, Component, Input } from '@angular/core';
import { HttpService } from '@core/http.service';
import { LocalDigitsPipe, LocalNumberPipe, TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import { Salesman } from '@core/models/salesman';
import { contactPicture } from '../contact/contact-picture';

/** One salesman in a list; in detail with what the commissions are and where they are booked. */
@Component({
  selector: 'app-salesman-list-view',
  imports: [LocalDigitsPipe, LocalNumberPipe, TranslatePipe],
  template: `
    <img [src]="imageUrl()" [alt]="salesman.name" />
    <div class="text">
      <b>{{ salesman.code | localDigits }} - {{ salesman.name | localDigits }}</b>
      @if (showDetail && salesman.addJournalRecord) {
        <div class="facts">
          @if (salesman.contact; as contact) {
            <b>{{ contact.displayName | localDigits }}</b>
          }
          <span>{{ 'Sales-Percent' | translate }}: {{ salesman.salesPercent | localNumber }}</span>
          <span>{{ 'Sales-Return-Percent' | translate }}: {{ salesman.salesReturnPercent | localNumber }}</span>
          <span>{{ 'Expense-Account' | translate }}: {{ salesman.expenseAccount?.name | localDigits }}</span>
        </div>
      }
    </div>
  `,
  styles: `
    :host {
      display: flex;
      gap: 12px;
      align-items: center;
      padding-block: 8px;
    }
    img {
      flex: none;
      width: 36px;
      height: 36px;
      border-radius: 50%;
      object-fit: cover;
    }
    b {
      font-weight: 500;
    }
    .facts {
      display: flex;
      flex-wrap: wrap;
      gap: 0 12px;
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
    }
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
