/*
 * Sets up the shared entity select for contacts, narrowed by a fixed filter to those marked as
 * shareholders. The instance goes to the generic component through its select input, and each
 * option is drawn by the contact option component. Searching covers code, display name and
 * category name.
 */
import { Component, inject } from '@angular/core';
import { ContactService } from '@core/api/contact.service';
import type { Contact } from '@core/models/contact';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { EntitySelect, type EntitySelectConfig } from '@shared/select/entity-select';
import { EntitySelectComponent } from '@shared/select/entity-select.component';
import { ContactOptionComponent } from '../contact/contact-option.component';

/** A select for one of the contacts who own a part of the business. */
@Component({
  selector: 'app-share-holder-select',
  imports: [ContactOptionComponent, EntitySelectComponent],
  template: `
    <app-entity-select [select]="this">
      <ng-template #itemTemplate let-shareHolder>
        <app-contact-option [contact]="shareHolder" [businessUser]="businessUser" />
      </ng-template>
    </app-entity-select>
  `,
})
export class ShareHolderSelectComponent extends EntitySelect<Contact> {
  private readonly api = inject(ContactService);
  readonly config: EntitySelectConfig<Contact> = {
    cacheKey: SelectDataSourceBuilder.ShareHoldersDataSource,
    title: 'Select-Contact',
    objectTitle: 'Contact',
    searchFields: ['code', 'displayName', 'category.name'],
    mainSearchField: 'displayName',
    // The server spells the field so in filters.
    filter: ['isShareholder', '=', true],
    // The call itself says nothing of shareholders: the narrowing stands in the filter above.
    loadPage: (business, year, options) => this.api.activeList(business, year, options),
    // Looks a contact up by its id and passes no filter along.
    get: (business, year, id) => this.api.get(business, year, id),
    sort: [{ selector: 'code', desc: false }],
    display: (contact) => contact.getDisplayName(),
  };
}
