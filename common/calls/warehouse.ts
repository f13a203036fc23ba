import { InvoiceType } from '../enums';
import { answer, get, post, postAs, postEmpty } from './describe';
import { asDay, form, gridOptions, idList as products, layout, line, list, option, optional } from './parts';
import { type Schema, Type } from './schema';

const { loadOptions, idList } = list;
const id = Type.Integer();
const one = { id };
const record = Type.Object({}) as Schema<object>;
const wireDay = asDay(Type.String({ pattern: '^\\d{4}-\\d\\d-\\d\\d' }));
const showSubUnit = optional(Type.Boolean());
const inventory = {
  warehouseId: Type.Integer(),
  tab: Type.Integer(),
  start: optional(wireDay),
  end: optional(wireDay),
  showSubUnit,
  loadOptions,
  gridOptions,
};
const allInventory = { tab: Type.Integer(), showSubUnit, gridOptions };

/** What the goods of a warehouse are worth. */
export interface InventoryAmount {
  /** By the product's id. */
  amounts: { id: number; unitPrice: number }[];
  sum: number;
}

export const warehouse = {
  'warehouse/findProductByBarcode': post({ warehouseId: id, barcode: line(1000) }),
  /** The stock of some products in each warehouse. */
  'warehouse/inventoryList': postAs(products),
  /** With what moved in a period. */
  'warehouse/inventoryList2': post({ warehouseId: id, start: wireDay, end: wireDay }),
  'warehouse/inventoryAmount/:id': get(answer<InventoryAmount>()),
  'warehouse/allInventoryList': get(),
  /** The products on which the books and the warehouses disagree. */
  'warehouse/differenceList': postEmpty(),

  /** The receipt that an invoice calls for, to be edited. */
  'warehouseReceipt/create': post({
    warehouseId: id,
    invoiceId: id,
    invoiceNumber: Type.Optional(Type.Unknown()),
    invoiceType: Type.Enum(InvoiceType),
    deleteOldReceipts: Type.Optional(Type.Boolean()),
  }),
  /** Moves the goods of an invoice at once: a receipt for each warehouse that the lines name. */
  'warehouseReceipt/quick': postAs(record),
  'warehouseReceipt/getIncompleteItems': post({ invoiceId: id }),
  'warehouseReceipt/updateOpeningBalanceReceipts': postEmpty(),

  /** A new count of the warehouse. */
  'stockTaking/create': post({ warehouseId: id }),
  /** Saves the count and books what it found. */
  'stockTaking/finish': postAs(record),
  /** What the warehouse held at the end of a day, or holds now. */
  'stockTaking/getInitialQuantity': post(
    { warehouseId: id, productIds: products, dateTime: optional(wireDay) },
    answer<{ productId: number; quantity: number }[]>(),
  ),

  'print/warehouseReceipt': post({ ...form, showInventory: option(Type.Boolean()) }),
  'export/warehouseReceiptSingle': post(one),
  'print/warehouseReceiptList': post({ ...list, ...layout }),
  'export/warehouseReceiptList': post({ loadOptions, idList }),
  'print/stockTaking': post(one),
  'print/stockTakingList': post({ loadOptions, idList, ...layout }),
  'print/warehouseInventory': post({
    ...inventory,
    ...layout,
    // The page offers no choice of columns.
    tableSetting: Type.Optional(layout.tableSetting),
  }),
  'export/warehouseInventory': post(inventory),
  'print/allInventory': post({ ...allInventory, ...layout }),
  'export/allInventory': post(allInventory),
};
