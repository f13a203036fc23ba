import { InvoiceType } from '@common/enums';
import { translator } from '@common/localization/translator';
import { round } from '@common/money';
import { netFigures } from '@common/reports/invoice-lines';
import { stockFigures } from '@common/reports/product-card';
import { Contact } from './contact';
import { Invoice } from './invoice';
import { fill, type Json, sharedPart } from './model';
import { Product } from './product';

/* The rows of the reports of products and trade. Amounts are in the business's currency. */

/** What was sold or bought of a product, and what came back of it: in the main unit, after discounts, without tax. */
export class ProductNetRow {
  product = new Product();
  quantity = 0;
  amount = 0;
  returnQuantity = 0;
  returnAmount = 0;
  /** The server works these two out, for the quantities beside them are rounded. Not every server answers them. */
  netQuantity: number;
  netAmount: number;

  constructor(json?: Json) {
    fill(this, json, { parts: { product: Product } });
    this.netQuantity ??= round(this.quantity - this.returnQuantity, 4);
    this.netAmount ??= round(this.amount - this.returnAmount, 4);
  }
}

export class InventoryReportItem {
  product: Product;
  lastSeller: Contact | null = null;
  openingQuantity = 0;
  increase = 0;
  decrease = 0;
  quantity = 0;
  /** The worth of the stock, or of the part that belongs to the projects that the member sees. */
  amount = 0;
  /** How much of the stock that part is. Not every server answers it. */
  valuedQuantity?: number;
  averagePrice = 0;
  hasSubUnit = false;
  /** The stock in the sub unit. */
  quantity2 = 0;

  constructor(json?: Json) {
    fill(this, json);
    this.product = sharedPart(Product, json?.['product']);
    this.lastSeller = json?.['lastSeller'] ? sharedPart(Contact, json['lastSeller']) : null;
    Object.assign(this, stockFigures(this, translator().currency));
  }
}

/** A line of an invoice, or a group of them. Only the net figures have a sign: that of a return is minus. */
export class InvoiceItemReportRow {
  invoice: Invoice;
  invoiceType = InvoiceType.Sales;
  documentNumber = 0;
  contact: Contact;
  product: Product | null = null;
  /** The quantity in `unit`. */
  quantity = 0;
  unit = '';
  unitPrice = 0;
  amount = 0;
  discount = 0;
  tax = 0;
  totalAmount = 0;
  isReturn = false;
  netQuantity = 0;
  netAmount = 0;
  netTax = 0;
  netTotalAmount = 0;
  contactName = '';

  constructor(json?: Json) {
    fill(this, json);
    this.invoice = sharedPart(Invoice, json?.['invoice']);
    this.contact = sharedPart(Contact, json?.['contact']);
    this.product = json?.['product'] ? sharedPart(Product, json['product']) : null;
    Object.assign(this, netFigures(this));
  }
}

/** An invoice in a report that has no model of its own for the figures beside it. */
export class InvoiceReportRow {
  id = 0;
  invoiceType = InvoiceType.Sales;
  dateTime = new Date();
  dueDate: Date | null = null;
  dueDatePassed = false;
  contact: Contact;
  /** The place of the invoice's state among `invoiceStates`. */
  state = 0;
  /** The unit in which a line counts; an invoice as a whole has none. */
  unit = '';

  constructor(json?: Json) {
    fill(this, json, { dates: ['dateTime', 'dueDate'] });
    this.contact = sharedPart(Contact, json?.['contact']);
  }
}
