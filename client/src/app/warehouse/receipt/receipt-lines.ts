import type { ExcelExportRequest } from '@app/invoices/entry/import-excel-button.component';
import { linesBefore, type SheetLine } from '@app/invoices/entry/sheet-products';
import { ExcelMapping } from '@app/printing/excel-mapping';
import { WarehouseReceiptType } from '@common/enums';
import { quantityInCell, textInCell } from '@common/print/excel-file';
import type { WarehouseReceipt } from '@core/models/warehouse-receipt';
import type { EditableColumn } from '@shared/editable-grid/editable-column';
import { productColumn, quantityColumn } from '../columns';
import type { LineFact } from '../line-list-view.component';
import { WarehouseReceiptItemRow as Row } from './warehouse-receipt-item-row';

export const isTransfer = ({ receiptType }: WarehouseReceipt) => receiptType === WarehouseReceiptType.Transfer;

export const rowsOf = ({ items }: WarehouseReceipt) => (items ?? []).map((item) => new Row(item));

export const totalQuantity = (rows: Row[]) => rows.reduce((total, { quantity }) => total + quantity, 0);

/** Whether more is to leave than the warehouse holds, or than the invoice asks for. */
export function notEnoughQuantity(receipt: WarehouseReceipt, { quantity, available, required }: Row): boolean {
  if (receipt.isReceiving) return false;
  return quantity - (receipt.invoice ? Math.min(available, required) : available) > 1e-6;
}

export const factsOf = (receipt: WarehouseReceipt, row: Row): LineFact[] => [
  ['Quantity', row.quantity],
  ...(receipt.invoice ? [['Invoice-Quantity', row.required] satisfies LineFact] : []),
];

/**
 * The columns of a receipt's lines. The host gives two cells: the product as `cellTemplate1`, the quantity as
 * `cellTemplate2`.
 */
export function lineColumns(receipt: WarehouseReceipt, allowEditing: boolean): EditableColumn<Row>[] {
  const transfer = isTransfer(receipt);
  const chosen = allowEditing && transfer;
  // The stock is told as it would be without the receipt: of goods that came in long ago nobody wants to know that.
  const hasCome = receipt.isReceiving && !!receipt.id;
  return [
    productColumn(chosen ? { allowEditing } : { cellTemplate: 'cellTemplate1' }) as EditableColumn<Row>,
    { dataField: 'productCode', caption: 'Product-Code', width: 120 },
    { dataField: 'unit', caption: 'Unit', width: 100, allowEditing },
    quantityColumn('quantity', 'Quantity', { allowEditing, cellTemplate: 'cellTemplate2' }),
    ...(receipt.isReceiving || transfer ? [] : [quantityColumn('required', 'Required')]),
    ...(transfer || hasCome ? [] : [quantityColumn('available', 'Available')]),
    { dataField: 'reference', caption: 'Reference', width: 100, allowEditing },
    { dataField: 'notes', caption: 'Note', width: 200, allowEditing },
  ];
}

const sheetFields = {
  code: 'Code',
  barcode: 'Barcode',
  unit: 'Unit',
  quantity: 'Quantity',
  reference: 'Reference',
  notes: 'Note',
};

export function receiptMapping(): ExcelMapping {
  const mapping = new ExcelMapping();
  const { reference, notes, quantity, ...names } = sheetFields;
  for (const [field, title] of Object.entries(names)) mapping.addField(field, title, field === 'code');
  mapping.addField('quantity', quantity, true, quantityInCell);
  for (const [field, title] of Object.entries({ reference, notes })) mapping.addField(field, title, false, textInCell);
  return mapping;
}

/** The rows for the lines of a sheet, each going on from the one of `rows` that it was before. */
export function importedRows(rows: Row[], lines: SheetLine[]): Row[] {
  const text = (cell: unknown) => String(cell ?? '').trim();
  const likeness = (old: Row, { row, lacksUnit }: SheetLine) =>
    [
      lacksUnit || old.unit === text(row['unit']),
      old.quantity === Number(row['quantity']),
      old.reference === text(row['reference']),
      old.notes === text(row['notes']),
    ].filter(Boolean).length;
  const before = linesBefore(rows, lines, likeness);
  return lines.map((line) => {
    const old = before.get(line)?.copy() ?? new Row();
    const { product, row, lacksUnit } = line;
    // The order of these members matters: product and unit each change the quantity.
    return Object.assign(old, {
      product,
      unit: lacksUnit && old.product ? old.unit : text(row['unit']),
      quantity: Number(row['quantity']),
      reference: text(row['reference']) || old.reference,
      notes: text(row['notes']) || old.notes,
    });
  });
}

/** A sheet that can be imported again. */
export function exportRows(rows: Row[], request: ExcelExportRequest): void {
  request.columns = [...Object.values(sheetFields), 'Product-Name'];
  request.format = ['', '', '', 'N', '', '', ''];
  request.rows = rows.flatMap(({ product, unit, quantity, reference, notes }) =>
    product ? [[product.code, product.getBarcodes()[0] ?? '', unit, quantity, reference, notes, product.name]] : [],
  );
  request.handled = true;
}
