/*
 * Reads a year's opening balance as one model and writes it back by sections. Each section has its
 * own state mark in `stateMarks`, and an update sends the mark of the section it writes. The
 * answer is again an `OpeningBalance`, from which the next update can take its rates and marks.
 */
import { inject, Injectable } from '@angular/core';
import type { OpeningBalanceItemType } from '@common/opening-balance';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { OpeningBalance, type OpeningBalanceItem } from '../models/opening-balance';
import { toModel, toSaved } from './answers';
import { BusinessService } from './business.service';

/** A year's opening balance is one journal document: read whole, and written a section at a time. */
@Injectable({ providedIn: 'root' })
export class OpeningBalanceService {
  private readonly http = inject(HttpService);

  get(business: Business, year: FinancialYear): HttpRequest<OpeningBalance> {
    return this.http.get('openingBalance/get', BusinessService.getHeader(business, year)).pipe(toModel(OpeningBalance));
  }

  /**
   * `rates` and `stateMarks` are taken from the balance that is passed in, so it has to be the one
   * last received.
   */
  update(
    business: Business,
    year: FinancialYear,
    itemType: OpeningBalanceItemType,
    items: OpeningBalanceItem[],
    { rates, stateMarks }: OpeningBalance,
    ratesOnly = false,
  ): HttpRequest<OpeningBalance> {
    // A section without a mark was empty.
    const stateMark = stateMarks[itemType] ?? '';
    // The rates go along with every section, also when only its items were changed.
    const currencyTable = rates.toTyped();
    const lines = items.map((item) => item.toSmallObject());
    // `ratesOnly` is just a flag for the server: the items are sent in either case.
    const body = { itemType, items: lines, currencyTable, stateMark, ratesOnly, asksFirst: true };
    return this.http
      .post2('openingBalance/update', body, BusinessService.getHeader(business, year))
      .pipe(toSaved(OpeningBalance));
  }
}
