export const pageSize = 10;
/** Stands in the navigation for pages that are left out. */
export const gap = -1;

/** The pages of a statement that were loaded so far. Nobody tells how many there are: a full one may have a next. */
export class StatementPages<Line> {
  index = 0;
  lines: Line[] = [];
  hasMore = false;
  navigation: number[] = [];
  private readonly loaded = new Map<number, Line[]>();

  has(page: number): boolean {
    return this.loaded.has(page);
  }

  /** Shows a loaded page, or one that has just come. For an empty one the page before it stays, as the last. */
  show(page: number, lines: Line[] = this.loaded.get(page)!): void {
    this.loaded.set(page, lines);
    this.index = lines.length === 0 && page > 0 ? page - 1 : page;
    this.lines = this.loaded.get(this.index)!;
    this.hasMore = lines.length === pageSize;
    const count = [...this.loaded.values()].filter(({ length }) => length > 0).length;
    this.navigation = navigationPages(count, this.index);
  }

  /** Takes over a page that has been read again, while another may have been opened. */
  renew(page: number, lines: Line[]): void {
    if (page === this.index) this.show(page, lines);
    else this.loaded.set(page, lines);
  }
}

/**
 * The pages in the navigation: up to ten all; of more the first three, the last three and those around the current one.
 */
export function navigationPages(count: number, current: number): number[] {
  const all = Array.from({ length: count }, (_, page) => page);
  if (count <= 10) return all;
  const shown = all.filter((page) => page < 3 || page >= count - 3 || Math.abs(page - current) <= 1);
  return shown.flatMap((page, place) => (place > 0 && shown[place - 1] < page - 1 ? [gap, page] : [page]));
}
