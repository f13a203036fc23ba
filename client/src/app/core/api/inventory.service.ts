import { inject, Injectable } from '@angular/core';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import { Document } from '../models/document';
import type { FinancialYear } from '../models/financial-year';
import { toModel } from './answers';
import { BusinessService } from './business.service';

/** A product's value in the accounts, beside that of its stock. */
export interface InventoryBalanceItem {
  id: number;
  code: string;
  category: { name: string; path: string };
  name: string;
  quantity: number;
  mainUnit: string;
  amount: number;
  actualAmount: number;
  difference: number;
}

@Injectable({ providedIn: 'root' })
export class InventoryService {
  private readonly http = inject(HttpService);

  getInventoryBalanceItems(business: Business, year: FinancialYear): HttpRequest<InventoryBalanceItem[]> {
    return this.http.get('inventory/getInventoryBalanceItems', BusinessService.getHeader(business, year));
  }

  /** No ids mean all products. A document without an id was not made. */
  createInventoryBalanceDocument(business: Business, year: FinancialYear, ids: number[]): HttpRequest<Document> {
    return this.http
      .post2('inventory/createInventoryBalanceDocument', { ids }, BusinessService.getHeader(business, year))
      .pipe(toModel(Document));
  }
}
