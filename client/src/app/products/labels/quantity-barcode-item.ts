import { currencyPrecision } from '@common/localization/currency-precision';
import { round } from '@common/money';
import { priceIn } from '@common/price-list';
import { unitFactor } from '@common/quantities';
import type { Product } from '@core/models/product';
import { newRandomId } from '@core/random-id';
import { BarcodeTemplateCodec } from '../barcode/barcode-template-codec';
import type { PriceChoice } from '../prices/price-choices';

/** One line of labels whose barcode carries a quantity and a price. Its price and code follow what is chosen for it. */
export class QuantityBarcodeItem {
  readonly key = newRandomId();
  unitPrice = 0;
  /** The number of labels to print. */
  count = 1;
  private chosenProduct: Product | null = null;
  private chosenUnit = '';
  private amount = 0;

  constructor(
    /** The price and the template that the page has chosen for all its lines, and the templates by which scans are read. */
    private readonly page: { choice: PriceChoice; barcodeTemplate: string; barcodeTemplates: string[] },
  ) {}

  get product(): Product | null {
    return this.chosenProduct;
  }

  set product(product: Product | null) {
    this.chosenProduct = product;
    this.amount ||= 1;
    if (product) this.unit = product.mainUnit;
  }

  get unit(): string {
    return this.chosenUnit;
  }

  set unit(unit: string) {
    this.chosenUnit = unit;
    this.refreshUnitPrice();
  }

  get quantity(): number {
    return this.amount;
  }

  set quantity(quantity: number) {
    this.amount = Math.max(quantity, 0);
  }

  get units(): string[] {
    return [...new Set([this.product?.mainUnit ?? '', this.product?.subUnit ?? ''])].filter((unit) => unit);
  }

  get barcode(): string {
    const { product, quantity, unitPrice } = this;
    if (!product) return '';
    return BarcodeTemplateCodec.create(
      this.page.barcodeTemplate,
      product.code,
      quantity,
      unitPrice,
      this.inSubUnit ? 2 : 1,
    );
  }

  /** What a scan of the barcode takes otherwise than the line says, because the template has no room for it. */
  get misread(): MessageKey[] {
    const read = this.barcode && BarcodeTemplateCodec.parse(this.page.barcodeTemplates, this.barcode);
    if (!read) return [];
    const bare = (code: string) => code.replace(/^0+/, '');
    const price = round(this.unitPrice, currencyPrecision(this.page.choice.currency));
    const isRight = {
      Product: bare(read.code) === bare(this.product!.code),
      Quantity2: (read.quantity || 1) === this.quantity,
      Unit: (read.unit === '2') === this.inSubUnit,
      'Unit-Price': read.price === null || read.price === price,
    };
    return (Object.keys(isRight) as (keyof typeof isRight)[]).filter((field) => !isRight[field]);
  }

  refreshUnitPrice(): void {
    if (!this.product) return;
    const { salesPrice, priceList } = this.product;
    const { value: title, currency } = this.page.choice;
    const price = title ? (priceIn(priceList, { title, currency })?.price ?? 0) : salesPrice;
    this.unitPrice = price / (unitFactor(this.product, this.unit) || 1);
  }

  toObjectId() {
    const { product, barcode, unit, quantity, unitPrice: price, count } = this;
    return {
      product: product!.toIdObject(),
      barcode,
      unit,
      quantity,
      price,
      count,
      currency: this.page.choice.currency,
    };
  }

  private get inSubUnit(): boolean {
    return this.unit === this.product?.subUnit && this.unit !== this.product.mainUnit;
  }
}
