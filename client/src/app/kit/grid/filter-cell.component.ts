import { CdkMenu, CdkMenuItemRadio, CdkMenuTrigger } from '@angular/cdk/menu';
import { Component, EventEmitter, Input, OnDestroy, Output } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import type { FilterOperation } from '@common/filter';
import { translator } from '@common/localization/translator';
import { type GridColumn, numberText } from './grid-column';
import { type ColumnFilter, operationsOf } from './grid-filter';

/** Each operation's sign and name. */
const operations: Record<FilterOperation, [sign: string, name: string]> = {
  '=': ['=', 'Operation-Equals'],
  '<>': ['≠', 'Operation-Not-Equal'],
  '<': ['<', 'Operation-Less'],
  '<=': ['≤', 'Operation-Less-Equal'],
  '>': ['>', 'Operation-Greater'],
  '>=': ['≥', 'Operation-Greater-Equal'],
  between: ['[ ]', 'Operation-Between'],
  contains: ['', 'Contains'],
  notcontains: ['…', 'Operation-Not-Contains'],
  startswith: ['a…', 'Operation-Starts-With'],
  endswith: ['…a', 'Operation-Ends-With'],
};

/** A column's cell in the filter row: what is looked for, and how. */
@Component({
  selector: 'lg-filter-cell',
  imports: [CdkMenu, CdkMenuItemRadio, CdkMenuTrigger, MatIcon],
  template: `
    @if (choices; as choices) {
      <select class="lg-filter-input" [tabIndex]="tabIndex" [attr.aria-label]="name" (change)="choose($event)">
        <option value=""></option>
        @for (choice of choices; track $index) {
          <option [value]="$index" [selected]="choice.value === filter.value">{{ choice.text }}</option>
        }
      </select>
    } @else {
      @for (end of ends; track end) {
        <input
          [class]="'lg-filter-input ' + column.alignClass"
          [tabIndex]="tabIndex"
          [attr.aria-label]="name"
          [attr.inputmode]="column.type === 'number' ? 'decimal' : null"
          [value]="textAt(end)"
          (input)="wait($event, end)"
          (change)="take($event, end)"
          (keydown.enter)="take($event, end)"
        />
      }
      <button
        type="button"
        tabindex="-1"
        [cdkMenuTriggerFor]="menu"
        [attr.aria-label]="name + ': ' + text(operations[operation][1])"
        [attr.data-tooltip]="text(operations[operation][1])"
      >
        @if (operations[operation][0]; as sign) {
          <bdi dir="ltr">{{ sign }}</bdi>
        } @else {
          <mat-icon svgIcon="search" />
        }
      </button>
    }
    <ng-template #menu>
      <div class="lg-menu" cdkMenu>
        @for (choice of offered; track choice) {
          <button
            cdkMenuItemRadio
            [cdkMenuItemChecked]="choice === operation"
            (cdkMenuItemTriggered)="setOperation(choice)"
          >
            <bdi dir="ltr">{{ operations[choice][0] }}</bdi> {{ text(operations[choice][1]) }}
          </button>
        }
      </div>
    </ng-template>
  `,
  styleUrl: './filter-cell.component.scss',
})
export class FilterCellComponent implements OnDestroy {
  @Input({ required: true }) column!: GridColumn;
  @Input() filter: ColumnFilter = {};
  /** How long to wait for the next letter before the rows are asked for. */
  @Input() delay = 0;
  @Input() tabIndex = -1;
  @Output() readonly filterChange = new EventEmitter<ColumnFilter>();

  protected readonly operations = operations;
  protected readonly text = (key: string) => translator().translate(key);
  private timer = 0;

  ngOnDestroy() {
    clearTimeout(this.timer);
  }

  protected get name() {
    return `${this.text('Filter-Row')} ${this.column.caption}`;
  }

  protected get offered() {
    return operationsOf(this.column);
  }

  protected get operation() {
    return this.filter.operation ?? this.offered[0];
  }

  /** Two fields for a range. */
  protected get ends() {
    return this.operation === 'between' ? [0, 1] : [0];
  }

  protected get choices(): { text: string; value: unknown }[] | null {
    const { lookup } = this.column.options;
    if (lookup) {
      const { dataSource, valueExpr, displayExpr } = lookup;
      return dataSource.map((entry) => ({ text: this.text(entry[displayExpr]), value: entry[valueExpr] }));
    }
    return this.column.type === 'boolean'
      ? [true, false].map((value) => ({ text: this.column.inWords(value), value }))
      : null;
  }

  protected textAt(end: number): string {
    const { value } = this.filter;
    const part = Array.isArray(value) ? value[end] : end === 0 ? value : null;
    if (part === null || part === undefined) return '';
    if (typeof part === 'number') return numberText(part);
    return part instanceof Date ? translator().formatDate(part) : translator().convertDigits(String(part));
  }

  protected choose(event: Event) {
    const place = (event.target as HTMLSelectElement).value;
    this.filterChange.emit({ value: place === '' ? null : this.choices![Number(place)].value });
  }

  protected wait(event: Event, end: number) {
    clearTimeout(this.timer);
    this.timer = window.setTimeout(() => this.take(event, end), this.delay);
  }

  protected take({ target }: Event, end: number) {
    clearTimeout(this.timer);
    const read = this.read((target as HTMLInputElement).value.trim());
    if (read === undefined) return;
    const { value } = this.filter;
    const ends = Array.isArray(value) ? [...value] : [value ?? null, null];
    ends[end] = read;
    const next = this.operation === 'between' ? ends : read;
    if (JSON.stringify(next) !== JSON.stringify(value ?? null)) this.filterChange.emit({ value: next });
  }

  /** Undefined while the text is no number or date yet. */
  private read(text: string): unknown {
    if (!text) return null;
    if (this.column.type === 'number') return translator().parseNumber(text) ?? undefined;
    if (this.column.type === 'date') return translator().parseDate(text) ?? undefined;
    return translator().convertDigits(text, true);
  }

  protected setOperation(operation: FilterOperation) {
    const { value } = this.filter;
    const single = Array.isArray(value) ? value[0] : value;
    this.filterChange.emit({ operation, value: operation === 'between' && single ? [single, null] : single });
  }
}
