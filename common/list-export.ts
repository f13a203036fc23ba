import { anyFilter, joinFilters, type Filter, type FilterOperation, type SortItem } from './filter';

/** What a print or an export of a list is told of the list's filters and order. */
export interface ExportOptions {
  /** Each column's filter as one condition, which can't tell all that a column may look for. */
  filter: ExportCondition[];
  /** What the grid itself finds its rows by; null when all pass. It counts in place of the conditions. */
  gridFilter?: Filter | null;
  sort: SortItem[];
  /** The same filters in the words of the screen. */
  filteredBy?: string[];
}

/** One column's filter. "include" and "exclude" hold a list of values; `ValueArray` holds ranges, any of which fits. */
export interface ExportCondition {
  field: string;
  operation: FilterOperation | 'include' | 'exclude' | '';
  value?: unknown;
  ValueArray?: { s: unknown; e: unknown }[];
}

/** The filter that lets the same rows pass as the list shows. */
export function exportFilter(conditions: ExportCondition[]): Filter | null {
  return joinFilters(...conditions.map(toFilter));
}

function toFilter({ field, operation, value, ValueArray }: ExportCondition): Filter | null {
  if (ValueArray) {
    const ranges = ValueArray.map(({ s, e }): Filter => [[field, '>=', s], 'and', [field, '<=', e]]);
    return operation === 'exclude' ? not(anyFilter(ranges)) : anyFilter(ranges);
  }
  if (operation === 'include' || operation === 'exclude') {
    const values = anyFilter((value as unknown[]).map((one): Filter => [field, '=', one]));
    return operation === 'exclude' ? not(values) : values;
  }
  return [field, operation || (typeof value === 'string' ? 'contains' : '='), value];
}

const not = (filter: Filter | null): Filter | null => filter && ['!', filter];
