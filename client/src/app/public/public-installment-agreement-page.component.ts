/*
 * Shows an instalment agreement with its sums and its list of instalments, and puts a pay button
 * beside one of them at most. The base class reads the record by the key in the address and hands
 * each answer to the callback given in the constructor, which sets the language and picks the
 * instalment to pay. Paying happens on another page: the server first gives a key for the payment,
 * then the window moves there. The session storage carries the way back to this agreement.
 */
import { Component } from '@angular/core';
import { InstallmentPaymentMethod } from '@common/enums';
import { translator } from '@common/localization/translator';
import type { PublicInstallmentAgreementData } from '@core/api/public.service';
import type { Installment } from '@core/models/installment-agreement';
import { PageUrl } from '@core/page-url';
import { ButtonComponent } from '@kit/buttons/button.component';
import { CurrencyNamePipe } from '@kit/localization/currency-name.pipe';
import { LocalCurrencyPipe, LocalDatePipe, LocalDigitsPipe, TranslatePipe } from '@kit/localization/pipes';
import { FactComponent } from '@shared/records/fact.component';
import { FieldsComponent } from '@shared/records/fields.component';
import { CenterPageBackgroundComponent } from './center-page-background.component';
import { PublicFooterComponent } from './public-footer.component';
import { PublicHeaderComponent } from './public-header.component';
import { agreementOf } from './public-payment-page.component';
import { PublicPage } from './public-page';

/** Shows an agreement to its contact, who may pay the next instalment from here. */
@Component({
  selector: 'app-public-installment-agreement-page',
  imports: [
    ButtonComponent,
    CenterPageBackgroundComponent,
    CurrencyNamePipe,
    FactComponent,
    FieldsComponent,
    LocalCurrencyPipe,
    LocalDatePipe,
    LocalDigitsPipe,
    PublicFooterComponent,
    PublicHeaderComponent,
    TranslatePipe,
  ],
  template: `
    <app-center-page-background [page]="this">
      @if (data) {
        @let agreement = data.agreement;
        @let money = { currency: data.business.currency };
        <app-public-header [business]="data.business" [title]="agreement.displayName | localDigits" />
        <main>
          @if (data.owesLess) {
            <p>{{ 'Account-Owes-Less-Than-Installment' | translate }}</p>
          }
          @if (data.owesSettlement) {
            <p>{{ 'Settlement-Is-Owed' | translate }}</p>
          }
          <app-fields>
            <app-fact label="Number" [value]="'' + agreement.number" />
            <app-fact
              label="Status"
              class="status"
              [class]="agreement.statusText"
              [value]="agreement.statusText | translate"
            />
            <app-fact label="Date" [value]="agreement.date | localDate" />
            <app-fact label="Currency" [value]="data.business.currency | currencyName" />
            <app-fact label="Contact" class="wide" [value]="agreement.contact?.getDisplayName()" />
          </app-fields>
          <h2>{{ (agreement.invoiceText ? 'Invoice' : 'Loan-Agreement') | translate }}</h2>
          <app-fields>
            @if (agreement.invoiceText) {
              <app-fact label="Invoice" [value]="agreement.invoiceText" />
              <app-fact label="Invoice-Amount" [value]="agreement.invoiceAmount | localCurrency: money" />
              <app-fact label="Prepayment" [value]="agreement.prepayment | localCurrency: money" />
            }
            <app-fact label="Loan-Amount" [value]="agreement.loan | localCurrency: money" />
          </app-fields>
          <h2>{{ 'Installments' | translate }}</h2>
          <app-fields>
            <app-fact label="Installment-Count" [value]="'' + agreement.installmentCount" />
            <app-fact label="Period" [value]="calcPeriodText(agreement.installmentPeriod)" />
            <app-fact label="Installment-Amount" [value]="agreement.installmentAmount | localCurrency: money" />
            <app-fact label="Total-Amount" [value]="agreement.totalAmount | localCurrency: money" />
          </app-fields>
          <h2>{{ 'Paid' | translate }}</h2>
          <app-fields>
            <app-fact label="Paid-Count" [value]="'' + agreement.paidCount" />
            <app-fact label="Paid-Amount" [value]="agreement.paidAmount | localCurrency: money" />
            @if (agreement.returned) {
              <app-fact label="Taken-Off-Installments" [value]="agreement.returned | localCurrency: money" />
            }
            <app-fact label="Remaining-Count" [value]="'' + agreement.remainingCount" />
            <app-fact label="Remaining-Amount" [value]="agreement.remainingAmount | localCurrency: money" />
            @if (agreement.settledFor !== null) {
              <app-fact label="Settlement-Amount" [value]="agreement.settledFor | localCurrency: money" />
            }
          </app-fields>
          @if (agreement.items?.length) {
            <h2>{{ 'Installments-List' | translate }}</h2>
            <ol>
              @for (item of agreement.items; track item) {
                <li>
                  <b class="number">{{ item.number | localDigits }}</b>
                  <div>
                    <app-fact label="Date" [value]="item.date | localDate" />
                    <app-fact label="Amount" [value]="item.amount | localCurrency: money" />
                    <app-fact
                      label="Status"
                      class="status"
                      [class]="item.statusText"
                      [value]="item.statusText | translate"
                    />
                    @if (item.paid) {
                      <app-fact label="Payment-Date" [value]="item.payDate | localDate" />
                    } @else if (item.received) {
                      <app-fact label="Paid-Amount" [value]="item.received | localCurrency: money" />
                    }
                    @if (item.asksForLess) {
                      <app-fact label="Remaining-Amount" [value]="item.asked | localCurrency: money" />
                    }
                    @if (item.paymentMethod === byCheck) {
                      <app-fact label="Bank-Check" [value]="item.checkText" />
                    }
                    @if (item === installmentToPay) {
                      <lg-button text="Pay-Now" tone="success" look="filled" (click)="startPayment(item)" />
                    }
                  </div>
                </li>
              }
            </ol>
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
    h2 {
      margin: 0;
      padding: 8px var(--lg-pad);
      background: var(--lg-sunken);
      font-size: inherit;
      font-weight: 600;
    }
    ol {
      margin: 0;
      padding: 0;
    }
    li {
      display: flex;
      gap: 12px;
      align-items: center;
      padding: 8px var(--lg-pad);
      border-bottom: 1px solid var(--lg-line);
    }
    .number {
      min-width: 2ch;
    }
    li > div {
      display: grid;
      flex: 1;
      grid-template-columns: repeat(auto-fill, minmax(130px, 1fr));
      gap: 4px 12px;
      align-items: center;
    }
    .status {
      font-weight: 600;
    }
    .In-Progress {
      color: var(--lg-blue);
    }
    .Settled,
    .Paid {
      color: var(--lg-green);
    }
    .DelayedPaid {
      color: var(--lg-orange);
    }
    .Canceled,
    .Overdue {
      color: var(--lg-red);
    }
  `,
})
export class PublicInstallmentAgreementPageComponent extends PublicPage<PublicInstallmentAgreementData> {
  /**
   * Undefined when nothing can be paid here, and then no button is drawn. The template finds the
   * row by identity, so this must be the very object from the agreement's items and not a copy. It
   * is picked anew with each answer, because a new read brings new objects.
   */
  protected installmentToPay?: Installment;
  /**
   * A template reaches only members of its component, so the enum's value is held here for the
   * test that shows the check.
   */
  protected readonly byCheck = InstallmentPaymentMethod.Check;

  /**
   * The base class must be built first, since the read uses the service that it injects. The
   * second function runs after each successful read, also when the visitor tries again or a
   * refused payment has the agreement read anew, so it must set everything that depends on the
   * record.
   */
  constructor() {
    super();
    this.follow(
      (key) => this.publicService.installmentAgreement(key),
      (data) => {
        // The language, the calendar and the currency are set before the record is drawn, as the
        // dates and sums in the template depend on them.
        this.speak(data);
        // Takes the first match in the order of the list, so the order of the items decides which
        // is paid next. If the first is paid, the second is unpaid but asks for 0, and the third
        // asks for 500, the third gets the button. One that is paid in part still counts while it
        // asks for something. Without leave to pay online every test fails, and a missing list
        // gives undefined as well.
        this.installmentToPay = data.agreement.items?.find(
          ({ paid, asked }) => data.enablePayment && !paid && asked > 0,
        );
      },
    );
  }

  /**
   * A period of 0 gives an empty text instead of "0" with the word for days. For 30 the number
   * comes first and then the translated word, and the count goes to the translation too.
   */
  protected calcPeriodText(days: number): string {
    return days ? `${days} ${translator().translate('Days', days)}` : '';
  }

  /**
   * Called with the instalment whose button was clicked. Its id goes to the server together with
   * the key of the agreement.
   */
  protected startPayment({ id: installmentId }: Installment): void {
    const asked = { key: this.key, installmentId };
    // Two keys meet here: the field holds the agreement's, and the answer brings the payment's,
    // which hides it inside the callback. The payment's key must be passed on explicitly, as the
    // address would otherwise get the agreement's by default. An answer without a key changes
    // nothing. The path is stored before the window leaves, under the name by which the payment
    // page looks it up to link back here. If the server refuses because the instalment has been
    // paid meanwhile, the agreement is read again and the button moves on.
    this.toPayment(this.publicService.getInstallmentPaymentKey(asked), ({ key }) => {
      if (!key) return;
      sessionStorage.setItem(agreementOf(key), location.pathname);
      location.assign(this.addressOf(PageUrl.PublicPayment, key));
    });
  }
}
