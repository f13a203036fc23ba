import { fieldValue, Filter, filterTest, LoadOptions, Page, sortRows } from '@common/filter';
import { nearestFirst } from '@common/nearness';
import type { ArrayStore, Store, StoreChange } from '../types';

export interface CustomStoreOptions<T> {
  /** The key field, "id" unless told otherwise. */
  key?: string;
  /** Loads rows. It may change the options in place; a plain list is taken for all there is. */
  load: (options: LoadOptions) => Promise<Page<T> | T[]>;
  byKey?: (key: any) => Promise<T | undefined>;
  remove?: (key: any) => Promise<unknown>;
}

type Hook = (options: LoadOptions) => void;

class Hooks {
  private readonly hooks = new Set<Hook>();

  readonly beforeLoad = (hook: Hook) => {
    this.hooks.add(hook);
    return () => void this.hooks.delete(hook);
  };

  protected runHooks(options: LoadOptions) {
    this.hooks.forEach((hook) => hook(options));
  }
}

class FunctionStore<T> extends Hooks implements Store<T> {
  readonly key: string;

  constructor(private readonly options: CustomStoreOptions<T>) {
    super();
    this.key = options.key ?? 'id';
  }

  async load(options: LoadOptions) {
    this.runHooks(options);
    const answer = await this.options.load(options);
    return Array.isArray(answer) ? { data: answer, totalCount: answer.length } : answer;
  }

  async byKey(key: unknown) {
    return this.options.byKey?.(key);
  }

  async remove(key: unknown) {
    await this.options.remove?.(key);
  }
}

/** The listeners of each list: several stores may stand over the same one. */
const watchers = new WeakMap<readonly unknown[], Set<() => void>>();

/**
 * Tells the listener of rows that any store puts into or takes from the list. Returns a function that stops listening.
 */
export function watchRows(rows: readonly unknown[], listener: () => void): () => void {
  const listeners = watchers.get(rows) ?? new Set();
  watchers.set(rows, listeners.add(listener));
  return () => void listeners.delete(listener);
}

class ListStore<T> extends Hooks implements ArrayStore<T> {
  constructor(
    readonly rows: T[],
    readonly key: string,
    private readonly waits: ((row: T) => boolean) | null,
  ) {
    super();
  }

  async load(options: LoadOptions, within?: Filter | null): Promise<Page<T>> {
    this.runHooks(options);
    const [inside, found] = [filterTest(within), filterTest(options.filter)];
    const sorted = sortRows(
      this.rows.filter((row) => inside(row) && found(row)),
      options.sort,
    );
    const { waits } = this;
    if (waits && options.sort?.length) sorted.sort((a, b) => Number(waits(a)) - Number(waits(b)));
    const rows = nearestFirst(sorted, options.sought);
    const start = options.skip ?? 0;
    return { data: rows.slice(start, options.take ? start + options.take : undefined), totalCount: rows.length };
  }

  async byKey(key: unknown) {
    return this.rows[this.place(key)];
  }

  async remove(key: unknown) {
    this.push([{ type: 'remove', key }]);
  }

  push(changes: StoreChange<T>[]) {
    for (const { type, data, key } of changes) {
      const place = type === 'insert' ? -1 : this.place(key ?? keyOf(data, this.key));
      if (type === 'insert') this.rows.push(data!);
      else if (place >= 0 && type === 'remove') this.rows.splice(place, 1);
      else if (place >= 0) Object.assign(this.rows[place] as object, data);
    }
    watchers.get(this.rows)?.forEach((listener) => listener());
  }

  private place(key: unknown) {
    return this.rows.findIndex((row) => keyOf(row, this.key) === key);
  }
}

/** A row's key; without a key field the row itself. */
export function keyOf(row: unknown, key: string): unknown {
  return key ? fieldValue(row, key) : row;
}

/** A store that asks functions of the page, which mostly ask the server. */
export function customStore<T>(options: CustomStoreOptions<T>): Store<T> {
  return new FunctionStore(options);
}

/**
 * A store over the caller's own list; every store over the same list sees what one of them changes. Rows that still wait to
 * be written in stay last under any sorting.
 */
export function arrayStore<T>(rows: T[], key = 'id', waits: ((row: T) => boolean) | null = null): ArrayStore<T> {
  return new ListStore(rows, key, waits);
}

export function isArrayStore<T>(store: Store<T>): store is ArrayStore<T> {
  return store instanceof ListStore;
}
