import { inject } from '@angular/core';
import type { Answer, Asked, Path } from '@common/calls/described';
import type { OperatorFunction } from 'rxjs';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { BusinessService } from './business.service';

export type Year = Pick<FinancialYear, 'key'> | null;
/** The members that `common/calls/` names; none for a GET. */
export type Members<P extends Path> =
  Asked<P> extends null ? [] : object extends Asked<P> ? [asked?: Asked<P>] : [asked: Asked<P>];
type Operation<P extends Path, Result> = (
  business: Business,
  year: Year,
  ...members: Members<P>
) => HttpRequest<Result>;

/** Makes operations of the calls that `common/calls/` describes. What they answer goes through the operators. */
export function caller() {
  const http = inject(HttpService);
  function call<P extends Path>(path: P): Operation<P, Answer<P>>;
  function call<P extends Path, Result>(
    path: P,
    ...operators: [...OperatorFunction<any, any>[], OperatorFunction<any, Result>]
  ): Operation<P, Result>;
  function call(path: Path, ...operators: OperatorFunction<any, any>[]) {
    return (business: Business, year: Year, asked?: unknown) => {
      const header = BusinessService.getHeader(business, year);
      return (asked === undefined ? http.get(path, header) : http.post(path, asked, header)).pipe(...operators);
    };
  }
  return call;
}
