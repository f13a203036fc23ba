/*
 * Offers a choice among agreements, loaded page by page from the installment service. The class
 * passes itself to the shared select component, which takes its behaviour from the config and
 * draws its items with the list view through the template.
 */
import { Component, inject } from '@angular/core';
import { InstallmentService } from '@core/api/installment.service';
import type { InstallmentAgreement } from '@core/models/installment-agreement';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { EntitySelect, type EntitySelectConfig } from '@shared/select/entity-select';
import { EntitySelectComponent } from '@shared/select/entity-select.component';
import { InstallmentAgreementListViewComponent } from './agreement-list-view.component';

@Component({
  selector: 'app-installment-agreement-select',
  imports: [EntitySelectComponent, InstallmentAgreementListViewComponent],
  template: `
    <app-entity-select [select]="this">
      <ng-template #itemTemplate let-agreement>
        <app-installment-agreement-list-view [agreement]="agreement" [business]="businessUser.business" />
      </ng-template>
    </app-entity-select>
  `,
})
export class InstallmentAgreementSelectComponent extends EntitySelect<InstallmentAgreement> {
  private readonly api = inject(InstallmentService);
  /**
   * The search fields are names of model properties, with a dotted path for the contact's name, so
   * renaming one in the model means changing its string here, which the list entry's own template
   * doesn't reveal.
   */
  readonly config: EntitySelectConfig<InstallmentAgreement> = {
    cacheKey: SelectDataSourceBuilder.InstallmentAgreementDataSource,
    title: 'Select',
    objectTitle: 'Installment-Agreement',
    searchFields: ['note', 'number', 'invoiceText', 'contact.displayName'],
    pageSize: 10,
    loadPage: (business, year, options) => this.api.list(business, year, options),
    sort: [{ selector: 'number', desc: false }],
    display: ({ displayName }) => displayName,
  };
}
