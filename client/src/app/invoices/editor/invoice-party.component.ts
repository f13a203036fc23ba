/*
 * Lets the user pick an invoice's contact and shows what that contact owes or is owed beside the
 * credit limit. A choice goes to the form, which holds the contact, and the host then hears of it
 * through an event. Angular's check hook notices each new contact object in the form, whoever put
 * it there, and asks for its balance. The template reads the figures straight from the contact, so
 * form and view share one object and nothing is copied here.
 */
import { Component, type DoCheck, EventEmitter, inject, Input, Output } from '@angular/core';
import { ContactSelectComponent } from '@app/masterdata/contact/contact-select.component';
import { readOwedToday } from '@app/masterdata/contact/owed-today';
import { CardReportService } from '@core/api/card-report.service';
import { scopeOfBalance } from '@core/balance-scope';
import { LocalCurrencyPipe, TranslatePipe } from '@core/localization/pipes';
import type { Contact } from '@core/models/contact';
import type { FinancialYear } from '@core/models/financial-year';
import { FieldComponent } from '@kit/editors/field.component';
import { notifyWarning } from '@kit/layers/notify';
import type { InvoiceForm } from './invoice-form';

/** The customer or vendor of an invoice, with the balance and the credit limit. */
@Component({
  selector: 'app-invoice-party',
  imports: [ContactSelectComponent, FieldComponent, LocalCurrencyPipe, TranslatePipe],
  template: `
    <lg-field required [label]="form.kind.contactTitle">
      <app-contact-select
        id="contact-select"
        required
        showNewButton
        [role]="form.kind.withCustomer ? 'isCustomer' : 'isVendor'"
        [businessUser]="form.businessUser"
        [financialYear]="financialYear"
        [value]="form.invoice.contact"
        (valueChange)="choose($event)"
      />
      @if (form.showBalance && form.invoice.contact; as contact) {
        <div lgFacts class="facts">
          <span>
            {{ 'Balance' | translate }}:
            @if (balanceScope) {
              {{ balanceScope | translate }}:
            }
            <b [class.debit]="contact.balance > 0" [class.credit]="contact.balance < 0">
              {{ contact.absoluteBalance | localCurrency: { currency: form.business.currency } }}
              {{ contact.balanceTitle | translate }}
            </b>
            @if (contact.isAtRates) {
              ({{ 'At-The-Days-Rates' | translate }})
            }
          </span>
          <span>
            {{ 'Financial-Credit' | translate }}:
            <b>{{ contact.contactCredit | localCurrency: { currency: form.business.currency } }}</b>
          </span>
        </div>
      }
    </lg-field>
  `,
  styles: `
    :host {
      display: block;
      min-width: 0;
    }
    .facts {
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
export class InvoicePartyComponent implements DoCheck {
  @Input({ required: true }) form!: InvoiceForm;
  /**
   * It is read only when a balance is asked for, so a new year alone starts no request; it counts
   * from the next change of contact.
   */
  @Input({ required: true }) financialYear!: FinancialYear;
  /** Tells that the form has taken the contact over. */
  @Output() readonly changed = new EventEmitter<void>();

  /**
   * Read once at creation; the template leaves the label out when it is empty.
   */
  protected readonly balanceScope = scopeOfBalance();
  private readonly cards = inject(CardReportService);
  /** The contact whose balance was last asked for. */
  private asked: Contact | null = null;

  /**
   * The contact changes inside the same form object, which ngOnChanges would not report, so each
   * check looks into the form. Required inputs are set before the first check, hence the form can
   * be read here.
   */
  ngDoCheck(): void {
    const { contact } = this.form.invoice;
    // Objects are compared, not ids: another object for the same contact is asked for again, while
    // the same one costs nothing on later checks. An invoice that opens without a contact equals
    // the initial null and asks nothing.
    if (contact === this.asked) return;
    // Noted before the request starts, otherwise each check during the wait would send another
    // one.
    this.asked = contact;
    readOwedToday(this.cards, this.form.business, this.financialYear, contact).subscribe();
  }

  protected choose(contact: Contact | null): void {
    // Clearing the box passes null through the same path. Each warning gets its own notice, and
    // the event below follows in any case, after the form has had its turn.
    for (const warning of this.form.setContact(contact)) notifyWarning(warning);
    this.changed.emit();
  }
}
