import { Injectable } from '@angular/core';
import type { InvoiceType } from '@common/enums';
import type { HttpRequest } from '../http-request';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { IncompleteReceiptItem, WarehouseReceipt } from '../models/warehouse-receipt';
import { toList, toModel } from './answers';
import { NumberedApi } from './entity-api';

@Injectable({ providedIn: 'root' })
export class WarehouseReceiptService extends NumberedApi<WarehouseReceipt> {
  protected readonly area = 'warehouseReceipt/';
  protected readonly model = WarehouseReceipt;

  /** The receipt that an invoice calls for, to be edited. */
  create(
    business: Business,
    year: FinancialYear,
    warehouseId: number,
    invoiceId: number,
    invoiceNumber: string | null,
    invoiceType: InvoiceType,
    deleteOldReceipts: boolean,
  ): HttpRequest<WarehouseReceipt> {
    const body = { warehouseId, invoiceId, invoiceNumber, invoiceType, deleteOldReceipts };
    return this.send(business, year, 'create', body).pipe(toModel(WarehouseReceipt));
  }

  /** Moves the goods of an invoice at once: a receipt for each warehouse that the lines name. */
  quick(business: Business, year: FinancialYear, receipt: object): HttpRequest<WarehouseReceipt[]> {
    return this.send(business, year, 'quick', receipt).pipe(toList(WarehouseReceipt));
  }

  updateOpeningBalanceReceipts(business: Business, year: FinancialYear) {
    return this.send(business, year, 'updateOpeningBalanceReceipts', {});
  }

  getIncompleteItems(business: Business, year: FinancialYear, invoiceId: number): HttpRequest<IncompleteReceiptItem[]> {
    return this.send(business, year, 'getIncompleteItems', { invoiceId }).pipe(toList(IncompleteReceiptItem));
  }
}
