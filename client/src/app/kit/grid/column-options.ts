import { untracked } from '@angular/core';
import { isPhone } from '../phone';
import type { Column, ColumnState } from '../types';
import type { CellTemplateDirective } from './cell-template.directive';
import { columnId, findColumn, GridColumn } from './grid-column';
import { filterOptions } from './grid-filters';
import { joined } from './grid-layout';
import type { GridComponent } from './grid.component';
import { nameAmong } from './row-places';

/** The options of a grid's columns, as the page describes, reads and sets them, and as the device has kept them. */
export class ColumnOptions<R> {
  /** The stored state, also of columns that the page does not describe at the moment. */
  private stored: ColumnState[] = [];

  constructor(private readonly grid: GridComponent<R>) {}

  /** A page may describe its columns anew while the grid is in use: what the user has made of them stays. */
  describe() {
    const { layout, filters, selection } = this.grid;
    // Where one types on a phone, the name stays beside the cells, and the number makes room for that.
    const typing = isPhone() && this.grid.editing;
    const showRowNumber = this.grid.showRowNumber && !typing;
    const columns = typing ? withNameFixed(this.grid.columns) : this.grid.columns;
    const own: GridColumn<R>[] = [];
    if (selection === 'multiple') own.push(new GridColumn('select', { width: 36 }, 'select'));
    if (showRowNumber) own.push(new GridColumn('#', { caption: '#', width: 50, alignment: 'center' }, 'number'));
    const now = layout.columns().length ? layout.state() : [];
    layout.set(columns ?? [], own);
    const states = joined(now, this.stored);
    if (states.length) layout.restore(states);
    filters.followColumns();
  }

  link(given: CellTemplateDirective[]) {
    const templates = new Map(given.map(({ lgCell, template }) => [lgCell, template]));
    for (const column of this.grid.layout.columns()) {
      const { cellTemplate, editCellTemplate, headerTemplate, filterTemplate } = column.options;
      column.template = templates.get(cellTemplate ?? '') ?? null;
      column.editTemplate = templates.get(editCellTemplate ?? '') ?? null;
      column.headTemplate = templates.get(headerTemplate ?? '') ?? null;
      column.filterTemplate = templates.get(filterTemplate ?? '') ?? null;
    }
  }

  byId(id: string) {
    return untracked(this.grid.layout.columns).find((column) => column.id === id);
  }

  states(): ColumnState[] {
    const { layout, filters } = this.grid;
    return layout.state().map((state) => ({ ...state, ...filters.stateOf(this.byId(state.id)!) }));
  }

  restore(states: ColumnState[]) {
    const { layout, sorting } = this.grid;
    this.stored = states.map((column) => (sorting === 'none' ? { ...column, sortOrder: undefined } : column));
    layout.restore(this.stored);
  }

  read(name: string, option: keyof Column | keyof ColumnState): unknown {
    const column = findColumn(this.grid.layout.columns(), name);
    const state = this.states().find(({ id }) => id === column?.id);
    return state && option in state ? state[option as keyof ColumnState] : column?.options[option as keyof Column];
  }

  write(name: string, option: keyof Column | keyof ColumnState, value: unknown) {
    const { layout, filters } = this.grid;
    const column = findColumn(layout.columns(), name);
    if (!column) return;
    const filterPart = filterOptions[option];
    if (filterPart) filters.set(column, { [filterPart]: value });
    else if (option === 'visibleIndex') layout.place(column.id, value as number);
    else if (option === 'sortOrder') this.grid.sort(column, value as 'asc' | 'desc' | null);
    else {
      Object.assign(column.options, { [option]: value });
      if (option === 'width') layout.forgetWidth(column.id);
      if (option === 'available') filters.turned(column);
      layout.showColumns();
    }
  }
}

function withNameFixed<R>(columns: Column<R>[]): Column<R>[] {
  const shown = columns.filter(({ visible, available }) => visible !== false && available !== false);
  const name = nameAmong(shown.map((column) => new GridColumn(columnId(column), column)))?.options;
  return columns.map((column) => (column === name ? { ...column, fixed: true, width: 130 } : column));
}

/** Options for the columns for which a table is read: they stand at its end, and others move under them in little room. */
export const staysInSight = { fixed: true, fixedPosition: 'end' } as const;
