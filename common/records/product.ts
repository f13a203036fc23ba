/*
 * Lays out the fields of a product or service as one object, each built by a helper from
 * `./fields` and given its label, limits and other options. Prices, stock limits and tax rates go
 * through two local helpers that preset a range. Typed barcodes are parsed by `barcodesIn` and
 * joined again with ";", so the field holds one text however many were entered. The price list is
 * the one nested field, with a title, price and currency in each entry.
 */
import { barcodesIn } from '../barcodes';
import { ProductType } from '../enums';
import { choice, code, type FieldOptions, filledIn, flag, list, number, picture, text } from './fields';

/**
 * The options are spread after the range, so a field that brings its own `range` replaces this
 * one, while `{ label: 'Lead-Time' }` keeps 0 to 1e15. Whole numbers up to that limit are still
 * exact in a JavaScript number.
 */
const amount = (options: FieldOptions) => number(0, { range: [0, 1e15], ...options });
/**
 * Works like `amount`, but the whole is 100, not 1: a tax of nine per cent is 9.
 */
const percent = (options: FieldOptions) => number(0, { range: [0, 100], ...options });

/** Products and services. In the order of exported lists. */
export const productRecord = {
  code: code(6, { paper: 10 }),
  category: filledIn({ label: 'Category', required: true, paper: 30 }),
  name: text(200, { label: 'Product-Name', title: 'Name', required: true, paper: 40 }),
  /** The maker's code. */
  productCode: text(100, { label: 'Product-Code', typed: 'code', paper: 20 }),
  /** One or more, joined by ";". */
  barcode: text(1000, { label: 'Barcode', typed: 'code', paper: 22, written: (typed) => barcodesIn(typed).join(';') }),
  mainUnit: text(30, { label: 'Main-Unit', paper: 15 }),
  subUnit: text(30, { label: 'Sub-Unit', paper: 15 }),
  /** How many sub units make a main unit. */
  conversionFactor: number(1, { label: 'Conversion-Factor', range: [0.0001, 1e9] }),
  salesInfo: text(1000, { label: 'Sales-Info', unlisted: true }),
  salesPrice: amount({ label: 'Sales-Price', paper: 20 }),
  purchaseInfo: text(1000, { label: 'Purchase-Info', unlisted: true }),
  purchaseCost: amount({ label: 'Purchase-Cost', paper: 20 }),
  quantity: filledIn({ label: 'Quantity', paper: 15 }),
  reorderPoint: amount({ label: 'Reorder-Point' }),
  minimumOrder: amount({ label: 'Minimum-Order', unlisted: true }),
  leadTime: amount({ label: 'Lead-Time', unlisted: true }),
  productType: choice(ProductType, ProductType.Product, { label: 'Product-Type', fixed: true, paper: 10 }),
  active: flag(true, { label: 'Active', paper: 10 }),
  description: text(1000, { label: 'Note', paper: 20 }),
  taxId: text(50, { label: 'Tax-Id', typed: 'code', box: 'tax', paper: 20 }),
  /** The tax office's kind of goods. */
  taxType: number(12, { label: 'Tax-Type', range: [1, 12], unlisted: true }),
  taxUnit: text(50, { label: 'Tax-Unit', unlisted: true }),
  purchaseTaxable: flag(true, { label: 'Purchase-Taxable', unlisted: true }),
  purchaseTax: percent({ label: 'Purchase-Tax' }),
  salesTaxable: flag(true, { label: 'Sales-Taxable', unlisted: true }),
  salesTax: percent({ label: 'Sales-Tax' }),
  trackQuantity: flag(true, { label: 'Track-Quantity', unlisted: true }),
  priceList: list({ title: text(100), price: amount({ label: 'Sales-Price' }), currency: text(3) }, 100),
  // Those of the latest invoices.
  lastSalesPrice: number(0, { own: true }),
  lastPurchaseCost: number(0, { own: true }),
  imageKey: picture(),
};
