/*
 * Sends the calls about stock counts, each for one business and financial year. Answers that hold
 * counts are turned into StockTaking models, while delete and getInitialQuantity name no model for
 * theirs. A list comes as a promise of one page; the other methods hand back a request.
 */
import { Injectable } from '@angular/core';
import type { LoadOptions, Page } from '@common/filter';
import type { HttpRequest } from '../http-request';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { StockTaking } from '../models/stock-taking';
import { toModel, toSaved } from './answers';
import { businessHeader } from './caller';
import { EntityApi } from './entity-api';

@Injectable({ providedIn: 'root' })
export class StockTakingService extends EntityApi<StockTaking> {
  /**
   * It ends with a slash because the rest is appended directly: for id 7, delete asks at
   * stockTaking/delete/7.
   */
  protected readonly area = 'stockTaking/';
  protected readonly model = StockTaking;

  /** Begins a new count of the warehouse. */
  create(business: Business, year: FinancialYear, warehouseId: number): HttpRequest<StockTaking> {
    return this.call('stockTaking/create', toModel(StockTaking))(business, year, { warehouseId });
  }

  readonly finish = this.call('stockTaking/finish', toSaved(StockTaking));

  /** Opens a finished count again. */
  start(business: Business, year: FinancialYear, id: number): HttpRequest<StockTaking> {
    // The id stands in the path, start/7 for count 7, so null is passed in place of further data.
    return this.send(business, year, `start/${id}`, null).pipe(toSaved(StockTaking));
  }

  list(business: Business, year: FinancialYear, options: LoadOptions): Promise<Page<StockTaking>> {
    return this.page(business, year, 'list', options, StockTaking);
  }

  findByNumber(business: Business, year: FinancialYear, number: number): HttpRequest<StockTaking> {
    return this.one(business, year, 'findByNumber', { number });
  }

  delete(business: Business, year: FinancialYear, id: number): HttpRequest<unknown> {
    // This goes straight to http, so the area and the header have to be put in here.
    return this.http.delete(`${this.area}delete/${id}`, businessHeader(business, year));
  }

  readonly getInitialQuantity = this.call('stockTaking/getInitialQuantity');
}
