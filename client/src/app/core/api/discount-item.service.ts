import { inject, Injectable } from '@angular/core';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import { DiscountItem } from '../models/discount-item';
import type { FinancialYear } from '../models/financial-year';
import { toList, toSaved } from './answers';
import { BusinessService } from './business.service';

@Injectable({ providedIn: 'root' })
export class DiscountItemService {
  private readonly http = inject(HttpService);

  list(business: Business, year: FinancialYear): HttpRequest<DiscountItem[]> {
    return this.http.get('discountItem/list', BusinessService.getHeader(business, year)).pipe(toList(DiscountItem));
  }

  save(business: Business, year: FinancialYear, rule: ReturnType<DiscountItem['toObjectId']>) {
    return this.send(business, year, 'save', rule).pipe(toSaved(DiscountItem));
  }

  delete(business: Business, year: FinancialYear, ids: number[]) {
    return this.send(business, year, 'delete', ids);
  }

  deleteAll(business: Business, year: FinancialYear) {
    return this.send(business, year, 'deleteAll', {});
  }

  /** The rules that an invoice of this contact (0 for none) and these products may take today. */
  inquiry(business: Business, year: FinancialYear, contactId: number, productIds: number[]) {
    return this.send(business, year, 'inquiry', { contactId, productIds }).pipe(toList(DiscountItem));
  }

  /** Tells that the invoice which `info` names has taken the rules. */
  use(business: Business, year: FinancialYear, idList: number[], info: string) {
    return this.send(business, year, 'use', { idList, info });
  }

  private send(business: Business, year: FinancialYear, path: string, body: unknown): HttpRequest<any> {
    return this.http.post2(`discountItem/${path}`, body, BusinessService.getHeader(business, year));
  }
}
