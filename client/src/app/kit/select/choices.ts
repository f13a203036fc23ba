import { fold } from '@common/fold';
import { isArrayStore } from '@kit/data/stores';
import type { DataSource } from '@kit/types';

export interface Search<T> {
  /** The texts of a row in which a plain list is searched. */
  searchTexts(row: T): string[];
  /** Fields in which a data source searches; without them it keeps its own. */
  searchExpr: string | string[] | null;
  searchMode: 'contains' | 'startswith';
}

/** Rows of a plain list that are drawn at once; the next ones come with scrolling. */
const portion = 30;

/** What a select offers: a plain list, searched in its shown texts, or a data source that searches and pages itself. */
export class Choices<T> {
  private found: readonly T[] = [];
  private drawn = portion;
  private readonly source: readonly T[] | DataSource<T>;
  /** The select has not been given its items yet. */
  readonly awaited: boolean;

  constructor(source: readonly T[] | DataSource<T> | null | undefined) {
    this.source = source ?? [];
    this.awaited = !source;
    if (isList(this.source)) this.found = this.source;
  }

  get rows(): readonly T[] {
    return isList(this.source) ? this.found.slice(0, this.drawn) : this.source.items();
  }

  /** How many rows are at hand: others may have joined the list since. */
  get count(): number {
    return (isList(this.source) ? this.source : this.source.items()).length;
  }

  /** Whether a search needs no server. */
  get isLocal(): boolean {
    return isList(this.source) || isArrayStore(this.source.store());
  }

  /** Finds the rows that hold every word of the text; all rows for an empty one. */
  async search(text: string, editor: Search<T>) {
    const { source } = this;
    if (!isList(source)) {
      if (editor.searchExpr) source.searchExpr([editor.searchExpr].flat());
      source.searchValue(text);
      await source.reload();
      return;
    }
    const sought = fold(text).trim();
    const words = sought.split(/\s+/);
    const fits = (found: string) =>
      editor.searchMode === 'startswith' ? found.startsWith(sought) : words.every((word) => found.includes(word));
    this.drawn = portion;
    this.found = sought ? source.filter((row) => editor.searchTexts(row).map(fold).some(fits)) : source;
  }

  async more() {
    if (isList(this.source)) this.drawn += portion;
    else await this.source.loadMore();
  }

  /** The row that has this value, asked of the store only when it isn't at hand. */
  async find(value: unknown, read: (row: T) => unknown): Promise<T | undefined> {
    const { source } = this;
    const here = (isList(source) ? source : source.items()).find((row) => read(row) === value);
    return here ?? (isList(source) || !value ? undefined : source.store().byKey(value));
  }
}

function isList<T>(source: readonly T[] | DataSource<T>): source is readonly T[] {
  return Array.isArray(source);
}
