import { inject, Injectable } from '@angular/core';
import type { OpeningBalanceItemType } from '@common/opening-balance';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import { Document } from '../models/document';
import type { FinancialYear } from '../models/financial-year';
import type { OpeningBalanceItem } from '../models/opening-balance';
import { toModel, toSaved } from './answers';
import { BusinessService } from './business.service';

/** The journal document, with the states of its sections, and whether lines are left out that are closed to the member. */
export type OpeningBalance = Document & {
  stateMarks?: Partial<Record<OpeningBalanceItemType, string>>;
  isPartlyClosed?: boolean;
};

/** A year's opening balance is one journal document: read whole, and written a section at a time. */
@Injectable({ providedIn: 'root' })
export class OpeningBalanceService {
  private readonly http = inject(HttpService);

  get(business: Business, year: FinancialYear): HttpRequest<Document> {
    return this.http.get('openingBalance/get', BusinessService.getHeader(business, year)).pipe(toModel(Document));
  }

  update(
    business: Business,
    year: FinancialYear,
    itemType: OpeningBalanceItemType,
    items: OpeningBalanceItem[],
    record: OpeningBalance,
  ): HttpRequest<Document> {
    const { currencyConversionTable: currencyTable, stateMarks } = record;
    // A section without a mark was empty.
    const stateMark = stateMarks?.[itemType] ?? '';
    const body = { itemType, items: items.map((item) => item.toSmallObject()), currencyTable, stateMark };
    return this.http
      .post2('openingBalance/update', body, BusinessService.getHeader(business, year))
      .pipe(toSaved(Document));
  }
}
