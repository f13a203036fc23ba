import { booleanAttribute, ChangeDetectorRef, Component, inject, Input } from '@angular/core';
import type { MaskitoOptions } from '@maskito/core';
import type { ValidationRule } from '@kit/types';
import { BoxComponent } from './box.component';
import { Editor } from './editor';
import { FieldComponent } from './field.component';
import { fillsMask, isTime, mobileLength, mobileMask, textMask, timeMask, wholeTime } from './text-mask';
import { TypedDirective } from './typed.directive';
import { TypedEditor } from './typed-editor';

type TextMode = 'text' | 'tel' | 'email' | 'url' | 'numeric' | 'password';

/** A box for one line of text. */
@Component({
  selector: 'lg-text-box',
  imports: [FieldComponent, BoxComponent, TypedDirective],
  template: `
    <lg-field [label]="label" [labelId]="id + '-label'" [for]="id" [required]="required" [error]="ownError">
      <lg-box
        [icon]="icon"
        [buttons]="buttons"
        [clearable]="showClearButton && !!value"
        [invalid]="!!validator.error"
        [readOnly]="readOnly"
        [disabled]="disabled"
        (clear)="change(''); focus()"
      >
        <input
          [lgTyped]="value"
          [lgMask]="maskOptions"
          [type]="mode === 'password' ? 'password' : 'text'"
          [attr.inputmode]="mode === 'password' ? null : mode"
          [attr.autocomplete]="autocomplete"
          [attr.dir]="ltr ? 'ltr' : null"
          [lgLive]="live"
          (mousedown)="enter($event)"
          (typed)="change($event)"
          (committed)="change($event)"
        />
      </lg-box>
    </lg-field>
  `,
  providers: [{ provide: Editor, useExisting: TextBoxComponent }],
})
export class TextBoxComponent extends TypedEditor<string> {
  /** The keyboard that a phone shows; "password" hides the text. */
  @Input() mode: TextMode = 'text';
  @Input() autocomplete = 'off';
  /** Whether the text is handed on with every key instead of when the user has finished. */
  @Input({ transform: booleanAttribute }) live = false;
  /** Whether the text is a search, which is typed anew each time. */
  @Input({ transform: booleanAttribute }) seeks = false;
  /** Whether the box takes digits only. */
  @Input({ transform: booleanAttribute }) numeric = false;
  /** Whether the box takes letters and digits only: the blanks between the groups of a pasted number go. */
  @Input({ transform: booleanAttribute }) code = false;
  /** Whether the box takes a mobile number, which is kept without the country's number. */
  @Input({ transform: booleanAttribute }) mobile = false;
  /** The places of the letters, such as "0000-0000-0000-0000". The value holds the fixed letters too. */
  @Input() mask = '';
  /** Whether the text is a time, such as "08:30". */
  @Input({ transform: booleanAttribute }) time = false;

  private readonly view = inject(ChangeDetectorRef);
  private made: { key: unknown[]; options: MaskitoOptions | null } = { key: [], options: null };

  /** Empties the box at once, and forgets what is typed and not yet handed on. */
  clear(): void {
    this.typedText.text = '';
    this.change('');
    // The box is drawn at once, or the next check would empty it once more, of what has been typed since.
    this.view.detectChanges();
  }

  /** The mask counts what it lets in: "+98 912" or "123 456" is longer than its digits when it is pasted. */
  override get letIn(): number | null {
    return this.numeric || this.code || this.mobile ? null : super.letIn;
  }

  /** Phones put a space behind a mail address that they complete. */
  protected override change(text: string): void {
    if (this.time) this.typedText.text = text = wholeTime(text);
    super.change(this.mode === 'email' ? text.trim() : text);
  }

  protected override enter(event: Event): void {
    if (this.seeks) super.enter(event);
  }

  /** A number that lacks a digit is not typed anew, as what nobody can read is. */
  protected override focusToCorrect(): void {
    if (this.mode === 'password') this.focus();
    else this.focusAtEnd();
  }

  protected get maskOptions(): MaskitoOptions | null {
    if (this.mobile) return mobileMask;
    if (this.time) return timeMask;
    const letter = this.numeric ? '\\d' : this.code ? '[A-Za-z\\d]' : '';
    const key = [this.mask, letter, this.maxLength];
    if (key.some((part, index) => part !== this.made.key[index])) {
      const letters = letter && { mask: new RegExp(`^${letter}{0,${this.maxLength || ''}}$`) };
      const options = this.mask ? textMask(this.mask) : letters || null;
      this.made = { key, options };
    }
    return this.made.options;
  }

  protected override ownRules(): ValidationRule[] {
    if (this.mobile) return [{ type: 'stringLength', min: mobileLength, max: mobileLength }];
    if (this.time) return [{ type: 'custom', validationCallback: ({ value }) => isTime(value) }];
    const filled = ({ value }: { value: string }) => fillsMask(value, this.mask);
    return this.mask ? [{ type: 'custom', message: 'Validation-Mask', validationCallback: filled }] : [];
  }
}
