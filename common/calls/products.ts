import { answer, get, post, postAs } from './describe';
import { asksFirst, idList as ids, labelSheet, layout, list } from './parts';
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

const texts = Type.Array(Type.String({ maxLength: 1000 }), { maxItems: 4000 });
/** Two for each row of the longest spreadsheet. */
const sheetTexts = Type.Array(Type.String({ maxLength: 1000 }), { maxItems: 40_000 });
const prices = Type.Array(Type.Number({ minimum: 0 }));
const listedPrice = Type.Object({ title: Type.String(), price: Type.Number({ minimum: 0 }), currency: Type.String() });
/** In the order of the ids. */
const newPrices = {
  idList: ids,
  salesPrices: prices,
  purchaseCosts: prices,
  /** Null for a product whose price lists stay. */
  priceLists: Type.Optional(Type.Array(Type.Union([Type.Array(listedPrice), Type.Null()]))),
  /** The prices that were typed over, as they were before: the others stay. Without it all are written. */
  replaced: Type.Optional(
    Type.Array(
      Type.Object({
        salesPrice: Type.Optional(Type.Number()),
        purchaseCost: Type.Optional(Type.Number()),
        priceList: Type.Optional(Type.Array(listedPrice)),
      }),
    ),
  ),
  /** Whether to refuse, for a question, when somebody else has changed one of those since. */
  asksFirst,
};
const moved = {
  idList: ids,
  /** The sales prices, or else the purchase costs. */
  sales: Type.Boolean(),
  /** A part of the price, or an amount; below zero to lower it. The other one is 0. */
  percent: Type.Number(),
  amount: Type.Number(),
  /** -1: as the currency is; n: to the nearest 1 with n zeros. */
  rounding: Type.Integer({ minimum: -1, maximum: 9 }),
  /** The prices as the page has shown them. */
  seen: Type.Optional(Type.Array(Type.Number())),
  /** Whether to refuse, for a question, when somebody else has changed one of those since. */
  asksFirst,
};

/** What the stock of a product has cost, layer by layer. */
export interface CogsResult {
  productId: number;
  cogs: { price: number; quantity: number }[];
}

export const products = {
  'product/getUnits': get(answer<string[]>()),
  'product/findByBarCode': post({ barcode }),
  'product/findBySerialNumber': post({ serialNumber: Type.String({ maxLength: 200 }) }),
  /** The products that the rows of a spreadsheet name. */
  'product/findByCodesOrBarcodes': post({ codes: sheetTexts, barcodes: sheetTexts }),
  'product/changePrice': postAs(Type.Union([Type.Object(newPrices), Type.Object(moved)])),
  'product/getPriceList': post({ productCode: Type.String() }),
  'product/getPriceLists': post({ codes: texts }),
  'product/getListWithPriceList': post({ idList: Type.Array(Type.Integer(), { maxItems: 4000 }) }),
  'product/getCogsResult': post(
    { idList: ids, quantityList: Type.Array(Type.Number({ minimum: 0, maximum: 1e12 })) },
    answer<CogsResult[]>(),
  ),
  'product/getAvailableSerialNumbers': post({ productId: Type.Integer() }, answer<string[]>()),

  'print/products': post({ loadOptions, idList, ...layout }),
  'export/products': post({ loadOptions, idList }),
  'print/barcode': post({
    setting,
    productIds: Type.Array(Type.Integer(), many),
    /** -1: as many as there are in stock, and one at least. */
    quantities: Type.Array(Type.Number(), many),
    /** Empty: the product's first. */
    barcodes: Type.Array(barcode, many),
    /** Its title; empty for the sales price. */
    priceList: Type.String(),
    asksFirst,
  }),
  'print/quantityBarcode': post({ setting, items: Type.Array(measured, many), asksFirst }),
};
