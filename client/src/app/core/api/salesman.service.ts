/*
 * Saves salesmen together with their commissions, and lists products from the same service. Saving
 * uses the inherited `send`, while the product list is posted directly.
 */
import { Injectable } from '@angular/core';
import type { LoadOptions, Page } from '@common/filter';
import type { HttpRequest } from '../http-request';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { Product } from '../models/product';
import { Salesman, type SalesmanItem } from '../models/salesman';
import { toPage, toSaved } from './answers';
import { BusinessService } from './business.service';
import { PagedListApi } from './entity-api';

@Injectable({ providedIn: 'root' })
export class SalesmanService extends PagedListApi<Salesman> {
  protected readonly area = 'salesman/';
  protected readonly model = Salesman;

  /** Saves a salesman with the commissions for single products or categories. */
  save2(business: Business, year: FinancialYear, salesman: Salesman, items: SalesmanItem[]): HttpRequest<Salesman> {
    // The salesman and the items travel in one body, so one request carries both.
    return this.send(business, year, 'save2', { salesman, items }).pipe(toSaved(Salesman));
  }

  productList(business: Business, year: FinancialYear, options: LoadOptions): HttpRequest<Page<Product>> {
    // The path lies under `product/` and not under this service's `area`, so the whole path is
    // named and the header for business and year is built here.
    return this.http.post('product/list', options, BusinessService.getHeader(business, year)).pipe(toPage(Product));
  }
}
