import { inject } from '@angular/core';
import type { Filter, LoadOptions, Page, SortItem } from '@common/filter';
import { type MasterDataApi, PagedListApi, ShortListApi } from '@core/api/entity-api';
import { HttpFailure } from '@core/http-request';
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
import { concatMap, from, type Observable, toArray } from 'rxjs';
import type { ObjectListConfig } from './object-list-config';

export interface EntityListOptions<T> extends Omit<ObjectListConfig<T>, 'dataSource' | 'removeFunction'> {
  /** What a refused deletion says, by the beginning of the server's text. */
  refusals?: Record<string, string>;
  /** Narrows the list whatever the user looks for. Read at every load: the page may change it in place. */
  filter?: Filter;
  /** Decides where the user's own order leaves records equal. */
  sort?: SortItem[];
  /** In place of the service's list. */
  load?: (options: LoadOptions) => Promise<Page<T>>;
}

export interface EntityList<T> extends ObjectListConfig<T> {
  dataSource: DataSource<T>;
  businessUser: BusinessUser;
  business: Business;
  financialYear: FinancialYear;
  mobile: boolean;
}

/**
 * The list page of master data from its API service: rows, paging and deletion. Called in the page's constructor; an
 * opened page shows lists as they are now, so the selects' caches are emptied.
 */
export function entityList<T extends { id: number }>(
  api: MasterDataApi<T>,
  options: EntityListOptions<T>,
): EntityList<T> {
  const session = inject(SessionService);
  const http = inject(HttpService);
  const businessUser = session.getCurrentBusinessUser().value!;
  const { business } = businessUser;
  const financialYear = session.getCurrentFinancialYear().value!;
  inject(SelectDataSourceBuilder).resetCache();

  const dataSource = SelectDataSourceBuilder.createCustomDataSource({
    loadFunction: async (load) => {
      if (options.load) return options.load(load);
      if (api instanceof PagedListApi) return api.list(business, financialYear, load);
      const data: T[] = await (api as ShortListApi<T>).list(business, financialYear).toPromise();
      return { data, totalCount: data.length };
    },
    searchColumns: options.listSearchColumns,
    customFilter: options.filter,
    customSort: options.sort,
    enablePaging: api instanceof PagedListApi,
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
    if (api instanceof PagedListApi) return api.deleteList(business, financialYear, ids).handleError(explain);
    return from(ids).pipe(
      concatMap((one) => api.delete(business, financialYear, one).handleError(explain)),
      toArray(),
    );
  };

  return {
    serverSide: api instanceof PagedListApi,
    ...options,
    businessUser,
    business,
    financialYear,
    mobile: inject(UiHelperService).isMobileVersion(),
    removeFunction,
    // A short list comes once, and is searched and sorted here.
    dataSource: api instanceof PagedListApi ? dataSource : heldDataSource(dataSource).source,
  };
}
