import { Directive, ViewChild } from '@angular/core';
import { ProjectSelectComponent } from '@app/masterdata/project/project-select.component';
import { DocumentPrintSettingComponent } from '@app/printing/options/document-print-setting.component';
import { type DocumentStatus, TransactionType } from '@common/enums';
import { translator } from '@common/localization/translator';
import type { Transaction } from '@core/models/transaction';
import { ButtonComponent } from '@kit/buttons/button.component';
import { SplitButtonComponent } from '@kit/buttons/split-button.component';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import type { MenuItem } from '@kit/layers/menu-item';
import { notifyError } from '@kit/layers/notify';
import { CodeTextBoxComponent } from '@shared/code-text-box.component';
import { AdaptiveEditableGridComponent } from '@shared/editable-grid/adaptive-editable-grid.component';
import type { EditableColumn } from '@shared/editable-grid/editable-column';
import type { GridEditRequest } from '@shared/editable-grid/grid-edit-request';
import { FieldsComponent } from '@shared/records/fields.component';
import { RecordEditor } from '@shared/records/record-editor';
import { RecordFrameComponent } from '@shared/records/record-frame.component';
import { RepetitiveTextBoxComponent } from '@shared/repetitive-text/repetitive-text-box.component';
import { DocumentStatusComponent } from '../document/document-status.component';
import { AccountGridCellComponent } from './account-grid-cell.component';
import { type Entry, entryColumns, type EntryRow, entrySums, scrolledLines, totalOf } from './entry';
import { EntryCellComponent } from './entry-cell.component';
import { EntryItemListViewComponent } from './entry-item-list-view.component';
import { EntryTotalsComponent } from './entry-totals.component';

/** The parts that `entry-editor.html` uses. */
export const entryEditorImports = [
  AccountGridCellComponent,
  AdaptiveEditableGridComponent,
  ButtonComponent,
  CodeTextBoxComponent,
  DateBoxComponent,
  DocumentPrintSettingComponent,
  DocumentStatusComponent,
  EntryCellComponent,
  EntryItemListViewComponent,
  EntryTotalsComponent,
  FieldsComponent,
  ProjectSelectComponent,
  RecordFrameComponent,
  RepetitiveTextBoxComponent,
  SplitButtonComponent,
] as const;

/** The number of empty lines that wait in a new document on the desktop. */
const firstLines = 5;

/** The editor of a journal document or an aggregated one: its fields, its lines and their sums. */
@Directive()
export abstract class EntryEditor<T extends Entry, R extends EntryRow> extends RecordEditor<T> {
  data: R[] = [];
  totalDebit = 0;
  totalCredit = 0;
  protected columns: EditableColumn<EntryRow>[] = [];
  protected readonly sums = entrySums(this.business);
  protected abstract readonly aggregation: boolean;
  protected abstract readonly stateKey: string;
  protected readonly addChoices: MenuItem[] = [5, 10, 20].map((count) => ({
    text: translator().translate('Add-n-Row', count),
    action: () => this.addRow(count),
  }));
  protected readonly scrolledLines = scrolledLines;
  /** The document's status in the books, whatever is being tried; null for a document without one. */
  protected status: DocumentStatus | null = null;
  protected readonly faultsOf = (row: EntryRow) => row.validationMessage || 'Row-Not-Valid';
  @ViewChild(AdaptiveEditableGridComponent) protected readonly grid?: AdaptiveEditableGridComponent<EntryRow>;
  /** The rows that were sent last, in the order of the stored lines. */
  private sent: R[] = [];
  /** Whether several lines are being added: one new line is typed in at once, several are only put there. */
  private addsMany = false;

  /** Makes the row of a stored line; without one an empty row. */
  protected abstract rowOf(line: Transaction | null): R;
  protected abstract copyInto(target: R, source: R): void;

  get allowModify(): boolean {
    return this.maySave;
  }

  override get showSave(): boolean {
    return super.showSave && this.allowModify;
  }

  private readonly writeOn = () => void this.grid?.writeOn((row) => row.isEmpty, 'account');

  override get addLine() {
    return this.showSave ? this.writeOn : null;
  }

  protected override initUI(): void {
    this.data = (this.record.transactions ?? []).map((line) => this.rowOf(line));
    this.columns = entryColumns(this.business, this.aggregation, this.allowModify);
    if (!this.mobile && !this.id && !this.data.length) {
      this.data = Array.from({ length: firstLines }, () => this.rowOf(null));
    }
    this.gridEdited();
  }

  protected override edited() {
    return { transactions: this.data.filter(({ isEmpty, description }) => !isEmpty || description) };
  }

  /** Saves the document. A cell that is still open counts, and has the focus again after the save. */
  override saveClick(): void {
    this.grid?.grid?.edits.finish();
    super.saveClick();
  }

  /** Nothing that was typed is left out of a save: a line that is not valid holds it back. */
  protected override prepare(): boolean {
    this.gridEdited();
    const place = this.data.findIndex((row) => !row.isValid);
    if (place >= 0) {
      const row = this.data[place];
      notifyError(`${translator().translate('Row-Needs-Mending', place + 1)}\n${row.validationMessage}`.trim());
      void this.grid?.grid?.navigateToRow(row.key);
      return false;
    }
    this.sent = this.rowsToSend(this.data, (row) => row.isEmpty);
    this.record.transactions = this.sent.map((row) => row.createTransaction());
    return true;
  }

  /** The rows stay on the screen with what was stored: an account or a contact may have been merged meanwhile. */
  protected override afterSave(): void {
    const stored = this.record.transactions!;
    this.sent.forEach((row, place) => Object.assign(row, this.rowOf(stored[place]), { key: row.key }));
  }

  /** Is called after a change of the rows. Lines without a description of their own take the document's. */
  gridEdited(): void {
    for (const row of this.data) if (!row.isEmpty) row.description ||= this.record.description;
    this.totalDebit = totalOf(this.data, TransactionType.Debit, this.business);
    this.totalCredit = totalOf(this.data, TransactionType.Credit, this.business);
  }

  /** Describes the document. Lines that only repeat what it said before follow. */
  protected changeDescription(description: string): void {
    const { record, data } = this;
    const repeats = data.filter((row) => row.description && row.description === record.description);
    for (const row of repeats) row.description = description;
    record.description = description;
    this.gridEdited();
  }

  copyDescription(): void {
    for (const row of this.data) row.description = this.record.description;
  }

  /**
   * Makes a row for the grid. On phones it also asks for one to edit in the place of another: that keeps all that no
   * column shows.
   */
  addNewTransaction(request: GridEditRequest<EntryRow>): void {
    if (!this.allowModify) return;
    const old = request.oldParams;
    const { transactionId = 0, description = this.record.description } = old ?? {};
    request.params = Object.assign(this.rowOf(old?.createTransaction() ?? null), { transactionId, description });
    request.handled = true;
    if (!old && !this.mobile && !this.addsMany) this.grid?.editWhenShown(request.params, 'account');
  }

  /** Adds a line after the last: on the desktop there is always one to go on typing in. */
  protected accountChosen(row: R): void {
    if (this.mobile || row !== this.data.at(-1)) return;
    this.data.push(this.rowOf(null));
    this.grid!.refresh();
  }

  /** Copies a line into the first empty row, or else a new one. */
  copyTransaction(request: GridEditRequest<EntryRow>): void {
    const source = request.oldParams as R;
    if (source.isEmpty && !source.description) return;
    const target = this.data.find((row) => row.isEmpty && row !== source) ?? this.rowOf(null);
    this.copyInto(target, source);
    request.params = target;
    request.handled = true;
  }

  /** Moves a line; positions count from 1. */
  moved({ from, to }: { from: number; to: number }): void {
    if (!this.data[from - 1] || !this.data[to - 1]) return;
    this.data.splice(to - 1, 0, ...this.data.splice(from - 1, 1));
    void this.grid?.grid?.refresh();
  }

  addRow(count = 1): void {
    this.addsMany = count > 1;
    for (let added = 0; added < count; added++) this.grid!.add();
    this.addsMany = false;
  }
}
