import { Component, Input } from '@angular/core';
import { LocalCurrencyPipe, TranslatePipe } from '@core/localization/pipes';
import type { Contact } from '@core/models/contact';

/** Below the party of an invoice: its balance and its credit limit. */
@Component({
  selector: 'app-contact-balance',
  imports: [LocalCurrencyPipe, TranslatePipe],
  template: `
    <span>
      {{ 'Balance' | translate }}:
      <b [class.debit]="contact.balance > 0" [class.credit]="contact.balance < 0">
        {{ contact.absoluteBalance | localCurrency: { currency } }} {{ contact.balanceTitle | translate }}
      </b>
    </span>
    <span>
      {{ 'Financial-Credit' | translate }}: <b>{{ contact.contactCredit | localCurrency: { currency } }}</b>
    </span>
  `,
  styles: `
    :host {
      display: flex;
      flex-wrap: wrap;
      gap: 0 24px;
      margin-top: 6px;
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
    }
    b {
      font-weight: 600;
    }
    .debit {
      color: var(--lg-debit);
    }
    .credit {
      color: var(--lg-credit);
    }
  `,
})
export class ContactBalanceComponent {
  @Input({ required: true }) contact!: Contact;
  /** The business's. */
  @Input({ required: true }) currency!: string;
}
