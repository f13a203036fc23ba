import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  AfterViewChecked,
  Component,
  ElementRef,
  EventEmitter,
  inject,
  Injector,
  Input,
  OnDestroy,
  Output,
  ViewChild,
} from '@angular/core';
import type { FilterOperation } from '@common/filter';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { IconComponent } from '@kit/icons/icon.component';
import type { MenuItem } from '@kit/layers/menu-item';
import { Menus } from '@kit/layers/menus';
import { PopoverDirective } from '@kit/layers/popover.directive';
import { isPhone } from '@kit/phone';
import type { GridColumn } from './grid-column';
import { apartFromForm } from '../validation/validation-group';
import { type ColumnFilter, isUnread, operations, operationsOf, valueInWords } from './grid-filter';

/** A column's cell in the filter row. It holds the value that is looked for, and the operation. */
@Component({
  selector: 'lg-filter-cell',
  providers: [apartFromForm],
  imports: [DateBoxComponent, IconComponent, NgTemplateOutlet, NumberBoxComponent, PopoverDirective, TextBoxComponent],
  template: `
    @if (!ready) {
      <div class="main" [class]="column.alignClass"></div>
    } @else if (choices; as choices) {
      <select class="main" [attr.aria-label]="name" (change)="choose($event)">
        <option value=""></option>
        @for (choice of choices; track $index) {
          <option [value]="$index" [selected]="choice.value === filter.value">{{ choice.text }}</option>
        }
      </select>
    } @else if (operation === 'between') {
      <button
        type="button"
        class="main range lg-cut"
        [class.wrong]="isUnread(filter)"
        [attr.aria-label]="name + ' ' + rangeText"
        [lgPopover]="ends"
        popoverWidth="220"
      >
        {{ rangeText }}
      </button>
    } @else {
      <div
        class="main lg-in-cell"
        [class]="column.alignClass"
        [class.wrong]="isUnread(filter)"
        [attr.data-tooltip]="(!isPhone && dateBox?.validator?.error) || null"
      >
        <ng-container *ngTemplateOutlet="field; context: { $implicit: 0, label: '' }" />
      </div>
    }
    @if (!choices) {
      <button
        type="button"
        class="operation"
        [attr.aria-label]="hint"
        [attr.data-tooltip]="hint"
        (click)="menus.open(offered, $event)"
      >
        @if (operations[operation][0]; as sign) {
          <bdi dir="ltr">{{ sign }}</bdi>
        } @else {
          <lg-icon name="search" />
        }
      </button>
    }

    <ng-template #field let-end let-label="label">
      @let value = $any(part(end));
      @switch (column.type) {
        @case ('number') {
          <lg-number-box [label]="label" [title]="name" live [value]="value" (valueChange)="wait($event, end)" />
        }
        @case ('date') {
          <lg-date-box
            keepUnread
            [label]="label"
            [title]="name"
            [value]="value"
            (valueChange)="wait($event, end)"
            (input)="emptied($any($event.target))"
          />
        }
        @default {
          <lg-text-box [label]="label" [title]="name" live [value]="value" (valueChange)="wait($event, end)" />
        }
      }
    </ng-template>
    <ng-template #ends>
      <div class="ends" role="presentation" cdkFocusInitial (keydown.enter)="tell()" (focusout)="tell()">
        <ng-container *ngTemplateOutlet="field; context: { $implicit: 0, label: 'Range-From' }" />
        <ng-container *ngTemplateOutlet="field; context: { $implicit: 1, label: 'Range-To' }" />
      </div>
    </ng-template>
  `,
  styleUrl: './filter-cell.component.scss',
  host: { '(keydown.enter)': 'enter($event.target)', '(focusout)': 'tell()' },
})
export class FilterCellComponent implements AfterViewChecked, OnDestroy {
  @Input({ required: true }) column!: GridColumn;
  @Input() filter: ColumnFilter = {};
  /** The milliseconds to wait for the next letter before the rows are asked for. */
  @Input() delay = 0;
  /** Whether Tab stops here. In a grid with rows one comes here by the arrow keys. */
  @Input() tabStop = false;
  /** Whether the cell has its editor. Until then it looks as it does when empty, without the editor's weight. */
  @Input() ready = true;
  @Output() readonly filterChange = new EventEmitter<ColumnFilter>();

  @ViewChild(DateBoxComponent) protected readonly dateBox?: DateBoxComponent;
  protected readonly menus = inject(Menus);
  protected readonly operations = operations;
  protected readonly isUnread = isUnread;
  protected readonly isPhone = isPhone();
  protected readonly text = (key: Message) => translator().translate(key);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private timer = 0;
  /** The value that has been typed and not yet told. */
  private typed: { value: unknown; end: number } | null = null;

  /** Leads back to what can't be read. */
  correct(): void {
    this.dateBox?.validator.validate();
    this.element.querySelector<HTMLElement>('input, .range')!.focus();
  }

  /** Lets the date box itself tell that it is empty: it would write that over the next date, if it heard it from here. */
  protected emptied(input: HTMLInputElement): void {
    if (!input.value) input.dispatchEvent(new Event('change'));
  }

  constructor() {
    // The operations come ahead of the calendar, which a date box opens by this key elsewhere.
    const offer = (event: KeyboardEvent) => {
      const button = this.element.querySelector('.operation');
      if (!event.altKey || event.key !== 'ArrowDown' || !button) return;
      const { left: clientX, bottom: clientY } = this.element.getBoundingClientRect();
      button.dispatchEvent(new MouseEvent('click', { clientX, clientY, bubbles: true }));
      event.preventDefault();
      event.stopPropagation();
    };
    this.element.addEventListener('keydown', offer, true);
  }

  ngAfterViewChecked() {
    for (const field of this.element.querySelectorAll<HTMLElement>('input, select, button')) {
      field.tabIndex = this.tabStop && !field.matches('.operation') ? 0 : -1;
    }
  }

  ngOnDestroy() {
    clearTimeout(this.timer);
  }

  protected get name() {
    return madeText(`${this.text('Filter-Row')}: ${this.column.caption}`);
  }

  protected get hint() {
    return this.text(operations[this.operation][1]);
  }

  protected get offered(): MenuItem[] {
    return operationsOf(this.column).map((operation) => ({
      text: operations[operation][1],
      checked: operation === this.operation,
      action: () => this.setOperation(operation),
    }));
  }

  protected get operation() {
    return this.filter.operation ?? operationsOf(this.column)[0];
  }

  protected get choices(): { text: string; value: unknown }[] | null {
    const { lookup } = this.column.options;
    if (lookup) {
      const { dataSource, valueExpr, displayExpr } = lookup;
      return dataSource.map((entry) => ({ text: this.text(entry[displayExpr]), value: entry[valueExpr] }));
    }
    if (this.column.type !== 'boolean') return null;
    return [true, false].map((value) => ({ text: this.column.inWords(value), value }));
  }

  /** One end of a range, or the value itself. */
  protected part(end: number): unknown {
    const { value } = this.filter;
    return Array.isArray(value) ? value[end] : end === 0 ? value : null;
  }

  protected get rangeText() {
    return valueInWords(this.column, this.filter.value);
  }

  protected choose(event: Event) {
    const place = (event.target as HTMLSelectElement).value;
    this.filterChange.emit({ value: place === '' ? null : this.choices![Number(place)].value });
  }

  protected wait(value: unknown, end: number) {
    clearTimeout(this.timer);
    this.typed = { value, end };
    this.timer = window.setTimeout(() => this.tell(), this.delay);
  }

  /** Tells the filter after a pause; at once on Enter and on leaving the box. */
  protected tell() {
    clearTimeout(this.timer);
    if (!this.typed) return;
    const { value, end } = this.typed;
    this.typed = null;
    if (value === this.part(end)) return;
    const ends: unknown[] = [this.part(0) ?? null, this.part(1) ?? null];
    ends[end] = value;
    this.filterChange.emit({ value: this.operation === 'between' ? ends : value });
  }

  /** Tells the filter, and leaves the text to be typed over: who looks up one thing after the other scans them here. */
  protected enter(place: EventTarget | null) {
    this.tell();
    if (place instanceof HTMLInputElement) place.select();
  }

  protected setOperation(operation: FilterOperation) {
    const value = this.part(0);
    this.filterChange.emit({ operation, value: operation === 'between' && value ? [value, null] : value });
    // A range has a button in place of the box, from which the operation may have been chosen by keys.
    const enter = () =>
      document.activeElement === document.body && this.element.querySelector<HTMLElement>('input, button')?.focus();
    afterNextRender(enter, { injector: this.injector });
  }
}
