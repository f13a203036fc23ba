/*
 * Binds what a warehouse receipt needs for loading, saving and exporting to one business and one
 * financial year, together with its permissions and titles. The result is a plain object that a
 * host can spread into its own configuration.
 */
import { inject } from '@angular/core';
import { Permission } from '@common/permission';
import { ExportService } from '@core/api/export.service';
import { WarehouseReceiptService } from '@core/api/warehouse-receipt.service';
import type { Business } from '@core/models/business';
import type { FinancialYear } from '@core/models/financial-year';
import type { WarehouseReceipt } from '@core/models/warehouse-receipt';

/** The name of a receipt's spreadsheet. */
export const sheetName = ({ number, notes }: Pick<WarehouseReceipt, 'number' | 'notes'>) =>
  `${[number, notes].filter((part) => part).join(' - ')}.xlsx`;

/** What the view and the editor of a warehouse receipt say alike. Called in their constructors. */
export function receiptKind(business: Business, year: FinancialYear) {
  // `inject` works only while an injection context is active. The services are therefore fetched
  // at once, and the functions below, which run later, merely hold on to them.
  const [service, exportService] = [inject(WarehouseReceiptService), inject(ExportService)];
  return {
    title: 'Warehouse-Receipt' as const,
    historyType: 'WarehouseReceipt' as const,
    archiveType: 'WarehouseReceipt',
    notePrefix: 'warehouse-receipt-',
    viewPermission: Permission.WarehouseReceipt_View,
    savePermission: Permission.WarehouseReceipt_Save,
    printPermission: Permission.WarehouseReceipt_Print,
    load: (id: number) => service.get(business, year, id),
    // Sends the id form of the receipt, not the receipt itself.
    save: (receipt: WarehouseReceipt) => service.save(business, year, { ...receipt.toIdObject(), asksFirst: true }),
    excel: ({ id, number, notes }: WarehouseReceipt) => ({
      request: exportService.warehouseReceiptSingle(business, year, { id }),
      name: sheetName({ number, notes }),
    }),
  };
}
