import { Filter, joinFilters, LoadOptions, Page } from '@common/filter';
import type { DataSource, Store } from '../types';
import { arrayStore, isArrayStore, keyOf, watchRows } from './stores';

export interface DataSourceOptions<T> {
  store: Store<T>;
  /** Whether rows come by pages; off, every load brings all rows. */
  paginate?: boolean;
  pageSize?: number;
  requireTotalCount?: boolean;
  sort?: LoadOptions['sort'];
  filter?: Filter | null;
  searchExpr?: string[];
  /** Forgets the rows that the store holds of another one. */
  forget?(): void;
}

class StoreDataSource<T> implements DataSource<T> {
  paginate: boolean;

  private size: number;
  private index = 0;
  private order: LoadOptions['sort'];
  private own: Filter | null;
  private added: Filter | null = null;
  private addedWords: string[] = [];
  private text = '';
  private fields: string[];

  private rows: T[] = [];
  private count = -1;
  private summed: T | null = null;
  private failure: unknown = null;
  private last = false;
  /** The number of pages, from the current one on, that `loadMore` has strung together. */
  private pages = 1;

  /** The page that was loaded last, and what a list of the device had for the question: see `ask`. */
  private loaded = -1;
  private found: { asked: string; held: number; rows: T[] } | null = null;

  /** The load asked for in this turn: whoever asks again before it has left joins it. */
  private waiting: Promise<T[]> | null = null;
  private latest: Promise<T[]> = Promise.resolve([]);
  private loads = 0;
  private running = false;
  private used = false;
  private readonly listeners = new Set<() => void>();
  private readonly unwatch: () => void = () => {};

  constructor(private readonly options: DataSourceOptions<T>) {
    this.paginate = options.paginate ?? true;
    this.size = options.pageSize ?? 20;
    this.order = options.sort;
    this.own = options.filter ?? null;
    this.fields = options.searchExpr ?? [];
    if (isArrayStore(options.store)) {
      this.unwatch = watchRows(options.store.rows, () => {
        this.found = null;
        if (this.used) void this.load();
      });
    }
  }

  store = () => this.options.store;
  items = () => this.rows;
  totalCount = () => this.count;
  sums = () => this.summed;
  isLoading = () => this.running || this.waiting !== null;
  error = () => this.failure;
  isLastPage = () => this.last;
  forget = () => {
    this.found = null;
    this.options.forget?.();
  };

  pageSize(size?: number) {
    if (size !== undefined && size !== this.size) [this.size, this.pages] = [size, 1];
    return this.size;
  }

  pageIndex(index?: number, pages = 1) {
    if (index !== undefined) [this.index, this.pages] = [index, pages];
    return this.index;
  }

  sort(sort?: LoadOptions['sort']) {
    if (sort !== undefined) this.order = sort;
    return this.order;
  }

  filter(filter?: Filter | null) {
    if (filter !== undefined) this.own = filter;
    return this.own;
  }

  searchValue(text?: string) {
    return (this.text = text ?? this.text);
  }

  searchExpr(fields?: string[]) {
    return (this.fields = fields ?? this.fields);
  }

  narrow(filter: Filter | null, filteredBy: string[] = []) {
    this.added = filter;
    this.addedWords = filteredBy;
  }

  load() {
    return (this.waiting ??= this.latest = Promise.resolve().then(() => this.run(false)));
  }

  reload() {
    this.found = null;
    this.pageIndex(0);
    return this.load();
  }

  loadMore() {
    if (this.isLoading() || this.isLastPage()) return this.latest;
    return (this.waiting = this.latest = Promise.resolve().then(() => this.run(true)));
  }

  async loadAll() {
    const { skip, take, requireTotalCount, ...options } = this.loadOptions(false);
    return (await this.ask(options)).data;
  }

  drop(key: unknown) {
    const { store } = this.options;
    if (isArrayStore(store)) {
      store.push([{ type: 'remove', key }]);
      return;
    }
    const left = this.rows.filter((row) => keyOf(row, store.key) !== key);
    if (left.length === this.rows.length) return;
    if (this.count > 0) this.count -= this.rows.length - left.length;
    this.rows = left;
    this.tell();
  }

  onChange(listener: () => void) {
    this.listeners.add(listener);
    return () => void this.listeners.delete(listener);
  }

  dispose() {
    this.loads++;
    this.latest = Promise.resolve(this.rows);
    this.running = false;
    this.used = false;
    this.unwatch();
    this.listeners.clear();
  }

  private async run(more: boolean): Promise<T[]> {
    this.waiting = null;
    const load = ++this.loads;
    const overtaken = () => load !== this.loads;
    this.running = this.used = true;
    this.tell();
    try {
      let options = this.loadOptions(more);
      let page = await this.ask(options, more || this.index !== this.loaded);
      if (!overtaken() && !more && this.hasGone(page)) {
        this.index = Math.max(Math.ceil(page.totalCount! / this.size) - 1, 0);
        options = this.loadOptions(false);
        page = await this.ask(options);
      }
      if (overtaken()) return this.latest;
      this.loaded = this.index;
      this.rows = more ? [...this.rows, ...page.data] : page.data;
      this.pages += more ? 1 : 0;
      this.count = page.totalCount ?? -1;
      this.summed = (page.sums as T | undefined) ?? null;
      this.last = !this.paginate || (this.count >= 0 ? this.end() >= this.count : page.data.length < options.take!);
      this.failure = null;
    } catch (error) {
      if (overtaken()) return this.latest;
      this.failure = error;
      throw error;
    } finally {
      if (!overtaken()) {
        this.running = false;
        this.tell();
      }
    }
    return this.rows;
  }

  /** Whether the page lies behind the last row, since the rows on it were deleted. */
  private hasGone({ data, totalCount }: Page<T>) {
    return this.paginate && this.index > 0 && data.length === 0 && totalCount !== undefined;
  }

  /**
   * Asks the store. On the device rows are edited in place and may not fit the filter any more, so who turns the page goes
   * on in the rows that were found: else as many would be passed over as were edited.
   */
  private async ask(options: LoadOptions, goesOn = false): Promise<Page<T>> {
    const { store } = this.options;
    if (!isArrayStore(store)) return store.load(options);
    const { skip = 0, take, ...question } = options;
    if (!take) return store.load(options, this.own);
    const asked = JSON.stringify([question, this.own]);
    if (!goesOn || this.found?.asked !== asked || this.found.held !== store.rows.length) {
      const { data } = await store.load(question, this.own);
      this.found = { asked, held: store.rows.length, rows: data };
    }
    const { rows } = this.found;
    return { data: rows.slice(skip, skip + take), totalCount: rows.length };
  }

  /** The options are made anew for each load: stores and hooks may write into them. */
  private loadOptions(more: boolean): LoadOptions {
    const options: LoadOptions = {};
    if (this.paginate) {
      options.skip = more ? this.end() : this.index * this.size;
      // A list that has grown by further pages keeps its length when it is loaded again.
      options.take = more ? this.size : this.pages * this.size;
    }
    if (this.options.requireTotalCount) options.requireTotalCount = true;
    if (this.order?.length) options.sort = this.order.map((item) => ({ ...item }));

    const text = this.text.trim();
    const local = isArrayStore(this.options.store);
    const filter = local ? joinFilters(this.searchFilter(text), this.added) : joinFilters(this.own, this.added);
    if (filter?.length) options.filter = copy(filter);
    if (this.addedWords.length && !local) options.filteredBy = this.addedWords;
    if (text && !local) options.searchValue = text;
    return options;
  }

  /** The filter is always a list, so that a hook may join further conditions to it. */
  private searchFilter(text: string): Filter | null {
    if (!text || !this.fields.length) return null;
    return this.fields.flatMap((field, place) => [
      ...(place ? ['or' as const] : []),
      [field, 'contains', text] satisfies Filter,
    ]);
  }

  private end() {
    return this.index * this.size + this.rows.length;
  }

  private tell() {
    [...this.listeners].forEach((listener) => listener());
  }
}

function copy<F>(filter: F): F {
  return Array.isArray(filter) ? (filter.map(copy) as F) : filter;
}

export function dataSource<T>(options: DataSourceOptions<T>): DataSource<T> {
  return new StoreDataSource(options);
}

/** Makes a data source of what a control was given; a plain list has all its rows on one page. */
export function toDataSource<T>(
  source: DataSource<T> | T[],
  key = 'id',
  waits: ((row: T) => boolean) | null = null,
): DataSource<T> {
  return Array.isArray(source) ? dataSource({ store: arrayStore(source, key, waits), paginate: false }) : source;
}

/**
 * A data source over all rows of another one, which are loaded once and then searched, sorted and paged on the device.
 */
export function heldDataSource<T>(source: DataSource<T>): DataSource<T> {
  const store = arrayStore<T>([], source.store().key);
  const load = store.load.bind(store);
  let held: Promise<void> | null = null;
  const hold = async () => {
    const rows = await source.loadAll();
    store.rows.length = 0;
    for (const row of rows) store.rows.push(row);
  };
  store.load = async (options, within) => {
    held ??= hold();
    const asked = held;
    await asked.catch((error) => {
      if (held === asked) held = null;
      throw error;
    });
    return load(options, within);
  };
  return dataSource({ store, pageSize: source.pageSize(), forget: () => (held = null) });
}
