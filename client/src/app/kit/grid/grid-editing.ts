import { signal } from '@angular/core';
import type { CellInfo, Column, GridApi } from '../types';
import type { Layers } from '../layers/layers';
import { focusInSight } from './focus-in-sight';
import { type GridColumn, write } from './grid-column';

/** Raised before a cell is edited; `cancel` keeps it closed. */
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

  constructor(
    readonly data: R,
    readonly key: unknown,
    readonly place: GridColumn<R>,
    readonly component: GridApi<R>,
    /** Told of each value that is set. */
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
    this.changed = true;
    this.written(this);
  };

  undo() {
    if (this.changed) write(this.data, this.place.options.dataField!, this.before);
    this.changed = false;
    this.setValue = () => {};
  }
}

/** Which cell is being edited, if any, and when that ends. */
export class GridEditing<R> {
  readonly edit = signal<CellEdit<R> | null>(null);
  private stopWatching = () => {};

  constructor(
    private readonly host: HTMLElement,
    private readonly layers: Layers,
  ) {}

  begin(edit: CellEdit<R>, leave: () => void) {
    this.edit.set(edit);
    // What opens above the grid belongs to the editor that has opened it: a list, a calendar, a form for a new record.
    const left = ({ target }: Event) =>
      !this.cell()?.contains(target as Node) && !this.layers.isAbove(target, this.host) && leave();
    const events = ['pointerdown', 'focusin'];
    for (const event of events) document.addEventListener(event, left, true);
    this.stopWatching = () => events.forEach((event) => document.removeEventListener(event, left, true));
  }

  end() {
    this.stopWatching();
    this.edit.set(null);
  }

  /** Puts the focus into the editor, its text selected: typing replaces it. False when there is none. */
  focus(letter?: KeyboardEvent): boolean {
    const field = this.cell()?.querySelector<HTMLElement>('input, textarea, select, button, [tabindex="0"]');
    if (!field) return false;
    const typed = field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement;
    if (typed && field.selectionStart !== null) {
      field.setSelectionRange(0, field.value.length);
      if (letter && !field.matches('[readonly], [role=combobox]')) typeInto(field, letter);
    }
    focusInSight(field);
    return true;
  }

  isChoosing(): boolean {
    const active = document.activeElement;
    return !!active?.matches('[role=combobox]') && !!this.cell()?.contains(active);
  }

  leaveEditor(goesOn = false) {
    const cell = this.cell();
    const active = document.activeElement as HTMLElement;
    if (!cell || cell === active || !cell.contains(active)) return;
    // A focus on its way costs a layout of the whole table, which a person who types on would feel.
    if (goesOn) active.blur();
    else cell.focus();
  }

  /** The cell in which an editor stands on the screen. */
  cell() {
    return this.host.querySelector<HTMLElement>('td.edited');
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
