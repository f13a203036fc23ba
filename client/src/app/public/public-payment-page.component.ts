import { Component } from '@angular/core';
import { madeText } from '@common/localization/message';
import { currencyName } from '@common/localization/currency-name';
import { translator } from '@common/localization/translator';
import { payable } from '@common/online-payment';
import type { PublicPaymentData } from '@core/api/public.service';
import { HttpService } from '@core/http.service';
import { PageUrl } from '@core/page-url';
import { ButtonComponent } from '@kit/buttons/button.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { LocalDigitsPipe, TranslatePipe } from '@kit/localization/pipes';
import type { ValidationRule } from '@kit/types';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { CenterPageBackgroundComponent } from './center-page-background.component';
import { PaymentOutcomeComponent } from './payment-outcome.component';
import { PublicFooterComponent } from './public-footer.component';
import { PublicHeaderComponent } from './public-header.component';
import { PublicPage } from './public-page';

/** The name under which this tab keeps, for the key of an instalment's payment, where its agreement is shown. */
export const agreementOf = (paymentKey: string) => `agreement-of-${paymentKey}`;

/** The page on which a contact pays an amount to his or her account. */
@Component({
  selector: 'app-public-payment-page',
  imports: [
    ButtonComponent,
    CenterPageBackgroundComponent,
    LocalDigitsPipe,
    NumberBoxComponent,
    PaymentOutcomeComponent,
    PublicFooterComponent,
    PublicHeaderComponent,
    TranslatePipe,
    ValidationGroupDirective,
  ],
  template: `
    <app-center-page-background [page]="this">
      @if (data) {
        @let business = data.business;
        <app-public-header [business]="business" [title]="'Online-Payment' | translate" />
        <main>
          <app-payment-outcome
            [back]="paymentError ? 'Try-Again' : ''"
            [(error)]="paymentError"
            [success]="paymentSuccess"
            [note]="paymentNote"
            [isDeleted]="!!data.paymentDeleted"
          />
          @if (!paymentError && !paymentSuccess) {
            <form lgValidationGroup (submit)="startPayment()">
              <img [src]="imageUrl()" [alt]="data.contact.displayName" />
              <h2>
                <bdi>{{ data.contact.displayName | localDigits }}</bdi>
              </h2>
              @if (data.description) {
                <p>{{ data.description | localDigits }}</p>
              }
              @if (paidBefore) {
                <p>{{ paidBefore }}</p>
              }
              @if (data.owesLess) {
                <p>{{ 'Account-Owes-Less-Than-Asked' | translate }}</p>
              }
              <lg-number-box
                live
                label="Amount"
                [format]="format"
                [unit]="unit"
                [readOnly]="data.amount > 0"
                [emptyValue]="0"
                [rules]="data.amount ? [] : rules"
                [(value)]="amount"
              />
              @if (data.enablePayment) {
                <lg-button submit text="Online-Payment" tone="success" look="filled" />
              } @else {
                <p>{{ (data.paid ? 'Installment-Has-Been-Paid' : 'Online-Payment-Not-Offered') | translate }}</p>
              }
            </form>
          }
          @if (agreement) {
            <a [href]="agreement">{{ 'Installment-Agreement' | translate }}</a>
          }
        </main>
        <app-public-footer [business]="business" />
      }
    </app-center-page-background>
  `,
  styleUrl: './public.scss',
  styles: `
    a {
      display: block;
      padding: 24px var(--lg-pad) 0;
      text-align: center;
    }
    form {
      display: grid;
      gap: 12px;
      max-width: 340px;
      margin: auto;
      padding: 48px var(--lg-pad);
    }
    img {
      justify-self: center;
      width: 96px;
      height: 96px;
      border-radius: 50%;
    }
    h2,
    p {
      margin: 0;
      text-align: center;
    }
    h2 {
      font-size: var(--lg-title);
      font-weight: 600;
    }
  `,
})
export class PublicPaymentPageComponent extends PublicPage<PublicPaymentData> {
  /** For an amount that the payer chooses. The one that a statement suggests may be smaller. */
  protected rules: ValidationRule[] = [];
  protected amount = 0;
  protected unit = '';
  /** The address of the agreement from which the visitor has come here to pay an instalment. */
  protected agreement = '';
  protected format = { currency: '', precision: 0 };

  constructor() {
    super();
    this.follow(
      (key, reference) => this.publicService.payment(key, reference),
      (data, query) => {
        this.speak(data);
        this.agreement = sessionStorage.getItem(agreementOf(this.key)) ?? '';
        // An amount that the server has fixed stays; one that the link suggests may be changed.
        const suggested = Math.max(Number(query.get('a')), 0) || 0;
        this.amount = data.amount || suggested;
        // Two rules, for nobody needs to hear of the highest amount who has typed too small a one.
        this.rules = [
          { type: 'range', min: Math.min(suggested || payable.min, payable.min) },
          { type: 'range', max: payable.max },
        ];
        this.unit = currencyName(translator(), data.business.currency);
        this.format = { currency: data.business.currency, precision: data.business.currencyPrecision };
      },
    );
  }

  protected imageUrl(): string {
    return this.data!.contact.imageKey
      ? this.publicService.paymentPicture(this.key)
      : `${HttpService.apiUrl}bdata/other/contact.jpg`;
  }

  /** Says what was paid by this link before, so that nobody pays twice without knowing it. */
  protected get paidBefore(): Message {
    const { paidBefore, business } = this.data!;
    if (!paidBefore) return '';
    const amount = translator().formatCurrency(paidBefore, { type: 'currency', currency: business.currency });
    return madeText(translator().translate('Paid-Before-By-Link', `${amount} ${this.unit}`));
  }

  /** What the payer should know of a payment that has arrived. */
  protected get paymentNote(): Message {
    const { isOnAccount, paidTooMuch, paid } = this.data!;
    if (paidTooMuch) return 'Account-In-Credit';
    if (!isOnAccount) return this.paidBefore;
    return paid ? 'Installment-Paid-On-Account' : 'Installment-On-Account';
  }

  protected startPayment(): void {
    if (!this.data!.enablePayment) return;
    const { key, amount } = this;
    const { owesLess = null, paidBefore = null } = this.data!;
    // Who comes back by the browser's own button finds the amount again.
    if (!this.data!.amount) this.putInAddress('a', String(amount));
    const callbackUrl = this.addressOf(PageUrl.PublicPayment);
    this.pay(this.publicService.startOnlinePayment({ key, amount, callbackUrl, owesLess, paidBefore }));
  }
}
