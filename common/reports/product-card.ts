import { type InvoiceType, WarehouseReceiptType } from '../enums';
import { currencyPrecision } from '../localization/currency-precision';
import { round } from '../money';
import { exact, isLow, shownFactorOf } from '../quantities';
import { tradeSides } from './contact-card';

/* What follows from the lines of a product's card and of the inventory: for the screen and for its prints alike. */

export enum ProductCardEntryType {
  Opening = 1,
  Bill,
  Sales,
  SalesReturn,
  PurchaseReturn,
  Wastage,
  InventoryAdjustmentIn,
  InventoryAdjustmentOut,
}

/** What a print of the card is told of its tab; `Warehouse` plus the place of the chosen one among those in use. */
export enum ProductCardPrint {
  Transactions,
  Contacts,
  Drafts,
  Warehouse,
  Serials = 100,
}

const { Opening, Bill, SalesReturn, InventoryAdjustmentIn } = ProductCardEntryType;
export const isIncoming = (type: ProductCardEntryType) =>
  [Opening, Bill, SalesReturn, InventoryAdjustmentIn].includes(type);

/** Gives each line the stock after it. */
export function runStock(lines: { quantityIn: number; quantityOut: number; balance: number }[]): void {
  let stock = 0;
  for (const line of lines) line.balance = exact((stock += line.quantityIn - line.quantityOut));
}

interface TradeLine {
  contact: { id: number } | null;
  invoice: object | null;
  invoiceType: InvoiceType | null;
  quantity: number;
  amount: number;
}

/** One contact's trade in the product, less the returns. */
export interface TradeSummary<L extends TradeLine> {
  contact: NonNullable<L['contact']>;
  buyCount: number;
  buyAmount: number;
  sellCount: number;
  sellAmount: number;
  /** Its lines, each with its invoice. */
  invoices: L[];
}

export function tradeByContact<L extends TradeLine>(lines: L[]): TradeSummary<L>[] {
  const rows = new Map<number, TradeSummary<L>>();
  for (const line of lines) {
    const { contact } = line;
    if (!contact) continue;
    const row: TradeSummary<L> = rows.get(contact.id) ?? {
      contact,
      buyCount: 0,
      buyAmount: 0,
      sellCount: 0,
      sellAmount: 0,
      invoices: [],
    };
    rows.set(contact.id, row);
    if (line.invoice) row.invoices.push(line);
    const [side, sign = 0] = tradeSides[line.invoiceType!] ?? [];
    if (!side) continue;
    row[`${side}Count`] = exact(row[`${side}Count`] + sign * line.quantity);
    row[`${side}Amount`] = round(row[`${side}Amount`] + sign * line.amount, 4);
  }
  return [...rows.values()];
}

interface WarehouseLine {
  /** 0 in a line of a stock count. */
  receiptType: WarehouseReceiptType | 0;
  stockTakingId: number;
  stockTakingIn: boolean;
  warehouse: { id: number } | null;
  destinationWarehouse: { id: number } | null;
  quantity: number;
}

/** Message keys, by the type of a warehouse's line. */
export const warehouseLineTitles: Record<WarehouseLine['receiptType'], MessageKey> = {
  0: 'Stock-Taking',
  [WarehouseReceiptType.OpeningBalance]: 'Opening-Quantity',
  [WarehouseReceiptType.Purchase]: 'Purchase',
  [WarehouseReceiptType.PurchaseReturn]: 'Purchase-Return',
  [WarehouseReceiptType.Sales]: 'Sales',
  [WarehouseReceiptType.SalesReturn]: 'Sales-Return',
  [WarehouseReceiptType.Wastage]: 'Wastage',
  [WarehouseReceiptType.Transfer]: 'Transfer',
  [WarehouseReceiptType.Production]: 'Production',
  [WarehouseReceiptType.Consumption]: 'Consumption',
};

const receiving: WarehouseLine['receiptType'][] = [
  WarehouseReceiptType.OpeningBalance,
  WarehouseReceiptType.Purchase,
  WarehouseReceiptType.Production,
  WarehouseReceiptType.SalesReturn,
];

/** The lines of one warehouse with its running stock: a transfer leaves the one and enters the other. */
export function warehouseRows<L extends WarehouseLine>(lines: L[], warehouseId: number) {
  const rows = lines
    .filter(({ warehouse, destinationWarehouse }) => [warehouse?.id, destinationWarehouse?.id].includes(warehouseId))
    .map((line) => {
      const isIn = line.stockTakingId
        ? line.stockTakingIn
        : receiving.includes(line.receiptType) || line.destinationWarehouse?.id === warehouseId;
      return { ...line, quantityIn: isIn ? line.quantity : 0, quantityOut: isIn ? 0 : line.quantity, balance: 0 };
    });
  runStock(rows);
  return rows;
}

interface Units {
  mainUnit: string;
  subUnit: string;
  conversionFactor: number;
}

/** What one piece comes to, rounded as its cell shows it, so that it is found by that figure. */
export const priceOfOne = (amount: number, quantity: number, currency: string) =>
  quantity && round(amount / quantity, currencyPrecision(currency));

/** What the inventory shows beside a product's stock and its value. */
export function stockFigures(
  row: { product: Units; quantity: number; amount: number; valuedQuantity?: number },
  currency: string,
) {
  const { product, quantity, amount, valuedQuantity = quantity } = row;
  const factor = shownFactorOf(product);
  const hasSubUnit = factor !== 1 || (!!product.subUnit && product.subUnit !== product.mainUnit);
  return {
    averagePrice: amount > 0 && valuedQuantity > 0 ? priceOfOne(amount, valuedQuantity, currency) : 0,
    hasSubUnit,
    quantity2: hasSubUnit ? exact(quantity * factor) : 0,
  };
}

/** The views of the inventory, as message keys. */
export const inventoryViews: Message[] = [
  'All',
  'Negative-Quantity',
  'Positive-Quantity',
  'Zero-Quantity',
  'ROP-Control',
];

export function isInInventoryView(
  {
    product,
    quantity,
  }: { product: { active: boolean; trackQuantity: boolean; reorderPoint: number }; quantity: number },
  view: number,
): boolean {
  const { active, trackQuantity, reorderPoint } = product;
  const isToOrder = active && reorderPoint !== 0 && isLow({ quantity, reorderPoint });
  // What is out of use still counts while there is some of it.
  const isKept = trackQuantity && (active || quantity !== 0);
  return isKept && ([true, quantity < 0, quantity > 0, quantity === 0, isToOrder][view] ?? true);
}
