/*
 * Shows a button for each field of the groups that the parent names, and emits the text to insert
 * when one is pressed. Parents choose groups by caption; the table from captions to field keys is
 * a constant that all instances share. The component holds no message itself, so placing the text
 * is left to whoever listens to addField.
 */
import { Component, EventEmitter, Input, Output } from '@angular/core';
import { translator } from '@common/localization/translator';
import { TranslatePipe } from '@core/localization/pipes';

/** The fields that the server fills in, by the caption of their group. A field's text stands for it in a message. */
const fields = {
  Contact: [
    'SMST_DisplayName',
    'SMST_FirstName',
    'SMST_LastName',
    'SMST_Balance',
    'SMST_ContactCardLink',
    'SMST_ContactLink',
  ],
  Invoice: [
    'SMST_InvoiceNumber',
    'SMST_InvoiceReference',
    'SMST_InvoiceDate',
    'SMST_InvoiceDueDate',
    'SMST_InvoiceAmount',
    'SMST_InvoicePaid',
    'SMST_InvoiceRemaining',
    'SMST_InvoiceLink',
    'SMST_TaxId',
  ],
  'Bank-Check': ['SMST_CheckNumber', 'SMST_CheckDate', 'SMST_CheckAmount', 'SMST_CheckBank', 'SMST_CheckBankBranch'],
  Business: [
    'SMST_BusinessName',
    'SMST_BusinessLegalName',
    'SMST_BusinessPhone',
    'SMST_BusinessFax',
    'SMST_BusinessAddress',
    'SMST_BusinessWebsite',
    'SMST_BusinessEmail',
  ],
  Installment: [
    'SMST_InstallmentNumber',
    'SMST_InstallmentDate',
    'SMST_InstallmentAmount',
    'SMST_InstallmentAgreementTitle',
    'SMST_InstallmentTotalAmount',
    'SMST_InstallmentCount',
    'SMST_InstallmentReceivedCount',
    'SMST_InstallmentReceivedAmount',
    'SMST_InstallmentRemainingCount',
    'SMST_InstallmentRemainingAmount',
    'SMST_InstallmentLink',
  ],
};
/**
 * A second caption for the same fields: both keys point to one array, so a field added to
 * Installment appears under either.
 */
const fieldsOf = { ...fields, 'Installment-Agreement': fields.Installment };
/**
 * Derived from the table, so a group added there can be named by parents at once, and a caption
 * without fields doesn't compile.
 */
export type FieldGroup = keyof typeof fieldsOf;

/** Offers fields for a message, and tells the text that stands for the one that was pressed. */
@Component({
  selector: 'app-sms-field-chips',
  imports: [TranslatePipe],
  template: `
    @for (group of groups; track group) {
      <div role="group" [attr.aria-label]="group | translate">
        <span>{{ group | translate }}</span>
        @for (field of fieldsOf[group]; track field) {
          <button type="button" (click)="add(field)">{{ (field | translate).slice(1, -1) }}</button>
        }
      </div>
    }
  `,
  styles: `
    :host {
      display: grid;
      gap: 12px;
    }
    div {
      display: flex;
      flex-wrap: wrap;
      gap: 4px;
    }
    span {
      width: 100%;
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
    }
    button {
      min-height: 26px;
      padding: 0 10px;
      border: 1px solid var(--lg-line);
      border-radius: var(--lg-radius);
      background: var(--lg-sunken);
      color: var(--lg-ink);
      font: inherit;
      font-size: var(--lg-small);
      cursor: pointer;
    }
    button:hover {
      background: var(--lg-selected);
    }
    :host-context(.app-mobile) button {
      min-height: 44px;
    }
  `,
})
export class FieldChipsComponent {
  @Input({ required: true }) groups: readonly FieldGroup[] = [];
  @Output() readonly addField = new EventEmitter<string>();

  protected readonly fieldsOf = fieldsOf;

  protected add(field: string): void {
    // Emits the whole translated text, while the button shows it without its first and last
    // characters: a text such as "[Name]" would read "Name" on the button and go out as "[Name]".
    // It is translated at the press, in the language that is current then.
    this.addField.emit(translator().translate(field));
  }
}
