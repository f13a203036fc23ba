/*
 * Lists, saves, deletes and uses the discount items of a year. `save` refuses an answer without an
 * id, and `inquiry` answers with a list, not with a single item.
 */
import { Injectable } from '@angular/core';
import { DiscountItem } from '../models/discount-item';
import { toList, toSaved } from './answers';
import { caller } from './caller';

@Injectable({ providedIn: 'root' })
export class DiscountItemService {
  private readonly call = caller();

  readonly list = this.call.get('discountItem/list', toList(DiscountItem));
  readonly save = this.call('discountItem/save', toSaved(DiscountItem));
  readonly delete = this.call('discountItem/delete');
  readonly deleteAll = this.call('discountItem/deleteAll');
  readonly inquiry = this.call('discountItem/inquiry', toList(DiscountItem));
  readonly use = this.call('discountItem/use');
}
