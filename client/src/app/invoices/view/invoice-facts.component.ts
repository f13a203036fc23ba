/*
 * Lays out the facts of one invoice as labelled fields, for readers with an account view and for
 * public ones. The invoice supplies the values, while its type decides whether it counts as
 * traded, which brings in the due date and the status. The public flag narrows the status down to
 * a draft mark. Nothing is loaded or changed here: what the template shows follows from the inputs
 * on each render.
 */
import { Component, Input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { addressLine } from '@common/address-line';
import { InvoiceStatus, InvoiceType } from '@common/enums';
import { invoiceKinds } from '@common/invoice-kinds';
import { translator } from '@common/localization/translator';
import { provinceName } from '@common/provinces';
import { LocalDatePipe, LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { Contact } from '@core/models/contact';
import type { Invoice } from '@core/models/invoice';
import { FactComponent } from '@shared/records/fact.component';
import { FieldsComponent } from '@shared/records/fields.component';
import { InvoiceStatusComponent } from '../invoice-status.component';

/**
 * The head of an invoice that is read. It tells for whom and when the invoice was written, and how the contact is
 * reached.
 */
@Component({
  selector: 'app-invoice-facts',
  imports: [
    FactComponent,
    FieldsComponent,
    InvoiceStatusComponent,
    LocalDatePipe,
    LocalDigitsPipe,
    RouterLink,
    TranslatePipe,
  ],
  template: `
    @let contact = invoice.contact;
    <app-fields>
      @if (contact) {
        <div class="wide">
          <div class="label">{{ contactTitle | translate }}</div>
          @if (contactCard) {
            <a class="name" [routerLink]="contactCard + '/' + contact.id">
              <bdi>{{ contact.getDisplayName() | localDigits }}</bdi>
            </a>
          } @else {
            <bdi class="name">{{ contact.getDisplayName() | localDigits }}</bdi>
          }
        </div>
      }
      @if (invoice.contactTitle !== contact?.displayName) {
        <app-fact class="wide" label="Title" [value]="invoice.contactTitle | translate" />
      }
      <app-fact class="number" label="Number" [value]="invoice.number" />
      <app-fact label="Date" [value]="invoice.dateTime | localDate" />
      @if (traded) {
        <app-fact label="Due-Date" [value]="invoice.dueDate | localDate" />
      }
      <app-fact [class.wide]="invoice.reference.length > 12" label="Reference" [value]="invoice.reference" />
      <app-fact label="Project" [value]="invoice.project?.title" />
      <app-fact label="Salesman" [value]="invoice.salesman?.name" />
      @if (isPublic && invoice.status === draft) {
        <app-fact label="Status" [value]="'Draft' | translate" />
      } @else if (traded && !isPublic) {
        <div>
          <div class="label">{{ 'Status' | translate }}</div>
          <app-invoice-status [invoice]="invoice" [type]="type" />
        </div>
      }
      @if (contact) {
        <app-fact class="address" label="Address" [value]="addressOf(contact)" />
        <app-fact label="Postal-Code" [value]="contact.postalCode" />
        <app-fact label="Phone" [value]="contact.phone" />
        <app-fact label="Mobile" [value]="contact.mobile" />
        <app-fact label="Fax" [value]="contact.fax" />
        @if (contact.email) {
          <div class="wide">
            <div class="label">{{ 'Email' | translate }}</div>
            <bdi dir="ltr">{{ contact.email }}</bdi>
          </div>
        }
        <app-fact label="National-Code" [value]="contact.nationalCode" />
      }
    </app-fields>
  `,
  styles: `
    :host:not([hidden]) {
      display: block;
      overflow-wrap: anywhere;
    }
    .wide {
      --span: 2;
    }
    app-fields > .address {
      grid-column: 1 / span 2;
    }
    /* The title has it, but on phones no room for it. */
    :host-context(body:not(.app-mobile)) .number {
      display: none;
    }
    .label {
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
    }
    .name {
      font-weight: 600;
    }
    app-invoice-status {
      flex-wrap: wrap;
      row-gap: 0 !important;
      vertical-align: top;
    }
  `,
})
export class InvoiceFactsComponent {
  /**
   * Its contact may be missing, and then the name and all the contact's details are left out.
   * `contactTitle` on the invoice gets a row of its own when it differs from the contact's display
   * name, so a title equal to that name is not shown twice.
   */
  @Input({ required: true }) invoice!: Invoice;
  /**
   * Must be a key of `invoiceKinds`, as `traded` looks it up there without a fallback.
   */
  @Input({ required: true }) type!: InvoiceType;
  /**
   * A message key for the label above the contact's name, translated in the template. It is not
   * the `contactTitle` of the invoice, which is the text written on the invoice itself.
   */
  @Input() contactTitle = '';
  /**
   * A public reader sees a status only while the invoice is a draft, whatever its type. Otherwise
   * the full status appears, and only for traded types.
   */
  @Input() isPublic = false;
  /** The address before the contact's id; without one the name is no link. */
  @Input() contactCard = '';

  /**
   * Templates can reach members of the class but not imported names, so the enum value is held
   * here for the comparison.
   */
  protected readonly draft = InvoiceStatus.Draft;

  /**
   * Governs two things in the template: the due date, which public readers see as well, and the
   * full status, which they do not.
   */
  protected get traded(): boolean {
    return invoiceKinds[this.type].isTraded;
  }

  /**
   * The parts are passed from the country down to the street address, with the state turned into a
   * province name first. The leading flag is true when the current language is Persian, so the
   * line depends on the language as well as on the contact.
   */
  protected addressOf({ country, state, city, address }: Contact): string {
    return addressLine(translator().language === 'fa', country, provinceName(state), city, address);
  }
}
