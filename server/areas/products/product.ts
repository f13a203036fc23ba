/*
 * Defines the stored record of products and services, with its rights, limits, indexes and checks,
 * and adds the calls that belong to it. The definition yields the usual record calls; the rest of
 * the module hangs attachments, bulk calls, a barcode search and lighter lists on the same object.
 * Definition comes first, because the calls after it take the record while the module loads.
 */
import { loadOptions } from '../../../common/calls/parts';
import { Type } from '../../../common/calls/schema';
import { ProductType } from '../../../common/enums';
import type { LoadOptions } from '../../../common/filter';
import { Permission } from '../../../common/permission';
import { businessQuery, businessRead, type BusinessContext } from '../../http/calls';
import { notFound } from '../../http/refusal';
import { attachable } from '../../records/attachable';
import { bulkCalls } from '../../records/bulk-calls';
import { defineRecord } from '../../records/define-record';
import {
  choice,
  code,
  flag,
  link,
  list,
  number,
  picture,
  text,
  type FieldOptions,
  type ReadScope,
} from '../../records/fields';
import { stockQuantity, trackingFault } from '../../stock/tracking';
import { category } from '../masterdata/category';

/**
 * A function, so that each tax field gets a definition of its own.
 */
const percent = () => number(0, { range: [0, 100] });
/**
 * The options are spread after the range, so a field that passes its own range overrides this one.
 */
const atLeast0 = (more: FieldOptions = {}) => number(0, { range: [0, 1e15], ...more });

/** Products and services. */
export const product = defineRecord('product', {
  rights: { view: null, save: Permission.Product_Save, delete: Permission.Product_Delete },
  notFound: 'Product-Not-Found',
  fields: {
    productType: choice(ProductType, ProductType.Product, { fixed: true }),
    code: code(6),
    name: text(200, { required: true, label: 'Product-Name' }),
    productCode: text(100),
    /** One or more, joined by ";". */
    barcode: text(1000),
    category: link(category, { required: true }),
    active: flag(true),
    description: text(1000, { label: 'Note' }),
    mainUnit: text(30),
    subUnit: text(30),
    /** How many sub units make a main unit. */
    conversionFactor: number(1, { range: [0.0001, 1e9] }),
    salesPrice: atLeast0({ moving: true }),
    salesInfo: text(1000),
    purchaseCost: atLeast0({ moving: true }),
    purchaseInfo: text(1000),
    priceList: list({ title: text(100), price: atLeast0({ label: 'Sales-Price' }), currency: text(3) }, 100),
    // Those of the latest invoices.
    lastSalesPrice: number(0, { own: true }),
    lastPurchaseCost: number(0, { own: true }),
    trackQuantity: flag(true),
    reorderPoint: atLeast0(),
    minimumOrder: atLeast0(),
    leadTime: atLeast0(),
    salesTaxable: flag(true),
    salesTax: percent(),
    purchaseTaxable: flag(true),
    purchaseTax: percent(),
    taxType: number(12, { range: [1, 12] }),
    taxId: text(50),
    taxUnit: text(50),
    imageKey: picture(),
    quantity: stockQuantity,
  },
  indexes: [
    ['imageKey'],
    ['code', 'name', 'productCode', 'barcode', 'productType', 'active', 'category'],
    ['name', 'code', 'productCode', 'barcode', 'productType', 'active', 'category'],
  ],
  // A product stands among the products, a service among the services.
  check: (row, { db }, old) =>
    (row.category!.type as number) === row.productType ? trackingFault(db, row, old) : 'Category-Not-Found',
  calls: { lists: 'paged' },
});
// Attachments and notes find their product by its code, not by its id.
attachable(product, { type: 'Product', noteKey: 'product-', by: 'code' });
// The search function is declared further down and can be passed here because function
// declarations are hoisted. As a constant arrow function it would fail while the module loads.
bulkCalls(product, { unused: 'getWithoutTransactionProducts', find: { barcode: findByBarcode } });

/** The product that bears a barcode, alone or among others. */
export function findByBarcode(scope: ReadScope, barcode: string) {
  const wanted = barcode.trim();
  // The database narrows the rows by part of the text, and the exact comparison follows. A search
  // for "11" gets "111;222" from the first step, but neither "111" nor "222" equals it, so it is
  // turned down.
  const found = product
    .all(scope, ['barcode', 'contains', wanted])
    .find((row) => row.barcode.split(';').some((one) => one.trim() === wanted));
  // A blank search has to be refused by itself: an empty barcode field splits into one empty text,
  // which would equal it.
  if (!found || !wanted) throw notFound('No-Product-With-Barcode');
  // Reads the product once more by its id, so the caller gets what the ordinary call for one
  // product gives.
  return product.get(scope, found.id);
}
// The length limit is that of the stored barcode field, so a whole field with several barcodes
// still passes.
businessQuery(
  'product/findByBarCode',
  null,
  Type.Object({ barcode: Type.String({ maxLength: 1000 }) }),
  (context, body) => findByBarcode(context, body.barcode),
);

// The condition on active products is set here, next to the options that the caller sends, and has
// a right of its own because the rows carry price lists.
businessQuery('product/activeListWithPriceList', Permission.SaleInvoice_Show_Price_List, loadOptions, (context, body) =>
  product.page(context, body as LoadOptions, ['active', '=', true]),
);

/** Light rows: the page of labels takes all that pass a filter at once. */
const labelFields = [
  ...(['id', 'code', 'name', 'productCode', 'barcode', 'description', 'mainUnit', 'subUnit', 'category'] as const),
  ...(['salesPrice', 'priceList', 'quantity', 'active'] as const),
];
// Filter, sorting and paging run on the whole record, and the fields are cut down afterwards. The
// total is passed on as it was counted. A field that the labels page needs has to be added to the
// list above, or it is missing from the answer without an error.
businessQuery('product/listWithBarcodeAndPriceList', null, loadOptions, (context, body) => {
  const { data, totalCount } = product.page(context, body as LoadOptions);
  return { data: data.map((row) => Object.fromEntries(labelFields.map((field) => [field, row[field]]))), totalCount };
});

// UNION drops repeated units, so one that is a main unit here and a sub unit there comes once.
// Products without a unit hold an empty text, which both halves leave out.
businessRead('product/getUnits', null, ({ db }: BusinessContext) =>
  db
    .all<{ unit: string }>(
      `SELECT mainUnit AS unit FROM product WHERE mainUnit <> '' UNION SELECT subUnit FROM product WHERE subUnit <> ''`,
    )
    .map(({ unit }) => unit),
);
