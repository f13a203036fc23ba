import { map, Observable, of } from 'rxjs';
import { type ExcelMapping, nameCells, type NamedCell } from '@app/printing/excel-mapping';
import { fold } from '@common/fold';
import { groupBy } from '@common/group-by';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import {
  hasCode,
  isBlank,
  isUnit,
  lacksFigure,
  moneyInCell,
  numberInCell,
  textInCell,
  unitBeside,
  unitNamed,
  withPlainDay,
} from '@common/print/excel-file';
import { addedUp, namesPayable, namesSum, namesSumAlone } from '@common/print/sheet-sums';
import { comparedCode } from '@common/product-codes';
import { exact } from '@common/quantities';
import { productRecord } from '@common/records/product';
import type { ProductService } from '@core/api/product.service';
import type { Business } from '@core/models/business';
import type { FinancialYear } from '@core/models/financial-year';
import type { Product } from '@core/models/product';
import type { MessageBoxService } from '@kit/layers/message-box.service';
import { notifyWarning } from '@kit/layers/notify';

/** A row of a sheet by the mapping's fields, of which "code" and "barcode" name the product. */
export type SheetRow = Record<string, string | number | boolean | null>;

/** A row whose product is known. Its unit, if it has one, is written as the product has it. */
export interface SheetLine {
  row: SheetRow;
  product: Product;
  /** Whether the sheet names no unit, so that the main one only stands in for it. */
  lacksUnit?: boolean;
  /** What the line comes to by the sheet itself, with the titles of its columns. */
  sums?: NamedCell[];
  number?: number;
}

/** A row that doesn't come in, for otherwise something would be guessed. */
interface LeftOut {
  /** The message that tells why, with a number of rows and their names. */
  reason: MessageKey;
  name: string;
  /** Those that the row may mean. */
  products: Product[];
  /** The number of a row without a quantity, which names no goods but a tax, a cost or a note. */
  besideGoods?: number;
}

export interface SheetProducts {
  lines: SheetLine[];
  leftOut: LeftOut[];
  /** What the sheet says below its rows that they come to, where not just the figures of the goods add up to that. */
  sums: { number: number; name: string; amount: number }[];
  /** The rows found by codes that may be a supplier's own, for they bear another name than their products. */
  doubtful: string[];
}

/** Why an editor doesn't take a row of a product, as a message for what is left out; null for one that it takes. */
export type Refusal = (product: Product, row: SheetRow) => MessageKey | null;

/** The units in which an editor's lines may count a product, its main unit first. */
export type UnitsOf = (product: Product) => string[];

const textOf = (cell: unknown) => translator().convertDigits(String(withPlainDay(cell) ?? '').trim(), true);
/** The code that a cell says, if any. */
const codeIn = (cell: unknown) => (hasCode(cell) ? textOf(cell) : '');
/** An accounting code as it is stored, with the zeros that a spreadsheet has dropped. */
const withZeros = (code: string) => code.replace(/^\d+$/, (digits) => digits.padStart(productRecord.code.max, '0'));
/** The barcodes that a row may mean. Scanners read no spaces, and a spreadsheet may have dropped a zero. */
function barcodesOf(row: SheetRow): string[] {
  const text = codeIn(row['barcode']);
  const plain = text.replace(/\s/g, '');
  return text ? [text, plain === text ? `0${text}` : plain] : [];
}

const isWord = (cell: unknown) => /\p{L}/u.test(textOf(cell));
const isNumber = (cell: unknown) => !Number.isNaN(numberInCell(cell));
/** Whether a row has nothing but a name, which heads the goods below it, or a note. */
function isNameAlone(cells: unknown[]): boolean {
  const filled = cells.filter((cell) => !isBlank(cell));
  return filled.length === 1 && lacksFigure(filled[0]);
}
/** What a row is known by: its code, or else a word in any of its cells, as sums have. */
const nameOf = (row: SheetRow, texts: string[], cells: unknown[]): string | undefined =>
  [codeIn(row['code']), codeIn(row['barcode']), ...texts, ...cells.filter(isWord), ...Object.values(row)]
    .map(textOf)
    .find((text) => text);

/** Finds the products of the mapped sheet's rows. The mapping is read at once. */
export function findSheetProducts(
  productService: ProductService,
  business: Business,
  year: FinancialYear,
  mapping: ExcelMapping,
  refusal?: Refusal,
  unitsOf?: UnitsOf,
): Observable<SheetProducts> {
  const [places, sums] = [mapping.textColumns(), mapping.sumPlaces()];
  const totals = mapping.file ? mapping.totalPlaces() : [];
  const rows = Array.from({ length: mapping.file?.rowCount ?? 0 }, (_, index) => ({
    row: mapping.getRow(index),
    number: mapping.file!.rowNumbers[index],
    faults: mapping.faultsOf(index),
    quantities: mapping.quantitiesOf(index),
    price: mapping.priceOf(index),
    sums: sums.map((place): NamedCell => [mapping.nameOf(place), mapping.file!.rows[index][place]]),
    total: totals
      .map((place) => moneyInCell(mapping.file!.rows[index][place], mapping.currency) || 0)
      .find((figure) => figure > 0),
    texts: places.map((place) => String(textInCell(mapping.file!.rows[index][place]) ?? '')),
    cells: mapping.file!.rows[index].map(textInCell),
  }));
  const isAccounting = mapping.isTitled('code', ['Code', 'Accounting-Code']);
  const codes = rows.map(({ row }) => withZeros(codeIn(row['code']))).filter((code) => code);
  return productService
    .findByCodesOrBarcodes(business, year, { codes, barcodes: rows.flatMap(({ row }) => barcodesOf(row)) })
    .asObservable()
    .pipe(map((products) => matchProducts(rows, products, refusal, unitsOf, isAccounting)));
}

/** A row as the mapping reads it, and where it stands in the sheet. */
interface ReadRow {
  row: SheetRow;
  number: number;
  /** Names the cells that can't be read. */
  faults: string;
  quantities?: NamedCell[];
  price?: NamedCell;
  sums?: NamedCell[];
  /** What all lines come to, if the row stands below them. */
  total?: number;
  /** What may name the product. */
  texts?: string[];
  /** All that the row holds, also in columns that fill no field. */
  cells?: unknown[];
}

/**
 * In which of its product's `units` a row counts: the one of its own cell, or else the one that all its quantities name
 * beside them, or else that of its price, or the main one. Undefined for a cell that names none. With the unit of the
 * price, and the figures that are in another unit.
 */
function unitsOfRow(units: string[], cell: unknown, quantities: NamedCell[], price?: NamedCell) {
  const own = textOf(cell) ? unitNamed(units, cell) : '';
  if (own === undefined) return { others: [] };
  const beside = quantities.map(([, quantity]) => unitBeside(quantity, units, ''));
  const areAlike = beside.every((one) => one === beside[0]);
  const priced = price ? unitBeside(price[1], units, '') : '';
  const unit = own || (areAlike && (beside[0] || priced)) || units[0];
  const others = quantities.filter((_, place) => (beside[place] ?? 'none') && beside[place] !== unit);
  if (price && priced === undefined) others.push(price);
  return { unit, priced: priced || unit, others, lacksUnit: ![own, priced, ...beside].some((one) => one) };
}

/** Writes the unit that a column's title names beside its bare numbers: one of some product, or a common one. */
function unitsInTitles(rows: ReadRow[], units: string[]): (figure: NamedCell) => NamedCell {
  const figures = rows.flatMap(({ quantities = [], price }) => (price ? [...quantities, price] : quantities));
  const words = new Set(figures.map(([, , word]) => word));
  const named = new Set([...words].filter((word) => word && (unitNamed(units, word) || isUnit(word))));
  return ([title, cell, word]) => [title, named.has(word) && isNumber(cell) ? `${cell} ${word}` : cell];
}

/** The price of a unit where the sheet has that of another one of the product's. */
const priceFor = (product: Product, unit: string, price: unknown, priced: string) =>
  exact((Number(price) * product.translateQuantity(1, unit)) / product.translateQuantity(1, priced));

const plainName = (name: string) => fold(name).replace(/\s/g, '');
/** The words and figures of a text: "500g" has two. */
const wordsIn = (text: string): string[] => text.match(/[\p{L}\p{M}\u200c]+|\p{Nd}+/gu) ?? [];
/** The parts of a word that somebody else may write apart. */
const partsOf = (word: string) => word.split('\u200c').map(fold);
/** Whether a text has all the words, though some may be longer or shorter by an ending, or written in parts. */
function hasWords(text: string[], words: string[]): boolean {
  const known = text.flatMap((word) => [fold(word), ...partsOf(word)]);
  const has = (word: string) =>
    known.some((one) => {
      const [short, long] = one.length < word.length ? [one, word] : [word, one];
      return one === word || (short.length > 2 && !/^\d/.test(short) && long.startsWith(short));
    });
  return words.every((word) => has(fold(word)) || partsOf(word).every(has));
}

/**
 * Whether the texts beside a code name its product, be it in fewer words or in more, and none of the `others`. Where they
 * are but its maker's code, unit or category, the code stands alone.
 */
function fitsTexts(
  { name, productCode, mainUnit, subUnit, category }: Product,
  texts: string[],
  others: Set<string>,
): boolean {
  const about = wordsIn(`${productCode} ${mainUnit} ${subUnit} ${category?.path ?? ''}`);
  const names = texts.filter((text) => !hasWords(about, wordsIn(text)));
  const plain = names.map(plainName);
  if (!names.length || plain.includes(plainName(name))) return true;
  const [own, said] = [wordsIn(name), wordsIn(names.join(' '))];
  return !plain.some((one) => others.has(one)) && (hasWords(said, own) || hasWords(own, said));
}

/**
 * Finds the products of rows. A code may be the accounting one or the maker's; where these name different products, the
 * barcode or the words beside it decide, or else the title of the column, if it `isAccounting`.
 */
export function matchProducts(
  rows: ReadRow[],
  products: Product[],
  refusal: Refusal = () => null,
  unitsOf: UnitsOf = ({ mainUnit, subUnit }) => [mainUnit, subUnit],
  isAccounting = true,
): SheetProducts {
  const byCode = new Map(products.map((product) => [comparedCode(product.code), product]));
  const byMakersCode = groupBy(products, ({ productCode }) => comparedCode(productCode));
  byMakersCode.delete('');
  // Of two products with one barcode the first counts, as for a scan.
  const byBarcode = new Map(
    products.toReversed().flatMap((product) => product.getBarcodes().map((code) => [code.trim(), product])),
  );
  // Capitals count only where two barcodes differ in nothing else.
  const spellings = new Map([...byBarcode.keys()].map((code) => [fold(code), code]));
  const spelt = (code: string) => (byBarcode.has(code) ? code : (spellings.get(fold(code)) ?? code));
  const names = new Set(products.map(({ name }) => plainName(name)));
  const withUnit = unitsInTitles(rows, [...new Set(products.flatMap(unitsOf))]);
  const found: SheetProducts = { lines: [], leftOut: [], sums: [], doubtful: [] };
  // Other columns alone make a row where they name a figure, such as a discount below a table; its amount in words is none.
  const isRead = ({ row, texts = [] }: ReadRow) =>
    Object.values(row).some(textOf) && [...Object.values(row), ...texts].some((cell) => !isBlank(cell));
  const namesFigure = ({ cells = [] }: ReadRow) =>
    cells.some(isWord) && cells.some((cell) => !isBlank(cell) && !Number.isNaN(moneyInCell(cell)));
  const filled = rows.filter((one) => isRead(one) || namesFigure(one));
  const above: unknown[][] = [];
  for (const { row, number, faults, quantities = [], price, sums, total, texts = [], cells: all = [] } of filled) {
    const barcodes = barcodesOf(row).map(spelt);
    const scanned = barcodes.map((code) => byBarcode.get(code)).find((one) => one);
    // Two products may share a barcode.
    const hasBarcode = (one: Product) => one.getBarcodes().some((code) => barcodes.includes(code.trim()));
    const code = comparedCode(codeIn(row['code']));
    const own = byCode.get(code);
    const named = [...new Set([own, ...(byMakersCode.get(code) ?? [])])].filter((one) => !!one);
    const fitting = named.filter((one) => (scanned ? hasBarcode(one) : fitsTexts(one, texts, names)));
    const meant = fitting.length === 1 ? fitting : own && isAccounting ? [own] : named;
    const [coded] = meant;
    const product = coded ?? scanned;
    if (!product && isNameAlone(all)) continue;
    const name = nameOf(row, texts, all);
    // Beside the figures of a single line a brand may be named.
    const isSum = (count: number) => count > 1 || namesSumAlone(name);
    const isAddedUp = !product && namesSum(name) && addedUp(above, all)?.some(isSum);
    // What the lines come to needs no telling, but whoever is to pay that may owe a tax beside it.
    if (isAddedUp && !namesPayable(name) && !found.leftOut.some(({ besideGoods }) => besideGoods)) continue;
    if (!isAddedUp) above.push(all);
    // An editor with prices compares that with its lines.
    if (isAddedUp || (!product && 'unitPrice' in row && namesSumAlone(name))) {
      if (total) found.sums.push({ number, name: name!, amount: total });
      continue;
    }
    const units = product ? unitsOf(product) : [];
    const titled = quantities.map(withUnit);
    const { unit, priced, others, lacksUnit } = unitsOfRow(units, row['unit'], titled, price && withUnit(price));
    const leaveOut = (reason: MessageKey, name: string) =>
      found.leftOut.push({
        reason,
        name,
        products: scanned ? [...meant, scanned] : meant,
        besideGoods: !product && isBlank(row['quantity']) ? number : undefined,
      });
    const cells = (...named: [title: MessageKey, field: string][]) =>
      nameCells(
        number,
        named.map(([title, field]) => [translator().translate(title), row[field]]),
      );
    const refused = product && refusal(product, row);
    // The code may be a supplier's own.
    const isOther = coded && scanned && !hasBarcode(coded);
    if (faults) leaveOut('Sheet-Cells-Unread', faults);
    else if (!product) leaveOut('Sheet-Rows-Left-Out', `${number} (${name})`);
    else if (isOther) leaveOut('Sheet-Codes-Differ', cells(['Code', 'code'], ['Barcode', 'barcode']));
    else if (meant.length > 1)
      leaveOut('Sheet-Codes-Ambiguous', `${number} (${translator().listed(meant.map((one) => one.displayName))})`);
    else if (refused) leaveOut(refused, product.displayName);
    else if (unit === undefined) leaveOut('Sheet-Cells-Unread', cells(['Unit', 'unit']));
    else if (others.length) leaveOut('Sheet-Cells-Unread', nameCells(number, others));
    else {
      const unitPrice = priced === unit ? row['unitPrice'] : priceFor(product, unit, price![1], priced!);
      found.lines.push({ row: { ...row, unit, unitPrice }, product, lacksUnit, number, sums });
      if (!scanned && !fitsTexts(product, texts, names)) found.doubtful.push(`${number} (${product.name})`);
    }
  }
  return found;
}

/** So many rows are named in one message. */
const mostNamed = 20;

/**
 * Tells which rows are left out or doubtful. False when none came in: such a sheet must not wipe what has been typed.
 */
export function tellMissing({ lines, leftOut, doubtful }: SheetProducts): boolean {
  if (!lines.length && leftOut.every(({ reason }) => reason === 'Sheet-Rows-Left-Out')) {
    notifyWarning('No-Product-In-Sheet');
    return false;
  }
  for (const [reason, rows] of groupBy(leftOut, ({ reason }) => reason)) {
    tellRows(
      reason,
      rows.map(({ name }) => name),
    );
  }
  tellRows('Sheet-Codes-Doubtful', doubtful);
  return lines.length > 0;
}

/** Tells something about some rows: a message with their number and names. */
export function tellRows(about: MessageKey, rows: string[]): void {
  if (!rows.length) return;
  const t = translator();
  notifyWarning(t.translate(about, rows.length, t.listed(rows, mostNamed)), 60_000);
}

type Line = { product: Product | null };

/**
 * Asks once about all that is doubtful in a sheet, a sentence for each. Goes on where there is nothing or the user agrees,
 * and completes without an answer where not.
 */
export function agreedTo(messageBox: MessageBoxService, doubts: string[]): Observable<unknown> {
  if (!doubts.length) return of(true);
  return new Observable((asked) =>
    messageBox.show({
      title: 'Warning',
      text: madeText([...doubts, translator().translate('Import-All-The-Same')].join('\n\n')),
      width: 400,
      type: 2,
      onYes: () => asked.next(true),
      onClose: () => asked.complete(),
    }),
  );
}

/** Tells which lines would go because a sheet that takes their place doesn't name their products. */
export function tellReplaced(lines: Line[], found: Line[]): string[] {
  const coming = found.map(({ product }) => product?.id);
  const gone = lines.flatMap(({ product }) => {
    const place = coming.indexOf(product?.id);
    if (place >= 0) coming.splice(place, 1);
    return product && place < 0 ? product.displayName : [];
  });
  const t = translator();
  return gone.length ? [t.translate('Sheet-Replaces-Lines', t.listed(gone, 5))] : [];
}

export const isFilled = (cell: unknown) => (cell ?? '') !== '';

/**
 * Finds the line that each row of a sheet was before somebody sorted or corrected it: the likest ones of its product
 * first. It goes on, with all that no sheet holds.
 */
export function linesBefore<L extends { product: Product | null }>(
  lines: L[],
  found: SheetLine[],
  likeness: (old: L, line: SheetLine) => number,
): Map<SheetLine, L> {
  const before = new Map<SheetLine, L>();
  const olds = groupBy(lines, ({ product }) => product?.id);
  const pairs = found.flatMap((line) =>
    (olds.get(line.product.id) ?? []).map((old) => ({ line, old, likeness: likeness(old, line) })),
  );
  const taken = new Set<L>();
  for (const { line, old } of pairs.sort((a, b) => b.likeness - a.likeness)) {
    if (before.has(line) || taken.has(old)) continue;
    before.set(line, old);
    taken.add(old);
  }
  return before;
}
