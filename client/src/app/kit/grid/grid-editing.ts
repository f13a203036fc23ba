import { type NgZone, signal } from '@angular/core';
import type { CellInfo, Column, GridApi } from '../types';
import type { Layers } from '../layers/layers';
import { paintFirst } from '../page-checks';
import { focusInSight } from './focus-in-sight';
import { findColumn, type GridColumn, write } from './grid-column';
import type { GridComponent } from './grid.component';

/** The event before a cell is edited; `cancel` keeps it closed. */
export interface EditStart<R = any> {
  data: R;
  key: unknown;
  column: Column<R>;
  cancel: boolean;
}

/** One cell being edited. What an editor sets goes straight through the setter of the row's own object. */
export class CellEdit<R> implements CellInfo<R> {
  changed = false;
  private readonly before: unknown;
  private typed: unknown;

  constructor(
    readonly data: R,
    readonly key: unknown,
    readonly place: GridColumn<R>,
    readonly component: GridApi<R>,
    /** Is told of each value that is set. */
    private readonly written: (edit: CellEdit<R>) => void,
  ) {
    this.before = place.read(data);
  }

  get column() {
    return this.place.options;
  }

  get value() {
    return this.place.read(this.data);
  }
  set value(value: any) {
    this.setValue(value);
  }

  setValue = (value: unknown) => {
    if (Object.is(value, this.value) && typeof value !== 'object') return;
    write(this.data, this.place.options.dataField!, value);
    this.typed = this.value;
    this.changed = true;
    this.written(this);
  };

  /** Takes back what was typed, unless others have changed it since: a scan has added a piece. */
  undo() {
    const isTyped = Object.is(this.value, this.typed) || typeof this.typed === 'object';
    if (this.changed && isTyped) write(this.data, this.place.options.dataField!, this.before);
    this.changed = false;
    this.setValue = () => {};
  }
}

/** Knows which cell is being edited, if any, and ends that. */
export class GridEditing<R> {
  readonly edit = signal<CellEdit<R> | null>(null);
  private stopWatching = () => {};

  constructor(
    private readonly grid: GridComponent<R>,
    private readonly layers: Layers,
    private readonly zone: NgZone,
  ) {}

  allows = ({ options }: GridColumn) => this.grid.editing && !!options.allowEditing && !!options.dataField;

  /** Opens a cell's editor, unless the column or the page refuses. */
  open(rowIndex: number, name: string, letter?: KeyboardEvent): boolean {
    const { grid } = this;
    const [data, column] = [grid.rows()[rowIndex], findColumn(grid.layout.shown(), name)];
    if (!data || !column || !this.allows(column)) return false;
    const start: EditStart<R> = { data, key: grid.rowKey(data), column: column.options, cancel: false };
    grid.editStart.emit(start);
    if (start.cancel) return false;
    this.finish();
    if (grid.batchEditing) grid.batch.watch(data, column);
    this.begin(new CellEdit(data, start.key, column, grid, (edit) => this.edit() !== edit && this.tell(edit)));
    grid.current.set({ row: rowIndex, column: column.id });
    this.drawRows(this.cell()?.closest('tr')!.sectionRowIndex ?? rowIndex, rowIndex);
    if (this.focus(letter)) {
      paintFirst(this.zone);
      return true;
    }
    // The page has no editor for this cell of this row.
    this.end();
    return false;
  }

  /** Ends the edit. The focus returns to the cell, unless the caller has another place for it. */
  finish(goesOn = false) {
    const edit = this.edit();
    if (!edit) return;
    this.leaveEditor(goesOn); // Editors tell their value when they lose the focus.
    this.end();
    if (edit.changed) this.tell(edit);
  }

  /** Saves the value and leaves the editor open: whoever has just picked something in a select goes on from there. */
  save() {
    const edit = this.edit();
    if (!edit || !this.isChoosing()) return this.finish();
    if (edit.changed) this.tell(edit);
    edit.changed = false;
  }

  cancel() {
    const edit = this.edit();
    const wasChanged = edit?.changed;
    edit?.undo();
    this.leaveEditor();
    this.end();
    // What had been handed on may count in totals already.
    if (wasChanged) this.tell(edit!);
    // The row is drawn at once, or the next key would find the old editor, with the text that was just taken back.
    this.drawRows(this.grid.current().row);
    paintFirst(this.zone);
  }

  private tell({ data, column }: CellEdit<R>) {
    this.grid.edited.emit({ data, column });
    this.grid.valuesChanged();
  }

  /** Draws these rows at once, and no others where those stand as they should: the next letter is on its way. */
  private drawRows(...places: number[]) {
    const { grid } = this;
    for (const place of new Set(places)) {
      const view = grid.rowViews()[place];
      if (view && view.data === grid.rows()[place] && view.columns === grid.layout.shown()) view.draw();
      else grid.changeDetector.detectChanges();
    }
  }

  private begin(edit: CellEdit<R>) {
    this.edit.set(edit);
    // What opens above the grid belongs to the editor that has opened it: a list, a calendar, a form for a new record.
    const left = ({ target }: Event) =>
      !this.cell()?.contains(target as Node) && !this.layers.isAbove(target, this.grid.element) && this.finish();
    const events = ['pointerdown', 'focusin'];
    for (const event of events) document.addEventListener(event, left, true);
    this.stopWatching = () => events.forEach((event) => document.removeEventListener(event, left, true));
  }

  end() {
    this.stopWatching();
    this.edit.set(null);
  }

  /** Puts the focus into the editor, its text selected: typing replaces it. False when there is none. */
  private focus(letter?: KeyboardEvent): boolean {
    const find = (kinds: string) => this.cell()?.querySelector<HTMLElement>(kinds);
    const field = find('input, textarea, select') ?? find('button, [tabindex="0"]');
    if (!field) return false;
    const typed = field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement;
    if (typed && field.selectionStart !== null) {
      field.setSelectionRange(0, field.value.length);
      if (letter && !field.matches('[readonly], [role=combobox]')) typeInto(field, letter);
    }
    focusInSight(field, this.grid.layout);
    return true;
  }

  private isChoosing(): boolean {
    const active = document.activeElement;
    const isInSelect = !!active?.matches('[role=combobox]') && !!this.cell()?.contains(active);
    return isInSelect || this.layers.isAbove(active, this.grid.element);
  }

  private leaveEditor(goesOn = false) {
    const cell = this.cell();
    const active = document.activeElement as HTMLElement;
    if (!cell || cell === active || !cell.contains(active)) return;
    // A focus on its way costs a layout of the whole table, which a person who types on would feel.
    if (goesOn) active.blur();
    // A pointer may have left for a cell far away, which must not move from under it.
    else cell.focus({ preventScroll: true });
  }

  /** The cell in which an editor stands on the screen. */
  cell() {
    return this.grid.element.querySelector<HTMLElement>('td.edited');
  }
}

/** Types the letter that has opened a box before the box is laid out: afterwards it would be laid out three times. */
function typeInto(field: HTMLInputElement | HTMLTextAreaElement, letter: KeyboardEvent): void {
  letter.preventDefault();
  const typing = { inputType: 'insertText', data: letter.key, bubbles: true };
  if (!field.dispatchEvent(new InputEvent('beforeinput', { ...typing, cancelable: true }))) return;
  field.value = letter.key;
  field.setSelectionRange(field.value.length, field.value.length);
  field.dispatchEvent(new InputEvent('input', typing));
}
