import { InvoiceType, type WarehouseReceiptType } from '@common/enums';
import { invoiceKinds } from '@common/invoice-kinds';
import { translator } from '@common/localization/translator';
import {
  priceOfOne,
  ProductCardEntryType,
  runStock,
  tradeByContact,
  warehouseRows,
} from '@common/reports/product-card';
import { Account } from './account';
import { Contact } from './contact';
import { Document } from './document';
import { Invoice } from './invoice';
import { fill, type Json } from './model';
import { Product } from './product';
import { StockTaking } from './stock-taking';
import { Warehouse } from './warehouse';

/** A line of a warehouse's receipt or count; without either, what a warehouse held before the period. */
export class ProductCardWarehouseItem {
  warehouseReceiptId = 0;
  stockTakingId = 0;
  invoiceId = 0;
  number = 0;
  notes = '';
  quantity = 0;
  stockTakingIn = false;
  receiptType: WarehouseReceiptType | 0 = 0;
  warehouse: Warehouse | null = null;
  destinationWarehouse: Warehouse | null = null;
  dateTime = new Date();

  constructor(json?: Json) {
    fill(this, json, { dates: ['dateTime'], links: { warehouse: Warehouse, destinationWarehouse: Warehouse } });
  }
}

/** A line of an invoice, a stock count or the opening balance. Quantities are in the main unit. */
export class ProductCardTransaction {
  type = ProductCardEntryType.Opening;
  dateTime = new Date();
  document: Document | null = null;
  /** The invoice; missing beside an `invoiceType` where the member may not see it. */
  invoice: Invoice | null = null;
  invoiceType: InvoiceType | null = null;
  stockTaking: StockTaking | null = null;
  contact: Contact | null = null;
  quantity = 0;
  quantityIn = 0;
  quantityOut = 0;
  amount = 0;
  /** The stock after the transaction. */
  balance = 0;
  warehouseReceipts: ProductCardWarehouseItem[] = [];
  readonly title: string;
  readonly unitPrice: number;

  constructor(json?: Json) {
    const links = { document: Document, invoice: Invoice, stockTaking: StockTaking, contact: Contact };
    fill(this, json, { dates: ['dateTime'], links });
    const { invoice, invoiceType, stockTaking } = this;
    const kind = translator().translate(invoiceType ? invoiceKinds[invoiceType].title : 'Opening-Quantity');
    this.title = invoice?.displayName(invoiceType!) ?? stockTaking?.displayName ?? kind;
    this.unitPrice = priceOfOne(this.amount, this.quantity, translator().currency);
  }
}

/** One time that a serial number came or left. */
export class ProductCardSerial {
  serial = '';
  /** Whether the serial number has left since. */
  used = false;
  price = 0;
  openingBalance = false;
  invoice: Invoice | null = null;
  invoiceType = InvoiceType.Bill;

  constructor(json?: Json) {
    fill(this, json, { links: { invoice: Invoice } });
  }

  get title(): string {
    return this.invoice?.displayName(this.invoiceType) ?? translator().translate('Opening-Balance');
  }

  /** Whether the serial number left with this line. */
  get normal(): boolean {
    return invoiceKinds[this.invoiceType].goodsLeave;
  }

  get sold(): boolean {
    return this.used && !this.normal;
  }
}

/** The content of the books on one product in a period. */
export class ProductCard {
  product: Product | null = null;
  transactions: ProductCardTransaction[] = [];
  draftInvoices: ProductCardTransaction[] = [];
  warehouseItems: ProductCardWarehouseItem[] = [];
  otherAccounts: Account[] = [];
  serialNumbers: ProductCardSerial[] = [];

  constructor(json?: Json) {
    fill(this, json, {
      links: { product: Product },
      lists: {
        transactions: ProductCardTransaction,
        draftInvoices: ProductCardTransaction,
        warehouseItems: ProductCardWarehouseItem,
        otherAccounts: Account,
        serialNumbers: ProductCardSerial,
      },
    });
    this.calcBalance();
  }

  /** Gives the lines their running stock and the receipts of their invoices, where the product's stock is kept. */
  calcBalance(): void {
    if (!this.product?.shouldTrackQuantity) return;
    runStock(this.transactions);
    const receipts = new Map<number | undefined, ProductCardWarehouseItem[]>();
    for (const item of this.warehouseItems) {
      const known = receipts.get(item.invoiceId) ?? [];
      // A receipt has the product as often as its invoice.
      const isKnown = known.some(({ warehouseReceiptId }) => warehouseReceiptId === item.warehouseReceiptId);
      if (item.invoiceId && !isKnown) receipts.set(item.invoiceId, [...known, item]);
    }
    for (const line of this.transactions) line.warehouseReceipts = receipts.get(line.invoice?.id) ?? [];
  }

  getWarehouseItems(warehouse: Warehouse | null) {
    return warehouse ? warehouseRows(this.warehouseItems, warehouse.id) : [];
  }

  getContactsDetail() {
    return tradeByContact(this.transactions);
  }
}
