import { DateHelper } from '../date-helper';
import type { Invoice } from './invoice';
import { reduce } from './model';
import type { Product } from './product';
import type { Project } from './project';
import type { Warehouse } from './warehouse';

export class QuickWarehouseReceiptItem {
  product: Product | null = null;
  warehouse: Warehouse | null = null;
  /** The quantity in the main unit. */
  quantity = 0;
  /** The unit of the invoice's line, which the receipt takes over, and the quantity in it. */
  unit = '';
  counted = 0;
  /** The unit price; the server takes the invoice's, whatever is sent. */
  unitPrice = 0;
  notes = '';
  reference = '';

  get isValid(): boolean {
    return !!this.warehouse;
  }

  toIdObject() {
    return reduce(this, { ids: ['product', 'warehouse'] });
  }
}

/** All goods of one invoice, each with its warehouse. The server makes a receipt for each warehouse. */
export class QuickWarehouseReceipt {
  dateTime = DateHelper.today();
  freight = '';
  delivery = '';
  notes = '';
  invoice: Invoice | null = null;
  project: Project | null = null;
  items: QuickWarehouseReceiptItem[] = [];

  toIdObject() {
    return reduce(this, { ids: ['project'], named: ['invoice'], lists: ['items'] });
  }
}
