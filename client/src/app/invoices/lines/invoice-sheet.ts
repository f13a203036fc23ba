import { ExcelMapping } from '@app/printing/excel-mapping';
import { InvoiceType } from '@common/enums';
import { invoiceKinds } from '@common/invoice-kinds';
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
  mapping.addField('description', 'Description');
  mapping.addField('unit', 'Unit');
  mapping.addField('quantity', 'Quantity', true, true);
  mapping.addField('unitPrice', 'Unit-Price', true, true);
  if (invoiceKinds[type].isTraded) {
    mapping.addField('discount', 'Discount', false, true);
    mapping.addField('tax', 'Tax', false, true);
  }
  return mapping;
}

/** Replaces all lines by those of a sheet. For an empty cell the product's own value stays. */
export function importLines(lines: InvoiceLines, found: SheetLine[], allowDiscount: boolean): void {
  const money = (cell: unknown) => CurrencyHelper.fixAmount(Utils.toNumber(cell, 0), lines.invoice.currency);
  lines.items.length = 0;
  for (const { row: cells, product } of found) {
    const has = (field: string) => (cells[field] ?? '') !== '';
    const row = lines.addRow();
    row.product = product;
    if (has('description')) row.description = String(cells['description']);
    if (row.units.includes(String(cells['unit']))) row.unit = String(cells['unit']);
    if (has('unitPrice')) row.unitPrice = money(cells['unitPrice']);
    row.quantity = Utils.toNumber(cells['quantity'], 0);
    if (allowDiscount && has('discount')) row.setDiscount(String(money(cells['discount'])));
    if (has('tax')) row.tax = money(cells['tax']);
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
