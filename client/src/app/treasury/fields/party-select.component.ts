/*
 * Chooses between three ways to show a line's contact: plain text when read-only, the share holder
 * select when the account belongs to equity, and the contact select otherwise. Both selects are
 * required and get the same user, year, label and value, and what they pick goes out through one
 * event. The pick is not kept here, so the host has to store it and hand it back as the value.
 */
import { booleanAttribute, Component, EventEmitter, Input, Output } from '@angular/core';
import { ContactSelectComponent } from '@app/masterdata/contact/contact-select.component';
import { ShareHolderSelectComponent } from '@app/masterdata/share-holder/share-holder-select.component';
import { MainAccountType } from '@common/enums';
import type { Account } from '@core/models/account';
import type { BusinessUser } from '@core/models/business-user';
import type { Contact } from '@core/models/contact';
import type { FinancialYear } from '@core/models/financial-year';
import { TextBoxComponent } from '@kit/editors/text-box.component';

/** The contact that a line must name: on the accounts of equity a share holder. Facts about it stand inside. */
@Component({
  selector: 'app-party-select',
  imports: [ContactSelectComponent, ShareHolderSelectComponent, TextBoxComponent],
  template: `
    @if (readOnly) {
      <lg-text-box readOnly [label]="label" [value]="value?.getDisplayName() ?? ''" />
    } @else if (account?.mainAccountType === equity) {
      <app-share-holder-select
        required
        [businessUser]="businessUser"
        [financialYear]="financialYear"
        [label]="label"
        [value]="value"
        (valueChange)="valueChange.emit($event)"
      />
    } @else {
      <app-contact-select
        required
        [businessUser]="businessUser"
        [financialYear]="financialYear"
        [label]="label"
        [showNewButton]="showNewButton"
        [value]="value"
        (valueChange)="valueChange.emit($event)"
      />
    }
    <ng-content />
  `,
  styles: ':host { display: block; min-width: 0; }',
})
export class PartySelectComponent {
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input() label: Message = 'Contact';
  /**
   * While no account is chosen, the contact select stands here. A change to or from an equity
   * account replaces one select with the other.
   */
  @Input() account: Account | null = null;
  /**
   * Reaches the contact select alone; on equity accounts it has no effect.
   */
  @Input({ transform: booleanAttribute }) showNewButton = false;
  @Input({ transform: booleanAttribute }) readOnly = false;
  @Input() value: Contact | null = null;
  @Output() readonly valueChange = new EventEmitter<Contact | null>();

  protected readonly equity = MainAccountType.Equity;
}
