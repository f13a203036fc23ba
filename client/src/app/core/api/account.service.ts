import { Injectable } from '@angular/core';
import type { HttpRequest } from '../http-request';
import { Account } from '../models/account';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { toList } from './answers';
import { MasterDataApi } from './entity-api';

/** The chart of accounts. */
@Injectable({ providedIn: 'root' })
export class AccountService extends MasterDataApi<Account> {
  protected readonly area = 'account/';
  protected readonly model = Account;

  /** The whole chart, flat. */
  list(business: Business, year: FinancialYear): HttpRequest<Account[]> {
    return this.read(business, year, 'list').pipe(toList(Account));
  }

  /** What was booked on the second account goes to the main one. */
  merge(business: Business, year: FinancialYear, mainId: number, accountId: number): HttpRequest<unknown> {
    return this.send(business, year, 'merge', { mainId, accountId });
  }
}
