/*
 * Configures the shared entity select for cheques, with one flag deciding between paid and
 * received ones. The flag has to act in three places together: the service that loads, the cache
 * key of the list and the component that draws a row. The base class and its select component read
 * the configuration and do the rest.
 */
import { booleanAttribute, Component, inject, Input } from '@angular/core';
import type { Check } from '@core/models/check';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { EntitySelect, type EntitySelectConfig } from '@shared/select/entity-select';
import { EntitySelectComponent } from '@shared/select/entity-select.component';
import { PaidCheckListViewComponent } from './paid-check-list-view.component';
import { PaidCheckService } from './paid-check.service';
import { ReceivedCheckListViewComponent } from './received-check-list-view.component';
import { ReceivedCheckService } from './received-check.service';

/** Picks one of the year's paid or received cheques. */
@Component({
  selector: 'app-check-select',
  imports: [EntitySelectComponent, PaidCheckListViewComponent, ReceivedCheckListViewComponent],
  template: `
    <app-entity-select [select]="this">
      <ng-template #itemTemplate let-check>
        @if (paid) {
          <app-paid-check-list-view [check]="check" [business]="businessUser.business" />
        } @else {
          <app-received-check-list-view [check]="check" [business]="businessUser.business" />
        }
      </ng-template>
    </app-entity-select>
  `,
})
export class CheckSelectComponent extends EntitySelect<Check> {
  @Input({ transform: booleanAttribute }) paid = false;

  /**
   * Both services are injected because the flag is an input and is not yet known while the fields
   * are initialised.
   */
  private readonly paidCheckService = inject(PaidCheckService);
  private readonly receivedCheckService = inject(ReceivedCheckService);
  /**
   * The entries that depend on inputs are functions, so they see the values at the time of the
   * call. For example, a select of received cheques without a filter adds "-received" to the base
   * key, and one with a filter adds its JSON after that.
   */
  readonly config: EntitySelectConfig<Check> = {
    // Selects share a list only where they ask for the same cheques.
    cacheKey: () =>
      SelectDataSourceBuilder.CheckDataSource +
      (this.paid ? '' : '-received') +
      (this.filter ? JSON.stringify(this.filter) : ''),
    title: 'Select-Bank-Check',
    objectTitle: 'Bank-Check',
    mainSearchField: 'number',
    searchFields: [
      'number',
      'sayyad',
      'payee',
      'payer.displayName',
      'payBank.name',
      'payerBank',
      'payerBankBranch',
      'payBank.branch',
    ],
    // The service is chosen at each load, by the same flag as the cache key; a change to one needs
    // the same change in the other, or paid and received cheques would share a list.
    loadPage: (business, year, options) =>
      (this.paid ? this.paidCheckService : this.receivedCheckService).list(business, year, options),
    sort: [{ selector: 'date', desc: false }],
    display: (check) => check.title,
  };
}
