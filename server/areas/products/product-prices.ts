import { idList } from '../../../common/calls/parts';
import { Type } from '../../../common/calls/schema';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { round } from '../../../common/money';
import { Permission } from '../../../common/permission';
import { businessAction, businessQuery, type BusinessContext } from '../../http/calls';
import { Refusal } from '../../http/refusal';
import { product } from '../../kinds/product';
import { inClosedYear } from '../../records/define-record';
import { textOf } from '../../records/faults';
import { oneOf } from '../../records/limits';

/** Prices of several products at once, for editors that hold codes or ids of their lines. */
const texts = Type.Array(Type.String({ maxLength: 1000 }), { maxItems: 4000 });

const byCodes = (context: BusinessContext, codes: string[]) =>
  product.all(context, oneOf([...new Set(codes)].map((code) => ['code', '=', code])));

businessQuery('product/getPriceList', null, Type.Object({ productCode: Type.String() }), (context, { productCode }) => {
  return product.findByCode(context, productCode).priceList;
});
businessQuery('product/getPriceLists', null, Type.Object({ codes: texts }), (context, { codes }) =>
  byCodes(context, codes).map(({ code, priceList }) => ({ key: code, value: priceList })),
);
businessQuery(
  'product/getListWithPriceList',
  null,
  Type.Object({ idList: Type.Array(Type.Integer(), { maxItems: 4000 }) }),
  (context, { idList }) => product.all(context, oneOf(idList.map((id) => ['id', '=', id]))),
);

/** The products that the rows of a spreadsheet name. */
businessQuery(
  'product/findByCodesOrBarcodes',
  null,
  Type.Object({ codes: texts, barcodes: texts }),
  (context, { codes, barcodes }) => {
    const wanted = new Set(barcodes.map((barcode) => barcode.trim()).filter((barcode) => barcode));
    const found = new Map(
      byCodes(
        context,
        codes.filter((code) => code),
      ).map((row) => [row.id, row]),
    );
    if (wanted.size > 0) {
      for (const row of product.all(context, ['barcode', '<>', ''])) {
        if (row.barcode.split(';').some((barcode) => wanted.has(barcode.trim()))) found.set(row.id, row);
      }
    }
    return [...found.values()];
  },
);

const prices = Type.Array(Type.Number({ minimum: 0 }));
const listedPrice = Type.Object({ title: Type.String(), price: Type.Number({ minimum: 0 }), currency: Type.String() });

businessAction(
  'product/changePrice',
  Permission.Product_Update_Price,
  Type.Union([
    Type.Object({
      idList,
      salesPrices: prices,
      purchaseCosts: prices,
      /** Null for a product whose price lists stay. */
      priceLists: Type.Optional(Type.Array(Type.Union([Type.Array(listedPrice), Type.Null()]))),
    }),
    Type.Object({
      idList,
      sales: Type.Boolean(),
      /** A part of the price, or an amount; below zero to lower it. */
      percent: Type.Number(),
      amount: Type.Number(),
      /** -1: as the currency is; n: to the nearest 1 with n zeros. */
      rounding: Type.Integer({ minimum: -1, maximum: 9 }),
    }),
  ]),
  (context, body) => {
    const { idList } = body;
    if ('salesPrices' in body) {
      const { salesPrices, purchaseCosts, priceLists } = body;
      if ([salesPrices, purchaseCosts, priceLists ?? idList].some(({ length }) => length !== idList.length))
        throw new Refusal('Invalid-Data');
      context.db.transaction(() =>
        idList.forEach((id, place) =>
          product.save(context, {
            id,
            salesPrice: salesPrices[place],
            purchaseCost: purchaseCosts[place],
            priceList: priceLists?.[place] ?? undefined,
          }),
        ),
      );
      return;
    }
    const { sales, percent, amount, rounding } = body;
    const field = sales ? 'salesPrice' : 'purchaseCost';
    const precision = currencyPrecision(context.business.currency);
    const unit = rounding < 0 ? 1 : 10 ** rounding;
    const tooLow: string[] = [];
    context.db.transaction(() => {
      for (const id of new Set(idList)) {
        const { name, [field]: before } = product.get(context, id);
        // No price is none after a decrease either.
        const price = !before && amount < 0 ? 0 : round(before * (1 + percent) + amount, precision);
        if (price < 0) tooLow.push(name);
        // Where rounding would give the goods away, the price stays exact.
        else product.save(context, { id, [field]: (rounding >= 0 && Math.round(price / unit) * unit) || price });
      }
      if (tooLow.length === 0) return;
      const names = tooLow.slice(0, 10).join(context.language === 'fa' ? '، ' : ', ');
      throw new Refusal(textOf(context.language, 'Prices-Below-Zero', tooLow.length, names));
    });
  },
  inClosedYear,
);
