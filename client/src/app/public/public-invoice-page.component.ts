/*
 * Shows an invoice and sends its contact to the gateway to pay it. Each answer from the server
 * passes through the callback in the constructor, which evens out tiny overpayments and works out
 * how the invoice is worded before it is drawn. The gateway sends the payer back to this same
 * page, where the base class reads the outcome from the address. While an outcome is showing, the
 * invoice itself is hidden.
 */
import { Component } from '@angular/core';
import { InvoiceViewSimpleComponent } from '@app/invoices/view/invoice-view-simple.component';
import { InvoiceType } from '@common/enums';
import { findRate } from '@common/money';
import { toman } from '@common/online-payment';
import type { PublicInvoiceData } from '@core/api/public.service';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import { PageUrl } from '@core/page-url';
import { CenterPageBackgroundComponent } from './center-page-background.component';
import { PaymentOutcomeComponent } from './payment-outcome.component';
import { PublicFooterComponent } from './public-footer.component';
import { PublicHeaderComponent } from './public-header.component';
import { PublicPage } from './public-page';

/** Shows an invoice to its contact, who may pay it here. */
@Component({
  selector: 'app-public-invoice-page',
  imports: [
    CenterPageBackgroundComponent,
    InvoiceViewSimpleComponent,
    LocalDigitsPipe,
    PaymentOutcomeComponent,
    PublicFooterComponent,
    PublicHeaderComponent,
    TranslatePipe,
  ],
  template: `
    <app-center-page-background [page]="this">
      @if (data) {
        <app-public-header
          [business]="data.business"
          [title]="data.invoice.displayName(data.invoiceType, data.invoiceTitle) | localDigits"
        />
        <main>
          <app-payment-outcome
            back="Sales-Invoice"
            [note]="paymentNote"
            [isDeleted]="!!data.paymentDeleted"
            [(error)]="paymentError"
            [(success)]="paymentSuccess"
            (successChange)="forget('success')"
          />
          @if (!paymentError && !paymentSuccess) {
            @if (data.isOnAccount) {
              <p>{{ 'Invoice-Stands-On-Account' | translate }}</p>
            }
            @if (data.owesCheck) {
              <p>{{ 'Invoice-Check-Came-Back' | translate }}</p>
            }
            @if (data.owesLess) {
              <p>{{ 'Account-Owes-Less' | translate }}</p>
            }
            <app-invoice-view-simple
              isPublic
              [invoice]="data.invoice"
              [type]="data.invoiceType"
              [contactTitle]="contactTitle"
              [business]="data.business"
              [receipts]="data.receipts"
              [isPayment]="isPayment"
              [enablePayment]="data.enablePayment"
              (addReceipt)="startPayment()"
            />
          }
        </main>
        <app-public-footer [business]="data.business" />
      }
    </app-center-page-background>
  `,
  styleUrl: './public.scss',
  styles: `
    p {
      margin: 0;
      padding: var(--lg-pad);
      background: var(--lg-sunken);
    }
  `,
})
export class PublicInvoicePageComponent extends PublicPage<PublicInvoiceData> {
  protected contactTitle = '';
  /** Whether money is paid for the invoice, seen from the contact's side. */
  protected isPayment = false;

  constructor() {
    super();
    this.follow(
      (key, reference) => this.publicService.invoice(key, reference),
      (data) => {
        const { invoiceType: type, invoice } = data;
        // The gateway takes whole tomans, so a few rials more than the amount are nothing to tell.
        for (const rest of ['remaining', 'toPay'] as const) {
          // Clears only an excess smaller than one toman in the invoice's currency. At a rate of
          // 10, -9 becomes 0 while -10 stays. The record itself is changed, so the note on a
          // payment no longer takes such a rest for an invoice paid twice.
          if (invoice[rest] < 0 && invoice[rest] > -findRate(toman, invoice.currency)!) invoice[rest] = 0;
        }
        this.speak(data);
        this.contactTitle = type === InvoiceType.Sales || type === InvoiceType.SalesReturn ? 'Customer' : 'Vendor';
        // For a bill and a sales return the money goes to the contact, so these two are not
        // payments from that side.
        this.isPayment = type !== InvoiceType.Bill && type !== InvoiceType.SalesReturn;
      },
    );
  }

  /** What the payer should know of a payment that has arrived. */
  protected get paymentNote(): Message {
    // The order decides when several hold: money put on account is told first, then an overpaid
    // invoice, then an account in credit. The record is there, as the template asks for this only
    // once it has data.
    const { paidOnAccount, paidTooMuch, invoice } = this.data!;
    if (paidOnAccount) return 'Paid-On-Account';
    if (invoice.remaining < 0) return 'Invoice-Paid-Twice';
    return paidTooMuch ? 'Account-In-Credit' : '';
  }

  protected startPayment(): void {
    const { key } = this;
    const { invoice, owesLess = null } = this.data!;
    const callbackUrl = this.addressOf(PageUrl.PublicInvoice);
    // The amount sent is the one the page holds from its last read. If the server answers that it
    // has changed, the base class reads the invoice again and no one is sent to the gateway.
    this.pay(this.publicService.startInvoicePayment({ key, amount: invoice.toPay, callbackUrl, owesLess }));
  }
}
