/*
 * Turns a loaded record into the rows, columns and sums of a read-only grid, and can put the focus
 * on one chosen line. A subclass supplies `aggregation` and `rowOf`; `initUI` uses both to fill
 * `data` and `columns`, so it needs the record to be there already. The focus comes last, since it
 * has to wait first for the view to render and then for the grid to have its content.
 */
import { afterNextRender, Directive, inject, Injector, Input, ViewChild } from '@angular/core';
import { DocumentPrintSettingComponent } from '@app/printing/options/document-print-setting.component';
import type { ReferenceObject } from '@common/calls/documents';
import { LocalDatePipe } from '@core/localization/pipes';
import type { Transaction } from '@core/models/transaction';
import { ButtonComponent } from '@kit/buttons/button.component';
import { AdaptiveEditableGridComponent } from '@shared/editable-grid/adaptive-editable-grid.component';
import type { EditableColumn } from '@shared/editable-grid/editable-column';
import { FactComponent } from '@shared/records/fact.component';
import { FieldsComponent } from '@shared/records/fields.component';
import { ItemsViewService } from '@shared/records/items-view.service';
import { RecordView } from '@shared/records/record-view';
import { RecordViewComponent } from '@shared/records/record-view.component';
import { AccountGridCellComponent } from './account-grid-cell.component';
import { type Entry, entryColumns, type EntryRow, entrySums, scrolledLines } from './entry';
import { EntryItemListViewComponent } from './entry-item-list-view.component';
import { EntryTotalsComponent } from './entry-totals.component';

/** The parts that `entry-view.html` uses. */
export const entryViewImports = [
  AccountGridCellComponent,
  AdaptiveEditableGridComponent,
  ButtonComponent,
  DocumentPrintSettingComponent,
  EntryItemListViewComponent,
  EntryTotalsComponent,
  FactComponent,
  FieldsComponent,
  LocalDatePipe,
  RecordViewComponent,
] as const;

/** The base of the read-only views of a journal document and an aggregated one. */
@Directive()
export abstract class EntryView<T extends Entry> extends RecordView<T> {
  @Input() documentId = 0;
  /** The id of the line that gets the focus. */
  @Input() highlight = 0;

  /**
   * A subclass's field is set only after this class's initializers have run. The columns depend on
   * it, so they are built in `initUI` and not up here beside `sums`.
   */
  protected abstract readonly aggregation: boolean;
  protected readonly scrolledLines = scrolledLines;
  protected data: EntryRow[] = [];
  /**
   * The business is captured during construction, so the base class must have it by then.
   */
  protected readonly sums = entrySums(this.business);
  protected columns: EditableColumn<EntryRow>[] = [];
  /** The record for which the document was written, if it has a view. */
  protected source: ReferenceObject | null = null;
  protected readonly views = inject(ItemsViewService);
  @ViewChild(AdaptiveEditableGridComponent) private readonly lines?: AdaptiveEditableGridComponent<EntryRow>;
  private readonly injector = inject(Injector);

  protected abstract rowOf(line: Transaction): EntryRow;

  protected override initUI(): void {
    // A record without lines gives an empty grid, not an error.
    this.data = (this.record.transactions ?? []).map((line) => this.rowOf(line));
    this.columns = entryColumns(this.business, this.aggregation, false);
    // The grid is a view child and can't be reached before the template has rendered. The injector
    // is passed because this method may run outside an injection context, where `afterNextRender`
    // would throw. An id of 0 means that no line is asked for.
    if (this.highlight) afterNextRender(() => this.highlightRow(), { injector: this.injector });
  }

  /** Focuses the line, once the grid has its rows; phones have no grid. */
  private highlightRow(): void {
    const grid = this.lines?.grid;
    const stop = grid?.onContentReady(async () => {
      // Stops listening at the first call, so that content that becomes ready later doesn't pull
      // the focus back to this line. The `!` relies on the callback running after `onContentReady`
      // has returned, for `stop` has no value before that.
      stop!();
      // Must be awaited before the cell is looked up: in a long document the line may stand on
      // another page, and its cell exists only once that page is drawn.
      await grid.navigateToRow(this.highlight);
      const cell = grid.cellElement(grid.rowIndexByKey(this.highlight), 1);
      if (cell) grid.focus(cell);
    });
  }
}
