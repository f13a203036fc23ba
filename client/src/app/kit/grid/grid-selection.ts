import { Selection } from '../data/selection';
import type { GridSource } from './grid-source';

/** The ticked rows of a grid, over its pages and through changes of its filters. */
export class GridSelection<R> extends Selection<R> {
  /** Whether ticks are gathered over several searches, as where records are picked: filters leave them alone. */
  gathers = false;
  /** Resolves when the rows that were asked for are there, and those that "select all" or a filter ticks among them. */
  settled: Promise<void> = Promise.resolve();
  private rowsCame: (() => void) | null = null;
  private filterSign = '';

  /** Tells whether other rows are on their way. Until they have come, nobody can mean them or know what a filter hides. */
  awaitRows(areComing: boolean) {
    if (areComing === !!this.rowsCame) return;
    this.rowsCame?.();
    this.rowsCame = null;
    if (!areComing) return;
    const coming = new Promise<void>((come) => (this.rowsCame = come));
    this.settled = this.settled.then(() => coming);
  }

  /** The ticked rows, once nothing more is on its way that may change them. */
  async settledRows(): Promise<R[]> {
    const { settled } = this;
    await settled;
    return settled === this.settled ? this.rows() : this.settledRows();
  }

  /** Whether all, none or (null) some of the rows shown are selected. */
  stateOf(shown: R[]): boolean | null {
    const count = shown.filter(this.has).length;
    return count > 0 && count === shown.length ? true : this.size > 0 ? null : false;
  }

  /** Whether rows have a tick that aren't shown, for they are on other pages or hidden by a filter. */
  reachesBeyond(shown: R[]): boolean {
    return this.size > shown.filter(this.has).length;
  }

  /**
   * Ticks all rows that pass the filters, over all pages. When all shown have a tick it takes all away, or those of this
   * search where they are gathered.
   */
  toggleAll({ data }: GridSource<R>, shown: R[]) {
    const ticks = !this.stateOf(shown);
    if (!ticks && !this.gathers) return this.set([]);
    const here = new Set(shown.map(this.keyOf));
    const changed = shown.filter((row) => this.has(row) !== ticks);
    this.toggle(shown, ticks);
    const isWhole = data.items().length === data.totalCount();
    const found = isWhole ? data.items() : data.loadAll().catch(() => null);
    this.settled = this.settled.then(async () => {
      const rows = await found;
      // Without the others, a page of ticks would pass for all rows.
      if (!rows) return this.toggle(changed, !ticks);
      const all = rows.filter((row) => this.has(row) === ticks || !here.has(this.keyOf(row)));
      if (this.gathers) this.toggle(all, ticks);
      else this.set(all);
    });
  }

  /**
   * Follows the filter after each load: no command may take a row that a new filter hides. Of the ticked rows only those
   * on the page stay at once; the others are back when they are known to be found.
   */
  async followFilter(source: GridSource<R>) {
    const before = this.filterSign;
    this.filterSign = source.filterSign;
    if (this.gathers || !this.filterSign || this.filterSign === before) return;
    const ticked = this.rows();
    this.keep(source.data.error() ? [] : source.data.items());
    if (this.size === ticked.length) return;
    const [sign, kept] = [this.filterSign, this.keys().join()];
    const all = source.data.loadAll().catch(() => []);
    await (this.settled = this.settled.then(async () => {
      const found = new Set((await all).map(this.keyOf));
      // Somebody may have ticked something else meanwhile.
      if (sign === this.filterSign && kept === this.keys().join())
        this.set(ticked.filter((row) => found.has(this.keyOf(row))));
    }));
  }

  /** Takes the fresh records, and leaves out those that have gone or can't be seen to be there. */
  async renew(source: GridSource<R>) {
    if (!this.size) return;
    const shown = source.data.items();
    const here = new Set(shown.map(this.keyOf));
    const isWhole = this.keys().every((key) => here.has(key));
    const read = isWhole ? shown : source.data.loadAll().catch(() => shown);
    await (this.settled = this.settled.then(async () => {
      const fresh = new Map((await read).map((row) => [this.keyOf(row), row]));
      this.set(this.rows().flatMap((row) => fresh.get(this.keyOf(row)) ?? (this.gathers ? row : [])));
    }));
  }
}
