import { barcodesIn } from '../../../common/barcodes';
import { loadOptions } from '../../../common/calls/parts';
import { fold } from '../../../common/fold';
import { Permission } from '../../../common/permission';
import { businessQuery, businessRead, type BusinessContext } from '../../http/calls';
import { notFound } from '../../http/refusal';
import { product } from '../../kinds/product';
import { bulkCalls } from '../../records/bulk-calls';
import type { ReadScope } from '../../records/fields';

/**
 * The products that have this barcode, among others or alone. One in use comes before those that it has replaced, and the
 * first before those that were given the same one later. Capitals count only where two barcodes differ in nothing else.
 */
export function haveBarcode(scope: ReadScope, barcode: string) {
  const wanted = barcode.trim();
  const holding = product.all(
    scope,
    ['barcode', 'contains', wanted],
    [{ selector: 'active', desc: true }, { selector: 'id' }],
  );
  const having = (form: (text: string) => string) =>
    holding.filter((row) => barcodesIn(row.barcode).map(form).includes(form(wanted)));
  const exact = having(String);
  const found = exact.length ? exact : having(fold);
  if (!found.length || !wanted) throw notFound('No-Product-With-Barcode');
  return found;
}

const findByBarcode = (scope: ReadScope, barcode: string) => product.get(scope, haveBarcode(scope, barcode)[0].id);
/** Whoever scans hears which other products in use have the barcode: the one in the hand may be one of them. */
businessQuery('product/findByBarCode', null, (context, { barcode }) => {
  const [first, ...others] = haveBarcode(context, barcode);
  const sameBarcode = others.filter(({ active }) => active).map(({ name }) => name);
  return { ...product.get(context, first.id), ...(sameBarcode.length && { sameBarcode }) };
});
bulkCalls(product, { unused: 'product/getWithoutTransactionProducts', find: { barcode: findByBarcode } });

businessQuery('product/activeListWithPriceList', Permission.SaleInvoice_Show_Price_List, loadOptions, (context, body) =>
  product.page(context, body, ['active', '=', true]),
);

/** The page of labels takes all products that pass a filter at once, so its rows hold no more than these fields. */
const labelFields = [
  ...(['id', 'code', 'name', 'productCode', 'barcode', 'description', 'mainUnit', 'subUnit', 'category'] as const),
  ...(['salesPrice', 'priceList', 'quantity', 'active'] as const),
];
businessQuery('product/listWithBarcodeAndPriceList', null, loadOptions, (context, body) => {
  const { data, totalCount } = product.page(context, body);
  return { data: data.map((row) => Object.fromEntries(labelFields.map((field) => [field, row[field]]))), totalCount };
});

businessRead('product/getUnits', null, ({ db }: BusinessContext) =>
  db
    .all<{ unit: string }>(
      `SELECT mainUnit AS unit FROM product WHERE mainUnit <> '' UNION SELECT subUnit FROM product WHERE subUnit <> ''`,
    )
    .map(({ unit }) => unit),
);
