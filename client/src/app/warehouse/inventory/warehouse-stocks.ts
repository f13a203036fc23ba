import { inject, Injectable } from '@angular/core';
import { Permission } from '@common/permission';
import { WarehouseService } from '@core/api/warehouse.service';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import type { WarehouseInventoryItem } from '@core/models/inventory';
import type { Product } from '@core/models/product';
import type { Warehouse } from '@core/models/warehouse';

/** What a line takes from its warehouse, counted in the product's main unit. */
interface Leaving {
  product: Product | null;
  warehouse: Warehouse | null;
  quantity: number;
}

/** Tells which goods of a record their warehouses don't hold. Each record's page provides its own. */
@Injectable()
export class WarehouseStocks {
  private readonly service = inject(WarehouseService);
  /** The stock of each product; empty until it is known. */
  private stocks = new Map<number, WarehouseInventoryItem[] | null>();
  /** Reads what the page has asked for last. */
  private readAgain?: () => void;

  /** Forgets all stock, for another record. */
  renew(): void {
    this.stocks = new Map();
  }

  /** Reads the stock anew once a warehouse was made from the record: the first one takes in all goods. */
  warehouseMade(): void {
    this.renew();
    this.readAgain?.();
  }

  /** Reads the stock of products that are new in the record, if the member may see it. `then` is called once it is known. */
  read(member: BusinessUser, year: FinancialYear, lines: readonly Pick<Leaving, 'product'>[], then: () => void): void {
    this.readAgain = () => this.read(member, year, lines, then);
    const { stocks } = this;
    const products = [...new Set(lines.map(({ product }) => product!.id))].filter((id) => !stocks.has(id));
    if (!products.length || !member.hasPermission(Permission.Warehouse_Inventory_List)) return;
    for (const id of products) stocks.set(id, null);
    this.service
      .inventoryListFromProductIdList(member.business, year, products)
      .asObservable()
      .subscribe({
        next: (found) => {
          for (const id of products)
            stocks.set(
              id,
              found.filter(({ product }) => product!.id === id),
            );
          then();
        },
        error: () => products.forEach((id) => stocks.delete(id)), // The record can do without the hint.
      });
  }

  /** Whether all lines together take more of a line's product than its warehouse holds. */
  isShort({ product, warehouse }: Leaving, lines: readonly Leaving[]): boolean {
    const stocks = this.stocks.get(product?.id ?? 0);
    if (!stocks || !warehouse) return false;
    const isSame = (one: Pick<Leaving, 'product' | 'warehouse'>) =>
      one.product?.id === product!.id && one.warehouse?.id === warehouse.id;
    const leaving = lines.filter(isSame).reduce((total, { quantity }) => total + quantity, 0);
    return leaving - (stocks.find(isSame)?.quantity ?? 0) > 1e-6;
  }
}
