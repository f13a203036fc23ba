import { booleanAttribute, Component, Input } from '@angular/core';
import { BoxComponent } from './box.component';
import { Editor } from './editor';
import { FieldComponent } from './field.component';
import { TypedDirective } from './typed.directive';
import { TypedEditor } from './typed-editor';

/** A box for several lines of text. */
@Component({
  selector: 'lg-text-area',
  imports: [FieldComponent, BoxComponent, TypedDirective],
  template: `
    <lg-field [label]="label" [labelId]="id + '-label'" [for]="id" [required]="required" [error]="ownError">
      <lg-box
        class="area"
        [style.height]="height + 'px'"
        [icon]="icon"
        [buttons]="buttons"
        [clearable]="showClearButton && !!value"
        [invalid]="!!validator.error"
        [readOnly]="readOnly"
        [disabled]="disabled"
        (clear)="change(''); focus()"
      >
        <textarea
          [lgTyped]="value"
          [attr.dir]="ltr ? 'ltr' : null"
          [lgLive]="live"
          (typed)="change($event)"
          (committed)="change($event)"
        ></textarea>
      </lg-box>
    </lg-field>
  `,
  providers: [{ provide: Editor, useExisting: TextAreaComponent }],
})
export class TextAreaComponent extends TypedEditor<string> {
  /** The height in pixels. */
  @Input() height = 80;
  /** Whether the text is handed on with every key instead of when the user has finished. */
  @Input({ transform: booleanAttribute }) live = false;

  protected override focusToCorrect(): void {
    this.focusAtEnd();
  }

  /** Puts a text at the cursor, in place of what is selected; the focus comes back, with the cursor behind it. */
  insert(text: string) {
    const { element } = this.typedText;
    const { selectionStart: start, selectionEnd: end } = element as HTMLTextAreaElement;
    const whole = this.text.slice(0, start) + text + this.text.slice(end);
    element.focus();
    if (this.readOnly || this.disabled || (this.maxLength && whole.length > this.maxLength)) return;
    this.typedText.text = whole;
    element.setSelectionRange(start + text.length, start + text.length);
    this.change(whole);
  }
}
