/*
 * Shows a popup in which the user picks the contact to keep, and sends the ids of the others to
 * the server. Every change of the candidates goes through choose, which sets other, all and
 * mainContactId together; the merging getter derives the rest from them, so the names listed in
 * the popup are the ones that doMerge sends. After success it emits merged and then close, and
 * leaves the reloading of rows to its parent.
 */
import { Component, EventEmitter, inject, Input, type OnInit, Output } from '@angular/core';
import { ContactService } from '@core/api/contact.service';
import { LocalDigitsPipe, LocalNumberPipe, TranslatePipe } from '@core/localization/pipes';
import type { BusinessUser } from '@core/models/business-user';
import type { Contact } from '@core/models/contact';
import type { FinancialYear } from '@core/models/financial-year';
import { runRequest } from '@core/run-request';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { ButtonComponent } from '@kit/buttons/button.component';
import { notifySuccess } from '@kit/layers/notify';
import { PopupComponent } from '@kit/layers/popup.component';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { ContactSelectComponent } from './contact-select.component';

/**
 * Folds several contacts into the one of them that the user keeps. Who brings a single one chooses the other here: a
 * search that finds both may not exist, and each search clears the ticks of the rows that it hides.
 */
@Component({
  selector: 'app-contact-merge',
  imports: [
    ButtonComponent,
    ContactSelectComponent,
    LocalDigitsPipe,
    LocalNumberPipe,
    PopupComponent,
    SelectBoxComponent,
    TranslatePipe,
    ValidationGroupDirective,
  ],
  template: `
    <lg-popup title="Merge-Transaction" [width]="400" (close)="close.emit()">
      <form lgValidationGroup (submit)="doMerge()">
        @if (contacts.length === 1) {
          <div>{{ contacts[0].fullName | localDigits }}</div>
          <app-contact-select
            lgFirst
            required
            label="Merge-With"
            [businessUser]="businessUser"
            [financialYear]="financialYear"
            [value]="other"
            (valueChange)="choose($event)"
          />
        }
        @if (merging.length) {
          <lg-select-box
            label="Merge-In"
            valueExpr="id"
            displayExpr="fullName"
            [items]="all"
            [(value)]="mainContactId"
          />
          <div role="status">
            {{ 'Merge-Goes' | translate }}
            @if (merging.length > 1) {
              <b>{{ 'Count' | translate }}: {{ merging.length | localNumber }}</b>
            }
            <ul>
              @for (contact of merging; track contact.id) {
                <li>{{ contact.fullName | localDigits }}</li>
              }
            </ul>
          </div>
        }
        <lg-button submit text="OK" shortcut="F8" look="filled" tone="success" [disabled]="loading" />
      </form>
    </lg-popup>
  `,
  styles: `
    form {
      display: grid;
      gap: var(--lg-pad);
    }
    ul {
      max-height: 240px;
      padding: 0;
      margin: var(--lg-gap) 0 0;
      overflow-y: auto;
      list-style: none;
      font-weight: 500;
      overflow-wrap: anywhere;
    }
  `,
})
export class ContactMergeComponent implements OnInit {
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  /**
   * Must hold at least one contact, as choose reads contacts[0]. Exactly one makes the template
   * show the contact select; with more, the choice is among these.
   */
  @Input({ required: true }) contacts!: Contact[];
  @Output() readonly merged = new EventEmitter<void>();
  @Output() readonly close = new EventEmitter<void>();

  protected other: Contact | null = null;
  protected all: Contact[] = [];
  /**
   * The 0 is replaced through ngOnInit before the template first reads it.
   */
  protected mainContactId = 0;
  protected loading = false;
  private readonly api = inject(ContactService);

  /**
   * Runs before the template creates the contact select, which takes its data under this same
   * cache key.
   */
  constructor() {
    // The list below may have deleted or merged some since the select was last open.
    inject(SelectDataSourceBuilder).renew([SelectDataSourceBuilder.ContactsDataSource]);
  }

  /**
   * The inputs aren't set yet in the constructor, so the first call of choose has to wait for this
   * hook.
   */
  ngOnInit(): void {
    this.choose(null);
  }

  protected choose(other: Contact | null): void {
    const { contacts } = this;
    this.other = other;
    // With contact 7 given and 9 chosen, this becomes [7, 9]. Choosing 7 itself, or clearing the
    // select, leaves [7], so a contact never stands in the list twice.
    this.all = other && other.id !== contacts[0].id ? [...contacts, other] : contacts;
    // Goes back to the first contact at each choice: the id picked before may belong to the one
    // just replaced, and then merging would filter out nothing and name them all.
    this.mainContactId = contacts[0].id;
  }

  /** The contacts that are gone afterwards. */
  protected get merging(): Contact[] {
    // For the ids 7, 9 and 12 with 9 kept, this gives 7 and 12.
    return this.all.filter(({ id }) => id !== this.mainContactId);
  }

  protected doMerge(): void {
    const { mainContactId, merging } = this;
    const contactsId = merging.map(({ id }) => id);
    const { business } = this.businessUser;
    const request = this.api.merge(business, this.financialYear, { mainContactId, contactsId });
    runRequest(
      request,
      (on) => (this.loading = on),
      () => {
        notifySuccess('Update-Successful');
        this.merged.emit();
        this.close.emit();
      },
    );
  }
}
