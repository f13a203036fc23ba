import { fill, type Json } from './model';
import { Product } from './product';

/** The quantity of a product that some invoices have together, in its main unit. */
export class ProductCount {
  /** The product's id. */
  id = 0;
  product = new Product();
  quantity = 0;

  constructor(json?: Json) {
    fill(this, json, { parts: { product: Product } });
  }
}
