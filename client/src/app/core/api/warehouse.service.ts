import { Injectable } from '@angular/core';
import type { LoadOptions } from '@common/filter';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { AllInventoryItem, WarehouseInventoryItem } from '../models/inventory';
import { Product } from '../models/product';
import { Warehouse } from '../models/warehouse';
import { toList, toModel } from './answers';
import { ActiveListApi } from './entity-api';

@Injectable({ providedIn: 'root' })
export class WarehouseService extends ActiveListApi<Warehouse> {
  protected readonly area = 'warehouse/';
  protected readonly model = Warehouse;

  readonly findProductByBarcode = this.call('warehouse/findProductByBarcode', toModel(Product));

  inventoryList(business: Business, year: FinancialYear, warehouseId: number, options: LoadOptions) {
    return this.page(business, year, `inventoryList/${warehouseId}`, options, WarehouseInventoryItem);
  }

  /** The inventory of only those products that have reached their reorder point. */
  inventoryListROP(business: Business, year: FinancialYear, warehouseId: number, options: LoadOptions) {
    return this.page(business, year, `inventoryListROP/${warehouseId}`, options, WarehouseInventoryItem);
  }

  readonly inventoryListFromProductIdList = this.call('warehouse/inventoryList', toList(WarehouseInventoryItem));
  readonly inventoryList2 = this.call('warehouse/inventoryList2', toList(WarehouseInventoryItem));
  readonly allInventoryList = this.call.get('warehouse/allInventoryList', toList(AllInventoryItem));
  readonly differenceList = this.call('warehouse/differenceList', toList(AllInventoryItem));
  readonly inventoryAmount = this.call.get('warehouse/inventoryAmount/:id');
}
