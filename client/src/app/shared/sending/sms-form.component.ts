/*
 * Lets the user write a text and a number straight into the object that the host has passed, so
 * `send` carries nothing. Before the first drawing the number is replaced by what `addressOf`
 * makes of it, and the box shows that form.
 */
import { Component, EventEmitter, Input, type OnInit, Output } from '@angular/core';
import { addressOf } from '@common/phone';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TextAreaComponent } from '@kit/editors/text-area.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import type { ValidationRule } from '@kit/types';
import { apartFromForm, ValidationGroupDirective } from '@kit/validation/validation-group';

export interface Sms {
  text: string;
  phone: string;
}

/** The form for one text message to one number. It edits `sms` in place, and tells `send` when that is right. */
@Component({
  selector: 'app-sms-form',
  providers: [apartFromForm],
  imports: [ButtonComponent, TextAreaComponent, TextBoxComponent, ValidationGroupDirective],
  template: `
    <form lgValidationGroup (submit)="send.emit()">
      <lg-text-area required label="Sms-Text" [height]="100" [maxLength]="400" [(value)]="sms.text" />
      <lg-text-box
        ltr
        numeric
        required
        mode="tel"
        label="Mobile"
        [maxLength]="15"
        [rules]="rules"
        [(value)]="sms.phone"
      />
      <lg-button submit text="Send" look="filled" tone="success" [disabled]="loading" />
    </form>
  `,
  styleUrl: './send-form.scss',
})
export class SmsFormComponent implements OnInit {
  /**
   * Another object given later keeps its number as it is, for `ngOnInit` runs only once.
   */
  @Input({ required: true }) sms!: Sms;
  @Input() loading = false;
  @Output() readonly send = new EventEmitter<void>();

  /**
   * The same limit as `[maxLength]` in the template; the two have to change together.
   */
  protected readonly rules: ValidationRule[] = [{ type: 'stringLength', max: 15 }];

  ngOnInit(): void {
    // This writes into the host's own object, so the host sees the changed number even if nothing
    // is sent.
    this.sms.phone = addressOf(this.sms.phone);
  }
}
