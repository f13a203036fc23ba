import {
  booleanAttribute,
  Component,
  EventEmitter,
  inject,
  Input,
  type OnChanges,
  Output,
  ViewChild,
} from '@angular/core';
import { currencyUnit } from '@common/localization/currency-name';
import { currencyPrecision } from '@common/localization/currency-precision';
import { type NumberFormat, translator } from '@common/localization/translator';
import { UiHelperService } from '@core/ui-helper.service';
import type { EditorButton } from '@kit/editors/box.component';
import type { ValidationRule } from '@kit/types';
import { NumericEditableGridCellComponent } from '@shared/numeric-keypad/numeric-editable-grid-cell.component';
import { buttonsAtStart } from './buttons-at-start';
import { pastedPercent } from './pasted-percent';

type Mode = 'percent' | 'currency';
const storageKey = 'percent-currency-editable-grid-cell';

/** The format of an amount that "%" may yet make a percent: decimals can be typed also where the currency has none. */
export const amountOrPercent = ({ currency }: Exclude<NumberFormat, string>) =>
  `#,##0.${'#'.repeat(Math.max(2, currencyPrecision(currency ?? '')))}`;

/**
 * A box for a discount as a text: "10%", or an amount as a bare number. "%" before or after a typed figure makes it a
 * percent; over a figure that stands there, the key goes from one to the other, as the button does, unless another figure
 * is typed right after it. An empty discount begins as the last one that was switched on this device; a figure above 100
 * can only be an amount.
 */
@Component({
  selector: 'app-percent-currency-editable-grid-cell',
  imports: [NumericEditableGridCellComponent],
  template: `
    <app-numeric-editable-grid-cell
      [title]="title"
      [format]="mode === 'percent' ? '#,##0.##' : amountOrPercent(format)"
      [rules]="rules"
      [allowNegative]="false"
      [readOnly]="readOnly"
      [buttons]="buttons"
      [value]="numericValue"
      (valueChange)="type($event)"
      (keydown)="keyDown($event)"
      (paste)="pasted($event)"
    />
  `,
  host: { '[attr.title]': 'null' },
  styles: ':host { display: contents; }',
})
export class PercentCurrencyEditableGridCellComponent implements OnChanges {
  @Input() title: Message = 'Discount';
  @Input({ required: true }) value!: string;
  /** The format of amounts; a percent has one of its own. */
  @Input({ required: true }) format!: Exclude<NumberFormat, string>;
  /** The largest amount. */
  @Input() max: number | null = null;
  @Input({ transform: booleanAttribute }) readOnly = false;
  @Output() readonly valueChange = new EventEmitter<string>();

  @ViewChild(NumericEditableGridCellComponent) private readonly box!: NumericEditableGridCellComponent;
  protected mode: Mode = localStorage.getItem(storageKey) === 'currency' ? 'currency' : 'percent';
  protected numericValue = 0;
  protected readonly amountOrPercent = amountOrPercent;
  protected buttons: EditorButton[] = [];
  /** Whether the last key was a "%" over a figure that stands there. */
  private isSigned = false;
  /** The bounds of the figure. It may turn into an amount while it is checked, so the rule itself changes. */
  private readonly range: ValidationRule = { type: 'range', min: 0, max: null };
  protected readonly rules = [this.range];
  private readonly uiHelperService = inject(UiHelperService);

  ngOnChanges(): void {
    const text = this.value ?? '';
    if (text && text !== '0') this.mode = text.includes('%') ? 'percent' : 'currency';
    this.numericValue = Number(text.replaceAll('%', '')) || 0;
    this.showMode();
  }

  protected type(figure: number): void {
    this.numericValue = figure;
    if (figure > 100) {
      this.mode = 'currency';
      this.showMode();
    }
    this.tell();
  }

  private tell(): void {
    this.valueChange.emit(this.mode === 'percent' ? `${this.numericValue}%` : String(this.numericValue));
  }

  protected keyDown(event: KeyboardEvent): void {
    if (this.readOnly) return;
    const follows = this.isSigned;
    this.isSigned = false;
    // The sign was typed for the new figure.
    if (follows && /^\p{Nd}$/u.test(event.key)) this.setMode('percent');
    if (!['%', '٪'].includes(event.key)) return;
    event.preventDefault();
    const typed = this.box.takeTyped();
    this.numericValue = typed ?? this.numericValue;
    this.isSigned = typed === null && !!this.numericValue;
    this.setMode(this.isSigned ? this.otherMode : 'percent');
    // The next digits take the place of the figure, also when they come at once.
    this.box.focus();
  }

  protected pasted(event: ClipboardEvent): void {
    if (!this.readOnly && pastedPercent(event) !== null) this.setMode('percent');
  }

  private get otherMode(): Mode {
    return this.mode === 'percent' ? 'currency' : 'percent';
  }

  private switchMode(): void {
    this.setMode(this.otherMode);
    if (!this.uiHelperService.isMobileVersion()) setTimeout(() => this.box.focus());
  }

  private setMode(mode: Mode): void {
    this.mode = mode;
    localStorage.setItem(storageKey, mode);
    this.showMode();
    this.tell();
  }

  private showMode(): void {
    this.range.max = this.mode === 'percent' ? 100 : this.max;
    const [button = { atStart: buttonsAtStart(this.uiHelperService), skipTab: true, click: () => this.switchMode() }] =
      this.buttons;
    const text = this.mode === 'percent' ? '%' : currencyUnit(translator(), this.format.currency!);
    this.buttons = [Object.assign(button, { text, hint: 'Percent-Or-Amount' })];
  }
}
