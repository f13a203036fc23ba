import { translator } from '@common/localization/translator';
import { foundBeyond } from '@common/stock-count';
import { DateHelper } from '../date-helper';
import { fill, reduce, type Json } from './model';
import { Product } from './product';
import { Project } from './project';
import { Warehouse } from './warehouse';

/** The count of one product. */
export class StockTakingItem {
  product: Product | null = null;
  /** The quantity that the books show. */
  initialQuantity = 0;
  quantity1 = 0;
  quantity2 = 0;
  quantity3 = 0;
  /** The count that holds; -1 while the product isn't counted. */
  finalQuantity = 0;
  /** Whether the final quantity is a 0 that nobody counted; reopening takes it back. */
  gone = false;
  unitPrice = 0;
  /** Those of the pieces that are missing. */
  serialNumbers: string[] = [];

  constructor(json?: Json) {
    fill(this, json, { links: { product: Product } });
  }

  toIdObject() {
    return reduce(this, { ids: ['product'] });
  }

  changed(): boolean {
    return !!this.difference;
  }

  getAdjustmentQuantity(): number {
    return this.changed() ? Math.abs(this.difference!) : 0;
  }

  get difference(): number | null {
    return foundBeyond(this);
  }
}

/** One count of a warehouse's stock. */
export class StockTaking {
  id = 0;
  number = 0;
  dateTime = DateHelper.today();
  /** The name of the person who counted. */
  person = '';
  notes = '';
  finished = false;
  warehouse: Warehouse | null = null;
  project: Project | null = null;
  /** The items are null in rows of a list. */
  items: StockTakingItem[] | null = [];

  constructor(json?: Json) {
    fill(this, json, { dates: ['dateTime'], links: { project: Project }, lists: { items: StockTakingItem } });
    if (json) this.warehouse = new Warehouse(json['warehouse']);
  }

  toIdObject() {
    return reduce(this, { ids: ['warehouse', 'project'], lists: ['items'] });
  }

  get displayName(): string {
    const number = this.number ? ` # ${this.number}` : '';
    const warehouse = this.warehouse ? ` - ${this.warehouse.name}` : '';
    return `${translator().translate('Stock-Taking')}${number}${warehouse}`;
  }
}
