import { isLow, quantityDifference } from '@common/quantities';
import { fill, type Json } from './model';
import { Product } from './product';
import { Warehouse } from './warehouse';

abstract class InventoryRow {
  /** Tells the rows of one list apart. */
  id: number | string = 0;
  product = new Product();
  quantity = 0;

  /** Time to order: the product's whole stock counts, wherever it lies. */
  get ropControl(): boolean {
    return isLow(this.product);
  }
}

/** A product in one warehouse: what is there, and what moved in a period. */
export class WarehouseInventoryItem extends InventoryRow {
  warehouse: Warehouse | null = null;
  opening = 0;
  decrease = 0;
  increase = 0;

  constructor(json?: Json) {
    super();
    fill(this, json, { links: { warehouse: Warehouse } });
    this.product = new Product(json?.['product']);
  }
}

/** A product in all warehouses; `quantity` is their sum. */
export class AllInventoryItem extends InventoryRow {
  /** By the warehouse's id. */
  warehouseQuantity: Record<number, number> = {};
  /** The same once more, as the fields of a grid with a column for each warehouse. */
  [column: `w_${string}`]: number;

  constructor(json?: Json) {
    super();
    fill(this, json);
    this.product = new Product(json?.['product']);
    this.warehouseQuantity ??= {};
    for (const [id, quantity] of Object.entries(this.warehouseQuantity)) this[`w_${id}`] = quantity;
  }

  /** The books and the warehouses disagree. */
  get quantityControl(): boolean {
    return quantityDifference(this.quantity, this.product.quantity) !== 0;
  }

  get negativeControl(): boolean {
    const quantities = [this.product.quantity, this.quantity, ...Object.values(this.warehouseQuantity)];
    return quantities.some((quantity) => quantity < 0);
  }
}
