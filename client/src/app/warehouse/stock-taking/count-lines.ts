import { averageCost } from '@app/invoices/entry/average-cost';
import type { ExcelExportRequest } from '@app/invoices/entry/import-excel-button.component';
import { isFilled, type SheetLine } from '@app/invoices/entry/sheet-products';
import { ExcelMapping } from '@app/printing/excel-mapping';
import { countInCell, priceInCell, quantityInCell } from '@common/print/excel-file';
import { exact } from '@common/quantities';
import { notCounted, oneLineEach } from '@common/stock-count';
import type { CogsResult } from '@common/calls/products';
import { CurrencyHelper } from '@core/currency-helper';
import type { Product } from '@core/models/product';
import { StockTaking, StockTakingItem as Line } from '@core/models/stock-taking';
import { Utils } from '@core/utils';

/** The fields of a line that hold a count, with their captions. */
export const counts = {
  quantity1: 'First-Count',
  quantity2: 'Second-Count',
  quantity3: 'Third-Count',
  finalQuantity: 'Final-Quantity',
} as const;
const countFields = Object.keys(counts) as (keyof typeof counts)[];

/** What the warehouse holds, by the product's id. */
export type Held = Map<number, number>;

/** A line on which nothing is counted yet. */
export function newLine(product: Product, held: Held): Line {
  const initialQuantity = held.get(product.id) ?? 0;
  const line = Object.assign(new Line(), { product, initialQuantity, unitPrice: product.purchaseCost });
  for (const field of countFields) line[field] = notCounted;
  return line;
}

/** Counts one piece on the product's line, which is made if there is none; answers that line. */
export function countPiece(lines: Line[], product: Product, held: Held): Line {
  let line = lines.find((one) => one.product?.id === product.id);
  if (!line) lines.push((line = newLine(product, held)));
  line.finalQuantity = Math.max(line.finalQuantity, 0) + 1;
  return line;
}

export const isCounted = (line: Line) => countFields.some((field) => line[field] >= 0);

/** Finds the lines that were counted but would change no stock, because only the final quantity is booked. */
export const withoutFinal = (lines: Line[]) => lines.filter((line) => line.finalQuantity < 0 && isCounted(line));

/** Finds the lines that nobody counted though there should be goods. */
export const notSeen = (lines: Line[]) => lines.filter((line) => !isCounted(line) && line.initialQuantity !== 0);

/** The count with nothing left of some lines. They stay uncounted on the screen, for the server may not take it. */
export function withoutGone(count: StockTaking, gone: Line[]): StockTaking {
  const items = count.items!.map((line) =>
    gone.includes(line) ? Object.assign(new Line(), line, { finalQuantity: 0, gone: true }) : line,
  );
  return Object.assign(new StockTaking(), count, { items });
}

/** Leaves out the lines that were right when they were counted, whatever the warehouse has moved since. */
export const unsettled = (lines: Line[]) => lines.filter(({ difference }) => difference !== 0);

/**
 * Finds the counted lines of which the warehouse holds now something else than they expect. Even where that is what was
 * counted, as many may have left since as were missing.
 */
export const movedSince = (lines: Line[], held: Held) =>
  lines.filter((line) => {
    const now = held.get(line.product!.id) ?? 0;
    return isCounted(line) && line.initialQuantity !== now;
  });

/** Lets the lines that expect what the warehouse held on one day expect what it held on another. */
export function followDay(lines: Line[], before: Held, held: Held): void {
  for (const line of lines) {
    const { id } = line.product!;
    if (line.initialQuantity === (before.get(id) ?? 0)) line.initialQuantity = held.get(id) ?? 0;
  }
}

/**
 * The lines as they stand on the screen, with what others have counted meanwhile. The `own` ones, named by their products,
 * were changed here: they stay as they are, and those that were left out stay away.
 */
export function withOthers(lines: Line[], stored: Line[], own: object = {}): Line[] {
  const isOwn = ({ product }: Line) => product!.id in own;
  const others = new Map(stored.filter((line) => !isOwn(line)).map((line) => [line.product!.id, line]));
  const kept = lines.flatMap((line) => {
    if (isOwn(line)) return line;
    const other = others.get(line.product!.id);
    others.delete(line.product!.id);
    return other ? Object.assign(line, other) : [];
  });
  return [...kept, ...others.values()];
}

/** The final quantity of a line or, while it has none, its last count; with the caption. Null stands where nobody counted. */
export function latestCount(line: Line): [caption: MessageKey, quantity: number | null] {
  const field = countFields.findLast((one) => line[one] >= 0);
  return field ? [counts[field], line[field]] : [counts.finalQuantity, null];
}

export function takeLastCount(line: Line): void {
  line.finalQuantity = latestCount(line)[1]!;
}

/** The commands that delete lines, and which lines go by each. */
export const deleteRules: [caption: MessageKey, goes: (line: Line) => boolean][] = [
  ['All-Rows', () => true],
  ['Without-Initial-Quantity', (line) => line.initialQuantity === 0],
  ['No-Unit-Price', (line) => line.unitPrice === 0],
  ['Not-Counted-Rows', (line) => !isCounted(line)],
];

/** How many of its product a line is priced for. */
export const pricedQuantity = (line: Line) => line.getAdjustmentQuantity() || 1;

/** Gives the first line of each product its average cost, where the stock has one. */
export function priceAtCost(lines: Line[], results: CogsResult[], currency: string): void {
  const first = new Map([...lines].reverse().map((line) => [line.product!.id, line]));
  for (const result of results) {
    const line = first.get(result.productId);
    if (line) line.unitPrice = averageCost(result, currency) ?? line.unitPrice;
    first.delete(result.productId);
  }
}

export function countMapping(): ExcelMapping {
  const mapping = new ExcelMapping();
  mapping.addField('code', 'Code', true);
  mapping.addField('barcode', 'Barcode');
  mapping.addField('unit', 'Unit');
  mapping.addField('price', 'Unit-Price', false, priceInCell);
  mapping.addField('initial', 'Initial-Quantity', false, quantityInCell);
  for (const [field, title] of Object.entries(counts)) mapping.addField(field, title, false, countInCell);
  return mapping;
}

/**
 * The lines that a sheet leaves in place of those before. Where it says nothing the line keeps what it had, and what is
 * counted stays: several people may count, each on a sheet of his own. So does what the sheet has in an `unread` row, and
 * what should be there: a scanner's list names only what was seen.
 */
export function importedLines(
  found: SheetLine[],
  held: Held,
  currency: string,
  before: Line[] = [],
  unread: number[] = [],
): Line[] {
  const old = new Map(before.map((line) => [line.product!.id, line]));
  // A part of a product's count would look like all of it.
  const whole = found.filter(({ product }) => !unread.includes(product.id));
  const lines = whole.map(({ product, row }) => {
    const line = Object.assign(newLine(product, held), old.get(product.id), { product });
    const inMainUnits = (quantity: number) => exact(product.translateQuantity(quantity, String(row['unit'])));
    // Who counts in sub units on a sheet that was given out leaves its other figures as they are, in main units, and who
    // writes a sheet doesn't. So these are not read.
    if (inMainUnits(1) === 1) {
      line.initialQuantity = Utils.toNumber(row['initial'], line.initialQuantity);
      line.unitPrice = CurrencyHelper.fixAmount(Utils.toNumber(row['price'], line.unitPrice), currency);
    }
    for (const field of countFields) {
      line[field] = isFilled(row[field]) ? inMainUnits(Number(row[field])) : notCounted;
    }
    return line;
  });
  const imported = oneLineEach(lines, held);
  for (const line of imported) {
    const own = old.get(line.product!.id);
    old.delete(line.product!.id);
    for (const field of countFields) if (own && line[field] < 0) line[field] = own[field];
  }
  const stays = (line: Line) => isCounted(line) || line.initialQuantity !== 0 || unread.includes(line.product!.id);
  const kept = [...old.values()].filter(stays);
  return [...imported, ...kept];
}

/** Whether none of a sheet's rows says how much there is, as in a scanner's list of codes. */
export const lacksCounts = (found: SheetLine[]) =>
  !found.some(({ row }) => countFields.some((field) => isFilled(row[field])));

/** Finds the lines in which a sheet has put other figures in the place of counted ones: two may have counted a part each. */
export function recounted(before: Line[], imported: Line[]): Line[] {
  const old = new Map(before.map((line) => [line.product!.id, line]));
  return imported.filter((line) =>
    countFields.some((field) => {
      const counted = old.get(line.product!.id)?.[field] ?? notCounted;
      return counted >= 0 && counted !== line[field];
    }),
  );
}

/** A sheet to count on, which can be imported again. */
export function exportLines(lines: Line[], request: ExcelExportRequest): void {
  const ofProduct = ['Code', 'Product-Name', 'Category', 'Barcode', 'Product-Code', 'Unit'];
  request.columns = [...ofProduct, 'Initial-Quantity', 'Unit-Price', ...Object.values(counts)];
  request.format = ['', '', '', '', '', '', 'N', 'C', 'N', 'N', 'N', 'N'];
  request.rows = lines.flatMap((line) => {
    if (!line.product) return [];
    const { code, name, category, barcode, productCode, mainUnit } = line.product;
    const counted = countFields.map((field) => (line[field] === notCounted ? null : line[field]));
    return [
      [
        code,
        name,
        category?.path ?? '',
        barcode,
        productCode,
        mainUnit,
        line.initialQuantity,
        line.unitPrice,
        ...counted,
      ],
    ];
  });
  request.handled = true;
}
