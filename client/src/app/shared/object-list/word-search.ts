import { isCondition, type Filter, type LoadOptions } from '@common/filter';
import { Utils } from '@core/utils';
import type { DataSource } from '@kit/types';

/**
 * Lets a search for "reza ali" find "Ali Reza": the main field must hold each word, in any order. Answers a function
 * that ends this.
 */
export function searchByWords<T>(source: DataSource<T>, field: string): () => void {
  return source.store().beforeLoad((options: LoadOptions) => {
    if (options.searchValue) {
      const words = Utils.createMainSearchFilter(field, options.searchValue, null);
      if (words) options.filter = options.filter?.length ? [options.filter, 'or', words] : [words];
    } else if (options.filter) {
      options.filter = replaced(options.filter, field);
    }
  });
}

/** The filter with the condition "field contains text" turned into one for each word. */
function replaced(filter: Filter, field: string): Filter {
  if (isCondition(filter)) {
    const [name, operation, text] = filter;
    if (name !== field || operation !== 'contains') return filter;
    return Utils.createMainSearchFilter(field, text, null) ?? filter;
  }
  return (filter as (Filter | string)[]).map((part) =>
    Array.isArray(part) ? replaced(part as Filter, field) : part,
  ) as Filter;
}
