/*
 * Picks the box that fits a column's type and connects it with the cell: the value comes from
 * cellInfo, and what the user enters goes back through its setValue. A type without a case of its
 * own gets the text box. Nothing is kept here, so the cell stays the one holder of the value.
 */
import { Component, Input } from '@angular/core';
import type { NumberFormat } from '@common/localization/translator';
import { fromWireDate } from '@common/wire-date';
import { CheckBoxComponent } from '@kit/editors/check-box.component';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import type { CellInfo } from '../types';
import type { GridColumn } from './grid-column';

/** The editor of a cell whose column brings none of its own. */
@Component({
  selector: 'lg-cell-editor',
  imports: [CheckBoxComponent, DateBoxComponent, NumberBoxComponent, TextBoxComponent],
  template: `
    @let title = column.options.caption ?? '';
    @switch (column.type) {
      @case ('boolean') {
        <lg-check-box [title]="title" [value]="cellInfo.value" (valueChange)="cellInfo.setValue($event)" />
      }
      @case ('number') {
        <lg-number-box
          [title]="title"
          [format]="format"
          [min]="$any(column.options.editorOptions?.['min'] ?? null)"
          [max]="$any(column.options.editorOptions?.['max'] ?? null)"
          [value]="cellInfo.value"
          (valueChange)="cellInfo.setValue($event)"
        />
      }
      @case ('date') {
        <lg-date-box [title]="title" [value]="date" (valueChange)="cellInfo.setValue($event)" />
      }
      @default {
        <lg-text-box [title]="title" [value]="cellInfo.value" (valueChange)="cellInfo.setValue($event)" />
      }
    }
  `,
})
export class CellEditorComponent {
  @Input({ required: true }) column!: GridColumn;
  /**
   * The template and the date getter read this without a check, so it must be bound, like the
   * column.
   */
  @Input({ required: true }) cellInfo!: CellInfo;

  /**
   * A string is turned into a Date for the box; a Date, also an UnreadDay with its text, or null
   * passes unchanged.
   */
  protected get date(): Date | null {
    const { value } = this.cellInfo;
    return typeof value === 'string' ? fromWireDate(value) : value;
  }

  /**
   * A function can't serve as the box's format, so it gives way to the default, as do a missing
   * and an empty one. That default groups thousands and shows up to four decimals.
   */
  protected get format(): NumberFormat {
    const { format } = this.column.options;
    return !format || typeof format === 'function' ? '#,##0.####' : format;
  }
}
