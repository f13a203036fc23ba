import type { Observable } from 'rxjs';
import { map } from 'rxjs';
import type { ExcelMapping } from '@app/printing/excel-mapping';
import type { ProductService } from '@core/api/product.service';
import type { Business } from '@core/models/business';
import type { FinancialYear } from '@core/models/financial-year';
import type { Product } from '@core/models/product';

/** A row of a sheet by the mapping's fields, of which "code" and "barcode" name the product. */
export type SheetRow = Record<string, string | number | boolean | null>;

export interface SheetLine {
  row: SheetRow;
  product: Product;
}

const textOf = (cell: unknown) => String(cell ?? '').trim();
/** Spreadsheets take codes for numbers, and drop their zeros. */
const codeOf = (row: SheetRow) => textOf(row['code']) && textOf(row['code']).padStart(6, '0');
const barcodesOf = (row: SheetRow) =>
  textOf(row['barcode']) ? [textOf(row['barcode']), `0${textOf(row['barcode'])}`] : [];

/** The rows of the mapped sheet that name a product, each with it. The mapping is read at once. */
export function findSheetProducts(
  productService: ProductService,
  business: Business,
  year: FinancialYear,
  mapping: ExcelMapping,
): Observable<SheetLine[]> {
  const rows = Array.from({ length: mapping.file?.rowCount ?? 0 }, (_, index) => mapping.getRow(index));
  const codes = rows.map(codeOf).filter((code) => code);
  return productService
    .findByCodesOrBarcodes(business, year, codes, rows.flatMap(barcodesOf))
    .asObservable()
    .pipe(map((products) => matchProducts(rows, products)));
}

export function matchProducts(rows: SheetRow[], products: Product[]): SheetLine[] {
  const byCode = new Map(products.map((product) => [product.code, product]));
  const byBarcode = new Map(products.flatMap((product) => product.getBarcodes().map((code) => [code, product])));
  return rows.flatMap((row) => {
    const product = [byCode.get(codeOf(row)), ...barcodesOf(row).map((code) => byBarcode.get(code))].find(
      (found) => found,
    );
    return product ? [{ row, product }] : [];
  });
}
