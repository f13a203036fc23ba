/*
 * Draws one salesman as a row with picture, code and name. The further facts, percentages
 * included, need both showDetail and a salesman with addJournalRecord; without the journal record
 * the row stays short even in detail.
 */
import { booleanAttribute, Component, Input } from '@angular/core';
import { LocalDigitsPipe, LocalNumberPipe, TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import { Salesman } from '@core/models/salesman';
import { RecordRowComponent } from '@shared/record-row.component';
import { salesmanPicture } from './salesman-picture';

/** One salesman in a list; in detail also the commissions and the accounts on which they are booked. */
@Component({
  selector: 'app-salesman-list-view',
  imports: [LocalDigitsPipe, LocalNumberPipe, RecordRowComponent, TranslatePipe],
  template: `
    <app-record-row round [picture]="picture(salesman, business)" [code]="salesman.code" [name]="salesman.name">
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
  /**
   * Starts as an empty salesman, so the template can read its fields before one is bound.
   */
  @Input() salesman = new Salesman();
  @Input({ required: true }) business!: Business;
  /**
   * The bare attribute showDetail counts as true, and leaving it out as false.
   */
  @Input({ transform: booleanAttribute }) showDetail = false;

  protected readonly picture = salesmanPicture;
}
