import type { Filter, SortItem } from '@common/filter';
import { heldDataSource, toDataSource } from '../data/data-source';
import { isArrayStore } from '../data/stores';
import type { DataSource } from '../types';

export interface SourceOptions<R> {
  keyField: string;
  serverSide: boolean;
  paginate: boolean;
  pageSize: number | null;
  filter: Filter | null;
  sort: SortItem[] | null;
  waits?: ((row: R) => boolean) | null;
}

/** The rows that a grid was given to show: a list of the page, a server that pages, or all its rows fetched once. */
export class GridSource<R> {
  readonly data: DataSource<R>;
  /** Whether the grid has made the data source itself, and so may page it as it likes. */
  readonly isOwn: boolean;
  private readonly stop: () => void;
  private sorted = false;
  private narrowed: Filter | null = null;

  constructor(given: DataSource<R> | R[], options: SourceOptions<R>, changed: () => void) {
    let data = toDataSource(given, options.keyField, options.waits);
    if (!options.serverSide && !isArrayStore(data.store())) data = heldDataSource(data);
    this.data = data;
    this.isOwn = data !== given;
    if (options.filter) data.filter(options.filter);
    if (options.sort) data.sort(options.sort);
    if (options.pageSize) data.pageSize(options.pageSize);
    if (this.isOwn) data.paginate = options.paginate;
    data.pageIndex(0);
    this.stop = data.onChange(changed);
  }

  release() {
    this.stop();
    if (this.isOwn) this.data.dispose();
  }

  /** Forgets the rows that the grid holds on the device; a page that holds them itself says when they are old. */
  forget() {
    if (this.isOwn) this.data.forget();
  }

  /** Loads the page. It never fails: the data source keeps the error, and the grid shows it in place of the rows. */
  async load(sort: SortItem[], filter: Filter | null, filteredBy: string[] = []) {
    if (sort.length || this.sorted) this.data.sort(sort);
    this.sorted = sort.length > 0;
    this.data.narrow((this.narrowed = filter), filteredBy);
    await this.data.load().catch(() => {});
  }

  get isLocal() {
    return isArrayStore(this.data.store());
  }

  /** The rows on the device, whatever the filters say. */
  get held(): R[] {
    const store = this.data.store();
    return isArrayStore(store) ? store.rows : [];
  }

  /**
   * A text that tells one set of filters from another, the page's own and its search included. It is empty when all
   * rows pass.
   */
  get filterSign(): string {
    const parts = [this.narrowed, this.data.filter(), this.data.searchValue().trim()];
    return parts.some((part) => part?.length) ? JSON.stringify(parts) : '';
  }

  get pages() {
    const { data } = this;
    return data.paginate
      ? { index: data.pageIndex(), size: data.pageSize(), total: data.totalCount(), last: data.isLastPage() }
      : null;
  }

  /** The page on which a row stands; null where only the server knows, or the filters hide it. */
  async pageOf(isWanted: (row: R) => boolean): Promise<number | null> {
    if (!this.data.paginate || !this.isLocal) return null;
    const place = (await this.data.loadAll()).findIndex(isWanted);
    return place < 0 ? null : Math.floor(place / this.data.pageSize());
  }
}
