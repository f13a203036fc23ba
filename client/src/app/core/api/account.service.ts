import { Injectable } from '@angular/core';
import type { HttpRequest } from '../http-request';
import { Account } from '../models/account';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { ShortListApi } from './entity-api';

/** The chart of accounts: its list is the whole chart, flat. */
@Injectable({ providedIn: 'root' })
export class AccountService extends ShortListApi<Account> {
  protected readonly area = 'account/';
  protected readonly model = Account;

  /** What was booked on the second account goes to the main one. */
  merge(business: Business, year: FinancialYear, mainId: number, accountId: number): HttpRequest<unknown> {
    return this.send(business, year, 'merge', { mainId, accountId });
  }
}
