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
import { MatIcon } from '@angular/material/icon';
import type { Filter, SortItem } from '@common/filter';
import { translator } from '@common/localization/translator';
import { ButtonComponent } from '@kit/buttons/button.component';
import { afterPaint } from '../after-paint';
import { heldDataSource, toDataSource } from '../data/data-source';
import { Selection } from '../data/selection';
import { isArrayStore, keyOf } from '../data/stores';
import { Layers } from '../layers/layers';
import type { MenuItem } from '../layers/menu-item';
import { Menus } from '../layers/menus';
import { PopoverComponent } from '../layers/popover.component';
import { ProgressComponent } from '../layers/progress.component';
import { StateComponent } from '../layers/state.component';
import { paintFirst } from '../page-checks';
import type { Column, ColumnState, DataSource, GridApi, GridState, SummaryItem } from '../types';
import { CellTemplateDirective } from './cell-template.directive';
import { FilterCellComponent } from './filter-cell.component';
import { focusInSight } from './focus-in-sight';
import { findColumn, GridColumn } from './grid-column';
import { CellEdit, type EditStart, GridEditing } from './grid-editing';
import { type ColumnFilter, gridFilter, isActive, operationsOf } from './grid-filter';
import { GridKeyboard } from './grid-keyboard';
import { GridLayout } from './grid-layout';
import { GridRowComponent } from './grid-row.component';
import { HeadDrag } from './head-drag';
import { HeaderFilterComponent } from './header-filter.component';
import { PagerComponent } from './pager.component';
import { addUp, summaryNames, summaryTypes } from './summaries';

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
    MatIcon,
    NgTemplateOutlet,
    PagerComponent,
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
  },
})
export class GridComponent<R = any> implements GridApi<R>, AfterContentInit, OnChanges, DoCheck, OnDestroy {
  @Input({ required: true }) dataSource: DataSource<R> | R[] | null = null;
  @Input() columns: Column<R>[] = [];
  /** The field that identifies a row. Left out: the data source's, or in a plain list the row itself. */
  @Input() keyField = '';
  /** What a screen reader calls the grid: a message key. */
  @Input() label = '';
  @Input() height: number | string | null = null;
  @Input() selection: 'none' | 'single' | 'multiple' = 'single';
  @Input() sorting: 'none' | 'single' | 'multiple' = 'multiple';
  @Input({ transform: booleanAttribute }) showRowNumber = false;
  @Input({ transform: booleanAttribute }) showFilterRow = false;
  @Input({ transform: booleanAttribute }) showHeaderFilter = false;
  /** The menu on the heads, in which columns are chosen, sorted and added up. */
  @Input({ transform: booleanAttribute }) showColumnMenu = true;
  /** Offers totals in that menu. */
  @Input({ transform: booleanAttribute }) allowSummary = true;
  @Input({ transform: booleanAttribute }) pager = true;
  @Input() pageSize: number | null = null;
  /** False: all rows of a data source are loaded once, and the grid itself pages, sorts and filters. */
  @Input({ transform: booleanAttribute }) serverSide = true;
  /** The grid starts with these; the user's own come in addition, or in place of the sorting. */
  @Input() startFilter: Filter | null = null;
  @Input() startSort: SortItem[] | null = null;
  /** Cells of columns that allow it are edited in place. */
  @Input({ transform: booleanAttribute }) editing = false;
  @Input({ transform: booleanAttribute }) disabled = false;
  @Input() emptyText = 'Nothing-To-Display';
  @Input() summaries: SummaryItem[] = [];
  /** Templates handed on by a component around the grid, beside those that stand inside it. */
  @Input() cellTemplates: readonly CellTemplateDirective[] = [];

  @Output() readonly selectionChange = new EventEmitter<{ selectedRowsData: R[]; selectedRowKeys: unknown[] }>();
  @Output() readonly contentReady = new EventEmitter<void>();
  /** The key of the row that has the focus now. */
  @Output() readonly focusedRowChange = new EventEmitter<unknown>();
  @Output() readonly editStart = new EventEmitter<EditStart<R>>();
  /** A cell's new value stands in its row. */
  @Output() readonly edited = new EventEmitter<{ data: R; column: Column<R> }>();
  @Output() readonly layoutChange = new EventEmitter<void>();

  @ContentChildren(CellTemplateDirective) protected ownTemplates?: QueryList<CellTemplateDirective>;

  readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly changeDetector = inject(ChangeDetectorRef);
  private readonly injector = inject(Injector);
  private readonly zone = inject(NgZone);
  private readonly menus = inject(Menus);

  protected readonly pageSizes = [5, 10, 15, 20, 30, 50];
  readonly layout = new GridLayout<R>(() => this.layoutChange.emit());
  readonly picked = new Selection<R>(
    (row) => this.rowKey(row),
    () => this.tellSelection(),
  );
  readonly edits = new GridEditing<R>(this.element, inject(Layers));
  protected readonly drag = new HeadDrag(this.layout);
  protected readonly filters = signal<Partial<Record<string, ColumnFilter>>>({});
  /** The first rows show before the editors of the filter row are built. */
  protected readonly filtersReady = signal(false);
  /** The column whose header filter is open, and where it hangs. */
  protected readonly openFilter = signal<{ column: GridColumn<R>; at: HTMLElement } | null>(null);

  protected source: DataSource<R> | null = null;
  readonly rows = signal<R[]>([]);
  protected readonly phase = signal<'waiting' | 'loading' | 'ready' | 'failed'>('waiting');
  /** Changes when every row must be drawn anew. */
  protected readonly version = signal(0);
  protected readonly totals = signal<Record<string, string[]>>({});
  protected readonly footLines = computed(() =>
    Math.max(0, ...Object.values(this.totals()).map(({ length }) => length)),
  );
  protected firstNumber = 1;
  /** The cell that Tab leads to. */
  protected readonly current = signal({ row: 0, column: '' });
  /** The row of that cell is marked as soon as somebody has been there. */
  protected readonly entered = signal(false);
  protected readonly currentColumn = computed(() => {
    const shown = this.layout.shown();
    const { column } = this.current();
    return shown.some(({ id }) => id === column) ? column : (shown.find(({ kind }) => kind === 'data')?.id ?? '');
  });
  protected readonly hasFilter = computed(() => Object.values(this.filters()).some(isActive));

  private readonly rowViews = viewChildren(GridRowComponent);
  private readonly readyListeners = new Set<() => void>();
  private resting: GridRowComponent[] = [];
  private stored: ColumnState[] = [];
  private release = () => {};
  private forget = () => {};
  private focusedKey: unknown;
  private additions = 0;

  constructor() {
    new GridKeyboard(this, this.zone);
  }

  ngOnChanges(changes: SimpleChanges) {
    if (changes['columns'] || changes['showRowNumber'] || changes['selection']) this.setColumns();
    const rebind = ['dataSource', 'serverSide', 'keyField', 'startFilter', 'startSort'].some((name) => changes[name]);
    if (rebind) this.bind();
    if (changes['pageSize'] && this.pageSize && this.source) {
      this.source.pageSize(this.pageSize);
      if (!rebind) this.goToPage(0);
    }
    if (changes['pager'] && !changes['pager'].firstChange) this.setPaging();
    if (changes['summaries'] && !changes['summaries'].firstChange) this.countTotals();
    this.version.update((version) => version + 1);
  }

  ngAfterContentInit() {
    this.linkTemplates();
    this.ownTemplates?.changes.subscribe(() => this.linkTemplates());
  }

  ngDoCheck() {
    let changed = false;
    for (const row of this.rowViews()) changed = row.catchUp() || changed;
    if (changed) this.countTotalsSoon();
  }

  ngOnDestroy() {
    this.edits.end();
    this.resting = [];
    this.release();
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
    this.forget();
    await this.load();
    const rows = this.rows();
    this.picked.keep(this.picked.size && this.isLocal ? await this.source!.loadAll() : rows);
  }

  state(): GridState {
    const filters = this.filters();
    return {
      columns: this.layout.state().map((state) => {
        const { value, values, type, ...filter } = filters[state.id] ?? {};
        // Prints and exports are told what the user has seen, also where nobody has chosen.
        const operation = filter.operation ?? (isActive({ value }) && operationsOf(this.columnOf(state.id)!)[0]);
        return {
          ...state,
          ...(value !== undefined && { filterValue: value }),
          ...(operation && { selectedFilterOperation: operation }),
          ...(values && { filterValues: values, filterType: type ?? 'include' }),
        };
      }),
      pageSize: this.source?.pageSize() ?? this.pageSize ?? 10,
      pageIndex: this.source?.pageIndex() ?? 0,
    };
  }

  /** Takes over a layout that was kept: order, widths, sorting and what the user has hidden; never filters or the page. */
  restore({ columns, pageSize }: Partial<GridState>) {
    const sorted = this.sorting !== 'none';
    this.stored = (columns ?? []).map((column) => (sorted ? column : { ...column, sortOrder: undefined }));
    this.layout.restore(this.stored);
    if (pageSize) {
      this.pageSize = pageSize;
      this.source?.pageSize(pageSize);
    }
    if (this.source) this.goToPage(0);
  }

  columnOption(name: string, option: keyof Column | keyof ColumnState, ...value: [value?: unknown]): any {
    const column = findColumn(this.layout.columns(), name);
    if (!column) return undefined;
    if (!value.length) {
      const state = this.state().columns.find(({ id }) => id === column.id);
      return state && option in state ? state[option as keyof ColumnState] : column.options[option as keyof Column];
    }
    const filterParts: Record<string, keyof ColumnFilter> = {
      filterValue: 'value',
      selectedFilterOperation: 'operation',
      filterValues: 'values',
      filterType: 'type',
    };
    if (option in filterParts) this.setFilter(column, { [filterParts[option]]: value[0] });
    else if (option === 'visibleIndex') this.layout.place(column.id, value[0] as number);
    else if (option === 'sortOrder') this.sort(column, value[0] as 'asc' | 'desc' | null);
    else {
      Object.assign(column.options, { [option]: value[0] });
      if (option === 'width') this.layout.forgetWidth(column.id);
      this.layout.showColumns();
      this.version.update((version) => version + 1);
    }
  }

  selectedRows = () => this.picked.rows();
  selectedKeys = () => this.picked.keys();
  clearSelection = () => this.picked.set([]);

  /** Opens a cell's editor, unless the column or the page refuses. */
  editCell(rowIndex: number, name: string, letter?: KeyboardEvent): boolean {
    const [data, column] = [this.rows()[rowIndex], findColumn(this.layout.shown(), name)];
    if (!data || !column || !this.isEditable(column)) return false;
    const start: EditStart<R> = { data, key: this.rowKey(data), column: column.options, cancel: false };
    this.editStart.emit(start);
    if (start.cancel) return false;
    this.finishEdit();
    const edit = new CellEdit(data, start.key, column, this, () => this.edits.edit() !== edit && this.tellEdit(edit));
    this.edits.begin(edit, () => this.finishEdit());
    this.current.set({ row: rowIndex, column: column.id });
    this.drawRows(this.edits.cell()?.closest('tr')!.sectionRowIndex ?? rowIndex, rowIndex);
    if (this.edits.focus(letter)) {
      paintFirst(this.zone);
      return true;
    }
    // The page has no editor for this cell of this row.
    this.edits.end();
    return false;
  }

  /** At once, and these alone where the others stand as they should: the next letter is on its way. */
  private drawRows(...places: number[]) {
    for (const place of new Set(places)) {
      const view = this.rowViews()[place];
      if (view && view.data === this.rows()[place] && view.columns === this.layout.shown()) view.draw();
      else this.changeDetector.detectChanges();
    }
  }

  /** Whoever has just picked something in a select goes on from there: its editor stays open. */
  async saveEditData() {
    const edit = this.edits.edit();
    if (!edit || !this.edits.isChoosing()) return this.finishEdit();
    if (edit.changed) this.tellEdit(edit);
    edit.changed = false;
  }

  rowIndexByKey(key: unknown) {
    return this.rows().findIndex((row) => this.rowKey(row) === key);
  }

  cellElement(row: number, column: number | string) {
    const shown = this.layout.shown();
    const place = typeof column === 'number' ? column : shown.indexOf(findColumn(shown, column)!);
    return (this.element.querySelector('tbody')?.rows[row]?.cells[place] as HTMLElement | undefined) ?? null;
  }

  /** Turns to the page on which a row stands and puts the focus on it. */
  async navigateToRow(key: unknown) {
    const { source } = this;
    if (!source) return;
    if (this.rowIndexByKey(key) < 0 && source.paginate && this.isLocal) {
      const place = (await source.loadAll()).findIndex((row) => this.rowKey(row) === key);
      if (place < 0) return;
      source.pageIndex(Math.floor(place / source.pageSize()));
      await this.load();
    }
    const row = this.rowIndexByKey(key);
    if (row < 0) return;
    this.wakeRows();
    this.changeDetector.detectChanges();
    this.focus(this.cellElement(row, this.currentColumn())!);
  }

  focus(element?: HTMLElement) {
    const target = element ?? this.cellElement(this.current().row, this.currentColumn());
    if (target) focusInSight(target);
  }

  onContentReady(listener: () => void) {
    this.readyListeners.add(listener);
    return () => void this.readyListeners.delete(listener);
  }

  // ------------------------------------------------------------------------------------------- Rows

  private bind() {
    this.release();
    this.phase.set('waiting');
    this.rows.set([]);
    const given = this.dataSource;
    if (!given) {
      this.source = null;
      return;
    }
    let source = toDataSource(given, this.keyField);
    this.forget = () => {};
    if (!this.serverSide && !isArrayStore(source.store())) ({ source, forget: this.forget } = heldDataSource(source));
    this.source = source;
    const isOwn = source !== given;
    if (this.startFilter) source.filter(this.startFilter);
    if (this.startSort) source.sort(this.startSort);
    if (this.pageSize) source.pageSize(this.pageSize);
    const stop = source.onChange(() => this.take(source));
    this.release = () => {
      stop();
      if (isOwn) source.dispose();
    };
    if (isOwn) source.paginate = this.pager;
    source.pageIndex(0);
    // A directive on the grid may still change what is to be loaded.
    queueMicrotask(() => {
      if (this.source !== source) return;
      this.picked.set([]);
      this.load();
    });
  }

  private setPaging() {
    if (!this.source || this.source === this.dataSource) return;
    this.source.paginate = this.pager;
    this.goToPage(0);
  }

  protected get isLocal() {
    return !!this.source && isArrayStore(this.source.store());
  }

  rowKey(row: R): unknown {
    return keyOf(row, this.keyField || (Array.isArray(this.dataSource) ? '' : (this.source?.store().key ?? '')));
  }

  /** Asks for the page with the filters and sorting of the moment. What fails is shown in place of the rows. */
  protected async load() {
    const { source } = this;
    if (!source) return;
    const sort = this.layout.sortItems();
    if (sort.length || this.sorted) source.sort(sort);
    this.sorted = sort.length > 0;
    source.narrow(gridFilter(this.layout.columns(), this.filters()));
    await source.load().catch(() => {});
  }
  private sorted = false;

  private take(source: DataSource<R>) {
    if (source.isLoading()) {
      this.phase.set('loading');
      return;
    }
    this.phase.set(source.error() ? 'failed' : 'ready');
    if (!untracked(this.filtersReady)) afterPaint(() => this.filtersReady.set(true));
    const rows = [...source.items()];
    const edit = this.edits.edit();
    // Elements stay and take other rows, so an editor whose row moves hands over what is typed and closes.
    if (edit && rows.indexOf(edit.data) !== this.rows().indexOf(edit.data)) this.finishEdit();
    for (const view of this.resting.splice(0)) view.wake();
    // Where the number of rows changes, so may what is in sight.
    if (rows.length === untracked(this.rows).length) this.restRowsOutOfSight();
    this.rows.set(rows);
    this.firstNumber = source.paginate ? source.pageIndex() * source.pageSize() + 1 : 1;
    this.version.update((version) => version + 1);
    if (this.current().row >= this.rows().length) this.current.update(({ column }) => ({ row: 0, column }));
    this.countTotals();
    if (this.resting.length) afterPaint(() => this.wakeRows());
    else this.tellReadyWhenDrawn();
  }

  /** The rows in sight show first, the others a frame later. */
  private restRowsOutOfSight() {
    this.resting = untracked(this.rowViews).filter(({ element }) => {
      const { top, bottom } = element.getBoundingClientRect();
      return bottom < 0 || top > innerHeight;
    });
    for (const view of this.resting) view.rest();
  }

  private wakeRows() {
    if (!this.resting.length) return;
    for (const view of this.resting.splice(0)) view.wake();
    this.tellReadyWhenDrawn();
  }

  private tellReadyWhenDrawn() {
    // In a turn of its own, so that what the page does then is drawn as well.
    afterNextRender(() => queueMicrotask(() => this.tellReady()), { injector: this.injector });
  }

  private tellReady() {
    this.contentReady.emit();
    [...this.readyListeners].forEach((listener) => listener());
  }

  goToPage(page: number) {
    this.finishEdit();
    this.source?.pageIndex(page);
    this.load();
  }

  protected setPageSize(size: number) {
    this.pageSize = size;
    this.source?.pageSize(size);
    this.goToPage(0);
    this.layoutChange.emit();
  }

  get pages() {
    const { source } = this;
    return source?.paginate
      ? { index: source.pageIndex(), size: source.pageSize(), total: source.totalCount(), last: source.isLastPage() }
      : null;
  }

  // ------------------------------------------------------------------------------------------- Columns

  private setColumns() {
    const own: GridColumn<R>[] = [];
    if (this.selection === 'multiple') own.push(new GridColumn('select', { width: 36 }, 'select'));
    if (this.showRowNumber) own.push(new GridColumn('#', { caption: '#', width: 50, alignment: 'center' }, 'number'));
    // A page may describe its columns anew while the grid is in use: what the user has made of them stays.
    const now = this.layout.columns().length ? this.layout.state() : [];
    const others = this.stored.filter(({ id }) => !now.some((state) => state.id === id));
    this.layout.set(this.columns ?? [], own);
    if (now.length || others.length) this.layout.restore([...now, ...others]);
    const before = untracked(this.filters);
    this.filters.set(
      Object.fromEntries(
        this.layout.columns().flatMap(({ id, options }) => {
          const { filterValue: value, selectedFilterOperation: operation } = options;
          const filter = isActive(before[id]) ? before[id] : { value, operation };
          return isActive(filter) || filter?.operation ? [[id, filter]] : [];
        }),
      ),
    );
    this.linkTemplates();
  }

  private linkTemplates() {
    const templates = new Map(
      [...this.cellTemplates, ...(this.ownTemplates ?? [])].map(({ lgCell, template }) => [lgCell, template]),
    );
    for (const column of this.layout.columns()) {
      const { cellTemplate, editCellTemplate, headerTemplate } = column.options;
      column.template = templates.get(cellTemplate ?? '') ?? null;
      column.editTemplate = templates.get(editCellTemplate ?? '') ?? null;
      column.headTemplate = templates.get(headerTemplate ?? '') ?? null;
    }
  }

  protected columnOf(id: string) {
    return untracked(() => this.layout.columns()).find((column) => column.id === id);
  }

  canSort = ({ kind, options }: GridColumn) =>
    kind === 'data' &&
    this.sorting !== 'none' &&
    options.allowSorting !== false &&
    !!(options.sortField ?? options.dataField);

  toggleSort(column: GridColumn, add: boolean) {
    if (!this.canSort(column)) return;
    this.layout.toggleSort(column.id, add && this.sorting === 'multiple');
    this.goToPage(0);
  }

  protected headClick(event: MouseEvent, column: GridColumn) {
    if (!(event.target as Element).matches('.grip')) this.toggleSort(column, event.shiftKey || event.ctrlKey);
  }

  protected openMenu(event: MouseEvent, column: GridColumn<R>) {
    if (this.showColumnMenu && column.kind === 'data') this.menus.open(this.headMenu(column), event);
  }

  private headMenu(column: GridColumn<R>): MenuItem[] {
    const { layout } = this;
    const canHide = ({ options }: GridColumn) => options.allowHiding !== false;
    const sort = (text: string, order: 'asc' | 'desc' | null): MenuItem => ({
      text,
      visible: this.canSort(column),
      checked: layout.sortOrder(column.id) === order,
      action: () => this.sort(column, order),
    });
    const summaries = column.type === 'number' ? summaryTypes : summaryTypes.slice(column.type === 'date' ? 2 : 4);
    return [
      sort('Sort-Ascending', 'asc'),
      sort('Sort-Descending', 'desc'),
      sort('No-Sorting', null),
      {
        text: 'Hide-Column',
        separator: true,
        visible: canHide(column),
        action: () => layout.choose(column, false),
      },
      {
        text: 'Choose-Columns',
        items: layout
          .ordered()
          .filter((other) => canHide(other) && other.options.available !== false)
          .map((other) => ({
            text: other.options.caption || other.id,
            checked: layout.isVisible(other.id),
            action: () => layout.choose(other, !layout.isVisible(other.id)),
          })),
      },
      ...[...summaries, null].map((type, place) => ({
        text: type ? summaryNames[type] : 'No-Total',
        separator: place === 0,
        visible: this.allowSummary && !!column.options.dataField,
        checked: type ? this.hasSummary(column, type) : undefined,
        action: () => this.addSummery(type, column.id),
      })),
    ];
  }

  private sort(column: GridColumn, order: 'asc' | 'desc' | null) {
    this.layout.sort(column.id, order);
    this.goToPage(0);
  }

  // ------------------------------------------------------------------------------------------- Filters

  protected setFilter(column: GridColumn, change: ColumnFilter) {
    const before = this.filters()[column.id];
    this.filters.update((filters) => ({ ...filters, [column.id]: { ...before, ...change } }));
    if (isActive(before) || isActive(this.filters()[column.id])) this.goToPage(0);
  }

  clearFilters() {
    this.filters.set({});
    this.goToPage(0);
  }

  /** A header filter needs a list to choose from: the column's own, or the values of rows that are all here. */
  hasHeaderFilter({ kind, options }: GridColumn) {
    return (
      this.showHeaderFilter &&
      kind === 'data' &&
      options.allowHeaderFiltering !== false &&
      !!(options.headerFilter || options.lookup || (this.isLocal && options.dataField))
    );
  }

  protected readonly allRows = async () => (this.isLocal ? (this.source!.store() as { rows?: R[] }).rows! : []);

  // ------------------------------------------------------------------------------------------- Totals

  private hasSummary(column: GridColumn, type: SummaryItem['summaryType']) {
    return this.summaries.some((item) => item.summaryType === type && this.isOf(item, column));
  }

  /** Adds a total below a column; without a type all its totals go. */
  addSummery(type: SummaryItem['summaryType'] | null, name: string) {
    const column = findColumn(this.layout.columns(), name);
    if (!column || (type && this.hasSummary(column, type))) return;
    this.summaries = type
      ? [...this.summaries, { column: column.id, summaryType: type }]
      : this.summaries.filter((item) => !this.isOf(item, column));
    this.countTotals();
  }

  private isOf(item: SummaryItem, column: GridColumn) {
    return findColumn(this.layout.columns(), item.column) === column;
  }

  /** Adds up all rows that pass the filters, not only those on the page. */
  private async countTotals() {
    const count = ++this.additions;
    if (!this.summaries.length || !this.source) {
      if (Object.keys(untracked(this.totals)).length) this.totals.set({});
      return;
    }
    const rows = await this.source.loadAll().catch(() => null);
    if (count === this.additions) this.totals.set(rows ? addUp(rows, this.summaries, this.layout.columns()) : {});
  }

  /** The cell in which somebody goes on typing shows first. */
  private countTotalsSoon() {
    if (!this.summaries.length) return;
    const count = ++this.additions;
    this.zone.runOutsideAngular(() => afterPaint(() => count === this.additions && this.countTotals()));
  }

  /** The column under which the name of the totals stands: where there is room for words. */
  protected get totalsName() {
    const free = this.layout.shown().filter(({ id, options }) => options.dataField && !this.totals()[id]);
    const roomy = free.find(({ type, options }) => type === 'string' && !(parseInt(String(options.width)) < 100));
    return (roomy ?? free[0])?.id;
  }

  // ------------------------------------------------------------------------------------------- Selection and focus

  private tellSelection() {
    this.selectionChange.emit({ selectedRowsData: this.picked.rows(), selectedRowKeys: this.picked.keys() });
  }

  /** Whether all, some or none of the rows shown are selected. */
  protected get pickedHere(): boolean | null {
    const rows = this.rows();
    const count = rows.filter(this.picked.has).length;
    return count > 0 && count === rows.length ? true : count > 0 || this.picked.size > 0 ? null : false;
  }

  async pickAll() {
    const all = this.isLocal ? await this.source!.loadAll() : this.rows();
    this.picked.toggle(all, this.pickedHere !== true);
  }

  protected click(event: MouseEvent) {
    const { row, column } = this.placeOf(event.target as Element);
    const data = this.rows()[row];
    if (!data) return;
    if (column?.kind === 'select') this.picked.toggle([data]);
    else if (this.selection === 'multiple') {
      // A click into a cell to edit it, or on a link in it, leaves the selection alone.
      if (!this.editing && !(event.target as Element).closest('a, button, input, label')) {
        this.picked.pick(this.rows(), row, event);
      }
    } else if (this.selection === 'single') this.picked.set([data]);
    if (column && this.edits.edit()?.place !== column) this.editCell(row, column.id);
  }

  protected focusIn({ target }: FocusEvent) {
    const { row, column } = this.placeOf(target as Element);
    const data = this.rows()[row];
    if (!data || !column) return;
    this.current.set({ row, column: column.id });
    this.entered.set(true);
    if (this.selection === 'single') this.picked.set([data]);
    if (this.focusedKey !== this.rowKey(data)) this.focusedRowChange.emit((this.focusedKey = this.rowKey(data)));
  }

  /** The row and column of an element in the body. */
  placeOf(element: Element) {
    const cell = element.closest<HTMLTableCellElement>('tbody td');
    const row = cell?.closest('tr');
    return { row: row?.sectionRowIndex ?? -1, column: cell ? this.layout.shown()[cell.cellIndex] : undefined };
  }

  // ------------------------------------------------------------------------------------------- Editing

  isEditable = ({ options }: GridColumn) => this.editing && !!options.allowEditing && !!options.dataField;

  /** The focus returns to the cell, unless the caller has another place for it. */
  finishEdit(goesOn = false) {
    const edit = this.edits.edit();
    if (!edit) return;
    this.edits.leaveEditor(goesOn); // editors tell their value when they lose the focus
    this.edits.end();
    if (edit.changed) this.tellEdit(edit);
  }

  cancelEdit() {
    this.edits.edit()?.undo();
    this.edits.leaveEditor();
    this.edits.end();
    // Or the next key would find the old editor, with the text that was just taken back.
    this.drawRows(this.current().row);
    paintFirst(this.zone);
  }

  private tellEdit({ data, column }: CellEdit<R>) {
    this.edited.emit({ data, column });
    this.countTotalsSoon();
  }

  protected readonly text = (key: string | undefined, ...args: unknown[]) => translator().translate(key, ...args);
  protected readonly number = (value: number) => translator().formatNumber(value, '#0');
}
