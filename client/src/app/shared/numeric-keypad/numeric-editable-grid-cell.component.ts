import { booleanAttribute, Component, EventEmitter, inject, Input, Output, ViewChild } from '@angular/core';
import type { NumberFormat } from '@common/localization/translator';
import { UiHelperService } from '@core/ui-helper.service';
import { afterPaint } from '@kit/after-paint';
import type { EditorButton } from '@kit/editors/box.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import type { CellInfo, GridApi, ValidationRule } from '@kit/types';
import { NumericKeyboardComponent } from './numeric-keyboard.component';

/**
 * A number box for a grid's cell, for a row's form or on its own (`[(value)]`). On phones the number is typed on our
 * keypad.
 */
@Component({
  selector: 'app-numeric-editable-grid-cell',
  host: { '[attr.title]': 'null' },
  imports: [NumberBoxComponent, NumericKeyboardComponent],
  template: `
    <lg-number-box
      #editor
      [title]="title"
      [format]="format"
      [emptyValue]="emptyValue ? null : 0"
      [min]="allowNegative ? null : 0"
      [max]="limit"
      [rules]="allRules"
      [readOnly]="readOnly"
      [typingOff]="mobile"
      [buttons]="editor.readOnly && !keepButtons ? [] : buttons"
      [value]="current"
      (valueChange)="change($event ?? emptyValue)"
      (click)="openKeyboard($event)"
      (keydown.enter)="openKeyboard($event)"
    />
    @if (showKeyboard && !editor.readOnly) {
      <app-numeric-keyboard
        [title]="title"
        [format]="format"
        [allowNegative]="allowNegative"
        [emptyValue]="emptyValue"
        [value]="current"
        (valueChange)="closeKeyboard($event)"
        (window:resize)="showField()"
      />
    }
  `,
  styles: `
    :host {
      display: contents;
    }
    // The keypad has the focus, and the box shows what is typed there.
    lg-number-box:has(+ app-numeric-keyboard) ::ng-deep lg-box {
      border-color: var(--lg-accent);
      box-shadow: inset 0 0 0 1px var(--lg-accent);
    }
  `,
})
export class NumericEditableGridCellComponent {
  @Input() cellInfo: CellInfo<any, number | null | undefined> | null = null;
  /** The value of a box on its own, without `cellInfo`. */
  @Input() value: number | null | undefined;
  @Input() format: NumberFormat = '#,##0';
  /** The name of the field in messages. */
  @Input() title: Message = '';
  /** Further rules beside the range from `min` to `max`. */
  @Input() rules: ValidationRule[] = [];
  /** The value of an emptied cell. Any but 0 is shown as empty. */
  @Input() emptyValue = 0;
  @Input() min: number | null = null;
  @Input() max: number | null = null;
  /** The greatest number that can be typed: a greater one is put right at once, where `max` would mark it. */
  @Input() limit: number | null = null;
  @Input({ transform: booleanAttribute }) allowNegative = true;
  @Input({ transform: booleanAttribute }) readOnly = false;
  @Input() buttons: readonly EditorButton[] = [];
  /** Whether the buttons work although the number can't be typed. */
  @Input({ transform: booleanAttribute }) keepButtons = false;
  @Output() readonly valueChange = new EventEmitter<number>();

  @ViewChild(NumberBoxComponent) private readonly box!: NumberBoxComponent<number | null>;
  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  protected showKeyboard = false;
  private field!: Element;

  focus(): void {
    this.box.focus();
  }

  /** Takes back the figure that is being typed; null when none is. */
  takeTyped(): number | null {
    return this.box.takeTyped();
  }

  protected get current(): number | null | undefined {
    const value = this.cellInfo ? this.cellInfo.value : this.value;
    return this.emptyValue && value === this.emptyValue ? null : value;
  }

  /** The rules of the cell. An empty cell counts as 0 for them. */
  protected get allRules(): ValidationRule[] {
    const { min, max, rules } = this;
    const ignoreEmptyValue = (min ?? 0) <= 0 && (max ?? 0) >= 0;
    return min === null && max === null ? rules : [...rules, { type: 'range', min, max, ignoreEmptyValue }];
  }

  protected change(value: number, grid?: GridApi): void {
    if (this.cellInfo) {
      this.cellInfo.value = value;
      this.cellInfo.setValue(value);
    } else {
      this.value = value;
    }
    void grid?.saveEditData();
    this.valueChange.emit(value);
  }

  /** Opens the keypad, unless one of the box's own buttons was pressed. */
  protected openKeyboard(event: Event): void {
    this.field = event.target as Element;
    if (!this.mobile || !this.field.matches('input')) return;
    this.showKeyboard = true;
    this.showField();
  }

  /** A phone that is turned may hide the field behind the keypad. */
  protected showField(): void {
    afterPaint(() => showAboveKeypad(this.field));
  }

  protected closeKeyboard(value: number): void {
    this.showKeyboard = false;
    if (value !== (this.current ?? this.emptyValue)) this.change(value, this.cellInfo?.component);
  }
}

/**
 * Scrolls the input above the keypad, with its label, which in a row's form belongs to a field around the number's own.
 */
function showAboveKeypad(input: Element): void {
  const keypad = document.querySelector('.lg-layer > .pad');
  if (!keypad || input.getBoundingClientRect().bottom <= keypad.getBoundingClientRect().top) return;
  let page = input.parentElement!;
  while (!/auto|scroll/.test(getComputedStyle(page).overflowY) && page.parentElement) page = page.parentElement;
  page.classList.add('lg-keypad-room');
  const field = input.closest('lg-field')!;
  (field.parentElement!.closest('lg-field') ?? field).scrollIntoView();
}
