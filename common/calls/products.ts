import { post } from './describe';
import { labelSheet, layout, list } from './parts';
import { Type } from './schema';

const { loadOptions, idList } = list;
const setting = Type.Object({
  ...labelSheet,
  heading: Type.String({ maxLength: 200 }),
  drawName: Type.Boolean(),
  drawCode: Type.Boolean(),
  drawBarcode: Type.Optional(Type.Boolean()),
  drawQuantity: Type.Optional(Type.Boolean()),
  drawPrice: Type.Boolean(),
  symbology: Type.String(),
  template: Type.Integer(),
});
const many = { maxItems: 20_000 };
const barcode = Type.String({ maxLength: 1000 });
const measured = Type.Object({
  product: Type.Object({ id: Type.Integer() }),
  barcode,
  unit: Type.String({ maxLength: 30 }),
  quantity: Type.Number({ minimum: 0 }),
  /** Of one unit. */
  price: Type.Number({ minimum: 0 }),
  currency: Type.String({ pattern: '^[A-Z]{3}$' }),
  count: Type.Number(),
});

export const products = {
  'print/products': post({ loadOptions, idList, ...layout }),
  'export/products': post({}),
  'print/barcode': post({
    setting,
    productIds: Type.Array(Type.Integer(), many),
    /** -1: as many as there are in stock, and one at least. */
    quantities: Type.Array(Type.Number(), many),
    /** Empty: the product's first. */
    barcodes: Type.Array(barcode, many),
    /** Its title; empty for the sales price. */
    priceList: Type.String(),
  }),
  'print/quantityBarcode': post({ setting, items: Type.Array(measured, many) }),
};
