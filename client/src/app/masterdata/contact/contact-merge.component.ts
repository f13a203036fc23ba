import { Component, EventEmitter, inject, Input, type OnInit, Output } from '@angular/core';
import { ContactService } from '@core/api/contact.service';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { Contact } from '@core/models/contact';
import type { FinancialYear } from '@core/models/financial-year';
import { runRequest } from '@core/run-request';
import { ButtonComponent } from '@kit/buttons/button.component';
import { notifySuccess } from '@kit/layers/notify';
import { PopupComponent } from '@kit/layers/popup.component';
import { SelectBoxComponent } from '@kit/select/select-box.component';

/** Folds several contacts into the one of them that the user keeps. */
@Component({
  selector: 'app-contact-merge',
  imports: [ButtonComponent, LocalDigitsPipe, PopupComponent, SelectBoxComponent, TranslatePipe],
  template: `
    <lg-popup title="Merge-Transaction" [width]="400" (close)="close.emit()">
      <div class="form">
        <lg-select-box
          label="Merge-In"
          valueExpr="id"
          displayExpr="fullName"
          [items]="contacts"
          [(value)]="mainContactId"
        />
        <div role="status">
          {{ 'Merge-Goes' | translate }}
          <ul>
            @for (contact of merging; track contact.id) {
              <li>{{ contact.fullName | localDigits }}</li>
            }
          </ul>
        </div>
        <lg-button text="OK" shortcut="F8" look="filled" tone="success" [disabled]="loading" (click)="doMerge()" />
      </div>
    </lg-popup>
  `,
  styles: `
    .form {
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
  @Input({ required: true }) business!: Business;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input({ required: true }) contacts!: Contact[];
  @Output() readonly merged = new EventEmitter<void>();
  @Output() readonly close = new EventEmitter<void>();

  protected mainContactId = 0;
  protected loading = false;
  private readonly api = inject(ContactService);

  ngOnInit(): void {
    this.mainContactId = this.contacts[0].id;
  }

  /** The contacts that are gone afterwards. */
  protected get merging(): Contact[] {
    return this.contacts.filter(({ id }) => id !== this.mainContactId);
  }

  protected doMerge(): void {
    const { mainContactId, merging } = this;
    const contactsId = merging.map(({ id }) => id);
    const request = this.api.merge(this.business, this.financialYear, { mainContactId, contactsId });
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
