import { Component, Input } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { LocalDigitsPipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import { Contact } from '@core/models/contact';
import { contactPicture } from './contact-picture';

/** One contact in a list: who it is, and how to reach it. */
@Component({
  selector: 'app-contact-list-view',
  imports: [LocalDigitsPipe, MatIcon],
  template: `
    <img [src]="picture(contact, business)" [alt]="contact.displayName" />
    <div class="text">
      <div class="lg-cut">{{ contact.code | localDigits }} - {{ contact.displayName | localDigits }}</div>
      <div class="facts">
        @if (contact.category; as category) {
          <span>{{ category.path | localDigits }}</span>
        }
        @if (contact.mobile) {
          <span
            ><mat-icon svgIcon="mobile" /><bdi dir="ltr">{{ contact.mobile | localDigits }}</bdi></span
          >
        }
        @if (contact.phone) {
          <span
            ><mat-icon svgIcon="phone" /><bdi dir="ltr">{{ contact.phone | localDigits }}</bdi></span
          >
        }
        @if (contact.email) {
          <span
            ><mat-icon svgIcon="email" /><bdi dir="ltr">{{ contact.email }}</bdi></span
          >
        }
      </div>
    </div>
  `,
  styles: `
    :host {
      display: flex;
      gap: 12px;
      align-items: center;
      padding-block: 8px;
    }
    img {
      flex: none;
      width: 36px;
      height: 36px;
      border-radius: 50%;
      object-fit: cover;
    }
    .text {
      flex: 1;
      min-width: 0;
      font-weight: 500;
    }
    .facts {
      display: flex;
      flex-wrap: wrap;
      gap: 0 12px;
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
      font-weight: 400;
    }
    .facts span {
      display: flex;
      gap: 4px;
      align-items: center;
    }
    mat-icon {
      --lg-icon: 14px;
    }
  `,
})
export class ContactListViewComponent {
  @Input() contact = new Contact();
  @Input({ required: true }) business!: Business;

  protected readonly picture = contactPicture;
}
