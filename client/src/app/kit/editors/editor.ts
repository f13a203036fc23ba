import {
  booleanAttribute,
  DestroyRef,
  Directive,
  type DoCheck,
  EventEmitter,
  inject,
  Input,
  Output,
} from '@angular/core';
import { translator } from '@common/localization/translator';
import type { ValidationRule } from '@kit/types';
import { Validator } from '@kit/validation/validator';
import { FieldComponent } from './field.component';

let count = 0;

/** The base of all editors. `kit/README.md` tells how they are used. */
// Angular leaves a fixed `title` on the element too, where the browser would show the message key as a hint.
@Directive({ host: { '[attr.title]': 'null' } })
export abstract class Editor<Value, Changed = Value> implements DoCheck {
  @Input() value: Value | null | undefined = null;
  /** Tells that the user has changed the value; a change from outside never raises it. */
  @Output() readonly valueChange = new EventEmitter<Changed>();

  /** The name above the box. Without it the editor is bare, for grid cells and inside an `lg-field`. */
  @Input() label: Message = '';
  /** The name of the field in messages and to screen readers when no label stands there. */
  @Input() title: Message = '';
  @Input({ transform: booleanAttribute }) required = false;
  @Input() rules: ValidationRule[] = [];
  /** Whether the value can only be read, copied and reached with Tab, not changed. */
  @Input({ transform: booleanAttribute }) set readOnly(readOnly: boolean) {
    this.isHeld = readOnly;
  }
  get readOnly(): boolean {
    return this.isHeld || !!this.validator.group?.readOnly;
  }
  private isHeld = false;
  @Input({ transform: booleanAttribute }) disabled = false;

  /** Whether the texts of items, where there are some, are message keys. */
  translateItems = false;

  readonly id = `lg-editor-${++count}`;
  protected readonly surrounding = inject(FieldComponent, { optional: true });
  readonly validator = new Validator(
    {
      value: () => this.validatedValue(),
      rules: () => (this.disabled ? [] : this.allRules()),
      title: () => this.name,
      focus: () => this.focusToCorrect(),
    },
    this,
  );

  constructor() {
    const letGo = this.surrounding?.adopt(this);
    if (letGo) inject(DestroyRef).onDestroy(letGo);
  }

  ngDoCheck() {
    this.validator.follow();
  }

  abstract focus(): void;

  /** Moves the focus here after the value was refused. */
  protected focusToCorrect(): void {
    this.focus();
  }

  /** Answers a click on the field's name. */
  answerLabel(): void {
    this.focus();
  }

  /** Whether the field must be filled in, as it or the one around it says. */
  get isNeeded(): boolean {
    return this.required || (!this.label && !!this.surrounding?.required);
  }

  /** The name of the field, as a key or text. */
  get name(): Message {
    return this.label || this.title || this.surrounding?.label || '';
  }

  /** The name for screen readers when neither label nor surrounding field shows one. */
  get ariaLabel(): string | null {
    return this.label || this.surrounding ? null : this.translate(this.title) || null;
  }

  get labelledBy(): string | null {
    return this.label ? `${this.id}-label` : (this.surrounding?.labelId ?? null);
  }

  /** The error that this editor shows itself. */
  get ownError(): string {
    return this.label || !this.surrounding ? this.validator.error : '';
  }

  protected validatedValue(): unknown {
    return this.value;
  }

  /** The rules that lie in the editor itself, such as a mask that must be filled. */
  protected ownRules(): ValidationRule[] {
    return [];
  }

  /**
   * All rules in the order in which they speak. The given ones are first: one of them may be "required" with words of
   * its own.
   */
  private allRules(): ValidationRule[] {
    return [...this.rules, ...(this.required ? [{ type: 'required' } as const] : []), ...this.ownRules()];
  }

  /** Takes over what the user has chosen or typed. */
  protected change(value: Changed) {
    this.value = value as unknown as Value;
    this.valueChange.emit(value);
    this.validator.validateChange();
  }

  protected translate(key: Message | null | undefined, ...args: unknown[]) {
    return translator().translate(key, ...args);
  }
}
