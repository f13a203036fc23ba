import { computed, signal, untracked } from '@angular/core';
import type { SummaryItem } from '../types';
import { findColumn, type GridColumn } from './grid-column';
import type { GridLayout } from './grid-layout';
import { addUp } from './summaries';

/** The row of totals: which there are, and what they come to over all rows that pass the filters. */
export class GridTotals<R> {
  items: SummaryItem<R>[] = [];
  /** The texts below each column, by its id. */
  readonly texts = signal<Record<string, string[]>>({});
  readonly lines = computed(() => Math.max(0, ...Object.values(this.texts()).map(({ length }) => length)));
  /** The column under which the name of the totals stands: where there is room for words. */
  readonly namePlace = computed(() => {
    const free = this.layout.shown().filter(({ id, options }) => options.dataField && !this.texts()[id]);
    const roomy = free.find(({ type, options }) => type === 'string' && !(parseInt(String(options.width)) < 100));
    return (roomy ?? free[0])?.id;
  });
  private counts = 0;

  constructor(
    private readonly layout: GridLayout<R>,
    private readonly allRows: () => Promise<R[]>,
    private readonly counted: () => void,
  ) {}

  has(column: GridColumn<R>, type: SummaryItem['summaryType']) {
    return this.items.some((item) => item.summaryType === type && this.isOf(item, column));
  }

  /** Adds a total below a column; without a type all its totals go. */
  add(type: SummaryItem['summaryType'] | null, name: string) {
    const column = findColumn(this.layout.columns(), name);
    if (!column || (type && this.has(column, type))) return;
    this.items = type
      ? [...this.items, { column: column.id, summaryType: type }]
      : this.items.filter((item) => !this.isOf(item, column));
    this.count();
  }

  async count() {
    const count = ++this.counts;
    if (!this.items.length) {
      if (untracked(this.lines)) this.texts.set({});
      return;
    }
    const rows = await this.allRows().catch(() => null);
    if (count !== this.counts) return;
    this.texts.set(rows ? addUp(rows, this.items, this.layout.columns()) : {});
    this.counted();
  }

  private isOf(item: SummaryItem<R>, column: GridColumn<R>) {
    return findColumn(this.layout.columns(), item.column) === column;
  }
}
