/*
 * Shows a small form that writes straight into the `Checkout` it is given. Its two boxes are bound
 * both ways to `phone` and `smsText`, so the panel keeps no copy, and `send` hands over to
 * `sendSms` without arguments.
 */
import { Component, Input } from '@angular/core';
import { TranslatePipe } from '@core/localization/pipes';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TextAreaComponent } from '@kit/editors/text-area.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import type { Checkout } from './checkout';

/** Sends the customer of a saved sale a text message. */
@Component({
  selector: 'app-sms-panel',
  imports: [ButtonComponent, TextAreaComponent, TextBoxComponent, TranslatePipe, ValidationGroupDirective],
  template: `
    <h2>{{ 'SMS' | translate }}</h2>
    <form lgValidationGroup novalidate (submit)="send()">
      <lg-text-box label="Mobile" mode="tel" mobile ltr live [(value)]="checkout.phone" />
      @if (checkout.phone) {
        <lg-button submit look="outlined" icon="mobile" text="Send" [disabled]="checkout.loading" />
      }
      <lg-text-area title="Text" required [height]="68" [maxLength]="300" [(value)]="checkout.smsText" />
    </form>
  `,
  styleUrl: './panel.scss',
  styles: 'lg-text-area { grid-column: 1 / -1; }',
})
export class SmsPanelComponent {
  @Input({ required: true }) checkout!: Checkout;

  /**
   * The button is there only while a phone is entered, but a form can also be submitted without
   * it, so the phone is checked again.
   */
  protected send(): boolean {
    if (this.checkout.phone) this.checkout.sendSms();
    // In Angular, false from a handler prevents the default, here the browser's own submit, which
    // would reload the page.
    return false;
  }
}
