/*
 * Maps each kind of warehouse receipt to the key of its display text; the Record type makes the
 * compiler demand an entry for a kind that is added later.
 */
import { WarehouseReceiptType } from './enums';

export const warehouseReceiptNames: Record<WarehouseReceiptType, MessageKey> = {
  [WarehouseReceiptType.OpeningBalance]: 'Opening-Balance',
  [WarehouseReceiptType.Purchase]: 'Bill-Invoice',
  [WarehouseReceiptType.Production]: 'Production',
  [WarehouseReceiptType.SalesReturn]: 'Sales-Return-Invoice',
  [WarehouseReceiptType.Sales]: 'Sales-Invoice',
  [WarehouseReceiptType.PurchaseReturn]: 'Purchase-Return-Invoice',
  [WarehouseReceiptType.Wastage]: 'Wastage-Invoice',
  [WarehouseReceiptType.Consumption]: 'Consumption',
  [WarehouseReceiptType.Transfer]: 'Transfer',
};
