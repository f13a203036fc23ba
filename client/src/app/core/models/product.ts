import { barcodesIn } from '@common/barcodes';
import { ProductType } from '@common/enums';
import { unitFactor } from '@common/quantities';
import { productRecord } from '@common/records/product';
import { Category } from './category';
import { fill, type Json, masterData } from './model';
import type { Warehouse } from './warehouse';

/** One named price of a product. */
export class ProductPrice {
  title = '';
  price = 0;
  currency = '';

  constructor(json?: Json) {
    fill(this, json);
  }
}

/** A product or a service. */
export class Product extends masterData(productRecord) {
  productType = ProductType.Product;
  /** The number of sub units in one main unit. */
  conversionFactor = 1;
  trackQuantity = true;
  reorderPoint = 0;
  leadTime = 0;
  minimumOrder = 0;
  salesTaxable = true;
  salesTax = 0;
  purchaseTaxable = true;
  purchaseTax = 0;
  salesPrice = 0;
  purchaseCost = 0;
  imageKey = '';
  active = true;
  category: Category | null = null;
  /** The stock on hand. */
  quantity = 0;
  priceList: ProductPrice[] = [];
  /** The tax office's kind of goods, 1 to 12. */
  taxType = 12;
  lastSalesPrice = 0;
  lastPurchaseCost = 0;
  /** Stock in each warehouse that has some; null until a screen has asked for it. */
  warehouseInventories: { warehouse: Warehouse | null; quantity: number }[] | null = null;
  /** The serial number by which the product was found, as it is spelled in the stock. */
  serialNumber?: string;
  /** The names of other products in use that have the barcode by which it was found. */
  sameBarcode?: string[];

  constructor(json?: Json) {
    super();
    fill(this, json, { links: { category: Category }, lists: { priceList: ProductPrice } });
    this.priceList ??= [];
  }

  get displayName(): string {
    return this.code ? `${this.code} - ${this.name}` : this.name;
  }

  /** A quantity of the given unit in main units. */
  translateQuantity(quantity: number, unit: string): number {
    return quantity / (unitFactor(this, unit) || 1);
  }

  get isService(): boolean {
    return this.productType === ProductType.Service;
  }

  get shouldTrackQuantity(): boolean {
    return !this.isService && this.trackQuantity;
  }

  get isMultiUnit(): boolean {
    return this.conversionFactor !== 1 && !!this.subUnit && this.subUnit !== this.mainUnit;
  }

  getBarcodes(): string[] {
    return barcodesIn(this.barcode);
  }

  getSalesPrice(index: number): number {
    return this.priceList[index]?.price ?? 0;
  }

  /** Sets one of the prices; does nothing where the product has no such price. */
  setSalesPrice(index: number, value: number): void {
    const entry = this.priceList[index];
    if (entry) entry.price = value;
  }

  getSalesPriceList(index: number): ProductPrice | null {
    return this.priceList[index] ?? null;
  }

  // Grids show the first five prices as columns of their own.
  get salesPrice1(): number {
    return this.getSalesPrice(0);
  }
  set salesPrice1(value: number) {
    this.setSalesPrice(0, value);
  }
  get salesPrice2(): number {
    return this.getSalesPrice(1);
  }
  set salesPrice2(value: number) {
    this.setSalesPrice(1, value);
  }
  get salesPrice3(): number {
    return this.getSalesPrice(2);
  }
  set salesPrice3(value: number) {
    this.setSalesPrice(2, value);
  }
  get salesPrice4(): number {
    return this.getSalesPrice(3);
  }
  set salesPrice4(value: number) {
    this.setSalesPrice(3, value);
  }
  get salesPrice5(): number {
    return this.getSalesPrice(4);
  }
  set salesPrice5(value: number) {
    this.setSalesPrice(4, value);
  }
}

/** The light row of the page that prints product labels. */
export class ProductListItem {
  id = 0;
  code = '';
  name = '';
  productCode = '';
  /** The first of the product's `barcodes`. */
  barcode = '';
  barcodes: string[] = [];
  description = '';
  mainUnit = '';
  subUnit = '';
  trackQuantity = true;
  salesPrice = 0;
  salesInfo = '';
  active = true;
  category: Category | null = null;
  quantity = 0;
  priceList: ProductPrice[] = [];
  /** The title of the price list in use; empty for the sales price. */
  selectedPriceList = '';

  constructor(json?: Json) {
    fill(this, json, { links: { category: Category } });
    if (json) this.barcodes = barcodesIn(json['barcode'] ?? '');
    this.barcode = this.barcodes[0] ?? '';
  }

  get price(): number {
    const listed = this.priceList.find(({ title }) => this.selectedPriceList && title === this.selectedPriceList);
    return listed?.price ?? this.salesPrice;
  }
}
