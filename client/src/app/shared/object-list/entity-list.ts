import { inject } from '@angular/core';
import { type MasterDataApi, PagedListApi, ShortListApi } from '@core/api/entity-api';
import { HttpFailure } from '@core/http-request';
import { HttpService } from '@core/http.service';
import type { Business } from '@core/models/business';
import type { FinancialYear } from '@core/models/financial-year';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { SessionService } from '@core/session.service';
import { notifyWarning } from '@kit/layers/notify';
import type { DataSource } from '@kit/types';
import { concatMap, from, type Observable } from 'rxjs';
import type { ObjectListConfig } from './object-list-config';

export interface EntityListOptions<T> extends Omit<ObjectListConfig<T>, 'dataSource' | 'removeFunction'> {
  /** What a refused deletion says, by the beginning of the server's text. */
  refusals?: Record<string, string>;
}

export interface EntityList<T> extends ObjectListConfig<T> {
  dataSource: DataSource<T>;
  business: Business;
  financialYear: FinancialYear;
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
  const { business } = session.getCurrentBusinessUser().value!;
  const financialYear = session.getCurrentFinancialYear().value!;
  inject(SelectDataSourceBuilder).resetCache();

  const loadFunction = async (load: object) => {
    if (api instanceof PagedListApi) return api.list(business, financialYear, load);
    const data: T[] = await (api as ShortListApi<T>).list(business, financialYear).toPromise();
    return { data, totalCount: data.length };
  };

  const explain = (failure: unknown) => {
    const known = Object.keys(options.refusals ?? {}).find(
      (start) => failure instanceof HttpFailure && failure.error.startsWith(start),
    );
    if (!known) return http.defaultErrorHandler(failure);
    notifyWarning(options.refusals![known], 6000);
    throw failure;
  };
  const removeFunction = (id: number | null, records: T | T[]): Observable<unknown> => {
    const ids = id === null ? [records].flat().map((record) => (record as T).id) : [id];
    if (api instanceof PagedListApi) return api.deleteList(business, financialYear, ids).handleError(explain);
    return from(ids).pipe(concatMap((one) => api.delete(business, financialYear, one).handleError(explain)));
  };

  return {
    serverSide: api instanceof PagedListApi,
    ...options,
    business,
    financialYear,
    removeFunction,
    dataSource: SelectDataSourceBuilder.createCustomDataSource({
      loadFunction,
      searchColumns: options.listSearchColumns,
      enablePaging: api instanceof PagedListApi,
      pageSize: 20,
    }),
  };
}
