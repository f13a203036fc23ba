/*
 * Puts the contact editor into a popup that adapts to the screen. Closing the container does not
 * tell the host directly: it calls back() on the editor, and the host hears closeClick when the
 * editor itself emits close. A saved contact is passed on through onSave.
 */
import { Component, EventEmitter, Input, Output, ViewChild } from '@angular/core';
import type { Contact } from '@core/models/contact';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { ContactFragmentComponent } from './contact-fragment.component';

/** The editor of a stored contact over any screen. */
@Component({
  selector: 'app-contact-edit-view',
  imports: [AdaptiveFragmentContainerComponent, ContactFragmentComponent],
  template: `
    <app-adaptive-fragment-container width="800px" maxHeight="90%" (close)="editor?.back()">
      <ng-template #template>
        <app-contact-fragment popup [recordId]="contactId" (saved)="onSave.emit($event)" (close)="closeClick.emit()" />
      </ng-template>
    </app-adaptive-fragment-container>
  `,
})
export class ContactEditViewComponent {
  @Input() contactId = 0;
  // eslint-disable-next-line @angular-eslint/no-output-on-prefix -- the name that hosts know
  @Output() readonly onSave = new EventEmitter<Contact>();
  @Output() readonly closeClick = new EventEmitter<void>();

  /**
   * Undefined until the container draws its template; a close before that does nothing.
   */
  @ViewChild(ContactFragmentComponent) protected readonly editor?: ContactFragmentComponent;
}
