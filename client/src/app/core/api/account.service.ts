import { Injectable } from '@angular/core';
import { Account } from '../models/account';
import { ShortListApi } from './entity-api';

/** The chart of accounts: its list is the whole chart, flat. */
@Injectable({ providedIn: 'root' })
export class AccountService extends ShortListApi<Account> {
  protected readonly area = 'account/';
  protected readonly model = Account;

  readonly merge = this.call('account/merge');
}
