import { inject } from '@angular/core';
import { type Filter, joinFilters, type LoadOptions, type Page, type SortItem } from '@common/filter';
import { translator } from '@common/localization/translator';
import { MasterDataApi, PagedListApi, ShortListApi } from '@core/api/entity-api';
import { type ErrorHandler, HttpFailure, type HttpRequest } from '@core/http-request';
import { HttpService } from '@core/http.service';
import type { Business } from '@core/models/business';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { heldDataSource } from '@kit/data/data-source';
import { notifyError } from '@kit/layers/notify';
import type { DataSource } from '@kit/types';
import type { Observable } from 'rxjs';
import type { ObjectListConfig } from './object-list-config';

/**
 * Explains a refused deletion. Several records are deleted together or not at all, which a refusal that speaks of one
 * of them leaves open.
 */
export function deletedTogether(count: number, explain: ErrorHandler): ErrorHandler {
  return (failure) => {
    try {
      return explain(failure);
    } finally {
      if (count > 1 && failure instanceof HttpFailure && failure.status === 400) notifyError('None-Deleted');
    }
  };
}

/** The calls that a list needs of records which are written in the course of a year. A `RecordApi` has them. */
export interface RecordListApi<T> {
  list(business: Business, year: FinancialYear, options: LoadOptions): Promise<Page<T>>;
  delete(business: Business, year: FinancialYear, ids: number[]): HttpRequest<unknown>;
}

export interface EntityListOptions<T> extends Omit<ObjectListConfig<T>, 'dataSource' | 'removeFunction'> {
  /** The messages of refused deletions, by the beginning of the server's text. */
  refusals?: Record<string, MessageKey>;
  /** The filter of the list, whatever the user looks for. */
  filter?: Filter;
  /** The order of records that the user's own order leaves equal. */
  sort?: SortItem[];
  /** Reads the records, in place of the service's list. */
  load?: (options: LoadOptions) => Promise<Page<T>>;
}

export interface EntityList<T> extends ObjectListConfig<T> {
  dataSource: DataSource<T>;
  businessUser: BusinessUser;
  business: Business;
  financialYear: FinancialYear;
  mobile: boolean;
  loading: boolean;
  /** Filter and order as they were last sent, for printing what the list shows. */
  lastLoadOptions: LoadOptions;
  load(options: LoadOptions): Promise<Page<T>>;
}

/**
 * Makes the list page of master data or records from its API service: rows, paging and deletion. It is called in the
 * page's constructor. An opened page shows lists as they are now, so the selects' caches are emptied.
 */
export function entityList<T extends { id: number }>(
  api: MasterDataApi<T> | RecordListApi<T>,
  options: EntityListOptions<T>,
): EntityList<T> {
  const session = inject(SessionService);
  const http = inject(HttpService);
  const businessUser = session.getCurrentBusinessUser().value!;
  const { business } = businessUser;
  const financialYear = session.getCurrentFinancialYear().value!;
  inject(SelectDataSourceBuilder).resetCache();

  const paged = api instanceof PagedListApi || !(api instanceof MasterDataApi);

  const load = async (asked: LoadOptions): Promise<Page<T>> => {
    if (paged) return (api as RecordListApi<T>).list(business, financialYear, asked);
    const data: T[] = await (api as ShortListApi<T>).list(business, financialYear).toPromise();
    return { data, totalCount: data.length };
  };
  const dataSource = SelectDataSourceBuilder.createCustomDataSource<T>({
    loadFunction: async (asked) => {
      const search = list.dataSource.searchValue().trim();
      const load = { ...asked, filter: joinFilters(list.tab?.filter, asked.filter) };
      if (search) load.filteredBy = [`${translator().translate('Search')}: ${search}`, ...(asked.filteredBy ?? [])];
      list.lastLoadOptions = load;
      return list.load(load);
    },
    searchColumns: options.listSearchColumns,
    customFilter: options.filter,
    customSort: options.sort,
    enablePaging: paged,
    pageSize: 20,
  });

  const explain = (failure: unknown) => {
    const known = Object.keys(options.refusals ?? {}).find(
      (start) => failure instanceof HttpFailure && failure.error.startsWith(start),
    );
    if (!known) return http.defaultErrorHandler(failure);
    notifyError(options.refusals![known]);
    throw failure;
  };
  const removeFunction = (id: number | null, records: T | T[]): Observable<unknown> => {
    const ids = id === null ? [records].flat().map((record) => (record as T).id) : [id];
    const explainAll = deletedTogether(ids.length, explain);
    if (!(api instanceof MasterDataApi)) return api.delete(business, financialYear, ids).handleError(explainAll);
    if (api instanceof PagedListApi) return api.deleteList(business, financialYear, ids).handleError(explainAll);
    // In a short list records are deleted one at a time: nobody ticks several.
    return api.delete(business, financialYear, ids[0]).handleError(explain);
  };

  const list: EntityList<T> = {
    serverSide: paged,
    tab: options.tabs?.[0],
    load,
    ...options,
    businessUser,
    business,
    financialYear,
    mobile: inject(UiHelperService).isMobileVersion(),
    loading: false,
    lastLoadOptions: {},
    removeFunction,
    // A short list comes at once, and is searched and sorted here.
    dataSource: paged ? dataSource : heldDataSource(dataSource),
  };
  return list;
}
