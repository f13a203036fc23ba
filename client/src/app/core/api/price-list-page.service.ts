/*
 * Binds the inherited calls of `ShortListApi` to the paths and model of price list pages, adding
 * none.
 */
import { Injectable } from '@angular/core';
import { PriceListPage } from '../models/price-list-page';
import { ShortListApi } from './entity-api';

@Injectable({ providedIn: 'root' })
export class PriceListPageService extends ShortListApi<PriceListPage> {
  protected readonly area = 'priceListPage/';
  protected readonly model = PriceListPage;
}
