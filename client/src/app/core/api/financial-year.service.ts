/*
 * Reads, sets and deletes financial years, and turns the answers that hold years into
 * `FinancialYear` models. The calls made by `caller` and `businessCaller` are fields, while
 * `deleteYear` posts by itself so that it can choose the header.
 */
import { inject, Injectable } from '@angular/core';
import { fromWireDate } from '@common/wire-date';
import { map } from 'rxjs';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import { FinancialYear } from '../models/financial-year';
import { toList, toModel } from './answers';
import { businessCaller, businessHeader, caller } from './caller';

/**
 * Null and empty text both give null and never reach `fromWireDate`.
 */
const date = (text: string | null) => (text ? fromWireDate(text) : null);

@Injectable({ providedIn: 'root' })
export class FinancialYearService {
  private readonly http = inject(HttpService);
  private readonly call = caller();
  private readonly callInBusiness = businessCaller();

  readonly getCurrent = this.callInBusiness.get('financialYear/getCurrent', toModel(FinancialYear));
  readonly list = this.callInBusiness.get('financialYear/list', toList(FinancialYear));
  readonly updateSetting = this.call('financialYear/updateSetting');
  /**
   * Only these three members are passed on; one that is added to the answer has to be named here
   * too.
   */
  readonly getDocumentsDateRange = this.call.get(
    'financialYear/getDocumentsDateRange',
    map(({ min, max, allowEditOpeningBalance }) => ({ min: date(min), max: date(max), allowEditOpeningBalance })),
  );

  /**
   * The body is empty, so the header alone tells which year is meant: `year` has to be the one to
   * delete.
   */
  deleteYear(business: Business, year: FinancialYear): HttpRequest<FinancialYear> {
    return this.http.post('financialYear/deleteYear', {}, businessHeader(business, year)).pipe(toModel(FinancialYear));
  }
}
