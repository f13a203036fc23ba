import { Injectable } from '@angular/core';
import type { Business } from '@core/models/business';
import type { FinancialYear } from '@core/models/financial-year';
import { CheckApi } from './check-api';

@Injectable({ providedIn: 'root' })
export class PaidCheckService extends CheckApi {
  protected readonly area = 'paidCheck/';

  clear(business: Business, year: FinancialYear, checkId: number, dateTime: Date, currencyRate: number) {
    return this.step(business, year, 'clear', { checkId, dateTime, currencyRate });
  }

  /**
   * Takes the cheque back, so that its amount is owed again: on the account, or to the contact. An id of 0 stands for
   * none.
   */
  refund(
    business: Business,
    year: FinancialYear,
    checkId: number,
    contactId: number,
    accountId: number,
    dateTime: Date,
    description: string,
    currencyRate: number,
  ) {
    return this.step(business, year, 'refund', { checkId, contactId, accountId, dateTime, description, currencyRate });
  }
}
