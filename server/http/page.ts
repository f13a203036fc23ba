import { FilterError, filterTest, sortRows, type Filter, type Page, type SortItem } from '../../common/filter';
import { Refusal } from './refusal';

interface Asked {
  filter?: unknown;
  sort?: SortItem[] | null;
  skip?: number | null;
  take?: number | null;
}

/** Runs `work`, which reads a filter or sort. One that doesn't follow the grammar, or names no field, is refused. */
export function readingFilter<T>(work: () => T): T {
  try {
    return work();
  } catch (error) {
    if (error instanceof FilterError) throw new Refusal('Invalid-Filter');
    throw error;
  }
}

/** One page of rows that are few enough to be held in memory. */
export function pageOf<T>(rows: T[], { filter, sort, skip, take }: Asked): Page<T> {
  return readingFilter(() => {
    const found = sortRows(rows.filter(filterTest(filter as Filter)), sort);
    const start = skip ?? 0;
    return { data: found.slice(start, start + (take ?? found.length)), totalCount: found.length };
  });
}
