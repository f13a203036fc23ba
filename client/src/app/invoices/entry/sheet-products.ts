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
  const rows = Array.from({ length: mapping.file?.rowCount ?? 0 }, (_, index) => mapping.getRow(index));
  const codes = rows.map(codeOf).filter((code) => code);
  return productService
    .findByCodesOrBarcodes(business, year, { codes, barcodes: rows.flatMap(barcodesOf) })
    .asObservable()
    .pipe(map((products) => matchProducts(rows, products.filter(accepts))));
}

export function matchProducts(rows: SheetRow[], products: Product[]): SheetProducts {
  const byCode = new Map(products.map((product) => [product.code, product]));
  const byBarcode = new Map(products.flatMap((product) => product.getBarcodes().map((code) => [code, product])));
  const found: SheetProducts = { lines: [], missing: [] };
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
export function tellMissing({ lines, missing }: SheetProducts): boolean {
  if (!lines.length) notifyWarning('No-Product-In-Sheet');
  else if (missing.length) {
    const rows = translator().convertDigits(missing.join(', '));
    notifyWarning(translator().translate('Sheet-Rows-Left-Out').replace('{0}', rows), 60_000);
  }
  return lines.length > 0;
}
