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

/** What all editors have in common. `kit/README.md` tells how they are used. */
// Angular leaves a fixed `title` on the element too, where the browser would show the message key as a hint.
@Directive({ host: { '[attr.title]': 'null' } })
export abstract class Editor<Value, Changed = Value> implements DoCheck {
  @Input() value: Value | null | undefined = null;
  /** The user has changed the value; never raised by a change from outside. */
  @Output() readonly valueChange = new EventEmitter<Changed>();

  /** Stands above the box. Without it the editor is bare, for grid cells and inside an `lg-field`. */
  @Input() label: Message = '';
  /** Names the field in messages and to screen readers when no label stands there. */
  @Input() title: Message = '';
  @Input({ transform: booleanAttribute }) required = false;
  @Input() rules: ValidationRule[] = [];
  /** The value can be read, copied and reached with Tab, not changed. */
  @Input({ transform: booleanAttribute }) set readOnly(readOnly: boolean) {
    this.isHeld = readOnly;
  }
  get readOnly(): boolean {
    return this.isHeld || !!this.validator.group?.readOnly;
  }
  private isHeld = false;
  @Input({ transform: booleanAttribute }) disabled = false;

  /** The texts of items, where there are some, are message keys. */
  translateItems = false;

  readonly id = `lg-editor-${++count}`;
  protected readonly surrounding = inject(FieldComponent, { optional: true });
  readonly validator = new Validator(
    {
      value: () => this.validatedValue(),
      rules: () => (this.disabled ? [] : this.allRules()),
      title: () => this.name,
      focus: () => this.focus(),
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

  /** Moves the keyboard focus into the editor. */
  abstract focus(): void;

  /** What a click on the field's name does. */
  answerLabel(): void {
    this.focus();
  }

  /** What the field is called, as a key or text. */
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

  /** Rules that lie in the editor itself, such as a mask that must be filled. */
  protected ownRules(): ValidationRule[] {
    return [];
  }

  /** The given rules speak first: one of them may be "required" with words of its own. */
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
