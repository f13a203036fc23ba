import { InvoiceForm } from '@app/invoices/editor/invoice-form';
import type { Scan } from '@app/invoices/entry/barcode-lookup';
import type { InvoiceItemRow } from '@app/invoices/lines/invoice-item-row';
import type { LineTotals } from '@app/invoices/lines/invoice-lines';
import { defaultWarehouse } from '@app/warehouse/warehouse/default-warehouse';
import { InvoiceType } from '@common/enums';
import { invoiceKinds } from '@common/invoice-kinds';
import { round } from '@common/money';
import { Permission } from '@common/permission';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import type { Product } from '@core/models/product';
import type { Warehouse } from '@core/models/warehouse';
import { stillOffered } from '@shared/select/still-offered';

const warehouseKey = 'quick-invoice-warehouse-enable';

/** A sale at the counter: an invoice whose lines are picked, one for each product, and name their warehouses. */
export class QuickInvoiceForm extends InvoiceForm {
  /** Whether the member wants the goods to leave their warehouses with the sale. The device remembers it. */
  private movesGoods = localStorage.getItem(warehouseKey) !== '0';
  /** The warehouse of the lines that come from now on. */
  defaultWarehouse: Warehouse | null = null;
  /** The line into which a product was counted last. */
  private picked?: InvoiceItemRow;
  private counted: { totals: LineTotals | null; counts: Map<number, number> } = { totals: null, counts: new Map() };

  constructor(
    businessUser: BusinessUser,
    readonly financialYear: FinancialYear,
  ) {
    super(businessUser, invoiceKinds[InvoiceType.Sales]);
  }

  /** Whether the goods leave their warehouses with the sale: then a save makes warehouse receipts. */
  get warehouseEnable(): boolean {
    return this.allowWarehouse && this.movesGoods;
  }

  /**
   * Whether the member may move the goods. Without the right to write warehouse receipts they are left to who keeps the
   * warehouse.
   */
  get allowWarehouse(): boolean {
    return this.financialYear.useInventorySystem && this.may(Permission.WarehouseReceipt_Save);
  }

  /** The quantity of each product in the lines, by product id. It is the same map until they change. */
  get selection(): ReadonlyMap<number, number> {
    const { totals, filled } = this.lines;
    if (totals === this.counted.totals) return this.counted.counts;
    const counts = new Map<number, number>();
    for (const { product, quantity } of filled)
      counts.set(product!.id, round((counts.get(product!.id) ?? 0) + quantity, 8));
    this.counted = { totals, counts };
    return counts;
  }

  // ------------------------------------------------------------------------------------ Picking

  /** Counts a product into the line that suits the scan, else into a new one. */
  productSelected(scan: Scan): InvoiceItemRow {
    const before = this.lines.filled.length;
    const row = this.lines.productScanned({ ...scan, price: scan.price || null });
    const isNew = this.lines.filled.length > before;
    if (isNew) row.warehouse = scan.product.shouldTrackQuantity ? this.defaultWarehouse : null;
    return (this.picked = row);
  }

  /**
   * Sets the quantity of a product. The line that was picked last, else its last one, takes what is more; it is also the
   * first to give up what is too much. Lines with nothing left go.
   */
  setQuantity(product: Product, quantity: number): void {
    const rows = this.rowsOf(product).sort((a, b) => Number(a === this.picked) - Number(b === this.picked));
    const more = round(quantity - rows.reduce((all, row) => all + row.quantity, 0), 8);
    const last = rows.at(-1);
    if (more > 0 && (!last || last.isOfLeftList)) return void this.productSelected({ product, quantity: more });
    if (more > 0) last!.quantity = round(last!.quantity + more, 8);
    let left = quantity;
    for (const row of rows) {
      row.quantity = Math.min(row.quantity, left);
      left = round(left - row.quantity, 8);
      if (row.quantity <= 0) this.lines.items.splice(this.lines.items.indexOf(row), 1);
    }
    this.lines.calcTotals();
  }

  private rowsOf({ id }: Product): InvoiceItemRow[] {
    return this.lines.items.filter(({ product }) => product?.id === id);
  }

  // ------------------------------------------------------------------------------------ Warehouses

  toggleWarehouse(): void {
    this.movesGoods = !this.movesGoods;
    localStorage.setItem(warehouseKey, this.movesGoods ? '1' : '0');
  }

  /** Selects the default warehouse from the list, unless one has been chosen that is still offered. */
  selectDefaultWarehouse(warehouses?: Warehouse[]): void {
    if (!this.invoice.id) for (const row of this.stocked) row.warehouse = stillOffered(row.warehouse, warehouses);
    const chosen = stillOffered(this.defaultWarehouse, warehouses);
    this.setDefaultWarehouse(chosen ?? defaultWarehouse(this.businessUser, warehouses));
  }

  /** Sets the default warehouse. Lines keep the one that they have; those without one take this. */
  setDefaultWarehouse(warehouse: Warehouse | null): void {
    this.defaultWarehouse = warehouse;
    for (const row of this.stocked) row.warehouse ??= warehouse;
  }

  /** The lines whose goods lie in warehouses. */
  get stocked(): InvoiceItemRow[] {
    return this.lines.items.filter(({ product }) => product?.shouldTrackQuantity);
  }

  lacksWarehouse(row: InvoiceItemRow): boolean {
    return this.warehouseEnable && !!row.product?.shouldTrackQuantity && !row.warehouse;
  }

  override faultOf(row: InvoiceItemRow): string {
    return row.fault || (this.lacksWarehouse(row) ? 'Line-Needs-Warehouse' : '');
  }
}
