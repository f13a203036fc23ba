import { joinFilters, type Filter, type LoadOptions, type Page } from '@common/filter';
import { customStore } from '@kit/data/stores';
import type { Store } from '@kit/types';

/** The way to get rows from the server, and the choice of them. */
export interface SourceOptions<T> {
  keyColumn?: string;
  loadFunction: (options: LoadOptions) => Promise<Page<T>>;
  byKeyFunction?: (key: any) => Promise<T | undefined>;
  removeFunction?: (key: any) => Promise<unknown>;
  /** The fields that are searched; those of linked records are dotted. */
  searchColumns?: string[];
  /** The page's own filter. Only here it stands whatever the user searches. */
  customFilter?: Filter | null;
  customSort?: LoadOptions['sort'];
  enablePaging?: boolean;
  pageSize?: number;
}

export function createCustomStore<T>(source: SourceOptions<T>): Store<T> {
  return customStore<T>({
    key: source.keyColumn,
    load: (options) => source.loadFunction(complete(options, source)),
    byKey: source.byKeyFunction,
    remove: source.removeFunction,
  });
}

/** Turns the search text into conditions and adds what the page asks for. */
function complete<T>({ searchValue, ...options }: LoadOptions, source: SourceOptions<T>): LoadOptions {
  let filter = options.filter;
  if (searchValue) {
    // A filter that is there already came from a further way to search, such as by each word of a name: either may
    // match.
    const ways: Filter[] = (source.searchColumns ?? []).map((column) => [column, 'contains', searchValue]);
    if (filter?.length) ways.unshift(filter);
    filter = ways.flatMap((way, place) => (place ? ['or' as const, way] : [way]));
  }
  filter = joinFilters(source.customFilter, filter);
  return { ...options, filter, sort: [...(options.sort ?? []), ...(source.customSort ?? [])] };
}
