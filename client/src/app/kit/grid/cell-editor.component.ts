import { Component, Input } from '@angular/core';
import { translator } from '@common/localization/translator';
import type { CellInfo } from '../types';
import { type GridColumn, numberText } from './grid-column';

/** The editor of a cell whose column brings none of its own. */
@Component({
  selector: 'lg-cell-editor',
  template: `
    @if (column.type === 'boolean') {
      <input
        type="checkbox"
        [checked]="cellInfo.value"
        [attr.aria-label]="column.caption"
        (change)="cellInfo.setValue(checked($event))"
      />
    } @else {
      <input
        [class]="column.alignClass"
        [attr.inputmode]="column.type === 'number' ? 'decimal' : null"
        [value]="text"
        [attr.aria-label]="column.caption"
        (change)="take($event)"
      />
    }
  `,
})
export class CellEditorComponent {
  @Input({ required: true }) column!: GridColumn;
  @Input({ required: true }) cellInfo!: CellInfo;

  protected get text() {
    const { value } = this.cellInfo;
    return typeof value === 'number' ? numberText(value, '#.########') : (value ?? '');
  }

  protected checked = (event: Event) => (event.target as HTMLInputElement).checked;

  protected take(event: Event) {
    const text = translator().convertDigits((event.target as HTMLInputElement).value.trim(), true);
    if (this.column.type !== 'number') this.cellInfo.setValue(text);
    else if (!text || translator().parseNumber(text) !== null) {
      this.cellInfo.setValue(text ? translator().parseNumber(text) : null);
    }
  }
}
