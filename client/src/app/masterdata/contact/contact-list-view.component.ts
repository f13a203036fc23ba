/*
 * Draws a contact as a record row. Picture, code and name go in as inputs, and category, mobile,
 * phone and email follow as spans that are left out when empty. Numbers and email are isolated as
 * left-to-right text, so that they keep their order on a right-to-left page.
 */
import { Component, Input } from '@angular/core';
import { LocalDigitsPipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import { Contact } from '@core/models/contact';
import { IconComponent } from '@kit/icons/icon.component';
import { RecordRowComponent } from '@shared/record-row.component';
import { contactPicture } from './contact-picture';

/** One contact in a list: who it is, and how to reach it. */
@Component({
  selector: 'app-contact-list-view',
  imports: [IconComponent, LocalDigitsPipe, RecordRowComponent],
  template: `
    <app-record-row round [picture]="picture(contact, business)" [code]="contact.code" [name]="contact.displayName">
      @if (contact.category; as category) {
        <span>{{ category.path | localDigits }}</span>
      }
      @if (contact.mobile) {
        <span
          ><lg-icon name="mobile" /><bdi dir="ltr">{{ contact.mobile | localDigits }}</bdi></span
        >
      }
      @if (contact.phone) {
        <span
          ><lg-icon name="phone" /><bdi dir="ltr">{{ contact.phone | localDigits }}</bdi></span
        >
      }
      @if (contact.email) {
        <span
          ><lg-icon name="email" /><bdi dir="ltr">{{ contact.email }}</bdi></span
        >
      }
    </app-record-row>
  `,
})
export class ContactListViewComponent {
  /**
   * Gives the template something to read where no contact is bound.
   */
  @Input() contact = new Contact();
  @Input({ required: true }) business!: Business;

  /**
   * A template reaches only members of its class, so the imported function needs this field.
   */
  protected readonly picture = contactPicture;
}
