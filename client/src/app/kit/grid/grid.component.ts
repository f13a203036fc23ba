import { NgTemplateOutlet } from '@angular/common';
import {
  AfterContentInit,
  afterNextRender,
  booleanAttribute,
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  computed,
  ContentChildren,
  DestroyRef,
  DoCheck,
  ElementRef,
  EventEmitter,
  inject,
  Injector,
  Input,
  NgZone,
  OnChanges,
  OnDestroy,
  Output,
  QueryList,
  signal,
  SimpleChange,
  SimpleChanges,
  untracked,
  viewChildren,
} from '@angular/core';
import type { Filter, SortItem } from '@common/filter';
import { translator } from '@common/localization/translator';
import { ButtonComponent } from '@kit/buttons/button.component';
import { IconComponent } from '@kit/icons/icon.component';
import { afterPaint } from '../after-paint';
import { keyOf } from '../data/stores';
import type { EarlyClick } from '../editors/early-keys';
import { isKeyboardFree, placeWithoutRows } from '../free-keyboard';
import { Layers } from '../layers/layers';
import { Menus } from '../layers/menus';
import { PopoverComponent } from '../layers/popover.component';
import { ProgressComponent } from '../layers/progress.component';
import { StateComponent } from '../layers/state.component';
import { isPhone } from '../phone';
import type { Column, ColumnState, DataSource, GridApi, GridState, SummaryItem } from '../types';
import { CellTemplateDirective } from './cell-template.directive';
import { ColumnOptions } from './column-options';
import { FilterCellComponent } from './filter-cell.component';
import { FigureWidths } from './figure-widths';
import { focusInSight } from './focus-in-sight';
import { GridBatch } from './grid-batch';
import { findColumn, type GridColumn } from './grid-column';
import { type EditStart, GridEditing } from './grid-editing';
import { GridFilters } from './grid-filters';
import { GridKeyboard } from './grid-keyboard';
import { GridLayout } from './grid-layout';
import { GridRowComponent } from './grid-row.component';
import { GridSelection } from './grid-selection';
import { GridSource } from './grid-source';
import { GridTotals } from './grid-totals';
import { GridTree, type TreeShape } from './grid-tree';
import { HeadDrag } from './head-drag';
import { headMenu } from './head-menu';
import { HeaderFilterComponent } from './header-filter.component';
import { PagerComponent } from './pager.component';
import { PhoneBarComponent } from './phone-bar.component';
import { PhoneRowComponent } from './phone-row.component';
import { RestingRows } from './resting-rows';
import { rowPlaces } from './row-places';

export interface GridPlace {
  filters: GridFilters['byColumn'] extends () => infer F ? F : never;
  page: number;
  row: number;
  column: string;
  entered: boolean;
}

/**
 * The data grid. It shows a list of the page or a data source, and everything in it can be done by keyboard. A row is
 * drawn anew when a value in it changes; after rows were added to or taken from the list, call `refresh()`.
 */
@Component({
  selector: 'lg-grid',
  imports: [
    ButtonComponent,
    FilterCellComponent,
    GridRowComponent,
    HeaderFilterComponent,
    IconComponent,
    NgTemplateOutlet,
    PagerComponent,
    PhoneBarComponent,
    PhoneRowComponent,
    PopoverComponent,
    ProgressComponent,
    StateComponent,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './grid.component.html',
  styleUrl: './grid.component.scss',
  host: {
    '[style.height]': "typeof height === 'number' ? height + 'px' : height",
    '[class.editable]': 'editing',
    '[attr.inert]': "disabled ? '' : null",
    '(click)': 'click($event)',
    '(focusin)': 'focusIn($event)',
    '(lg-early-click)': 'followRow($any($event))',
  },
})
export class GridComponent<R = any> implements GridApi<R>, AfterContentInit, OnChanges, DoCheck, OnDestroy {
  @Input({ required: true }) dataSource: DataSource<R> | R[] | null = null;
  @Input() columns: Column<R>[] = [];
  /**
   * The field that identifies a row. If it is left out, that of the data source does, or in a plain list the row
   * itself.
   */
  @Input() keyField = '';
  /** The name of the grid for screen readers: a message key. */
  @Input() label: Message = '';
  @Input() height: number | string | null = null;
  @Input() selection: 'none' | 'single' | 'multiple' = 'single';
  @Input() sorting: 'none' | 'single' | 'multiple' = 'multiple';
  @Input({ transform: booleanAttribute }) showRowNumber = false;
  @Input({ transform: booleanAttribute }) showFilterRow = false;
  @Input({ transform: booleanAttribute }) showHeaderFilter = false;
  /** Whether the heads have a menu, in which columns are chosen, sorted and added up. */
  @Input({ transform: booleanAttribute }) showColumnMenu = true;
  /** Whether that menu offers totals. */
  @Input({ transform: booleanAttribute }) allowSummary = true;
  @Input({ transform: booleanAttribute }) pager = true;
  @Input() pageSize: number | null = null;
  /**
   * Whether a data source pages, sorts and filters. If not, all its rows are loaded once, and the grid itself does it.
   */
  @Input({ transform: booleanAttribute }) serverSide = true;
  /**
   * The filter and sorting with which the grid starts. The user's own filters come in addition, the user's sorting in
   * place.
   */
  @Input() startFilter: Filter | null = null;
  @Input() startSort: SortItem[] | null = null;
  /** Tells of a row in a plain list whether it still waits to be written in: it stays last under any sorting. */
  @Input() waits: ((row: R) => boolean) | null = null;
  /** Whether cells are edited in place, in columns that allow it. */
  @Input({ transform: booleanAttribute }) editing = false;
  @Input({ transform: booleanAttribute }) disabled = false;
  /**
   * Whether the keyboard begins in the grid. On the desktop the arrows then lead through the rows as soon as they are
   * there, unless the keyboard is elsewhere.
   */
  @Input({ transform: booleanAttribute }) takesKeyboard = false;
  /**
   * Whether edits wait to be saved together. Edited cells are marked, checked by their column's rules and kept over
   * pages, until `batch` is told they are saved.
   */
  @Input({ transform: booleanAttribute }) batchEditing = false;
  /** Whether ticks are gathered over several searches, where records are only picked. */
  @Input({ transform: booleanAttribute }) gathering = false;
  /** The shape that makes a tree list of a plain list; it needs `keyField`. */
  @Input() tree: TreeShape | null = null;
  /** The keys of a tree list's open rows. */
  @Input() expandedKeys: readonly any[] = [];
  @Input({ transform: booleanAttribute }) showHeads = true;
  @Input() emptyText: Message = 'Nothing-To-Display';
  /** What the grid says when nothing passes its filters. */
  @Input() notFoundText: Message = 'Nothing-Found';
  @Input() summaries: SummaryItem<R>[] = [];
  /** Whether Enter goes down the column, as for figures that are read off a list, and not on to the next cell. */
  @Input({ transform: booleanAttribute }) entersDown = false;
  /** Templates handed on by a component around the grid, beside those that stand inside it. */
  @Input() cellTemplates: readonly CellTemplateDirective[] = [];

  @Output() readonly selectionChange = new EventEmitter<{ selectedRowsData: R[]; selectedRowKeys: unknown[] }>();
  @Output() readonly contentReady = new EventEmitter<void>();
  /** Tells the key of the row that has the focus now. */
  @Output() readonly focusedRowChange = new EventEmitter<unknown>();
  @Output() readonly editStart = new EventEmitter<EditStart<R>>();
  /** Tells of a cell's new value, which stands in its row already. */
  @Output() readonly edited = new EventEmitter<{ data: R; column: Column<R> }>();
  /** Enter has ended the edit of the very last cell. */
  @Output() readonly lastCellEntered = new EventEmitter<void>();
  @Output() readonly expandedKeysChange = new EventEmitter<any[]>();
  @Output() readonly layoutChange = new EventEmitter<void>();

  @ContentChildren(CellTemplateDirective) protected ownTemplates?: QueryList<CellTemplateDirective>;

  readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly changeDetector = inject(ChangeDetectorRef);
  private readonly injector = inject(Injector);
  private readonly life = inject(DestroyRef);
  private readonly menus = inject(Menus);

  protected readonly pageSizes = [5, 10, 15, 20, 30, 50];
  readonly layout = new GridLayout<R>(() => {
    this.layoutChange.emit();
    this.figures.fitWhenDrawn();
  });
  readonly rowViews = viewChildren(GridRowComponent);
  readonly picked = new GridSelection<R>(
    (row) => this.rowKey(row),
    () => this.selectionChange.emit({ selectedRowsData: this.picked.rows(), selectedRowKeys: this.picked.keys() }),
  );
  readonly edits: GridEditing<R> = new GridEditing<R>(this, inject(Layers), inject(NgZone));
  /** The edits that wait to be saved, under `batchEditing`. */
  readonly batch = new GridBatch<R>(
    (row) => this.rowKey(row),
    () => this.redraw(),
  );
  readonly totals = new GridTotals<R>(
    this.layout,
    async () => this.branches?.highest ?? this.sums() ?? this.source?.data.loadAll() ?? [],
    () => this.filters.isActive(),
    () => this.figures.fitWhenDrawn(),
  );
  private readonly placesInRows = computed(() =>
    this.layout.fits()
      ? null
      : rowPlaces(this.layout.shown(), (column) => this.totals.items().some((item) => this.totals.isOf(item, column))),
  );
  protected readonly phone = isPhone();
  protected readonly drag = new HeadDrag(this.layout);
  protected readonly columnOptions: ColumnOptions<R> = new ColumnOptions<R>(this);
  readonly filters = new GridFilters(this.layout.columns, () => this.goToPage(0));
  private readonly figures: FigureWidths = new FigureWidths(
    this.element,
    this.layout,
    () => this.editing,
    () => this.firstNumber === 1,
  );
  /** Whether the filter row has its editors: the first rows show before they are built. */
  protected readonly filtersReady = signal(false);
  /** The column whose header filter is open, and where it hangs. */
  readonly openFilter = signal<{ column: GridColumn<R>; at: HTMLElement } | null>(null);

  protected source: GridSource<R> | null = null;
  protected branches: GridTree<R> | null = null;
  readonly rows = signal<R[]>([]);
  protected readonly phase = signal<'waiting' | 'loading' | 'ready' | 'failed'>('waiting');
  /** A number that changes when every row must be drawn anew. */
  protected readonly version = signal(0);
  protected firstNumber = 1;
  /** The cell that Tab leads to. */
  readonly current = signal({ row: 0, column: '' });
  /** Whether somebody has been in that cell: from then on its row is marked. */
  protected readonly entered = signal(false);
  protected readonly currentColumn = computed(() => {
    const { column } = this.current();
    const shown = this.layout.shown();
    if (shown.some(({ id }) => id === column)) return column;
    // The keyboard begins where something can be typed, not on a row's number or handle.
    return (shown.find(this.edits.allows) ?? this.layout.leading())?.id ?? '';
  });

  private readonly readyListeners = new Set<() => void>();
  private readonly resting = new RestingRows(this.rowViews);
  private focusedKey: unknown;

  constructor() {
    new GridKeyboard(this, inject(NgZone));
  }

  ngOnChanges(changes: SimpleChanges) {
    const some = (...names: string[]) => names.some((name) => name in changes);
    this.picked.gathers = this.gathering;
    if (some('columns', 'showRowNumber', 'selection', 'editing')) {
      this.columnOptions.describe();
      this.linkTemplates();
    }
    const rebind = some('dataSource', 'serverSide', 'keyField', 'startFilter', 'startSort', 'tree');
    if (changes['dataSource']?.previousValue) this.passOn();
    if (rebind) this.bind();
    else if (this.source) {
      const { data, isOwn } = this.source;
      if (this.pageSize) data.pageSize(this.pageSize);
      if (isOwn) data.paginate = this.pager && !this.tree;
      if ((some('pageSize') && this.pageSize) || (some('pager') && isOwn)) this.goToPage(0);
      else if (some('expandedKeys') && this.branches) this.show(this.branches.arrange(this.expandedKeys));
    }
    if (some('disabled')) this.keepKeyboard();
    if (some('summaries')) this.totals.items.set(this.summaries);
    // Rows that are still on their way are counted when they have come.
    if (some('summaries', 'columns') && untracked(this.phase) === 'ready') this.totals.count();
    this.redraw();
  }

  /** Lets the keyboard go on among other rows. Where it is not among the old ones, the others begin without a mark. */
  private passOn() {
    if (this.element.contains(document.activeElement)) {
      this.takesKeyboard = true;
      return;
    }
    this.entered.set(false);
    this.current.set({ row: 0, column: '' });
  }

  /** Takes the keyboard back after a pause, for the browser takes it from what is disabled. */
  private keepKeyboard() {
    if (!this.disabled) afterNextRender(() => this.takeKeyboard(), { injector: this.injector });
    else if (this.element.contains(document.activeElement)) this.takesKeyboard = true;
  }

  ngAfterContentInit() {
    this.linkTemplates();
    this.ownTemplates?.changes.subscribe(() => this.linkTemplates());
  }

  ngDoCheck() {
    let changed = false;
    for (const row of this.rowViews()) changed = row.catchUp() || changed;
    if (changed) this.valuesChanged();
  }

  ngOnDestroy() {
    this.edits.end();
    this.resting.forget();
    this.source?.release();
  }

  /** Sets several inputs at once, for a directive on the grid. */
  configure(inputs: Partial<GridComponent<R>>) {
    const before = this as Record<string, unknown>;
    const changed = Object.entries(inputs).filter(([name, value]) => before[name] !== value);
    const changes = changed.map(([name, value]) => [name, new SimpleChange(before[name], value, false)]);
    Object.assign(this, inputs);
    if (changes.length) this.ngOnChanges(Object.fromEntries(changes));
  }

  // ------------------------------------------------------------------------------------------- What pages call

  /** Loads the page shown anew: after rows were added, deleted or saved elsewhere. */
  async refresh() {
    this.source?.forget();
    this.branches?.read();
    await this.load();
    if (this.source) await this.picked.renew(this.source);
  }

  state(): GridState {
    return {
      columns: this.columnOptions.states(),
      pageSize: this.source?.data.pageSize() ?? this.pageSize ?? 10,
      pageIndex: this.source?.data.pageIndex() ?? 0,
    };
  }

  /**
   * Takes over a layout that was kept: order, widths, sorting and what the user has hidden; never filters or the page.
   */
  restore({ columns, pageSize }: Partial<GridState>) {
    this.columnOptions.restore(columns ?? []);
    if (pageSize) {
      this.pageSize = pageSize;
      this.source?.data.pageSize(pageSize);
    }
    if (this.source) this.goToPage(0);
  }

  /** The place of the user among the rows: filters, page and cell. */
  place(): GridPlace {
    const { row, column } = this.current();
    return { filters: this.filters.byColumn(), page: this.pages?.index ?? 0, row, column, entered: this.entered() };
  }

  /** Puts the user back to a place; rows that have been asked for already are asked for anew. */
  resume({ filters, page, row, column, entered }: GridPlace) {
    this.filters.byColumn.set(filters);
    this.source?.data.pageIndex(page);
    this.current.set({ row, column });
    this.entered.set(entered);
    if (this.phase() !== 'waiting') void this.load();
  }

  columnOption(name: string, option: keyof Column | keyof ColumnState, ...value: [value?: unknown]): any {
    if (!value.length) return this.columnOptions.read(name, option);
    this.columnOptions.write(name, option, value[0]);
    this.redraw();
  }

  /** The row that is marked because the keyboard is or was on it. */
  get focusedRow(): R | undefined {
    return this.entered() && this.phase() !== 'failed' ? this.rows()[this.current().row] : undefined;
  }

  selectedRows = () => this.picked.rows();
  selectedKeys = () => this.picked.keys();
  /** The selected rows, for a command: it waits for a filter's answer, and for rows that "select all" is still fetching. */
  allSelectedRows = () => this.picked.settledRows();
  clearSelection = () => this.picked.set([]);
  clearFilters = () => this.filters.clear();
  filter = () => this.filters.filter;
  filteredBy = () => this.filters.inWords;
  clearSorting = () => this.sort(this.layout.columns()[0], null);
  /** Adds a total below a column; without a type all totals of the column go. */
  addSummery = (type: SummaryItem['summaryType'] | null, name: string) => this.totals.add(type, name);
  /** Opens a cell's editor, unless the column or the page refuses. */
  editCell = (rowIndex: number, name: string) => this.edits.open(rowIndex, name);
  saveEditData = async () => this.edits.save();

  /** Opens or closes a row of a tree list. */
  expandRow(key: unknown, expanded = true) {
    const others = this.expandedKeys.filter((other) => other !== key);
    this.expandedKeysChange.emit((this.expandedKeys = expanded ? [...others, key] : others));
    if (this.branches) this.show(this.branches.arrange(this.expandedKeys));
  }

  rowIndexByKey(key: unknown) {
    return this.rows().findIndex((row) => this.rowKey(row) === key);
  }

  cellElement(row: number, column: number | string) {
    const shown = this.layout.shown();
    const place = typeof column === 'number' ? column : shown.indexOf(findColumn(shown, column)!);
    const cells = this.element.querySelector('tbody')?.rows[row]?.cells;
    return cells?.[this.places ? 0 : place] ?? null;
  }

  /** Turns to the page on which a row stands, or opens the rows above it, and answers its place among those shown. */
  async showRow(key: unknown): Promise<number> {
    const isWanted = (row: R) => this.rowKey(row) === key;
    if (this.branches) {
      this.reveal(this.branches.rows.filter(isWanted));
      this.show(this.branches.arrange(this.expandedKeys));
    } else if (!this.rows().some(isWanted)) {
      const page = await this.source?.pageOf(isWanted);
      if (typeof page === 'number') await this.goToPage(page);
    }
    if (!this.life.destroyed) this.drawNow();
    return this.rowIndexByKey(key);
  }

  /** Shows a row and puts the focus on it. */
  async navigateToRow(key: unknown) {
    const place = await this.showRow(key);
    const cell = this.cellElement(place, this.currentColumn());
    if (!cell) return;
    this.focus(cell);
    // The focus may be there already, and the row not be selected any more.
    if (this.selection === 'single') this.picked.set([this.rows()[place]]);
  }

  /** Focuses an element or the current cell; without rows what stands in their place, or the button in it. */
  focus(element?: HTMLElement) {
    const cell = element ?? this.cellElement(this.current().row, this.currentColumn());
    const target = cell ?? placeWithoutRows(this.element);
    if (target) focusInSight(target, this.layout);
  }

  onContentReady(listener: () => void) {
    this.readyListeners.add(listener);
    return () => void this.readyListeners.delete(listener);
  }

  // ------------------------------------------------------------------------------------------- Rows

  /**
   * The places of the columns in a phone's rows of two lines, where there is no room for the table; none where one
   * types into the cells.
   */
  protected get places() {
    return this.editing ? null : this.placesInRows();
  }

  /** Whether the first rows are on their way. */
  protected get awaitsRows(): boolean {
    return !!this.source && !this.rows().length && ['waiting', 'loading'].includes(this.phase());
  }

  private bind() {
    this.source?.release();
    this.phase.set('waiting');
    this.rows.set([]);
    const {
      dataSource: given,
      tree,
      keyField,
      serverSide,
      pageSize,
      startFilter: filter,
      startSort: sort,
      waits,
    } = this;
    this.branches = tree && Array.isArray(given) ? new GridTree(given, tree, (row) => this.rowKey(row)) : null;
    const options = { keyField, serverSide, pageSize, filter, sort, waits, paginate: this.pager && !tree };
    const source = (this.source = given && new GridSource(this.branches?.rows ?? given, options, () => this.take()));
    // The load waits for the end of the turn: a directive on the grid may still change what is to be loaded.
    queueMicrotask(() => {
      if (!source || this.source !== source) return;
      this.picked.set([]);
      this.load();
    });
  }

  rowKey(row: R): unknown {
    return keyOf(row, this.keyField || (Array.isArray(this.dataSource) ? '' : (this.dataSource?.store().key ?? '')));
  }

  /** The totals that the server has worked out for what the page shows; others that the user adds need all rows. */
  private sums(): R[] | null {
    const sums = this.source?.data.sums();
    return sums && this.totals.items().every((item) => this.summaries.includes(item)) ? [sums] : null;
  }

  /** Asks for the page with the filters and sorting of the moment. */
  protected async load() {
    await this.source?.load(this.layout.sortItems(), this.filters.filter, this.filters.inWords);
  }

  private take() {
    const source = this.source!;
    const { data } = source;
    this.phase.set(data.isLoading() ? 'loading' : data.error() ? 'failed' : 'ready');
    if (data.isLoading()) return this.picked.awaitRows(true);
    if (!untracked(this.filtersReady)) afterPaint(() => this.filtersReady.set(true));
    this.firstNumber = data.paginate ? data.pageIndex() * data.pageSize() + 1 : 1;
    const found = [...data.items()];
    this.branches?.narrow(found, data.sort());
    if (this.filters.isActive()) this.reveal(found);
    this.show(this.branches?.arrange(this.expandedKeys) ?? found);
    this.picked.followFilter(source);
    this.picked.awaitRows(false);
    this.totals.count();
  }

  /** Opens the rows of a tree list that stand above these. */
  private reveal(rows: R[]) {
    const above = this.branches?.above(rows).map((row) => this.rowKey(row)) ?? [];
    const keys = [...new Set([...this.expandedKeys, ...above])];
    if (keys.length > this.expandedKeys.length) this.expandedKeysChange.emit((this.expandedKeys = keys));
  }

  private show(rows: R[]) {
    const before = untracked(this.rows);
    const edit = this.edits.edit();
    // Elements stay and take other rows, so an editor whose row moves hands over what is typed and closes.
    if (edit && rows.indexOf(edit.data) !== before.indexOf(edit.data)) this.edits.finish();
    this.batch.carryOver(rows);
    this.resting.wake();
    // Where the number of rows changes, so may what is in sight.
    const someRest = rows.length === before.length && this.resting.restOutOfSight();
    this.rows.set(rows);
    this.layout.levels.set(this.branches?.levels ?? 0);
    this.redraw();
    if (this.current().row >= rows.length) this.current.update(({ column }) => ({ row: 0, column }));
    if (someRest) afterPaint(() => this.wakeRows());
    else this.tellReadyWhenDrawn();
  }

  /** Draws the rows that are there anew, after the page has changed their values. */
  redraw() {
    this.version.update((version) => version + 1);
    this.figures.fitWhenDrawn();
  }

  /** Draws the grid at once, for whoever goes on in a row that has just been loaded. */
  drawNow() {
    this.wakeRows();
    this.changeDetector.detectChanges();
  }

  /** Lets totals and widths follow changed values; the cell in which somebody goes on typing shows first. */
  valuesChanged() {
    this.figures.fitSoon(() => this.totals.count());
  }

  private wakeRows() {
    if (!this.resting.wake()) return;
    this.figures.fitWhenDrawn();
    this.tellReadyWhenDrawn();
  }

  private tellReadyWhenDrawn() {
    const tell = () => {
      this.takeKeyboard();
      this.contentReady.emit();
      [...this.readyListeners].forEach((listener) => listener());
    };
    // The page is told in a turn of its own, so that what it does then is drawn as well.
    afterNextRender(() => queueMicrotask(tell), { injector: this.injector });
  }

  private takeKeyboard() {
    if (!this.takesKeyboard || this.disabled) return;
    // What stands in the place of rows gives way to them when they come.
    this.takesKeyboard = !this.rows().length;
    if (isKeyboardFree(this.element)) this.focus();
  }

  async goToPage(page: number) {
    this.edits.finish();
    this.source?.data.pageIndex(page);
    await this.load();
  }

  /** Turns to a page. Asked for from outside the rows, a page or another order begins with the first row in sight. */
  protected async turnTo(page: number) {
    await this.goToPage(page);
    const box = this.element.querySelector('.scroll')!;
    box.scrollTop = 0;
    box.querySelector('tbody tr')?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  }

  protected setPageSize(size: number) {
    this.pageSize = size;
    this.source?.data.pageSize(size);
    this.goToPage(0);
    this.layoutChange.emit();
  }

  get pages() {
    return this.source?.pages ?? null;
  }

  // ------------------------------------------------------------------------------------------- Columns

  private linkTemplates() {
    this.columnOptions.link([...this.cellTemplates, ...(this.ownTemplates ?? [])]);
  }

  canSort = ({ kind, options }: GridColumn) =>
    kind === 'data' &&
    this.sorting !== 'none' &&
    options.allowSorting !== false &&
    !!(options.sortField ?? options.dataField);

  toggleSort(column: GridColumn, add: boolean) {
    if (!this.canSort(column)) return;
    this.layout.toggleSort(column.id, add && this.sorting === 'multiple');
    this.turnTo(0);
  }

  protected headClick(event: MouseEvent, column: GridColumn) {
    if (!(event.target as Element).matches('.grip')) this.toggleSort(column, event.shiftKey || event.ctrlKey);
  }

  protected openMenu(event: MouseEvent, column: GridColumn<R>) {
    if (this.showColumnMenu) this.menus.open(headMenu(this, column), event);
  }

  sort(column: GridColumn, order: 'asc' | 'desc' | null) {
    this.layout.sort(column.id, order);
    this.turnTo(0);
  }

  /**
   * Whether a column has a header filter. It needs a list to choose from: the column's own, or the values of rows that
   * are all here.
   */
  hasHeaderFilter({ kind, options }: GridColumn) {
    return (
      this.showHeaderFilter &&
      kind === 'data' &&
      options.allowHeaderFiltering !== false &&
      !!(options.headerFilter || options.lookup || (this.source?.isLocal && options.dataField))
    );
  }

  protected readonly allRows = async () => this.source?.held ?? [];

  // ------------------------------------------------------------------------------------------- Selection and focus

  pickAll() {
    this.picked.settled = this.picked.settled.then(async () => {
      if (this.source && this.phase() === 'ready') this.picked.toggleAll(this.source, this.rows());
    });
  }

  protected click(event: MouseEvent) {
    const target = event.target as Element;
    const { row, column } = this.placeOf(target);
    const data = this.rows()[row];
    if (!data) return;
    if (target.closest('.twig')) return this.expandRow(this.rowKey(data), !this.branches?.branchOf(data)?.expanded);
    if (column?.kind === 'select') this.picked.toggle([data]);
    else if (this.selection === 'multiple') {
      // A click into a cell to edit it, on a link in it, or on a phone's row with more to show leaves the selection alone.
      const picks = !this.editing && !target.closest('a, button, input, label, td[aria-expanded]');
      // Ticks in a tree or on a phone are gathered one by one, many out of sight: a click beside a box takes none of the
      // others away.
      if (picks && (this.tree || this.places)) this.picked.toggle([data]);
      else if (picks) this.picked.pick(this.rows(), row, event);
    } else if (this.selection === 'single') this.picked.set([data]);
    if (column && this.edits.edit()?.place !== column) this.edits.open(row, column.id);
  }

  protected focusIn({ target }: FocusEvent) {
    const { row, column } = this.placeOf(target as Element);
    const data = this.rows()[row];
    if (!data || !column) return;
    // Who goes back by Tab after a row's button goes on in the cell that was left, not among the commands.
    const isCommand = !column.options.dataField && !!(target as Element).closest('td button');
    this.current.set({ row, column: isCommand ? this.currentColumn() : column.id });
    this.entered.set(true);
    if (this.selection === 'single') this.picked.set([data]);
    if (this.focusedKey !== this.rowKey(data)) this.focusedRowChange.emit((this.focusedKey = this.rowKey(data)));
  }

  /** Lets a click that has to wait go with its row: by its turn another may stand in that place. */
  protected followRow({ target, detail }: CustomEvent<EarlyClick>) {
    const place = target as Element;
    const cell = place.closest('td');
    const data = this.rows()[this.placeOf(place).row];
    if (!cell || !data) return;
    const key = this.rowKey(data);
    const inside = [...cell.querySelectorAll('*')].indexOf(place);
    const { now } = detail;
    detail.now = () => {
      const there = this.cellElement(this.rowIndexByKey(key), cell.cellIndex);
      // Who has clicked into a cell types on there in the list that has come; a command is meant for its row alone.
      if (!there) return place.closest('button, a') ? null : now();
      return there.querySelectorAll('*')[inside] ?? there;
    };
  }

  /** The row and column of an element in the body. */
  placeOf(element: Element) {
    const cell = element.closest<HTMLTableCellElement>('tbody td');
    const row = cell?.closest('tr')?.sectionRowIndex ?? -1;
    const shown = this.layout.shown();
    // A phone's row is one cell, with its box at the start.
    const column = this.places && !element.closest('.tick') ? this.layout.leading() : shown[cell?.cellIndex ?? -1];
    return { row, column: cell ? column : undefined };
  }

  protected readonly text = (key: Message | undefined, ...args: unknown[]) => translator().translate(key, ...args);
  protected readonly number = (value: number) => translator().formatNumber(value, '#0');
}
