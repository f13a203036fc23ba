import type { Observable } from 'rxjs';
import { map } from 'rxjs';
import type { ExcelMapping } from '@app/printing/excel-mapping';
import { translator } from '@common/localization/translator';
import type { ProductService } from '@core/api/product.service';
import type { Business } from '@core/models/business';
import type { FinancialYear } from '@core/models/financial-year';
import type { Product } from '@core/models/product';
import { notifyWarning } from '@kit/layers/notify';

/** A row of a sheet by the mapping's fields, of which "code" and "barcode" name the product. */
export type SheetRow = Record<string, string | number | boolean | null>;

export interface SheetLine {
  row: SheetRow;
  product: Product;
}

/**
 * The rows that name a product, and the texts by which the others are found in the sheet: their code, if they have one.
 */
export interface SheetProducts {
  lines: SheetLine[];
  missing: string[];
  /** The rows with a number that can't be read, by their place in the sheet. They would be booked with a 0. */
  unread: string[];
}

const textOf = (cell: unknown) => translator().convertDigits(String(cell ?? '').trim(), true);
/** The code of a row. Spreadsheets take codes for numbers, and drop their zeros. One with letters has none to lose. */
const codeOf = (row: SheetRow) => textOf(row['code']).replace(/^\d+$/, (digits) => digits.padStart(6, '0'));
const barcodesOf = (row: SheetRow) =>
  textOf(row['barcode']) ? [textOf(row['barcode']), `0${textOf(row['barcode'])}`] : [];

/** Finds the products of the mapped sheet's rows, as far as the host accepts them. The mapping is read at once. */
export function findSheetProducts(
  productService: ProductService,
  business: Business,
  year: FinancialYear,
  mapping: ExcelMapping,
  accepts: (product: Product) => boolean = () => true,
): Observable<SheetProducts> {
  const read = Array.from({ length: mapping.file?.rowCount ?? 0 }, (_, index) => ({
    row: mapping.getRow(index),
    faults: mapping.faultsOf(index),
  }));
  const unread = read.flatMap(({ faults }) => faults || []);
  const rows = read.flatMap(({ row, faults }) => (faults ? [] : [row]));
  const codes = rows.map(codeOf).filter((code) => code);
  return productService
    .findByCodesOrBarcodes(business, year, { codes, barcodes: rows.flatMap(barcodesOf) })
    .asObservable()
    .pipe(map((products) => ({ ...matchProducts(rows, products.filter(accepts)), unread })));
}

export function matchProducts(rows: SheetRow[], products: Product[]): Omit<SheetProducts, 'unread'> {
  const byCode = new Map(products.map((product) => [product.code, product]));
  const byBarcode = new Map(products.flatMap((product) => product.getBarcodes().map((code) => [code, product])));
  const found: Omit<SheetProducts, 'unread'> = { lines: [], missing: [] };
  for (const row of rows) {
    const codes = barcodesOf(row).map((code) => byBarcode.get(code));
    const product = [byCode.get(codeOf(row)), ...codes].find((one) => one);
    if (product) found.lines.push({ row, product });
    else
      found.missing.push(
        Object.values(row)
          .map(textOf)
          .find((text) => text) ?? '',
      );
  }
  return found;
}

/** Tells which rows are left out. False when that is all of them: such a sheet must not wipe what has been typed. */
export function tellMissing({ lines, missing, unread }: SheetProducts): boolean {
  const t = translator();
  const tell = (key: MessageKey, rows: string[]) => {
    const list = rows.map((row) => t.convertDigits(row)).join(', ');
    const text = t.translate(key).replace('{0}', () => list);
    if (rows.length) notifyWarning(text, 60_000);
  };
  tell('Sheet-Numbers-Unread', unread);
  if (lines.length || unread.length) tell('Sheet-Rows-Left-Out', missing);
  else notifyWarning('No-Product-In-Sheet');
  return lines.length > 0;
}
