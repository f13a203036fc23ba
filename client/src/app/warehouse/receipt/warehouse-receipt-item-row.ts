import { bookedFactor } from '@common/quantities';
import type { Product } from '@core/models/product';
import { WarehouseReceiptItem } from '@core/models/warehouse-receipt';
import { newRandomId } from '@core/random-id';

/** A line of a warehouse receipt as it is shown and edited: in either unit of its product. */
export class WarehouseReceiptItemRow {
  readonly key = newRandomId();
  units: string[] = [];
  /** These three are counted in `unit`. */
  quantity = 0;
  required = 0;
  available = 0;
  /** The price of one main unit. */
  unitPrice = 0;
  reference = '';
  notes = '';
  /** The stored line from which this one goes on; null once another product was chosen. */
  private stored: WarehouseReceiptItem | null = null;
  private ownProduct: Product | null = null;
  private ownUnit: string | undefined;

  constructor(item?: WarehouseReceiptItem) {
    if (!item) return;
    const { product, quantity, required, available, unitPrice, reference, notes, unit } = item;
    // The order matters: product and unit each change the quantities.
    this.product = product;
    this.stored = item;
    this.units = this.getUnits();
    Object.assign(this, { quantity, required, available, unitPrice, reference, notes, unit });
  }

  get product(): Product | null {
    return this.ownProduct;
  }

  /** Another product resets the line to one main unit at its cost. Its quantity is what the warehouse holds of it. */
  set product(product: Product | null) {
    if (product && product.id !== this.ownProduct?.id) {
      this.ownUnit = product.mainUnit;
      this.unitPrice = product.purchaseCost;
      this.quantity = 1;
      this.available = product.quantity;
      this.stored = null;
    }
    this.ownProduct = product;
    this.units = this.getUnits();
  }

  get unit(): string | undefined {
    return this.ownUnit;
  }

  /**
   * Another unit leaves the quantities as they are, only counted in it. A unit that neither the product nor the stored
   * line has stands for the main unit.
   */
  set unit(unit: string | undefined) {
    if (!this.product) return;
    const before = this.factor;
    this.ownUnit = unit && this.units.includes(unit) ? unit : this.product.mainUnit;
    for (const field of ['quantity', 'required', 'available'] as const) {
      if (this.factor !== before) this[field] = (this[field] * this.factor) / before;
    }
  }

  get productCode(): string {
    return this.product?.productCode ?? '';
  }

  get amount(): number {
    return (this.quantity * this.unitPrice) / this.factor;
  }

  get isValid(): boolean {
    return !!this.product && this.quantity > 0;
  }

  getUnits(): string[] {
    return [...new Set([this.product?.mainUnit, this.product?.subUnit, this.stored?.unit])].filter(
      (unit): unit is string => !!unit,
    );
  }

  /** The line to send, in the main unit. */
  createReceiptItem(): WarehouseReceiptItem {
    const { product, unit, factor: unitFactor, unitPrice, amount, reference, notes } = this;
    const { id, subFactor } = this.stored ?? new WarehouseReceiptItem();
    const line = { id, product, quantity: this.quantity / unitFactor, unit, unitFactor, subFactor };
    return Object.assign(new WarehouseReceiptItem(), line, { unitPrice, amount, reference, notes });
  }

  /** For a phone's form, which edits a row beside the list. */
  copy(): WarehouseReceiptItemRow {
    return Object.assign(new WarehouseReceiptItemRow(), this);
  }

  /** How many of `unit` make a main unit, or did when the stored line or its invoice was written. */
  private get factor(): number {
    return (this.product && bookedFactor(this.product, this.unit!, this.stored)) || 1;
  }
}
