import { disagrees, isLow } from '@common/quantities';
import { fill, type Json } from './model';
import { Product } from './product';
import { Warehouse } from './warehouse';

abstract class InventoryRow {
  /** The id tells the rows of one list apart. */
  id: number | string = 0;
  product = new Product();
  quantity = 0;

  /** Whether it is time to order: the product's whole stock counts, wherever it lies. */
  get ropControl(): boolean {
    return isLow(this.product);
  }
}

/** A product in one warehouse: its quantity there, and what moved in a period. */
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
  /** The quantities by the warehouses' ids. */
  warehouseQuantity: Record<number, number> = {};
  /** The same quantities as fields of a grid that has a column for each warehouse. */
  [column: `w_${string}`]: number;

  constructor(json?: Json) {
    super();
    fill(this, json);
    this.product = new Product(json?.['product']);
    this.warehouseQuantity ??= {};
    for (const [id, quantity] of Object.entries(this.warehouseQuantity)) this[`w_${id}`] = quantity;
  }

  /** Whether the books and the warehouses disagree. */
  get quantityControl(): boolean {
    return disagrees(this);
  }

  get negativeControl(): boolean {
    const quantities = [this.product.quantity, this.quantity, ...Object.values(this.warehouseQuantity)];
    return quantities.some((quantity) => quantity < 0);
  }
}
