/*
 * Adds the calls special to warehouse receipts to those that NumberedApi brings, and tells that
 * base class the area and the model.
 */
import { Injectable } from '@angular/core';
import { IncompleteReceiptItem, WarehouseReceipt } from '../models/warehouse-receipt';
import { toList, toModel } from './answers';
import { NumberedApi } from './entity-api';

@Injectable({ providedIn: 'root' })
export class WarehouseReceiptService extends NumberedApi<WarehouseReceipt> {
  protected readonly area = 'warehouseReceipt/';
  protected readonly model = WarehouseReceipt;

  readonly create = this.call('warehouseReceipt/create', toModel(WarehouseReceipt));
  /**
   * Its answer is read as a list, where create gives one receipt, so callers must handle several.
   */
  readonly quick = this.call('warehouseReceipt/quick', toList(WarehouseReceipt));
  readonly updateOpeningBalanceReceipts = this.call('warehouseReceipt/updateOpeningBalanceReceipts');
  readonly getIncompleteItems = this.call('warehouseReceipt/getIncompleteItems', toList(IncompleteReceiptItem));
}
