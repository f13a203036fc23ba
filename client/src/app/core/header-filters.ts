import type { CategoryType } from '@common/enums';
import { anyFilter, type FilterCondition } from '@common/filter';
import {
  getFullYearLocal,
  getMonthNames,
  getQuarterNames,
  LocalDate,
  localizeDate,
} from '@common/localization/local-date';
import { translator } from '@common/localization/translator';
import type { FilterExpression, HeaderFilter, HeaderFilterNode } from '@kit/types';
import { firstValueFrom, forkJoin, type Observable } from 'rxjs';
import { fileSize } from './file-size';
import type { Business } from './models/business';
import type { Category } from './models/category';
import type { FinancialYear } from './models/financial-year';

/*
 * Header filters whose entries stand for more than one value: a month, a size, a category with all below it. The
 * column's own filter function says what a chosen entry means, to the list and to its prints and exports.
 */

const marked = (dataSource: HeaderFilter['dataSource']): HeaderFilter => ({ groupInterval: ['a', 'b'], dataSource });

/** The filter of columns with entries of the form {s, e}: the first and the last value that fit. */
export function rangeFilter(field: string): FilterExpression {
  return (value, _operation, target) => {
    if (target === 'customLoadOptions') return { field, operation: 'between', ValueArray: [value] };
    if (target === 'headerFilter') return [[field, '>=', value.s], 'and', [field, '<=', value.e]];
    return undefined;
  };
}

/**
 * A filter with years and their months, or with quarters and these with months, as far as they meet the time from start
 * to end.
 */
function dateFilter(business: Business, start: Date, end: Date, quarters = false): HeaderFilter {
  localizeDate(business.calendar);
  const node = (text: string, s: Date, e: Date, items?: HeaderFilterNode[]): HeaderFilterNode => ({
    text,
    value: { s, e },
    ...(items && { items: items.filter(({ value }) => meets(value as { s: Date; e: Date })) }),
  });
  const meets = ({ s, e }: { s: Date; e: Date }) => e >= start && s <= end;
  const months = (year: number, from: number, to: number) =>
    getMonthNames('wide')
      .map((name, month) => node(name, LocalDate(year, month, 1), LocalDate(year, month + 1, 0)))
      .slice(from, to);
  const yearNode = (year: number) => {
    const items = quarters
      ? getQuarterNames('wide').map((name, quarter) => {
          const first = quarter * 3;
          return node(name, LocalDate(year, first, 1), LocalDate(year, first + 3, 0), months(year, first, first + 3));
        })
      : months(year, 0, 12);
    return node(translator().convertDigits(String(year)), LocalDate(year, 0, 1), LocalDate(year + 1, 0, 0), items);
  };
  const firstYear = getFullYearLocal(start);
  return marked(Array.from({ length: getFullYearLocal(end) - firstYear + 1 }, (_, n) => yearNode(firstYear + n)));
}

/** The time that a filter offers: the financial year, or else from five years ago to the end of this year. */
function span(business: Business, year?: FinancialYear | null): [start: Date, end: Date] {
  if (year) return [year.startDate, year.endDate];
  localizeDate(business.calendar);
  const current = getFullYearLocal(new Date());
  return [LocalDate(current - 5, 0, 1), LocalDate(current + 1, 0, 0)];
}

export function createDateHeaderFilter(business: Business, year?: FinancialYear | null): HeaderFilter {
  return dateFilter(business, ...span(business, year));
}

/** A filter for days on which something is due: they lie long before and after the year in whose books it stands. */
export function createDueDateHeaderFilter(business: Business, year: FinancialYear): HeaderFilter {
  localizeDate(business.calendar);
  const [first, last] = [year.startDate, year.endDate].map(getFullYearLocal);
  return dateFilter(business, LocalDate(first - 1, 0, 1), LocalDate(last + 6, 0, 0));
}

/** A filter from the first to the last of the dates; those of 1900 and before stand for "no date". */
export function createDateHeaderFilter2(business: Business, dates: Date[]): HeaderFilter {
  const times = dates.filter((date) => date.getFullYear() > 1900).map((date) => date.getTime());
  if (!times.length) return marked([]);
  const [start, end] = [Math.min(...times), Math.max(...times)].map((time) => new Date(time));
  return dateFilter(business, start, end);
}

export function createDateHeaderFilter3(business: Business, year?: FinancialYear | null): HeaderFilter {
  return dateFilter(business, ...span(business, year), true);
}

const kilobyte = 1024;
const megabyte = 1024 * kilobyte;

export function createSizeHeaderFilter(): HeaderFilter {
  const bounds = [0, 100 * kilobyte, 500 * kilobyte, megabyte, 5 * megabyte, 1000 * megabyte + 1];
  const size = fileSize;
  return marked(
    bounds.slice(1).map((end, place) => {
      const start = bounds[place];
      const text =
        place === 0
          ? translator().translate('LessThan', size(end))
          : end === bounds.at(-1)
            ? translator().translate('GreaterThan', size(start))
            : translator().translate('Between', size(start), size(end));
      return { text, value: { s: start, e: end - 1 } };
    }),
  );
}

interface Categories {
  list(business: Business, year: FinancialYear, type: CategoryType): Observable<Category[]>;
}

/** A filter with the trees of one or more kinds of category; a chosen category stands for all below it, too. */
export function categoryHeaderFilter(
  types: CategoryType[],
  field: string,
  service: Categories,
  business: Business,
  year: FinancialYear,
): { headerFilter: HeaderFilter; calcFilterExpression: FilterExpression } {
  const nodes = new Map<unknown, HeaderFilterNode>();
  let loading: Promise<HeaderFilterNode[]> | null = null;

  const load = async () => {
    const lists = await firstValueFrom(forkJoin(types.map((type) => service.list(business, year, type))));
    for (const { id, name } of lists.flat()) {
      nodes.set(id, { text: translator().convertDigits(name), value: id, items: [] });
    }
    for (const { id, parentId } of lists.flat()) nodes.get(parentId)?.items!.push(nodes.get(id)!);
    return lists.flat().flatMap(({ id, parentId }) => (nodes.has(parentId) ? [] : [nodes.get(id)!]));
  };
  const idsBelow = (id: unknown): unknown[] => [
    id,
    ...(nodes.get(id)?.items ?? []).flatMap((child) => idsBelow(child.value)),
  ];

  return {
    headerFilter: marked({
      load: () => (loading ??= load().catch((failure) => ((loading = null), Promise.reject(failure)))),
    }),
    calcFilterExpression: (id, _operation, target) => {
      const ids = id ? idsBelow(id) : [];
      if (target === 'customLoadOptions') return { col: field, ids };
      if (target === 'headerFilter') return anyFilter(ids.map((one): FilterCondition => [field, '=', one]));
      return undefined;
    },
  };
}
