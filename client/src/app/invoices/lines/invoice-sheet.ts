import { ExcelMapping } from '@app/printing/excel-mapping';
import { InvoiceType } from '@common/enums';
import { invoiceKinds } from '@common/invoice-kinds';
import { round } from '@common/money';
import { amountInCell, numberInCell, textInCell } from '@common/print/excel-file';
import { CurrencyHelper } from '@core/currency-helper';
import { Utils } from '@core/utils';
import type { ExcelExportRequest } from '../entry/import-excel-button.component';
import type { SheetLine } from '../entry/sheet-products';
import type { InvoiceLines } from './invoice-lines';

/** The columns that a sheet of invoice lines may have. */
export function invoiceMapping(type: InvoiceType): ExcelMapping {
  const mapping = new ExcelMapping();
  mapping.addField('code', 'Code', true);
  mapping.addField('barcode', 'Barcode');
  mapping.addField('description', 'Description', false, textInCell);
  mapping.addField('unit', 'Unit');
  mapping.addField('quantity', 'Quantity', true, numberInCell);
  mapping.addField('unitPrice', 'Unit-Price', true, numberInCell);
  if (invoiceKinds[type].isTraded) {
    mapping.addField('discount', 'Discount', false, amountInCell);
    mapping.addField('tax', 'Tax', false, amountInCell);
  }
  return mapping;
}

/**
 * Replaces all lines by those of a sheet. For an empty cell the product's own value stays, and what no sheet holds is
 * taken from the line that the product had before.
 */
export function importLines(
  lines: InvoiceLines,
  found: SheetLine[],
  { allowChangePrice, allowDiscount }: { allowChangePrice: boolean; allowDiscount: boolean },
): void {
  const money = (cell: unknown) => CurrencyHelper.fixAmount(Utils.toNumber(cell, 0), lines.invoice.currency);
  // Less than the smallest coin is a share too, which has lost its percent sign.
  const formula = (cell: unknown) =>
    typeof cell === 'number' && Math.abs(cell) < 1 && money(cell) !== cell
      ? `${round(cell * 100, 8)}%`
      : String(typeof cell === 'string' ? cell : money(cell));
  const before = lines.items.splice(0);
  for (const { row: cells, product } of found) {
    const place = before.findIndex((one) => one.product?.id === product.id);
    const [old] = place < 0 ? [] : before.splice(place, 1);
    const has = (field: string) => (cells[field] ?? '') !== '';
    const row = lines.addRow();
    row.product = product;
    if (has('description')) row.description = String(cells['description']);
    else if (old) row.description = old.description;
    row.unit = String(cells['unit']);
    const price = money(cells['unitPrice']);
    if (has('unitPrice') && (allowChangePrice || price === old?.unitPrice)) row.unitPrice = price;
    row.quantity = Utils.toNumber(cells['quantity'], 0);
    if (old) row.project = old.project;
    if (old?.mainQuantity === row.mainQuantity) row.serialNumbers = old.serialNumbers;
    const [discount, tax] = [formula(cells['discount']), formula(cells['tax'])];
    if (has('discount') && old && discount === String(old.discount)) row.setDiscount(old.discountFormula);
    else if (has('discount') && allowDiscount) row.setDiscount(discount);
    if (has('tax') && old && tax === String(old.tax)) row.takeTax(old);
    else if (has('tax') && tax.endsWith('%')) row.taxPercent = parseFloat(tax);
    else if (has('tax')) row.tax = Number(tax);
  }
  lines.calcTotals();
}

export function exportLines({ filled }: InvoiceLines, request: ExcelExportRequest): void {
  request.columns = [
    ...['Code', 'Product-Name', 'Description', 'Unit', 'Quantity'],
    ...['Unit-Price', 'Discount', 'Tax', 'Total-Amount'],
  ];
  request.format = ['', '', '', '', 'N', 'C', 'C', 'C', 'C'];
  request.rows = filled.map(({ product, description, unit, quantity, unitPrice, discount, tax, totalAmount }) => [
    ...[product!.code, product!.name, description, unit, quantity],
    ...[unitPrice, discount, tax, totalAmount],
  ]);
  request.handled = true;
}
