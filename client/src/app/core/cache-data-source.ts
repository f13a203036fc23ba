import type { Page } from '@common/filter';
import { dataSource } from '@kit/data/data-source';
import { arrayStore } from '@kit/data/stores';
import type { DataSource, Store } from '@kit/types';
import { createCustomStore, type SourceOptions } from './source-options';

/** The number of pages that are loaded at once. A list that ends within them is searched on the device from then on. */
const firstPages = 10;

/** The milliseconds for which a list counts as complete. */
const freshness = 3000;

/** The rows that the selects of one kind of record share. */
export class CacheDataSource<T> {
  private readonly keyColumn: string;
  private readonly pageSize: number;
  private readonly rows = new Map<unknown, T>();
  private readonly created: DataSource<T>[] = [];
  /**
   * The first answer. Everybody who asks meanwhile waits for it too; it is forgotten when it fails, so that the next
   * one asks again.
   */
  private first: Promise<void> | null = null;
  private answer: Page<T> | null = null;
  private askedAt = 0;
  private again: Promise<boolean> | null = null;

  constructor(
    private readonly options: SourceOptions<T>,
    /** Whether the server is asked at each search. Where that is known beforehand, no first rows are loaded. */
    public isLong = false,
  ) {
    this.keyColumn = options.keyColumn ?? 'id';
    this.pageSize = options.pageSize ?? 30;
  }

  async getDataSource(): Promise<DataSource<T>> {
    if (!this.isLong) await (this.first ??= this.loadFirst());
    const source = dataSource({
      store: this.isLong ? this.serverStore() : this.localStore(this.answer!.data),
      paginate: this.options.enablePaging ?? false,
      pageSize: this.pageSize,
      searchExpr: this.options.searchColumns,
    });
    this.created.push(source);
    return source;
  }

  addNewItem(row: T): void {
    if (!this.answer) return;
    arrayStore(this.answer.data, this.keyColumn).push([{ type: 'insert', data: row }]);
    this.remember(row);
  }

  async findByKey(key: unknown): Promise<T | undefined> {
    if (!this.rows.has(key)) {
      const row = await this.options.byKeyFunction?.(key);
      if (row) this.remember(row);
    }
    return this.rows.get(key);
  }

  dispose(): void {
    for (const source of this.created) source.dispose();
  }

  private get firstCount(): number {
    return firstPages * this.pageSize;
  }

  private async loadFirst(): Promise<void> {
    try {
      this.answer = await this.ask();
      this.answer.data.forEach((row) => this.remember(row));
      this.isLong = this.answer.totalCount! > this.firstCount;
    } catch (failure) {
      this.first = null;
      throw failure;
    }
  }

  private ask(): Promise<Page<T>> {
    this.askedAt = Date.now();
    const { customFilter: filter, customSort: sort, loadFunction } = this.options;
    return loadFunction({ filter, sort, requireTotalCount: true, take: this.firstCount });
  }

  /**
   * Searches the loaded rows. A search that finds nothing asks the server once more: somebody may have entered the
   * record a moment ago.
   */
  private localStore(rows: T[]): Store<T> {
    const store = arrayStore(rows, this.keyColumn);
    const load = store.load.bind(store);
    store.load = async (options, within) => {
      const page = await load({ ...options }, within);
      if (page.totalCount || !options.filter) return page;
      this.again ??= this.findNew().finally(() => (this.again = null));
      return (await this.again) ? load(options, within) : page;
    };
    return store;
  }

  /** Adds the records that have come since the list was loaded. Answers whether there are any. */
  private async findNew(): Promise<boolean> {
    if (Date.now() - this.askedAt < freshness) return false;
    // The user has been told of the failure, and the loaded rows can still be searched.
    const { data } = await this.ask().catch((): Page<T> => ({ data: [] }));
    const fresh = data.filter((row) => !this.rows.has((row as Record<string, unknown>)[this.keyColumn]));
    for (const row of fresh) this.addNewItem(row);
    return fresh.length > 0;
  }

  private serverStore(): Store<T> {
    return createCustomStore({ ...this.options, byKeyFunction: (key) => this.findByKey(key) });
  }

  private remember(row: T): void {
    this.rows.set((row as Record<string, unknown>)[this.keyColumn], row);
  }
}
