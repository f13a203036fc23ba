/*
 * Handles a business's wallet, for which no financial year is given: both the shared caller and
 * the header in list work from the business alone. The wallet itself is read as one model, its
 * transactions as a promise of a page.
 */
import { inject, Injectable } from '@angular/core';
import type { Page } from '@common/filter';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import { Wallet, WalletTransaction } from '../models/wallet';
import { toModel, toPage } from './answers';
import { businessCaller, businessHeader } from './caller';

@Injectable({ providedIn: 'root' })
export class WalletService {
  private readonly http = inject(HttpService);
  private readonly call = businessCaller();

  /**
   * Made by the caller's get form, unlike the three calls below.
   */
  readonly get = this.call.get('wallet/get', toModel(Wallet));
  readonly changeLockStatus = this.call('wallet/changeLockStatus');
  readonly transfer = this.call('wallet/transfer');
  readonly startPay = this.call('wallet/startPay');

  list(business: Business, loadOptions: object): Promise<Page<WalletTransaction>> {
    return this.http
      .post('wallet/list', loadOptions, businessHeader(business))
      .pipe(toPage(WalletTransaction))
      .toPromise();
  }
}
