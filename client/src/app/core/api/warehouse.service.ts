/*
 * Reads warehouses, their inventory and products by barcode. Inventory comes either page by page,
 * with the warehouse's id in the path, or as a whole list from the calls at the end.
 */
import { Injectable } from '@angular/core';
import type { LoadOptions } from '@common/filter';
import type { HttpRequest } from '../http-request';
import { askByKeys } from '../scanned-keys';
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

  /**
   * Private, so that callers search through findProductByBarcode and its handling of keys.
   */
  private readonly scanned = this.call('warehouse/findProductByBarcode', toModel(Product));

  /**
   * The parameter types are taken from the call itself, so the two can't drift apart.
   */
  findProductByBarcode(...[business, year, asked]: Parameters<typeof this.scanned>): HttpRequest<Product> {
    // The barcode that askByKeys hands in replaces the asked one in a copy; the other properties
    // go along, and the caller's object stays unchanged.
    return askByKeys(asked.barcode, (barcode) => this.scanned(business, year, { ...asked, barcode }));
  }

  inventoryList(business: Business, year: FinancialYear, warehouseId: number, options: LoadOptions) {
    return this.page(business, year, `inventoryList/${warehouseId}`, options, WarehouseInventoryItem);
  }

  /** The inventory of only those products that have reached their reorder point. */
  inventoryListROP(business: Business, year: FinancialYear, warehouseId: number, options: LoadOptions) {
    return this.page(business, year, `inventoryListROP/${warehouseId}`, options, WarehouseInventoryItem);
  }

  /**
   * Shares its name at the server with the paged inventoryList, but has no warehouse id in the
   * address and gives a plain list.
   */
  readonly inventoryListFromProductIdList = this.call('warehouse/inventoryList', toList(WarehouseInventoryItem));
  readonly inventoryList2 = this.call('warehouse/inventoryList2', toList(WarehouseInventoryItem));
  readonly allInventoryList = this.call.get('warehouse/allInventoryList', toList(AllInventoryItem));
  readonly differenceList = this.call('warehouse/differenceList', toList(AllInventoryItem));
  readonly inventoryAmount = this.call.get('warehouse/inventoryAmount/:id');
}
