import { WarehouseReceiptType } from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { settled, unitFactor } from '../../../common/quantities';
import { product } from '../../kinds/product';
import { project } from '../../kinds/project';
import { linesWithUnits } from '../../kinds/tracking';
import { warehouse } from '../../kinds/warehouse';
import { attachable } from '../../records/attachable';
import { choice, day, flag, lines, link, number, type Row, text } from '../../records/fields';
import { recordNumber } from '../../records/numbers';
import { RecordKind } from '../../records/record-kind';
import { invoice } from '../invoices/invoice';

export const lineFields = {
  product: link(product, { required: true }),
  /** The quantity in the main unit. */
  quantity: number(0, { range: [0, 1e11] }),
  /** The unit in which the quantity was typed, and how many of it made a main unit then. */
  unit: text(30),
  unitFactor: number(1, { own: true }),
  /** How many of the product's sub unit made one then, whatever `unit` is; 0 in lines from before this was kept. */
  subFactor: number(0, { own: true }),
  /** The price of one main unit, in the business's currency. It is only shown: warehouses carry no value. */
  unitPrice: number(0, { range: [0, 1e15] }),
  amount: number(0, { own: true }),
  reference: text(50),
  notes: text(1000, { label: 'Note' }),
};

const fields = {
  year: number(0, { own: true }),
  number: recordNumber(),
  dateTime: day({ required: true, label: 'Date' }),
  receiptType: choice(WarehouseReceiptType, WarehouseReceiptType.Transfer, {
    fixed: true,
    label: 'Warehouse-Receipt-Type',
  }),
  isReceiving: flag(false, { own: true }),
  /** The name of the carrier. */
  freight: text(200, { label: 'Carrier' }),
  /** The name of the person who took the goods over. */
  delivery: text(200),
  notes: text(1000, { label: 'Note' }),
  warehouse: link(warehouse, { required: true }),
  destinationWarehouse: link(warehouse),
  invoice: link(invoice, {
    fixed: true,
    closes: 'contact',
    tells: ['invoiceType', 'status', 'dateTime', 'reference', 'contact', 'contactTitle'],
  }),
  project: link(project),
  items: lines(lineFields),
};

export type WarehouseReceipt = Row<typeof fields>;
export type ReceiptLine = WarehouseReceipt['items'][number];

/** How many of the unit in which a line was typed make a main unit; 0 where it named none. */
const factorOf = (line: ReceiptLine) => (line.unit ? unitFactor(line.product!, line.unit, line, true) : 0);

/** The unit in which a line was typed, and a quantity of the main unit in that one. */
export const ownUnit = (line: ReceiptLine) => (factorOf(line) ? line.unit : line.product!.mainUnit);
export const inOwnUnit = (line: ReceiptLine, quantity: number) => settled(quantity * (factorOf(line) || 1));

/** Goods that come into a warehouse or leave it. It books nothing; `receipt-store.ts` writes it with its moves. */
export const warehouseReceipt = new RecordKind('warehouseReceipt', {
  rights: {
    view: Permission.WarehouseReceipt_View,
    save: Permission.WarehouseReceipt_Save,
    delete: Permission.WarehouseReceipt_Delete,
  },
  notFound: 'Warehouse-Receipt-Not-Found',
  fields,
  yearly: true,
  limit: (member) =>
    member.permissions.has(Permission.WarehouseReceipt_Limit) ? ['createdBy', '=', member.userId] : null,
  indexes: [
    ['year', 'number'],
    ['year', 'isReceiving', 'number'],
  ],
});

linesWithUnits.push('warehouseReceipt.items');

attachable(warehouseReceipt, {
  type: 'WarehouseReceipt',
  noteKey: 'warehouse-receipt-',
  by: 'id',
  folder: ({ isReceiving }) => (isReceiving ? 'In' : 'Out'),
});
