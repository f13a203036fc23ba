import { type InvoiceType, WarehouseReceiptType } from '@common/enums';
import { invoiceKinds } from '@common/invoice-kinds';
import { DateHelper } from '../date-helper';
import { Invoice } from './invoice';
import { fill, reduce, type Json } from './model';
import { Product } from './product';
import { Project } from './project';
import { Warehouse } from './warehouse';

export class WarehouseReceiptItem {
  /** The id of the stored line; 0 for one that is typed anew. It changes with each save. */
  id = 0;
  product: Product | null = null;
  reference = '';
  /** The quantity that this receipt moves. */
  quantity = 0;
  /** The unit in which the quantity was typed; empty for the main unit, in which it is sent. */
  unit = '';
  /** How many of the unit made a main unit when the line was written; 0 when that isn't known. */
  unitFactor = 0;
  /** How many of the product's sub unit made one then, or when the invoice was written; 0 when that isn't known. */
  subFactor = 0;
  unitPrice = 0;
  amount = 0;
  /** The quantity that the invoice asks for. */
  required = 0;
  /** The quantity on hand. */
  available = 0;
  notes = '';

  constructor(json?: Json) {
    fill(this, json, { links: { product: Product } });
  }

  toIdObject() {
    return reduce(this, { ids: ['product'] });
  }
}

/** Goods that come into a warehouse or leave it. */
export class WarehouseReceipt {
  id = 0;
  number = 0;
  dateTime = DateHelper.today();
  receiptType = WarehouseReceiptType.OpeningBalance;
  /** Whether the goods come in. */
  isReceiving = false;
  /** The name of the carrier. */
  freight = '';
  /** The name of the person who delivers or receives. */
  delivery = '';
  notes = '';
  warehouse: Warehouse | null = null;
  /** The warehouse to which a transfer goes. */
  destinationWarehouse: Warehouse | null = null;
  invoice: Invoice | null = null;
  project: Project | null = null;
  /** The items are null in rows of a list. */
  items: WarehouseReceiptItem[] | null = [];

  constructor(json?: Json) {
    fill(this, json, {
      dates: ['dateTime'],
      links: { warehouse: Warehouse, destinationWarehouse: Warehouse, invoice: Invoice, project: Project },
      lists: { items: WarehouseReceiptItem },
    });
  }

  toIdObject() {
    return reduce(this, {
      ids: ['warehouse', 'destinationWarehouse', 'project'],
      named: ['invoice'],
      lists: ['items'],
    });
  }

  /** The type of the invoices that receipts of its type serve; -1 where they serve none. */
  findInvoiceType(): InvoiceType | -1 {
    return Object.values(invoiceKinds).find(({ receiptType }) => receiptType === this.receiptType)?.type ?? -1;
  }
}

/** A product of which an invoice's warehouse receipts hold another quantity than the invoice. */
export class IncompleteReceiptItem {
  product = new Product();
  invoiceQuantity = 0;
  receiptQuantity = 0;
  difference = 0;

  constructor(json?: Json) {
    fill(this, json, { parts: { product: Product } });
  }
}
