import { signal } from '@angular/core';

/** The selected rows by their keys. The selection spans the pages of a list. */
export class Selection<R> {
  private readonly selected = signal<ReadonlyMap<unknown, R>>(new Map());
  /** The row at which a range begins that is ended with Shift. */
  private anchor = 0;

  constructor(
    protected readonly keyOf: (row: R) => unknown,
    private readonly changed: () => void,
  ) {}

  rows = () => [...this.selected().values()];
  keys = () => [...this.selected().keys()];
  get size() {
    return this.selected().size;
  }
  has = (row: R) => this.selected().has(this.keyOf(row));

  set(rows: R[]) {
    const next = new Map(rows.map((row) => [this.keyOf(row), row]));
    const before = this.selected();
    if (next.size === before.size && [...next].every(([key, row]) => before.get(key) === row)) return;
    this.selected.set(next);
    this.changed();
  }

  toggle(rows: R[], on = !rows.every(this.has)) {
    const changed = new Set(rows.map(this.keyOf));
    const others = this.rows().filter((row) => !changed.has(this.keyOf(row)));
    this.set(on ? [...others, ...rows] : others);
  }

  /**
   * Selects by a click on a row where several can be selected: alone, or with Ctrl to the others, or with Shift up to
   * it.
   */
  pick(rows: R[], place: number, { ctrlKey, metaKey, shiftKey }: MouseEvent | KeyboardEvent) {
    if (shiftKey) {
      this.set(rows.slice(Math.min(this.anchor, place), Math.max(this.anchor, place) + 1));
      return;
    }
    this.anchor = place;
    if (ctrlKey || metaKey) this.toggle([rows[place]]);
    else this.set([rows[place]]);
  }

  /** Follows rows that were loaded anew: takes the fresh records and leaves out those that have gone. */
  keep(rows: R[]) {
    if (this.selected().size) this.set(rows.filter(this.has));
  }
}
