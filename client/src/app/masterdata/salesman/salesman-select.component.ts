/*
 * Sets up the shared entity select for salesmen. This class supplies the config and the template
 * for one option, and the generic component is handed the instance through its select input.
 * Options come from activeList and are drawn as the short row, without showDetail.
 */
import { Component, inject } from '@angular/core';
import { SalesmanService } from '@core/api/salesman.service';
import type { Salesman } from '@core/models/salesman';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { EntitySelect, type EntitySelectConfig } from '@shared/select/entity-select';
import { EntitySelectComponent } from '@shared/select/entity-select.component';
import { SalesmanListViewComponent } from './salesman-list-view.component';

/** A select for an active salesman. */
@Component({
  selector: 'app-salesman-select',
  imports: [EntitySelectComponent, SalesmanListViewComponent],
  template: `
    <app-entity-select [select]="this">
      <ng-template #itemTemplate let-salesman>
        <app-salesman-list-view [salesman]="salesman" [business]="businessUser.business" />
      </ng-template>
    </app-entity-select>
  `,
})
export class SalesmanSelectComponent extends EntitySelect<Salesman> {
  private readonly api = inject(SalesmanService);
  readonly config: EntitySelectConfig<Salesman> = {
    cacheKey: SelectDataSourceBuilder.SalesmenDataSource,
    title: 'Select-Salesman',
    objectTitle: 'Salesman',
    searchFields: ['code', 'name'],
    mainSearchField: 'name',
    // The arrow functions read api when they are called, and keep this bound to the select.
    loadPage: (business, year, options) => this.api.activeList(business, year, options),
    // Fetches one salesman by id, apart from the list, so it does not depend on which page is
    // loaded.
    get: (business, year, id) => this.api.get(business, year, id),
    sort: [{ selector: 'code', desc: false }],
    display: (salesman) => salesman.getDisplayName(),
  };
}
