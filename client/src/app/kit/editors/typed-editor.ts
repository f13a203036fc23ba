import { booleanAttribute, Directive, Input, numberAttribute, ViewChild } from '@angular/core';
import type { IconName } from '@kit/icons/icons';
import type { EditorButton } from './box.component';
import { Editor } from './editor';
import { TypedDirective } from './typed.directive';

/** The base of editors with a typed text. */
@Directive()
export abstract class TypedEditor<Value, Changed = Value> extends Editor<Value, Changed> {
  @Input() placeholder: Message = '';
  /** The most letters that can be typed; 0 for no limit. */
  @Input({ transform: numberAttribute }) maxLength = 0;
  @Input({ transform: booleanAttribute }) showClearButton = false;
  @Input() buttons: readonly EditorButton[] = [];
  @Input() icon: IconName | '' = '';
  /** Whether the text runs from left to right in every language, as codes, phone numbers and web addresses do. */
  @Input({ transform: booleanAttribute }) ltr = false;

  @ViewChild(TypedDirective) protected typedText!: TypedDirective;

  /** Whether the text can't be typed, while buttons may still change the value. */
  get fixed(): boolean {
    return this.readOnly;
  }

  /** The text that stands in the box now, before the value changes; with Latin digits. */
  get text(): string {
    return this.typedText.text;
  }

  /** Figures and dates are typed anew, so the first press selects them, as Tab does; the next one places the caret. */
  protected enter(event: Event) {
    if (document.activeElement === event.target) return;
    event.preventDefault();
    this.focus();
  }

  /** Moves the focus into the box and selects its text, so that typing replaces it. */
  focus() {
    this.typedText.element.focus();
    this.typedText.element.select();
  }
}
