import { computed, signal, untracked } from '@angular/core';
import type { ColumnState } from '../types';
import type { GridColumn } from './grid-column';
import { type ColumnFilter, filterInWords, gridFilter, isActive, searched } from './grid-filter';

/** The parts of a column's filter, by the names that pages have for them. */
export const filterOptions: Partial<Record<string, keyof ColumnFilter>> = {
  filterValue: 'value',
  selectedFilterOperation: 'operation',
  filterValues: 'values',
  filterType: 'type',
};

/** The filters that are set in the filter row and the header filters of a grid. */
export class GridFilters {
  readonly byColumn = signal<Partial<Record<string, ColumnFilter>>>({});
  readonly isActive = computed(() => {
    const filters = this.byColumn();
    return this.there().some(({ id }) => isActive(filters[id]));
  });

  constructor(
    private readonly columns: () => GridColumn[],
    /** Is called when other rows may pass. */
    private readonly changed: () => void,
  ) {}

  /** The columns that the page has at present. The filters of others wait for them to come back. */
  private there() {
    return this.columns().filter(({ options }) => options.available !== false);
  }

  get filter() {
    return gridFilter(this.there(), this.byColumn());
  }

  get inWords(): string[] {
    const filters = this.byColumn();
    return this.there().flatMap((column) => filterInWords(column, filters[column.id] ?? {}));
  }

  set({ id }: GridColumn, change: ColumnFilter) {
    const before = this.byColumn()[id];
    this.byColumn.update((filters) => ({ ...filters, [id]: { ...before, ...change } }));
    if (isActive(before) || isActive(this.byColumn()[id])) this.changed();
  }

  /** Tells that a column came or went: its filter counts as long as it is there. */
  turned({ id }: GridColumn) {
    if (!isActive(this.byColumn()[id])) return;
    this.byColumn.update((filters) => ({ ...filters }));
    this.changed();
  }

  clear() {
    this.byColumn.set({});
    this.changed();
  }

  /** Follows columns that were described anew: what the user has set stays, else the column's own filter holds. */
  followColumns() {
    const before = untracked(this.byColumn);
    this.byColumn.set(
      Object.fromEntries(
        this.columns().flatMap(({ id, options }) => {
          const { filterValue: value, selectedFilterOperation: operation } = options;
          const filter = isActive(before[id]) ? before[id] : { value, operation };
          return isActive(filter) || filter?.operation ? [[id, filter]] : [];
        }),
      ),
    );
  }

  stateOf(column: GridColumn): Partial<ColumnState> {
    const filter = (column.options.available !== false && this.byColumn()[column.id]) || {};
    const { values, type } = filter;
    // Prints and exports are told what the list searches for, also where nobody has chosen an operation.
    const { value, operation } = searched(column, filter);
    return {
      ...(value !== undefined && { filterValue: value }),
      ...((isActive({ value }) || filter.operation) && { selectedFilterOperation: operation }),
      ...(values && { filterValues: values, filterType: type ?? 'include' }),
    };
  }
}
