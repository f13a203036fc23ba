import { InvoiceStatus, type InvoiceType, WarehouseReceiptStatus } from '@common/enums';
import { invoiceTotals, type InvoiceTotals, type PricedLine } from '@common/invoice-arithmetic';
import { invoiceName } from '@common/invoice-kinds';
import { currencyPrecision } from '@common/localization/currency-precision';
import { sum } from '@common/money';
import { translator } from '@common/localization/translator';
import { unitFactor } from '@common/quantities';
import { DateHelper } from '../date-helper';
import { Contact } from './contact';
import { DiscountItem } from './discount-item';
import { Document } from './document';
import { deepClone, fill, reduce, type Json } from './model';
import { Product } from './product';
import { Project } from './project';
import type { Receipt } from './receipt';
import { Salesman } from './salesman';

/** One line of an invoice. Its amounts are in the invoice's currency. */
export class InvoiceItem {
  /** The id of the stored line; 0 for one that is typed anew. It changes with each save. */
  id = 0;
  product: Product | null = null;
  description = '';
  /** The quantity in `unit`. */
  quantity = 0;
  /** The unit of the quantity: the product's main unit or its sub unit, or one that it had when the line was written. */
  unit = '';
  /** Whether the unit is that of a label or a serial number, which nobody has chosen for more of the product. */
  unitGiven = false;
  /** How many of the unit made a main unit when the line was written; 0 when that isn't known. */
  unitFactor = 0;
  /** How many of the product's sub unit made one then, whatever the unit is; 0 when that isn't known. */
  subFactor = 0;
  unitPrice = 0;
  /** The price of a main unit as somebody has typed it, before it was rounded for the line's unit; otherwise 0. */
  mainPrice = 0;
  /** Whether somebody has typed the price: one that was proposed or copied is no news for the product. */
  priceTyped = false;
  /** Whether it was typed in the invoice from which this was copied, or in another currency: no price list takes its place. */
  priceAgreed = false;
  /** Whether it is of a price list that the invoice has left, as for another customer: more of the product costs another. */
  ofLeftList = false;
  /** The quantity times the unit price. */
  amount = 0;
  /** The discount as it was typed: "10%", or an amount. */
  discountFormula = '';
  discount = 0;
  /** The discount that was granted before somebody else has changed the quantity, and on what amount; 0 otherwise. */
  grantedDiscount = 0;
  grantedAmount = 0;
  /** Whether somebody has typed the discount: only another one follows the invoice's discount rules. */
  discountTyped = false;
  tax = 0;
  /** Whether somebody has typed the tax as an amount: any other one follows the line's amounts. */
  taxTyped = false;
  /** The amount less the discount, with the tax. */
  totalAmount = 0;
  project: Project | null = null;
  serialNumbers: string[] = [];

  constructor(json?: Json) {
    fill(this, json, { links: { product: Product, project: Project } });
    this.serialNumbers ??= [];
  }

  /** The quantity in the product's main unit, as it was written. */
  get mainQuantity(): number {
    return this.quantity / ((this.product && unitFactor(this.product, this.unit, this, true)) || 1);
  }

  toIdObject() {
    return reduce(this, { ids: ['product', 'project'] });
  }
}

/** An addition to an invoice's total, or a deduction from it. */
export class InvoiceOtherCost {
  title = '';
  amount = 0;
  add = true;

  constructor(json?: Json) {
    fill(this, json);
  }

  toIdObject() {
    return deepClone(this);
  }
}

/** What one return has given back of an invoice. */
interface ReturnedPart {
  id: number;
  /** That of the invoice, or the other unit of the same money. */
  currency: string;
  freight: number;
  others: { title: string; amount: number }[];
  lines: (PricedLine & { productId: number; mainQuantity: number })[];
}

/** An invoice of any type: its type follows from where it is loaded and saved. */
export class Invoice {
  id = 0;
  /** The number of the financial year in which the invoice lies; lists of one year don't tell it. */
  year?: number;
  number = '';
  dateTime = DateHelper.today();
  dueDate = DateHelper.today();
  contact: Contact | null = null;
  /** The contact's name as this invoice prints it. */
  contactTitle = '';
  amount = 0;
  currency = '';
  /** The worth of one unit of the invoice's currency in the business's. */
  currencyRate = 1;
  freight = 0;
  /** The contact who carries the goods and is owed the freight. */
  freightContact: Contact | null = null;
  /** The title of the price list by which it was written, "Sales-Price" for none; empty where that isn't known. */
  priceList = '';
  /** 1 when tax was turned off for the whole invoice; null where that isn't known. */
  withoutTax: number | null = null;
  /** Whether the discounts of the lines are shares of one amount that the whole invoice was granted. */
  sharesDiscount = false;
  totalAmount = 0;
  paidAmount = 0;
  /** The amount that is owed through an instalment agreement, and so no part of `remaining`. */
  byInstallments = 0;
  /** The amount that the agreement doesn't ask for, because a receipt from before it has gone. */
  onAccount = 0;
  /** The number of the instalment agreement that runs on the invoice; 0 for none. */
  runningAgreement = 0;
  /** Whether an agreement still asks for instalments of the invoice; 0 or 1. */
  awaitsInstallments = 0;
  remaining = 0;
  /** What has come since the invoice's year was closed, through the contact's account. */
  paidSince = 0;
  /** What is still asked for: `remaining` less that, and less what the contact has to get back for returned goods. */
  toPay = 0;
  /** The profit in the business's currency. */
  profit = 0;
  commission = 0;
  note = '';
  stateMark?: string;
  /** Whether a sale was answered as above its customer's credit, to who isn't told what that one owes. */
  aboveCredit?: boolean;
  /** Whether it was paid until the save that has answered it. */
  wasPaid?: boolean;
  reference = '';
  /** The id of the invoice that this return takes back; 0 for none. */
  returnOf = 0;
  /** The number of the financial year in which that invoice lies. */
  returnedYear = 0;
  /** The numbers of the returns that the invoice has had, where it was read by itself. */
  returns: string[] = [];
  /** What those that are approved have given back, for the next one. */
  returnedParts: ReturnedPart[] = [];
  /** How many returns the invoice had when this one was begun. */
  openReturns?: number;
  /** The mark of the state in which the invoice was then. */
  openState?: string;
  /** The money that is saved with the invoice. */
  payment?: Receipt;
  /** What was left to pay when that was written. */
  openAmount?: number;
  /** The discount rules that a sale has taken, where it was read by itself. */
  discountRules: DiscountItem[] = [];
  sent = false;
  returned = false;
  /** How many corrections the tax office has yet to be sent. */
  waitingCorrections = 0;
  paid = false;
  status = InvoiceStatus.Draft;
  warehouseReceiptStatus = WarehouseReceiptStatus.NoReceipt;
  /** The number of lines whose goods a warehouse moves. */
  trackedLines = 0;
  /** The lines are null in rows of a list, as are the `others`. */
  items: InvoiceItem[] | null = [];
  others: InvoiceOtherCost[] | null = [];
  project: Project | null = null;
  salesman: Salesman | null = null;
  salesmanPercent = 0;
  document: Document | null = null;

  constructor(json?: Json) {
    fill(this, json, {
      dates: ['dateTime', 'dueDate'],
      links: { contact: Contact, freightContact: Contact, project: Project, salesman: Salesman, document: Document },
      lists: { items: InvoiceItem, others: InvoiceOtherCost },
    });
    this.toPay = json?.['toPay'] ?? this.remaining; // Not every server counts returned goods.
    this.discountRules = this.discountRules.map((rule) => new DiscountItem(rule));
  }

  toIdObject() {
    return reduce(this, { ids: ['project', 'salesman', 'contact'], lists: ['items', 'others'] });
  }

  /** Whether the invoice has goods to deliver. Services need no warehouse receipt, and have no state of one. */
  get isDeliverable(): boolean {
    return this.trackedLines > 0 || this.warehouseReceiptStatus !== WarehouseReceiptStatus.NoReceipt;
  }

  /** What has not come, whether or not returned goods make up for it. */
  get rest(): number {
    return sum([this.remaining, -this.paidSince], currencyPrecision(this.currency));
  }

  get dueDatePassed(): boolean {
    return this.toPay > 0 && DateHelper.compare(this.dueDate, new Date()) === -1;
  }

  /** The name of the invoice: a title of its own, or that of its type. */
  displayName(type: InvoiceType, title = ''): string {
    return invoiceName(translator(), this, type, title);
  }

  /** Takes over what a later answer tells of the invoice's amounts, as after a payment. */
  takeAmounts({ totalAmount, paidAmount, remaining, toPay, paid }: Invoice): void {
    Object.assign(this, { totalAmount, paidAmount, remaining, toPay, paid });
  }

  /** The totals, worked out from the lines as the books do. */
  getTotals(): InvoiceTotals {
    return invoiceTotals(this, currencyPrecision(this.currency));
  }
}

/** The invoices of one type in a range of days; amounts in the business's currency. */
export class InvoiceStats {
  count = 0;
  total = 0;
  paid = 0;
  byInstallments = 0;
  /** What returned goods take off the rest. */
  returned = 0;
  /** The amount that is still to be paid. What was paid above an invoice's total counts against the others. */
  remaining = 0;
  average = 0;
  /** The day of the latest invoice. */
  lastDate: Date | null = null;

  constructor(json?: Json) {
    fill(this, json, { dates: ['lastDate'] });
  }
}

/** How many invoices each tab of a list holds. */
export class InvoiceStatusStats {
  count = 0;
  draft = 0;
  approved = 0;
  paid = 0;
  returned = 0;
  /** The number of invoices that came through the business's API key. */
  api = 0;

  constructor(json?: Json) {
    fill(this, json);
  }
}
