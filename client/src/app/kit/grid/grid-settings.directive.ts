import { Directive, inject, Input, OnChanges, OnDestroy, OnInit } from '@angular/core';
import type { Filter, SortItem } from '@common/filter';
import type { GridState, SummaryItem } from '../types';
import { GridComponent } from './grid.component';

/** The options of a page's grid, with the values that hold where the page leaves them out. */
export class GridOptions {
  showRowNumber = true;
  allowSort = true;
  allowFilter = true;
  allowSummary = true;
  summaries: (Omit<SummaryItem, 'summaryType'> & { type: SummaryItem['summaryType'] })[] = [];
  showFilterRow = true;
  showHeaderFilter = true;
  showContextMenu = true;
  showPager = false;
  pageSize = 10;
  /** Whether the data source pages, sorts and filters; else all rows are loaded once and the grid does it. */
  serverSide = false;
  key = 'id';
  /** The filter with which the grid starts; the sorting follows. */
  filter: Filter | null = null;
  sort: SortItem[] | null = null;
  /** The name under which the device keeps the layout that the user makes of the grid. */
  stateKey = '';
}

const saveDelay = 500;

/**
 * Sets up the grid of list and report pages: `<lg-grid [settings]="{ stateKey: 'grid-ledger-v1', showPager: true }">`.
 */
@Directive({ selector: 'lg-grid[settings]' })
export class GridSettingsDirective implements OnChanges, OnInit, OnDestroy {
  @Input({ required: true }) settings!: Partial<GridOptions>;

  private readonly grid = inject(GridComponent);
  private readonly changes = this.grid.layoutChange.subscribe(() => this.saveSoon());
  private timer = 0;

  ngOnChanges() {
    const settings = { ...new GridOptions(), ...this.settings };
    this.grid.configure({
      showRowNumber: settings.showRowNumber,
      sorting: settings.allowSort ? 'multiple' : 'none',
      showFilterRow: settings.showFilterRow && settings.allowFilter,
      showHeaderFilter: settings.showHeaderFilter && settings.allowFilter,
      showColumnMenu: settings.showContextMenu,
      allowSummary: settings.allowSummary,
      summaries: settings.summaries.map(({ type, ...item }) => ({ ...item, summaryType: type })),
      pager: settings.showPager,
      pageSize: settings.pageSize,
      serverSide: settings.serverSide,
      keyField: settings.key,
      startFilter: settings.filter,
      startSort: settings.sort,
    });
  }

  ngOnInit() {
    const kept = this.storageKey && localStorage.getItem(this.storageKey);
    if (!kept) return;
    try {
      this.grid.restore(JSON.parse(kept) as GridState);
    } catch {
      // What an older version or another program has left there is no layout.
      localStorage.removeItem(this.storageKey);
    }
  }

  ngOnDestroy() {
    this.changes.unsubscribe();
    if (this.timer) this.save();
  }

  private get storageKey() {
    return this.settings.stateKey ? `${this.settings.stateKey}-v2` : '';
  }

  private saveSoon() {
    clearTimeout(this.timer);
    if (this.storageKey) this.timer = window.setTimeout(() => this.save(), saveDelay);
  }

  /** Keeps the layout without the filters: a list that opens with rows missing misleads. */
  private save() {
    clearTimeout(this.timer);
    this.timer = 0;
    const { columns, ...state } = this.grid.state();
    const kept = columns.map(({ filterValue, selectedFilterOperation, filterValues, filterType, ...column }) => column);
    localStorage.setItem(this.storageKey, JSON.stringify({ ...state, pageIndex: 0, columns: kept }));
  }
}
