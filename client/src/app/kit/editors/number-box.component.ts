import { booleanAttribute, Component, Input, OnChanges } from '@angular/core';
import { toLatinDigits, toLocalDigits } from '@common/localization/digits';
import { type NumberFormat, translator } from '@common/localization/translator';
import { notifyWarning } from '@kit/layers/notify';
import { TranslatePipe } from '@kit/localization/pipes';
import { ruleMessage } from '@kit/validation/rules';
import { BoxComponent } from './box.component';
import { Editor } from './editor';
import { FieldComponent } from './field.component';
import { leavesOut, numberShape, readNumber, writeNumber } from './number-format';
import { numberMask } from './number-mask';
import { type Script, TypedDirective } from './typed.directive';
import { TypedEditor } from './typed-editor';

/**
 * Writes figures in the language's digits and signs. Persian keyboards have "/" where the decimal sign is looked for.
 */
const figures: Script = {
  toLocal: (text) => {
    const { language, formats } = translator();
    const { decimal, group } = formats.symbols;
    return toLocalDigits(text, language).replace(/[.,]/g, (sign) => (sign === '.' ? decimal : group));
  },
  toLatin: (text) =>
    toLatinDigits(text).replace(/[٫/٬،−]/g, (sign) => (/[٬،]/.test(sign) ? ',' : sign === '−' ? '-' : '.')),
};

/** A box for a number, which is shown as its format says and typed in the same form. */
@Component({
  selector: 'lg-number-box',
  imports: [FieldComponent, BoxComponent, TypedDirective, TranslatePipe],
  template: `
    <lg-field [label]="label" [labelId]="id + '-label'" [for]="id" [required]="required" [error]="ownError">
      <lg-box
        [icon]="icon"
        [unit]="unit || shape.unit | translate"
        [buttons]="buttons"
        [clearable]="showClearButton && value !== null && value !== undefined"
        [invalid]="!!validator.error"
        [readOnly]="readOnly"
        [disabled]="disabled"
        (clear)="change(emptyValue); focus()"
      >
        <input
          class="lg-figure"
          dir="ltr"
          autocomplete="off"
          lgWellFormed
          [lgTyped]="shown"
          [lgMask]="mask"
          [lgScript]="script"
          [attr.inputmode]="shape.maxDecimals ? 'decimal' : 'numeric'"
          [lgLive]="live"
          (typed)="onTyped($event)"
          (mousedown)="enter($event)"
          (committed)="onCommitted($event)"
          (blur)="finish()"
        />
      </lg-box>
    </lg-field>
  `,
  providers: [{ provide: Editor, useExisting: NumberBoxComponent }],
})
export class NumberBoxComponent<Empty extends number | null = null>
  extends TypedEditor<number, number | Empty>
  implements OnChanges
{
  /**
   * The form of the number: "#,##0.##", "0#", "0#.## %" (0.25 shows as 25), "0# mm", or a currency's {currency,
   * precision}.
   */
  @Input() format: NumberFormat = '#,##0.####';
  /** A word beside the figure, as a message key or text. */
  @Input() unit = '';
  /** The least and the greatest number. A figure that is typed beyond them is set to them, and the user hears it. */
  @Input() min: number | null = null;
  @Input() max: number | null = null;
  /** The value of an emptied box, for records whose field always holds a number. */
  @Input() emptyValue: Empty = null as Empty;
  /** Whether the number is handed on with every key instead of when the user has finished. */
  @Input({ transform: booleanAttribute }) live = false;
  /** Whether the figure can't be typed, while the buttons work. */
  @Input({ transform: booleanAttribute }) typingOff = false;

  protected readonly script = figures;
  protected shape = numberShape(this.format);
  protected mask = numberMask(this.shape, true);
  /** The figure that is being typed. It stays as it is typed, also while it is handed on with every key. */
  private draft: { text: string; value: number | Empty } | null = null;

  ngOnChanges(changes: Record<string, unknown>) {
    if (changes['format'] || changes['min']) {
      this.shape = numberShape(this.format);
      this.mask = numberMask(this.shape, this.min === null || this.min < 0);
    }
  }

  /** Where the figure can't be typed, the caller opens something else for it on a click. */
  override answerLabel(): void {
    if (this.typingOff) this.typedText.element.click();
    else super.answerLabel();
  }

  override get fixed(): boolean {
    return this.readOnly || this.typingOff;
  }

  /** Takes back the figure that is being typed, for callers to whom it means something else; null when none is. */
  takeTyped(): number | null {
    const typed = this.typedText.isTyping ? readNumber(this.text, this.shape) : null;
    this.draft = null;
    this.typedText.text = writeNumber(this.value, this.shape);
    return typed;
  }

  protected get shown(): string {
    return this.draft && this.draft.value === this.value ? this.draft.text : writeNumber(this.value, this.shape);
  }

  protected onTyped(text: string) {
    this.draft = { text, value: readNumber(text, this.shape) ?? this.emptyValue };
    this.change(this.draft.value);
  }

  protected onCommitted(text: string) {
    const typed = readNumber(text, this.shape);
    if (leavesOut(text, this.shape)) notifyWarning('Decimals-Are-Left-Out');
    const { min, max } = this;
    const passed = (bound: object) => notifyWarning(ruleMessage({ type: 'range', ...bound }, this.name));
    if (typed !== null && min !== null && typed < min) passed({ min });
    if (typed !== null && max !== null && typed > max) passed({ max });
    const value = typed === null ? this.emptyValue : this.withinBounds(typed);
    this.draft = null;
    if (value !== this.value) this.change(value);
    this.typedText.text = writeNumber(this.value, this.shape);
  }

  /** A figure that was handed on with every key is finished when the user leaves it. */
  protected finish() {
    if (this.draft) this.onCommitted(this.draft.text);
  }

  private withinBounds(value: number): number {
    return Math.min(Math.max(value, this.min ?? -Infinity), this.max ?? Infinity);
  }
}
