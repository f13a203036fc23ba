import { inject } from '@angular/core';
import type { Answer, Asked, Path, PathOf } from '@common/calls/described';
import type { OperatorFunction } from 'rxjs';
import type { HttpRequest } from '../http-request';
import { type Header, HttpService } from '../http.service';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';

export type Year = Pick<FinancialYear, 'key'> | null;
/** The members that `common/calls/` names for a path; none where it names none. */
export type Members<P extends Path> =
  Asked<P> extends null ? [] : object extends Asked<P> ? [asked?: Asked<P>] : [asked: Asked<P>];

/** Names the business of a call, or one of its years. */
export const businessHeader = (business: Pick<Business, 'key'>, year: Year = null): Header => ({
  'LEDGORA-BUSINESS-KEY': year?.key || business.key,
});

/** A key may come from the address bar: as one segment it can't lead to another call. */
export const pathWith = (path: string, parameters: Record<string, string | number>): string =>
  path.replace(/:(\w+)/g, (_, name: string) => encodeURIComponent(parameters[name]));

/**
 * Makes operations of the calls that `common/calls/` describes. What they answer goes through the operators. An
 * operation is told where it belongs, as `headerOf` is, and then the members.
 */
function callerOf<Place extends unknown[]>(headerOf: (...place: Place) => Header | null) {
  const http = inject(HttpService);
  function operations<Known extends Path>(method: 'get' | 'post') {
    type Operation<P extends Path, Result> = (...given: [...Place, ...Members<P>]) => HttpRequest<Result>;
    function call<P extends Known>(path: P): Operation<P, Answer<P>>;
    function call<P extends Known, Result>(
      path: P,
      ...operators: [...OperatorFunction<any, any>[], OperatorFunction<any, Result>]
    ): Operation<P, Result>;
    function call(path: Path, ...operators: OperatorFunction<any, any>[]) {
      return (...given: any[]) => {
        const header = headerOf(...(given as Place));
        const asked = given[headerOf.length] ?? {};
        const request = method === 'get' ? http.get(pathWith(path, asked), header) : http[method](path, asked, header);
        return request.pipe(...(operators as []));
      };
    }
    return call;
  }
  return Object.assign(operations<PathOf<'POST'>>('post'), {
    get: operations<PathOf<'GET'>>('get'),
  });
}

/** Makes calls about the books of a year. */
export const caller = () => callerOf((business: Business, year: Year) => businessHeader(business, year));
/** Makes calls that are the same in all years of a business. */
export const businessCaller = () => callerOf((business: Pick<Business, 'key'>) => businessHeader(business));
/** Makes calls about the person who is signed in, or open to everybody. */
export const openCaller = () => callerOf(() => null);
