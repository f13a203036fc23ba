import { Component, inject, Input } from '@angular/core';
import { Permission } from '@common/permission';
import { ContactService } from '@core/api/contact.service';
import type { Contact } from '@core/models/contact';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { EntitySelect, type EntitySelectConfig } from '@shared/select/entity-select';
import { EntitySelectComponent } from '@shared/select/entity-select.component';
import { ContactFragmentComponent, type ContactRole } from './contact-fragment.component';
import { ContactOptionComponent } from './contact-option.component';

/** A select for a contact in use, in which a new one can be made. */
@Component({
  selector: 'app-contact-select',
  imports: [ContactFragmentComponent, ContactOptionComponent, EntitySelectComponent],
  template: `
    <app-entity-select [select]="this">
      <ng-template #itemTemplate let-contact>
        <app-contact-option [contact]="contact" [businessUser]="businessUser" />
      </ng-template>
      <ng-template #fragmentTemplate let-editor>
        @defer (on immediate) {
          <app-contact-fragment
            popup
            [name]="editor.name"
            [role]="role"
            (close)="editor.close()"
            (saved)="editor.newItem($event)"
          />
        }
      </ng-template>
    </app-entity-select>
  `,
})
export class ContactSelectComponent extends EntitySelect<Contact> {
  /** What a contact that is made here is to the business. */
  @Input() role: ContactRole | null = null;
  private readonly api = inject(ContactService);
  readonly config: EntitySelectConfig<Contact> = {
    cacheKey: SelectDataSourceBuilder.ContactsDataSource,
    title: 'Select-Contact',
    objectTitle: 'Contact',
    searchFields: ['code', 'displayName', 'category.name', 'phone', 'mobile', 'email'],
    mainSearchField: 'displayName',
    savePermission: Permission.Contact_Save,
    // Pages come from activeList, unlike those of the contacts list; a single contact is fetched
    // by its id through get instead.
    loadPage: (business, year, options) => this.api.activeList(business, year, options),
    get: (business, year, id) => this.api.get(business, year, id),
    sort: [{ selector: 'code', desc: false }],
    // Calls a method, so the value has to be a real Contact and not a plain object with the same
    // fields.
    display: (contact) => contact.getDisplayName(),
  };
}
