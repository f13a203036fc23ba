import { foldToSeek } from '@common/fold';
import { holding } from '@common/nearness';
import { isArrayStore } from '@kit/data/stores';
import type { DataSource } from '@kit/types';

export interface Search<T> {
  /** The texts of a row in which a plain list is searched. */
  searchTexts(row: T): string[];
  /** The fields in which a data source searches; without them it keeps its own. */
  searchExpr: string | string[] | null;
  searchMode: 'contains' | 'startswith';
}

/** The number of rows of a plain list that are drawn at once; the next ones come with scrolling. */
const portion = 30;

/**
 * The rows that a select offers: those of a plain list, searched in its shown texts, or of a data source that searches
 * and pages itself.
 */
export class Choices<T> {
  private found: readonly T[] = [];
  private drawn = portion;
  private readonly source: readonly T[] | DataSource<T>;
  /** Whether the select has not been given its items yet. */
  readonly awaited: boolean;

  constructor(source: readonly T[] | DataSource<T> | null | undefined) {
    this.source = source ?? [];
    this.awaited = !source;
    if (isList(this.source)) this.found = this.source;
  }

  get rows(): readonly T[] {
    return isList(this.source) ? this.found.slice(0, this.drawn) : this.source.items();
  }

  /** The number of rows at hand: others may have joined the list since. */
  get count(): number {
    return (isList(this.source) ? this.source : this.source.items()).length;
  }

  /** Whether a search needs no server. */
  get isLocal(): boolean {
    return isList(this.source) || isArrayStore(this.source.store());
  }

  /** Finds the rows that hold every word of the text; all rows for an empty one. At least `count` are drawn at once. */
  async search(text: string, editor: Search<T>, count = 0) {
    const { source } = this;
    if (!isList(source)) {
      if (editor.searchExpr) source.searchExpr([editor.searchExpr].flat());
      source.searchValue(text);
      source.pageIndex(0, Math.max(Math.ceil(count / source.pageSize()), 1));
      await source.load();
      return;
    }
    const sought = foldToSeek(text).trim();
    const fits =
      editor.searchMode === 'startswith' ? (found: string) => foldToSeek(found).startsWith(sought) : holding(text);
    this.drawn = Math.max(count, portion);
    if (!sought) {
      this.found = source;
      return;
    }
    const found = source.flatMap((row) => {
      const fitting = editor.searchTexts(row).filter(fits);
      return fitting.length ? { row, distance: Math.min(...fitting.map((shown) => distance(shown, text))) } : [];
    });
    this.found = found.sort((a, b) => a.distance - b.distance).map(({ row }) => row);
  }

  async more() {
    if (isList(this.source)) this.drawn += portion;
    else await this.source.loadMore();
  }

  /** Finds the row that has this value; the store is asked only when the row isn't at hand. */
  async find(value: unknown, read: (row: T) => unknown): Promise<T | undefined> {
    const { source } = this;
    const here = (isList(source) ? source : source.items()).find((row) => read(row) === value);
    return here ?? (isList(source) || !value ? undefined : source.store().byKey(value));
  }
}

/**
 * The distance of a found text from what was typed. A whole word comes before the beginning of one, and that before the
 * middle; the same letters before similar ones («ریال», «رئال»), and the first words before later ones.
 */
function distance(found: string, typed: string): number {
  const sought = typed.trim().toLowerCase();
  const ways = [
    [found.toLowerCase(), `${sought} `],
    [foldToSeek(found), `${foldToSeek(sought)} `],
    [foldToSeek(found), foldToSeek(sought)],
  ];
  const places = ways.map(([whole, start]) => ` ${whole} `.indexOf(` ${start}`));
  const way = places.findIndex((place) => place >= 0);
  return way < 0 ? Infinity : way * 1000 + found.slice(0, places[way]).split(' ').length;
}

function isList<T>(source: readonly T[] | DataSource<T>): source is readonly T[] {
  return Array.isArray(source);
}
