/*
 * Shows a loading sign while the inherited initializing flag holds, then hands the loaded record
 * to the contact fragment. The fragment gets the page itself as formDataChange, and its
 * cancelClicked leads to the inherited close.
 */
import { Component, inject } from '@angular/core';
import { ContactService } from '@core/api/contact.service';
import type { Contact } from '@core/models/contact';
import { PageUrl } from '@core/page-url';
import { EntityPage } from '@shared/entity-editor/entity-page';
import { LoadingComponent } from '@shared/loading.component';
import { ContactFragmentComponent } from './contact-fragment.component';

/** Opens a contact by its id. */
@Component({
  selector: 'app-contact-page',
  imports: [ContactFragmentComponent, LoadingComponent],
  template: `
    @if (initializing) {
      <app-loading />
    } @else {
      <app-contact-fragment
        [businessUser]="businessUser"
        [financialYear]="financialYear"
        [contact]="record"
        [formDataChange]="this"
        (cancelClicked)="close()"
      />
    }
  `,
})
export class ContactPageComponent extends EntityPage<Contact> {
  constructor() {
    // Calling inject is allowed here because Angular creates the component in an injection
    // context.
    super(inject(ContactService), PageUrl.Contacts);
  }
}
