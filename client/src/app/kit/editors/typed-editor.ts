import { booleanAttribute, Directive, Input, numberAttribute, ViewChild } from '@angular/core';
import type { IconName } from '@kit/icons/icon.component';
import type { EditorButton } from './box.component';
import { Editor } from './editor';
import { selectText } from './type-on';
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

  /** The most letters that the browser lets in. */
  get letIn(): number | null {
    return this.maxLength || null;
  }

  /** The text that stands in the box now, before the value changes; with Latin digits. */
  get text(): string {
    return this.typedText.text;
  }

  /** Whether a press has selected the text, and nothing has been typed since. */
  private wasPressed = false;

  /**
   * Figures, dates and what is sought by its name are typed anew, so the first press selects them, as Tab does; the next
   * one places the caret. In a box that was entered by a key the first press keeps the selection: typing after it would
   * add to the old figure. A figure of 0 has no place for a caret: 2000 typed before it would be 20000.
   */
  protected enter(event: Event) {
    const box = event.target as HTMLInputElement;
    const isSelected = box.selectionStart === 0 && box.selectionEnd === box.value.length;
    const isZero = !/[\p{L}1-9۱-۹]/u.test(box.value);
    if (document.activeElement === box && !isZero && (this.wasPressed || !isSelected)) return;
    event.preventDefault();
    this.focus();
    this.wasPressed = true;
    for (const type of ['blur', 'input']) box.addEventListener(type, () => (this.wasPressed = false), { once: true });
  }

  /** Moves the focus into the box and selects its text, so that typing replaces it. */
  focus() {
    this.typedText.element.focus();
    selectText(this.typedText.element);
  }

  /** Moves the focus into the box and the caret behind its text, so that typing adds to it. */
  protected focusAtEnd() {
    const { element } = this.typedText;
    element.focus();
    element.setSelectionRange(element.value.length, element.value.length);
  }
}
