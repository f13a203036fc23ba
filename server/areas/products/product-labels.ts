/*
 * Answers two print calls with a PDF of barcode labels. Each handler pairs the products still
 * stored with their places in the request, so that what was sent beside an id is found again after
 * deleted products have dropped out. From that it builds label records, which then go one of two
 * ways: through a stored template if the setting names one, or through the built-in layout, which
 * is drawn once the print context and width are known.
 */
import { currencyName } from '../../../common/localization/currency-name';
import type { BarcodeLabelSetting } from '../../../common/print/barcode-label';
import { PrintFormType } from '../../../common/print/form-type';
import { yearQuery, type YearContext } from '../../http/calls';
import { notFound, refuse } from '../../http/refusal';
import { product } from '../../kinds/product';
import { designedPdf } from '../../print/designed/draw';
import type { Filled } from '../../print/designed/fields';
import { findTemplate } from '../../print/designed/stored';
import { labelPadding, labelsPdf, mostLabels } from '../../print/labels';
import { barcode, beside, type Maybe, type Piece, stack, text } from '../../print/pieces';
import { show } from '../../print/printing';
import { stillThere } from '../../records/deleted';
import type { Row } from '../../records/fields';
import { pricesIn } from './price-list-titles';
import { firstBarcode, productFields } from './product-fields';

type Product = Row<typeof product.fields>;

/** The texts on the labels of one product. */
interface Label {
  product: Product;
  barcode: string;
  /** Null where the product has none. */
  price: number | null;
  currency: string;
  /** How much was weighed or measured, on a label for such goods. */
  measure?: { quantity: number; unit: string };
  /**
   * May have decimals, as it comes from stock or from the request; it is rounded when the labels
   * are printed.
   */
  count: number;
}

/**
 * The first call fixes the texts and the look, and the returned piece works out its layout when it
 * gets the width. Parts that are switched off or have no value turn falsy and drop out of the
 * stack.
 */
const drawn =
  (label: Label, look: BarcodeLabelSetting): Piece =>
  (print, width) => {
    const { product, price, currency, measure } = label;
    const [small, center] = [{ size: 6 }, 'center' as const];
    const amount = `${show(print.t, { amount: price, currency })} ${currencyName(print.t, currency)}`;
    // Beside a quantity a bare price would be taken for that of the whole piece. Alone it gets smaller before its currency
    // is parted from it.
    const priced =
      price !== null && (measure?.unit ? print.t.translate('x-Per-y', amount, measure.unit) : { code: amount });
    const measured = measure && `${print.t.formatNumber(measure.quantity, '#,##0.####')} ${measure.unit}`;
    const foot = beside(
      [
        look.drawCode && ['1*', text({ code: product.code }, small)],
        look.drawPrice &&
          priced && ['4*', text(priced, { font: 'black', size: 9, align: look.drawCode ? 'end' : center })],
      ],
      1,
      true,
    );
    // Only an explicit false switches the bars off, so a setting without this field still prints
    // them.
    const code = (height: number) =>
      look.drawBarcode !== false && label.barcode && barcode(label.barcode, look.symbology, height);
    // A code with lines goes between the name and the quantity; for a square code nothing is
    // passed, and the texts close up.
    const texts = (between?: Maybe<Piece>) =>
      stack(
        [
          look.heading && text(look.heading, { ...small, align: center }),
          look.drawName && text(product.name, { font: 'bold', size: 7.5, align: center }),
          between,
          look.drawQuantity && measured && text(measured, { font: 'bold', size: 7.5, align: center }),
          foot,
        ],
        0.4,
      );
    if (!look.symbology.startsWith('QR')) return texts(code(look.height / 3))(print, width);
    // A square code between the texts would be too small to be read, so it stands beside them with its value below.
    const free = (width * (look.height - 2 * labelPadding)) / (look.width - 2 * labelPadding);
    // The height inside the padding is first scaled to the unit of the width. With a padding of 1,
    // a label of 33 by 20 and a width of 31 leave 18 free, so the side is the smaller of 14.4 and
    // 13.95.
    const side = Math.min(free * 0.8, width * 0.45);
    const square = code(side);
    return beside([square && [side, square], ['1*', texts()]], 1, true)(print, width);
  };

/** The products that a request asks for, each with its place there; without those that have been deleted meanwhile. */
function productsOf(context: YearContext, body: object, ids: number[]): [Product, number][] {
  const there = stillThere(context, body, ids);
  const rows = product.rows(context, [...there]);
  // Ids that are there but yield no row stop the whole print, which also makes the lookup below
  // sure to find one.
  if (rows.size < there.size) throw notFound(product.description.notFound);
  // Going by the ids keeps the order of the request, and an id sent twice gives two entries with
  // places of their own.
  return ids.flatMap((id, place) => (there.has(id) ? [[rows.get(id)!, place]] : []));
}

/** Prints as many labels as the lists show, which round the number. */
function printLabels(context: YearContext, look: BarcodeLabelSetting, labels: Label[]) {
  if (look.template) {
    const template = findTemplate(context, look.template, PrintFormType.ProductBarcode);
    // Negative counts become 0, as they would lower the sum below and make the array constructor
    // throw.
    const copies = ({ count }: Label) => Math.max(0, Math.round(count));
    // Has to come before the records are made, or a huge count would fill memory first.
    refuse(labels.reduce((sum, label) => sum + copies(label), 0) > mostLabels && 'Too-Much-To-Print');
    const records = labels.flatMap((label) =>
      Array<Filled>(copies(label)).fill({ fields: productFields(context, label.product, label) }),
    );
    return designedPdf(context, template, records);
  }
  const tiles = labels.map((label) => ({ label: drawn(label, look), count: Math.round(label.count) }));
  return labelsPdf(context, 'Print-Barcode', look, tiles);
}

yearQuery('print/barcode', null, (context, body) => {
  const { setting, productIds, quantities, barcodes, priceList } = body;
  // The three arrays belong together by place, so a shorter one would pair products with missing
  // values.
  refuse((quantities.length !== productIds.length || barcodes.length !== productIds.length) && 'Invalid-Data');
  const findListed = pricesIn(context, priceList);
  const labels = productsOf(context, body, productIds).map(([row, place]): Label => {
    const listed = findListed(row);
    // An empty barcode falls back to the first of the product. With a price list named, a product
    // that has no price in it gets none, not its usual one; a price of 0 counts as none too. A
    // quantity of -1 asks for as many labels as there are in stock, but at least one: a stock of 0
    // gives 1.
    return {
      product: row,
      barcode: barcodes[place] || firstBarcode(row),
      price: (priceList ? listed?.price : row.salesPrice) || null,
      currency: listed?.currency || context.business.currency,
      count: quantities[place] === -1 ? Math.max(row.quantity, 1) : quantities[place],
    };
  });
  return printLabels(context, setting, labels);
});

yearQuery('print/quantityBarcode', null, (context, body) => {
  const { setting, items } = body;
  const ids = items.map((item) => item.product.id);
  const labels = productsOf(context, body, ids).map(([product, place]): Label => {
    const item = items[place];
    // The stored product has to follow the spread, so that it replaces the one in the request. The
    // item itself serves as the measure, since it carries quantity and unit.
    return { ...item, price: item.price || null, product, measure: item };
  });
  return printLabels(context, setting, labels);
});
