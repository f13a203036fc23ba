import { inject, Injectable } from '@angular/core';
import type { TransactionType } from '@common/enums';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import { Document } from '../models/document';
import type { FinancialYear } from '../models/financial-year';
import { toModel } from './answers';
import { BusinessService } from './business.service';

/** What a contact or holder has in one foreign currency. */
export interface ExchangeItem {
  /** 0 contact, 1 bank account, 2 cash desk, 3 petty cash. */
  type: number;
  id: number;
  code: string;
  name: string;
  currency: string;
  /** As it is carried, in the business's currency; without a sign. */
  balance: number;
  balanceType: TransactionType;
  currencyBalance: number;
  currencyBalanceType: TransactionType;
  /** What it is worth at the present rate, less what is carried. */
  difference: number;
}

@Injectable({ providedIn: 'root' })
export class ExchangeService {
  private readonly http = inject(HttpService);

  getExchangeItems(business: Business, year: FinancialYear): HttpRequest<ExchangeItem[]> {
    return this.http.get('exchange/getExchangeItems', BusinessService.getHeader(business, year));
  }

  /** The lists are parallel; empty ones mean all items. A document without an id was not made. */
  createExchangeDocument(
    business: Business,
    year: FinancialYear,
    ids: number[],
    types: number[],
    currencies: string[],
  ): HttpRequest<Document> {
    return this.http
      .post2('exchange/createExchangeDocument', { ids, types, currencies }, BusinessService.getHeader(business, year))
      .pipe(toModel(Document));
  }
}
