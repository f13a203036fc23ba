import { inject, Injectable } from '@angular/core';
import type { Page } from '@common/filter';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import { Wallet, WalletTransaction } from '../models/wallet';
import { toModel, toPage } from './answers';
import { BusinessService } from './business.service';

@Injectable({ providedIn: 'root' })
export class WalletService {
  private readonly http = inject(HttpService);

  get(business: Business): HttpRequest<Wallet> {
    return this.http.get('wallet/get', BusinessService.getHeader(business)).pipe(toModel(Wallet));
  }

  changeLockStatus(business: Business, locked: boolean): HttpRequest<unknown> {
    return this.http.post('wallet/changeLockStatus', { locked }, BusinessService.getHeader(business));
  }

  transfer(
    business: Business,
    order: { requestMark: string; address: string; amount: number; note: string },
  ): HttpRequest<unknown> {
    return this.http.post('wallet/transfer', order, BusinessService.getHeader(business));
  }

  list(business: Business, loadOptions: object): Promise<Page<WalletTransaction>> {
    const header = BusinessService.getHeader(business);
    return this.http.post('wallet/list', loadOptions, header).pipe(toPage(WalletTransaction)).toPromise();
  }

  /** Answers the page on which the payer goes on. */
  startPay(business: Business, amount: number, successUrl: string, failUrl: string): HttpRequest<{ url: string }> {
    const body = { amount, successUrl, failUrl };
    return this.http.post('wallet/startPay', body, BusinessService.getHeader(business));
  }
}
