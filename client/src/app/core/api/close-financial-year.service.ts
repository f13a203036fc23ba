import { inject, Injectable } from '@angular/core';
import type { InventoryMethod } from '@common/enums';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import { FinancialYear } from '../models/financial-year';
import { toModel } from './answers';
import { BusinessService } from './business.service';

export interface Closing {
  newYearName: string;
  newYearStartDate: Date;
  newYearEndDate: Date;
  useInventorySystem: boolean;
  inventoryMethod: InventoryMethod;
  tax: number;
  /** Below zero for a loss. */
  profitDivision: number;
  /** A `DivisionAccount`, or the id of an account. */
  accountType: number;
  createContactBalanceDocument: boolean;
}

@Injectable({ providedIn: 'root' })
export class CloseFinancialYearService {
  private readonly http = inject(HttpService);

  /** Below zero for a loss. */
  getResult(business: Business, year: FinancialYear): HttpRequest<{ profitOrLoss: number }> {
    return this.http.get('closeFinancialYear/getResult', BusinessService.getHeader(business, year));
  }

  /** Answers the new year. */
  close(business: Business, year: FinancialYear, closing: Closing): HttpRequest<FinancialYear> {
    return this.http
      .post2('closeFinancialYear/close', closing, BusinessService.getHeader(business, year))
      .pipe(toModel(FinancialYear));
  }
}
