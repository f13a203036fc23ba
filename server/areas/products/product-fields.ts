/*
 * Turns a product into the named values that a designed form or label can show, and registers this
 * as the source for both product form types. A caller that prints labels can pass its own barcode,
 * price, currency and measure, which then stand in for the product's.
 */
import { barcodesIn } from '../../../common/barcodes';
import { currencyName } from '../../../common/localization/currency-name';
import { madeText } from '../../../common/localization/message';
import { Permission } from '../../../common/permission';
import { PrintFormType } from '../../../common/print/form-type';
import { maySeeCosts } from '../../../common/rights';
import type { YearContext } from '../../http/calls';
import { product } from '../../kinds/product';
import { formValues } from '../../print/described';
import { defineTemplateSource, type GroupFields } from '../../print/designed/fields';
import { translatorOf } from '../../print/printing';
import type { Row } from '../../records/fields';

type Product = Row<typeof product.fields>;

export const firstBarcode = ({ barcode }: Product) => barcodesIn(barcode)[0] ?? '';

/**
 * Evens out the spacing after each semicolon: "12;34;   56" becomes "12; 34; 56".
 */
export const allBarcodes = ({ barcode }: Pick<Product, 'barcode'>) => barcode.replace(/; */g, '; ');

/** What a label says that differs from the product's own barcode, price and stock. */
interface Labelled {
  barcode: string;
  price: number | null;
  currency: string;
  measure?: { quantity: number; unit: string };
}

/**
 * A label replaces barcode, price and currency together, but without a measure the product's main
 * unit and stock still show. The entries after the spread win over general ones of the same name,
 * so the spread must stay first. The purchase cost is null for members who may not see costs.
 */
export function productFields(context: YearContext, row: Product, label?: Labelled): GroupFields<'product'> {
  const { barcode, price, currency, measure }: Labelled = label ?? {
    barcode: firstBarcode(row),
    price: row.salesPrice,
    currency: context.business.currency,
  };
  const t = translatorOf(context);
  return {
    ...formValues('P', product, row),
    P_Barcode: { code: barcode.trim() },
    P_MainUnit: measure?.unit ?? row.mainUnit,
    // Being a function, this formats the price only when it is called. A null price gives an empty
    // text, while a price of 0 is still printed with its currency.
    P_SalesPrice: () =>
      price === null ? '' : { code: `${t.formatCurrency(price, { currency })} ${currencyName(t, currency)}` },
    P_PurchaseCost: { amount: maySeeCosts(context.member) ? row.purchaseCost : null },
    P_Category: row.category?.name,
    P_Image: { picture: row.imageKey },
    P_TaxType: { message: madeText(`Product-Tax-Type-${row.taxType}`) },
    P_SalesPriceNoCurrency: { amount: price, currency },
    P_Quantity: { number: measure?.quantity ?? row.quantity },
  };
}

// Designed labels ask for no right, as the built-in ones don't.
for (const type of [PrintFormType.Product, PrintFormType.ProductBarcode]) {
  defineTemplateSource(type, product.name, (context, id, need) => {
    // Asked before the product is read, and only for the full product form.
    if (type === PrintFormType.Product) need(Permission.Product_Print);
    return { fields: productFields(context, product.get(context, id)) };
  });
}
