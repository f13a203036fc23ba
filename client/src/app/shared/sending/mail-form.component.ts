/*
 * Lets the user fill in a mail's address, greeting name and subject, writing each change straight
 * into the object that the host has passed. The host keeps that object, so `send` carries nothing,
 * and what was typed stays there even if it is never sent.
 */
import { Component, EventEmitter, Input, Output } from '@angular/core';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import type { ValidationRule } from '@kit/types';
import { apartFromForm, ValidationGroupDirective } from '@kit/validation/validation-group';

export interface Mail {
  email: string;
  /** The name in the greeting. */
  contact: string;
  /**
   * Required in the template like the address; only `contact` may stay empty.
   */
  subject: string;
}

/** The form for mailing a link. It edits `mail` in place, and tells `send` when that is right. */
@Component({
  selector: 'app-mail-form',
  providers: [apartFromForm],
  imports: [ButtonComponent, TextBoxComponent, ValidationGroupDirective],
  template: `
    <form lgValidationGroup (submit)="send.emit()">
      <lg-text-box ltr required mode="email" label="Email" [maxLength]="200" [rules]="rules" [(value)]="mail.email" />
      <lg-text-box label="Display-Name" [maxLength]="200" [(value)]="mail.contact" />
      <lg-text-box required label="Email-Subject" [maxLength]="200" [(value)]="mail.subject" />
      <lg-button submit text="Send" look="filled" tone="success" [disabled]="loading" />
    </form>
  `,
  styleUrl: './send-form.scss',
})
export class MailFormComponent {
  @Input({ required: true }) mail!: Mail;
  /**
   * Set by the host alone: the form doesn't raise it on submit, it only disables its button
   * meanwhile.
   */
  @Input() loading = false;
  @Output() readonly send = new EventEmitter<void>();

  protected readonly rules: ValidationRule[] = [{ type: 'email' }];
}
