import { Component, EventEmitter, Input, Output } from '@angular/core';
import { translator } from '@common/localization/translator';
import { ButtonComponent } from '@kit/buttons/button.component';
import { LocalDigitsPipe, TranslatePipe } from '@kit/localization/pipes';

/** Tells how a payment went, when the gateway has sent the payer back. */
@Component({
  selector: 'app-payment-outcome',
  imports: [ButtonComponent, LocalDigitsPipe, TranslatePipe],
  template: `
    @if (error) {
      <section role="alert">
        <h2 class="failed">{{ 'Online-Payment-Error' | translate }}</h2>
        @if (reason) {
          <p>{{ reason | translate }}</p>
        }
        <p [innerHTML]="'Online-Payment-Error-Info' | translate"></p>
        @if (back) {
          <lg-button tone="danger" [text]="back" (click)="errorChange.emit('')" />
        }
      </section>
    }
    @if (success) {
      <section role="status">
        <h2>{{ 'Online-Payment-Success' | translate }}</h2>
        <p>
          {{ 'Reference' | translate }}: <b>{{ success | localDigits }}</b>
        </p>
        @if (isDeleted || note) {
          <p>{{ (isDeleted ? 'Payment-Was-Deleted' : note) | translate }}</p>
        }
        @if (back) {
          <lg-button tone="success" [text]="back" (click)="successChange.emit('')" />
        }
      </section>
    }
  `,
  styles: `
    section {
      padding: 48px var(--lg-pad) 0;
      text-align: center;
    }
    h2 {
      color: var(--lg-green);
      font-size: var(--lg-title);
      font-weight: 600;
    }
    .failed {
      color: var(--lg-red);
    }
  `,
})
export class PaymentOutcomeComponent {
  /** What the address gives as the reason why nothing was paid. */
  @Input() error = '';
  /** The reference of a payment that succeeded. */
  @Input() success = '';
  /** What else there is to say of a payment that succeeded. */
  @Input() note: Message = '';
  /** Whether the business has deleted the payment since. Then nothing else is true of it. */
  @Input() isDeleted = false;
  /** The text of the button that puts the outcome away; without one it stays. */
  @Input() back: Message = '';
  @Output() readonly errorChange = new EventEmitter<string>();
  @Output() readonly successChange = new EventEmitter<string>();

  /** Only our own words are shown: a sentence in the address can be anybody's, and would stand there as the business's. */
  protected get reason(): string {
    return Object.hasOwn(translator().map, this.error) ? this.error : '';
  }
}
