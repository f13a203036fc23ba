import { Component } from '@angular/core';
import { currencyName } from '@common/localization/currency-name';
import { translator } from '@common/localization/translator';
import type { PublicPaymentData } from '@core/api/public.service';
import { HttpService } from '@core/http.service';
import { PageUrl } from '@core/page-url';
import { ButtonComponent } from '@kit/buttons/button.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { LocalDigitsPipe, TranslatePipe } from '@kit/localization/pipes';
import { CenterPageBackgroundComponent } from './center-page-background.component';
import { PaymentOutcomeComponent } from './payment-outcome.component';
import { PublicFooterComponent } from './public-footer.component';
import { PublicHeaderComponent } from './public-header.component';
import { PublicPage } from './public-page';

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
          />
          @if (!paymentError && !paymentSuccess) {
            <section>
              <img [src]="imageUrl()" [alt]="data.contact.displayName" />
              <h2>{{ data.contact.displayName | localDigits }}</h2>
              @if (data.description) {
                <p>{{ data.description | localDigits }}</p>
              }
              <lg-number-box
                label="Amount"
                [format]="format"
                [unit]="unit"
                [readOnly]="data.amount > 0"
                [emptyValue]="0"
                [rules]="[{ type: 'range', min: 1000 }]"
                [(value)]="amount"
              />
              @if (data.enablePayment) {
                <lg-button text="Online-Payment" tone="success" look="filled" (click)="startPayment()" />
              } @else {
                <p>{{ (data.paid ? 'Installment-Has-Been-Paid' : 'Online-Payment-Not-Offered') | translate }}</p>
              }
            </section>
          }
        </main>
        <app-public-footer [business]="business" />
      }
    </app-center-page-background>
  `,
  styleUrl: './public.scss',
  styles: `
    section {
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
  protected amount = 0;
  protected unit = '';
  protected format = { currency: '', precision: 0 };

  constructor() {
    super();
    this.follow(
      (key, reference) => this.publicService.payment(key, reference),
      (data, query) => {
        this.speak(data);
        // An amount that the server has fixed stays; one that the link suggests may be changed.
        this.amount = data.amount || Number(query.get('a')) || 0;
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

  protected startPayment(): void {
    const { key, amount } = this;
    const callbackUrl = this.addressOf(PageUrl.PublicPayment);
    this.pay(this.publicService.startOnlinePayment({ key, amount, callbackUrl }));
  }
}
