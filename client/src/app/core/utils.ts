import { anyField, fieldValue, joinFilters, type Filter, type FilterOperation } from '@common/filter';
import { translator, type NumberFormat } from '@common/localization/translator';
import { wordsOf } from '@common/fold';
import type { FilterTarget } from '@kit/types';
import { concatMap, defer, EMPTY, from, merge, Subject, takeUntil, type Observable } from 'rxjs';
import { DateHelper } from './date-helper';
import { getGridLoadOptions } from './grid-load-options';
import * as headerFilters from './header-filters';
import type { Business } from './models/business';
import { deepClone } from './models/model';
import { newRandomId } from './random-id';

/** Small helpers that every area uses. */
export class Utils {
  static readonly deepClone = deepClone;
  static readonly newRandomId = newRandomId;

  static readonly getGridLoadOptions = getGridLoadOptions;
  static readonly categoryHeaderFilter = headerFilters.categoryHeaderFilter;
  static readonly createDateHeaderFilter = headerFilters.createDateHeaderFilter;
  static readonly createDateHeaderFilter2 = headerFilters.createDateHeaderFilter2;
  static readonly createDateHeaderFilter3 = headerFilters.createDateHeaderFilter3;
  static readonly createDueDateHeaderFilter = headerFilters.createDueDateHeaderFilter;
  static readonly calcDateHeaderFilter = headerFilters.rangeFilter;
  static readonly createSizeHeaderFilter = headerFilters.createSizeHeaderFilter;
  static readonly calcSizeHeaderFilter = headerFilters.rangeFilter;

  /** The number that a value holds or spells, in either language's digits; else the default. */
  static toNumber<T>(value: unknown, otherwise: T): number | T {
    const number = typeof value === 'number' ? value : translator().parseNumber(String(value ?? ''));
    return number !== null && Number.isFinite(number) ? number : otherwise;
  }

  static getOrigin(): string {
    return location.origin;
  }

  static getGridCurrencyFormat({ currency, currencyPrecision }: Business): NumberFormat {
    return { type: 'currency', currency, precision: currencyPrecision };
  }

  static getGridNumberFormat(): NumberFormat {
    return '#,##0.####';
  }

  /** Reads a nested field: "product.name". */
  static readonly parseValue = fieldValue;

  static setValue(target: any, path: string, value: unknown): void {
    const names = path.split('.');
    const last = names.pop()!;
    const holder = names.reduce((part, name) => part?.[name], target);
    if (holder) Reflect.set(holder, last, value); // A computed field can't be written and stays what it is.
  }

  static splitArray<T>(list: readonly T[], size: number): T[][] {
    return Array.from({ length: Math.ceil(list.length / size) }, (_, n) => list.slice(n * size, (n + 1) * size));
  }

  /**
   * The filter that searches a name: every word must be in it, in any order. Of a name that is made of several fields,
   * such as "code - name", each word may be in another one.
   */
  static createMainSearchFilter(
    fields: string | string[],
    value: any,
    operation: FilterOperation | '' | null,
    _target?: FilterTarget,
  ): Filter | null {
    const parts = [fields].flat();
    if (operation && operation !== 'contains') return anyField(parts, operation, value);
    return joinFilters(
      ...wordsOf(String(value ?? ''))
        .map((word) => word.replace(/^\(|\)$|^[-:]$/g, ''))
        .filter((word) => word)
        .map((word) => anyField(parts, 'contains', word)),
    );
  }

  /** The start of a "date-range" address parameter, which holds two times in milliseconds joined by "-". */
  static parseStartDateRange(range: string | null | undefined, otherwise: Date): Date {
    return rangeDate(range, 1) ?? otherwise;
  }

  static parseEndDateRange(range: string | null | undefined, otherwise: Date): Date {
    return rangeDate(range, 2) ?? otherwise;
  }

  /** The days from today through the number of days that a daily notice gives its list in the address. */
  static parseDueDays(days: string | null | undefined): [Date, Date] | null {
    if (!/^\d{1,4}$/.test(days ?? '')) return null;
    const last = DateHelper.today();
    last.setDate(last.getDate() + Number(days));
    return [DateHelper.today(), last];
  }

  /**
   * Runs a call for each item, a few at a time, and passes their answers on. A failure ends the run; so does a call
   * that gives nothing.
   */
  static runAsync<T, R>(
    call: (item: T) => Observable<R> | null | undefined,
    items: readonly T[],
    batchSize = 1,
  ): Observable<R> {
    return defer(() => {
      const stop = new Subject<void>();
      const run = (item: T) => call(item) ?? (stop.next(), EMPTY);
      const batches = from(Utils.splitArray(items, batchSize));
      return batches.pipe(
        concatMap((batch) => merge(...batch.map((item) => defer(() => run(item))))),
        takeUntil(stop),
      );
    });
  }
}

function rangeDate(range: string | null | undefined, part: 1 | 2): Date | null {
  const match = /^(\d{1,15})-(\d{1,15})$/.exec(range ?? '');
  return match && new Date(Number(match[part]));
}
