import { inject, Injectable } from '@angular/core';
import { fromWireDate } from '@common/wire-date';
import { map } from 'rxjs';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import { FinancialYear } from '../models/financial-year';
import { marked } from '../random-id';
import { toList, toModel } from './answers';
import { BusinessService } from './business.service';

export interface DocumentsDateRange {
  min: Date | null;
  max: Date | null;
  allowEditOpeningBalance: boolean;
}

@Injectable({ providedIn: 'root' })
export class FinancialYearService {
  private readonly http = inject(HttpService);

  getCurrent(business: Business): HttpRequest<FinancialYear> {
    return this.http.get('financialYear/getCurrent', BusinessService.getHeader(business)).pipe(toModel(FinancialYear));
  }

  list(business: Business): HttpRequest<FinancialYear[]> {
    return this.http.get('financialYear/list', BusinessService.getHeader(business)).pipe(toList(FinancialYear));
  }

  updateSetting(
    business: Business,
    year: FinancialYear,
    startDate: Date,
    endDate: Date,
    name: string,
    allowEditOpeningBalance: boolean,
  ) {
    const body = marked({ startDate, endDate, name, allowEditOpeningBalance });
    return this.http.post2('financialYear/updateSetting', body, BusinessService.getHeader(business, year));
  }

  /** The days of the first and the last document: the year can't be cut shorter. */
  getDocumentsDateRange(business: Business, year: FinancialYear | null = null): HttpRequest<DocumentsDateRange> {
    const date = (text: string | null) => (text ? fromWireDate(text) : null);
    return this.http
      .get('financialYear/getDocumentsDateRange', BusinessService.getHeader(business, year))
      .pipe(map((range) => ({ ...range, min: date(range.min), max: date(range.max) })));
  }

  /** Answers the year to go on with. */
  deleteYear(business: Business, year: FinancialYear): HttpRequest<FinancialYear> {
    return this.http
      .post2('financialYear/deleteYear', {}, BusinessService.getHeader(business, year))
      .pipe(toModel(FinancialYear));
  }
}
