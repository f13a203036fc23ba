import { Injectable } from '@angular/core';
import type { LoadOptions } from '@common/filter';
import type { HttpRequest } from '../http-request';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { AllInventoryItem, WarehouseInventoryItem } from '../models/inventory';
import { Product } from '../models/product';
import { Warehouse } from '../models/warehouse';
import { toList, toModel } from './answers';
import { ActiveListApi } from './entity-api';

/** What the goods of a warehouse are worth. */
export interface InventoryAmount {
  /** By the product's id. */
  amounts: { id: number; unitPrice: number }[];
  sum: number;
}

@Injectable({ providedIn: 'root' })
export class WarehouseService extends ActiveListApi<Warehouse> {
  protected readonly area = 'warehouse/';
  protected readonly model = Warehouse;

  findProductByBarcode(business: Business, year: FinancialYear, warehouseId: number, barcode: string) {
    return this.send(business, year, 'findProductByBarcode', { warehouseId, barcode }).pipe(toModel(Product));
  }

  inventoryList(business: Business, year: FinancialYear, warehouseId: number, options: LoadOptions) {
    return this.page(business, year, `inventoryList/${warehouseId}`, options, WarehouseInventoryItem);
  }

  /** Only the products that have reached their reorder point. */
  inventoryListROP(business: Business, year: FinancialYear, warehouseId: number, options: LoadOptions) {
    return this.page(business, year, `inventoryListROP/${warehouseId}`, options, WarehouseInventoryItem);
  }

  /** The stock of some products in each warehouse. */
  inventoryListFromProductIdList(business: Business, year: FinancialYear, productIds: number[]) {
    return this.send(business, year, 'inventoryList', productIds).pipe(toList(WarehouseInventoryItem));
  }

  /** With what moved in a period. */
  inventoryList2(business: Business, year: FinancialYear, warehouseId: number, start: Date, end: Date) {
    return this.send(business, year, 'inventoryList2', { warehouseId, start, end }).pipe(
      toList(WarehouseInventoryItem),
    );
  }

  allInventoryList(business: Business, year: FinancialYear): HttpRequest<AllInventoryItem[]> {
    return this.read(business, year, 'allInventoryList').pipe(toList(AllInventoryItem));
  }

  /** The products on which the books and the warehouses disagree. */
  differenceList(business: Business, year: FinancialYear): HttpRequest<AllInventoryItem[]> {
    return this.send(business, year, 'differenceList', {}).pipe(toList(AllInventoryItem));
  }

  inventoryAmount(business: Business, year: FinancialYear, warehouseId: number): HttpRequest<InventoryAmount> {
    return this.read(business, year, `inventoryAmount/${warehouseId}`);
  }
}
