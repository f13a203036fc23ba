/*
 * Reads the items for balancing an inventory and has the document of that balance created, which
 * alone is made into a model, a `Document`.
 */
import { Injectable } from '@angular/core';
import { Document } from '../models/document';
import { toModel } from './answers';
import { caller } from './caller';

@Injectable({ providedIn: 'root' })
export class InventoryService {
  private readonly call = caller();

  readonly getInventoryBalanceItems = this.call.get('inventory/getInventoryBalanceItems');
  readonly createInventoryBalanceDocument = this.call('inventory/createInventoryBalanceDocument', toModel(Document));
}
