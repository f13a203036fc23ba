import { Directive, inject, Input, OnChanges, OnDestroy, OnInit } from '@angular/core';
import type { Filter, SortItem } from '@common/filter';
import type { GridState, SummaryItem } from '../types';
import { GridComponent } from './grid.component';

/** What pages say about their grids; what they leave out stands here. */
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
  /** The data source pages, sorts and filters; else all rows are loaded once and the grid does it. */
  serverSide = false;
  key = 'id';
  /** The grid starts with these. */
  filter: Filter | null = null;
  sort: SortItem[] | null = null;
  /** The layout that the user makes of the grid is kept on the device under this name. */
  stateKey = '';
}

const saveDelay = 500;

/** `<lg-grid [settings]="{ stateKey: 'grid-ledger-v1', showPager: true }">`: the grid of list and report pages. */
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

  /** Filters stay out: a list that opens with rows missing misleads. */
  private save() {
    clearTimeout(this.timer);
    this.timer = 0;
    const { columns, ...state } = this.grid.state();
    const kept = columns.map(({ filterValue, selectedFilterOperation, filterValues, filterType, ...column }) => column);
    localStorage.setItem(this.storageKey, JSON.stringify({ ...state, pageIndex: 0, columns: kept }));
  }
}
