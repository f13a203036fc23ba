import type { NumberFormat } from '@common/localization/translator';
import type { Filter, FilterOperation, LoadOptions, Page } from '@common/filter';

/**
 * The words in which screens speak to the kit: what a list loads from, how a column is described, what an editor in a
 * cell is given. This file holds only types.
 */

/** The source of rows. A hook may rewrite the options of a load before it runs. */
export interface Store<T> {
  readonly key: string;
  load(options: LoadOptions): Promise<Page<T>>;
  byKey(key: unknown): Promise<T | undefined>;
  remove(key: unknown): Promise<void>;
  /** Adds a hook; returns a function that takes it away. */
  beforeLoad(hook: (options: LoadOptions) => void): () => void;
}

export interface StoreChange<T> {
  type: 'insert' | 'update' | 'remove';
  data?: T;
  key?: unknown;
}

/** A store over the caller's own list, which it changes in place. */
export interface ArrayStore<T> extends Store<T> {
  readonly rows: T[];
  /** Loads rows. Those outside `within` never show, whatever a hook does to the options. */
  load(options: LoadOptions, within?: Filter | null): Promise<Page<T>>;
  push(changes: StoreChange<T>[]): void;
}

/** One view of a store: its page, sort, filter and search, and the rows loaded last. */
export interface DataSource<T> {
  store(): Store<T>;
  paginate: boolean;
  pageSize(size?: number): number;
  /**
   * The current page, or another one when `index` is given. With `pages` a list goes on from there as if it had been
   * loaded further already.
   */
  pageIndex(index?: number, pages?: number): number;
  sort(sort?: LoadOptions['sort']): LoadOptions['sort'];
  filter(filter?: Filter | null): Filter | null;
  searchValue(text?: string): string;
  searchExpr(fields?: string[]): string[];
  /**
   * Adds the filters of the control that shows the rows, its filter row and header filters, to the page's own, with the
   * words for them.
   */
  narrow(filter: Filter | null, filteredBy?: string[]): void;
  items(): T[];
  /** The number of all rows; -1 while unknown. */
  totalCount(): number;
  /** The sums of all rows that pass the filters, as one row; null where the store doesn't say. */
  sums(): T | null;
  isLoading(): boolean;
  /** The failure of the last load; null after one that succeeded. */
  error(): unknown;
  isLastPage(): boolean;
  /** Loads the current page; the answer of a load that a newer one has overtaken is dropped. */
  load(): Promise<T[]>;
  /** Forgets what is loaded and begins with the first page. */
  reload(): Promise<T[]>;
  /** Loads the next page behind the rows that are there. */
  loadMore(): Promise<T[]>;
  /** Loads all rows that pass the filters, whatever page is shown; in the order of the list. */
  loadAll(): Promise<T[]>;
  /** Forgets the rows that are held on the device, so that the next load asks the server again. */
  forget(): void;
  /** Takes a deleted record's row away without asking the store again. */
  drop(key: unknown): void;
  /** Listens to changes; returns a function that stops listening. */
  onChange(listener: () => void): () => void;
  dispose(): void;
}

/** The cell for a field's editor in a grid or an edit form. The editor writes through `setValue` only. */
export interface CellInfo<R = any, V = any> {
  value: V;
  data: R;
  key: unknown;
  setValue(value: V): void;
  /** Sets a default, which is no change of the user's; missing where a row is not left by itself. */
  preset?(value: V): void;
  /** The grid around the cell; missing elsewhere. */
  component?: GridApi<R>;
  column?: Column<R>;
}

export interface HeaderFilterNode {
  text: string;
  /** The value of an entry; a date or size range is {s, e}. */
  value: unknown;
  items?: HeaderFilterNode[];
}

export interface HeaderFilter {
  /** Marks a tree whose values the column's own filter function turns into conditions. */
  groupInterval?: ['a', 'b'];
  dataSource: HeaderFilterNode[] | { load(): Promise<HeaderFilterNode[]> };
}

/**
 * The place where a filter is used: the list itself, its header filter, or the form that print and export calls carry.
 */
export type FilterTarget = '' | 'filterRow' | 'headerFilter' | 'customLoadOptions';
/**
 * A column's own function for its conditions. Undefined stands for the condition that the column has without it; null
 * and [] for no condition.
 */
export type FilterExpression = (value: any, operation: FilterOperation | '' | null, target: FilterTarget) => unknown;

/** The names of a column's values: shown in its cells and offered in its filters. */
export interface Lookup {
  dataSource: any[];
  valueExpr: string;
  displayExpr: string;
}

export interface ValidationRule {
  type:
    | 'required'
    | 'numeric'
    | 'stringLength'
    | 'pattern'
    | 'compare'
    | 'email'
    | 'range'
    | 'password'
    | 'date'
    | 'custom';
  /** A message key or a ready text in place of the rule's own; {0} stands for the field's name. */
  message?: Message;
  /** An empty value breaks "required" only, unless this is false. */
  ignoreEmptyValue?: boolean;
  min?: number | Date | null;
  max?: number | Date | null;
  pattern?: RegExp | string;
  comparisonTarget?: () => unknown;
  comparisonType?: '==' | '!=' | '<' | '<=' | '>' | '>=';
  validationCallback?: (options: { value: any; data?: any }) => boolean;
}

/**
 * Where a column stands in a phone's rows of two lines: title and figure lead the first, notes and the second figure the
 * second; the rest appears when the row is tapped. "behind" keeps a column with the one before it, wherever that is.
 */
export type Place = 'title' | 'figure' | 'second' | 'note' | 'more' | 'behind';

export interface Column<R = any> {
  /**
   * The name that tells columns without a field apart; else the field and caption do. A band goes by it on phones: a
   * message key.
   */
  name?: string;
  /** The column's field, dotted for that of a linked record. */
  dataField?: string;
  caption?: Message;
  dataType?: 'string' | 'number' | 'date' | 'boolean';
  /** The columns under this one as their common head. */
  columns?: Column<R>[];
  width?: number | string;
  minWidth?: number;
  /** Whether its texts are never cut: of a long number the part that is left would pass for another. */
  whole?: boolean;
  alignment?: 'start' | 'center' | 'end';
  format?: NumberFormat | ((value: any) => string);
  lookup?: Lookup;
  calculateDisplayValue?: (row: R) => unknown;
  customizeText?: (cell: { value: any; text: string; data: R }) => string;
  /** The name of a template of the page: <ng-template lgCell="name" let-cell>. */
  cellTemplate?: string;
  editCellTemplate?: string;
  headerTemplate?: string;
  /**
   * The name of a template that stands in the filter row in place of the editor. It is given the grid, and filters
   * through `columnOption`.
   */
  filterTemplate?: string;
  cssClass?: string;
  /** The column's place in a phone's rows. If it is left out, it follows from the columns: see `grid/row-places.ts`. */
  place?: Place;
  /** The sign that follows the figure in a phone's row, which has no head: a message key, such as "Dr". */
  sign?: Message;
  /** The word before the value among the notes of a phone's row: a message key, such as "Installment". */
  noteLabel?: Message;
  visible?: boolean;
  /** False for a column that a right, a tab or a setting takes away: no stored state brings it back. */
  available?: boolean;
  fixed?: boolean;
  fixedPosition?: 'start' | 'end';
  /** The field by which the column sorts, instead of the shown one. */
  sortField?: string;
  sortOrder?: 'asc' | 'desc';
  sortIndex?: number;
  allowEditing?: boolean;
  allowSorting?: boolean;
  allowFiltering?: boolean;
  allowHeaderFiltering?: boolean;
  allowReordering?: boolean;
  allowResizing?: boolean;
  allowHiding?: boolean;
  filterOperations?: FilterOperation[];
  selectedFilterOperation?: FilterOperation;
  filterValue?: unknown;
  headerFilter?: HeaderFilter;
  calculateFilterExpression?: FilterExpression;
  validationRules?: ValidationRule[];
  editorOptions?: Record<string, unknown>;
}

/** A column as the user has arranged it. */
export interface ColumnState {
  /** The column's name, else its field and caption. */
  id: string;
  dataField?: string;
  visible: boolean;
  /** Set when the user has shown or hidden the column against the page's wish. */
  chosen?: boolean;
  visibleIndex: number;
  width?: number | string;
  sortIndex?: number;
  sortOrder?: 'asc' | 'desc';
  filterValue?: unknown;
  selectedFilterOperation?: FilterOperation;
  filterValues?: unknown[];
  filterType?: 'include' | 'exclude';
}

export interface GridState {
  columns: ColumnState[];
  pageSize: number;
  pageIndex: number;
}

export interface SummaryItem<R = any> {
  column: string;
  summaryType: 'sum' | 'avg' | 'min' | 'max' | 'count' | 'custom';
  /** Works out a "custom" total from the whole rows that pass the filters: a figure, or a message key. */
  calculate?: (rows: R[], isFiltered: boolean) => number | string | null;
  valueFormat?: NumberFormat;
  customizeText?: (item: { value: number; text: string }) => string;
}

/** The functions of a grid that pages call from code. */
export interface GridApi<R = any> {
  refresh(): Promise<void>;
  state(): GridState;
  /** Reads an option of a column, or sets it when a value is given. */
  columnOption(column: string, option: keyof Column | keyof ColumnState, value?: unknown): any;
  /** What the filters that the user has set let pass; null when that is every row. */
  filter(): Filter | null;
  /** The same filters in words. */
  filteredBy(): string[];
  selectedRows(): R[];
  selectedKeys(): unknown[];
  clearSelection(): void;
  saveEditData(): Promise<void>;
  rowIndexByKey(key: unknown): number;
  cellElement(row: number, column: number | string): HTMLElement | null;
  navigateToRow(key: unknown): Promise<void>;
  /** Focuses an element, or without one the cell in which the keyboard was. */
  focus(element?: HTMLElement): void;
  /** Listens to loaded rows; returns a function that stops listening. */
  onContentReady(listener: () => void): () => void;
}
