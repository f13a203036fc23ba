import { DestroyRef, ElementRef, inject } from '@angular/core';
import { translator } from '@common/localization/translator';
import type { ValidationRule } from '@kit/types';
import { endOfPress } from './press';
import { firstBroken, ruleMessage } from './rules';
import { type BrokenRule, ValidationGroupDirective } from './validation-group';

/** Asks whatever hides a field, such as a tab that isn't chosen, to show it: the focus is about to go there. */
const revealEvent = 'lg-reveal';

/** The answers that a field gives about itself. Each is asked for anew at each check. */
export interface Validated {
  value(): unknown;
  rules(): ValidationRule[];
  /** A message key or ready text that names the field in messages. */
  title(): Message;
  focus(): void;
}

/**
 * The check of one field. A component makes it in a field initializer and so joins the group around it:
 * `readonly validator = new Validator({ value: () => this.amount, … })`. It shows `error` itself.
 */
export class Validator {
  /** The sentence to show below the field; empty while all is well or nobody has checked. */
  error = '';
  readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly group = inject(ValidationGroupDirective, { optional: true });

  constructor(
    private readonly field: Validated,
    private readonly editor: unknown = field,
  ) {
    this.group?.add(this);
    inject(DestroyRef).onDestroy(() => this.group?.remove(this));
  }

  validate(): BrokenRule | null {
    const { field, editor } = this;
    const rule = firstBroken(field.rules(), field.value());
    this.error = rule ? ruleMessage(rule, field.title()) : '';
    if (!rule) return null;
    const focus = () => {
      this.element.dispatchEvent(new Event(revealEvent, { bubbles: true }));
      field.focus();
    };
    return { message: this.error, title: translator().translate(field.title()), focus, editor };
  }

  /**
   * Follows changes: an error that stands goes as soon as it is no longer true, whoever changed the value or what the
   * rules ask.
   */
  follow() {
    if (!this.error) return;
    const { field } = this;
    const rule = firstBroken(field.rules(), field.value());
    if (rule && ruleMessage(rule, field.title()) === this.error) return;
    // The check comes in the next turn: the field around has been drawn with the old error.
    void (endOfPress() ?? Promise.resolve()).then(() => this.error && this.validate());
  }

  /**
   * Checks the field after a change by the user. It waits for the press that ended the typing, which finds its button
   * where it was.
   */
  validateChange() {
    const press = endOfPress();
    if (press) void press.then(() => this.validate());
    else this.validate();
  }

  reset() {
    this.error = '';
  }
}
