import { computed, signal, untracked } from '@angular/core';
import { translator } from '@common/localization/translator';
import type { SummaryItem } from '../types';
import { findColumn, type GridColumn } from './grid-column';
import type { GridLayout } from './grid-layout';
import { addUp, type Total } from './summaries';

/** The row of totals, worked out over all rows that pass the filters. */
export class GridTotals<R> {
  readonly items = signal<SummaryItem<R>[]>([]);
  /** The totals below each column, by its id. */
  readonly below = signal<Record<string, Total[]>>({});
  readonly lines = computed(() => Math.max(0, ...Object.values(this.below()).map(({ length }) => length)));
  /** The column under which the name of the totals stands, where there is room for words. */
  readonly namePlace = computed(() => {
    const free = this.layout.shown().filter(({ id, options }) => options.dataField && !this.below()[id]);
    const roomy = free.find(({ type, options }) => type === 'string' && !(parseInt(String(options.width)) < 100));
    return (roomy ?? free[0])?.id;
  });
  /** The totals as a phone lists them: each with its column's name, those under a band in one line. */
  readonly named = computed(() => {
    const lines: { name: string; totals: (Total & { column: GridColumn<R> })[] }[] = [];
    for (const column of this.layout.shown()) {
      const { place } = column.options;
      const totals = (this.below()[column.id] ?? []).map((total) => ({ ...total, column }));
      const name = column.band ? translator().translate(column.band) : column.caption;
      const last = lines.at(-1);
      if (last && place === 'behind')
        last.totals.forEach((total, line) => (total.text += ` ${totals[line]?.text ?? ''}`));
      else if (last?.name === name) last.totals.push(...totals);
      else if (totals.length && column.holdsFigures) lines.push({ name, totals });
    }
    return lines;
  });
  private counts = 0;

  constructor(
    private readonly layout: GridLayout<R>,
    private readonly allRows: () => Promise<R[]>,
    private readonly isFiltered: () => boolean,
    private readonly counted: () => void,
  ) {}

  has(column: GridColumn<R>, type: SummaryItem['summaryType']) {
    return this.items().some((item) => item.summaryType === type && this.isOf(item, column));
  }

  /** Adds a total below a column; without a type all totals of the column go. */
  add(type: SummaryItem['summaryType'] | null, name: string) {
    const column = findColumn(this.layout.columns(), name);
    if (!column || (type && this.has(column, type))) return;
    this.items.update((items) =>
      type ? [...items, { column: column.id, summaryType: type }] : items.filter((item) => !this.isOf(item, column)),
    );
    this.count();
  }

  async count() {
    const count = ++this.counts;
    const items = untracked(this.items);
    if (!items.length) {
      if (untracked(this.lines)) this.below.set({});
      return;
    }
    const rows = await this.allRows().catch(() => null);
    if (count !== this.counts) return;
    this.below.set(rows ? addUp(rows, items, this.layout.columns(), untracked(this.isFiltered)) : {});
    this.counted();
  }

  isOf(item: SummaryItem<R>, column: GridColumn<R>) {
    return findColumn(this.layout.columns(), item.column) === column;
  }
}
