import { Component, EventEmitter, inject, Input, type OnInit, Output } from '@angular/core';
import { ContactService } from '@core/api/contact.service';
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
  imports: [ButtonComponent, PopupComponent, SelectBoxComponent],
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
        <lg-button text="OK" look="filled" tone="success" [disabled]="loading" (click)="doMerge()" />
      </div>
    </lg-popup>
  `,
  styles: `
    .form {
      display: grid;
      gap: var(--lg-pad);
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

  protected doMerge(): void {
    const { mainContactId } = this;
    const contactsId = this.contacts.map(({ id }) => id).filter((id) => id !== mainContactId);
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
