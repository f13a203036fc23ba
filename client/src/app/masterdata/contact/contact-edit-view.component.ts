import { Component, EventEmitter, inject, Input, type OnInit, Output, ViewChild } from '@angular/core';
import { ContactService } from '@core/api/contact.service';
import type { Contact } from '@core/models/contact';
import { SessionService } from '@core/session.service';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { ContactFragmentComponent } from './contact-fragment.component';

/** A stored contact's editor over any screen. It appears only with its contact, or it would begin a new one. */
@Component({
  selector: 'app-contact-edit-view',
  imports: [AdaptiveFragmentContainerComponent, ContactFragmentComponent],
  template: `
    @if (contact) {
      <app-adaptive-fragment-container width="800px" maxHeight="90%" (close)="editor?.cancel()">
        <ng-template #template>
          <app-contact-fragment
            [businessUser]="businessUser"
            [financialYear]="financialYear"
            [contact]="contact"
            [showNew]="false"
            (afterSaved)="onSave.emit($event)"
            (cancelClicked)="closeClick.emit()"
          />
        </ng-template>
      </app-adaptive-fragment-container>
    }
  `,
})
export class ContactEditViewComponent implements OnInit {
  @Input() contactId = 0;
  // eslint-disable-next-line @angular-eslint/no-output-on-prefix -- the name that hosts know
  @Output() readonly onSave = new EventEmitter<Contact>();
  @Output() readonly closeClick = new EventEmitter<void>();

  @ViewChild(ContactFragmentComponent) protected readonly editor?: ContactFragmentComponent;
  protected contact: Contact | null = null;
  protected readonly businessUser = inject(SessionService).getCurrentBusinessUser().value!;
  protected readonly financialYear = inject(SessionService).getCurrentFinancialYear().value!;
  private readonly api = inject(ContactService);

  ngOnInit(): void {
    this.api.get(this.businessUser.business, this.financialYear, this.contactId).subscribe({
      next: (contact) => (this.contact = contact),
      error: () => this.closeClick.emit(),
    });
  }
}
