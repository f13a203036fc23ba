import type { NumberFormat } from '@common/localization/translator';
import type { Filter, FilterOperation, LoadOptions, Page } from '@common/filter';

/**
 * The words in which screens speak to the kit: what a list loads from, how a column is described, what an editor in
 * a cell is given. Only types stand here.
 */

/** Where rows come from. A hook may rewrite the options of a load before it runs. */
export interface Store<T> {
  readonly key: string;
  load(options: LoadOptions): Promise<Page<T>>;
  byKey(key: unknown): Promise<T | undefined>;
  remove(key: unknown): Promise<void>;
  /** Returns a function that takes the hook away. */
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
  /** Rows outside `within` never show, whatever a hook does to the options. */
  load(options: LoadOptions, within?: Filter | null): Promise<Page<T>>;
  push(changes: StoreChange<T>[]): void;
}

/** One view of a store: its page, sort, filter and search, and the rows loaded last. */
export interface DataSource<T> {
  store(): Store<T>;
  paginate: boolean;
  pageSize(size?: number): number;
  /** With `pages` a list goes on from there as if it had been loaded further already. */
  pageIndex(index?: number, pages?: number): number;
  sort(sort?: LoadOptions['sort']): LoadOptions['sort'];
  filter(filter?: Filter | null): Filter | null;
  searchValue(text?: string): string;
  searchExpr(fields?: string[]): string[];
  /** What the control that shows the rows adds to the page's own filter: its filter row and header filters. */
  narrow(filter: Filter | null): void;
  items(): T[];
  /** -1 while unknown. */
  totalCount(): number;
  /** What all rows that pass the filters come to, as one; null where the store doesn't say. */
  sums(): T | null;
  isLoading(): boolean;
  /** What the last load failed with; null after one that succeeded. */
  error(): unknown;
  isLastPage(): boolean;
  /** Loads the current page; the answer of a load that a newer one has overtaken is dropped. */
  load(): Promise<T[]>;
  /** Forgets what is loaded and begins with the first page. */
  reload(): Promise<T[]>;
  /** Puts the next page behind the rows that are there. */
  loadMore(): Promise<T[]>;
  /** All rows that pass the filters, whatever page is shown; in the order of the list. */
  loadAll(): Promise<T[]>;
  /** Takes a deleted record's row away without asking the store again. */
  drop(key: unknown): void;
  /** Returns a function that stops listening. */
  onChange(listener: () => void): () => void;
  dispose(): void;
}

/** What a field editor in a grid cell or an edit form is given. It writes through `setValue` only. */
export interface CellInfo<R = any, V = any> {
  value: V;
  data: R;
  key: unknown;
  setValue(value: V): void;
  /** Only inside a data grid. */
  component?: GridApi<R>;
  column?: Column<R>;
}

export interface HeaderFilterNode {
  text: string;
  /** A date or size range is {s, e}. */
  value: unknown;
  items?: HeaderFilterNode[];
}

export interface HeaderFilter {
  /** Marks a tree whose values the column's own filter function turns into conditions. */
  groupInterval?: ['a', 'b'];
  dataSource: HeaderFilterNode[] | { load(): Promise<HeaderFilterNode[]> };
}

/** What a filter is asked for: the list itself, its header filter, or the form that print and export calls carry. */
export type FilterTarget = '' | 'filterRow' | 'headerFilter' | 'customLoadOptions';
/** Undefined stands for the condition that the column has without this function; null and [] for no condition. */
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
  /** Tells columns without a field apart; else the field and caption do. A band goes by it on phones: a message key. */
  name?: string;
  /** Dotted for a linked record's field. */
  dataField?: string;
  caption?: Message;
  dataType?: 'string' | 'number' | 'date' | 'boolean';
  /** Columns under a common head. */
  columns?: Column<R>[];
  width?: number | string;
  minWidth?: number;
  alignment?: 'start' | 'center' | 'end';
  format?: NumberFormat | ((value: any) => string);
  lookup?: Lookup;
  calculateDisplayValue?: (row: R) => unknown;
  customizeText?: (cell: { value: any; text: string; data: R }) => string;
  /** Name of a template of the page: <ng-template lgCell="name" let-cell>. */
  cellTemplate?: string;
  editCellTemplate?: string;
  headerTemplate?: string;
  /** Stands in the filter row in place of its editor. It is given the grid, and filters through `columnOption`. */
  filterTemplate?: string;
  cssClass?: string;
  /** Left out, it follows from the columns: see `grid/row-places.ts`. */
  place?: Place;
  /** Follows the figure in a phone's row, which has no head: a message key, such as "Dr". */
  sign?: Message;
  visible?: boolean;
  /** False for a column that a right, a tab or a setting takes away: no stored state brings it back. */
  available?: boolean;
  fixed?: boolean;
  fixedPosition?: 'start' | 'end';
  /** Sorts by this field instead of the shown one. */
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
  /** For "custom": a figure, or a message key, from the whole rows that pass the filters. */
  calculate?: (rows: R[]) => number | string | null;
  valueFormat?: NumberFormat;
  customizeText?: (item: { value: number; text: string }) => string;
}

/** What pages do to a grid from code. */
export interface GridApi<R = any> {
  refresh(): Promise<void>;
  state(): GridState;
  /** Reads an option of a column, or sets it when a value is given. */
  columnOption(column: string, option: keyof Column | keyof ColumnState, value?: unknown): any;
  selectedRows(): R[];
  selectedKeys(): unknown[];
  clearSelection(): void;
  saveEditData(): Promise<void>;
  rowIndexByKey(key: unknown): number;
  cellElement(row: number, column: number | string): HTMLElement | null;
  navigateToRow(key: unknown): Promise<void>;
  /** Without an element, the cell in which the keyboard was. */
  focus(element?: HTMLElement): void;
  /** Returns a function that stops listening. */
  onContentReady(listener: () => void): () => void;
}
