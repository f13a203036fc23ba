import { Injectable, inject } from '@angular/core';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import type { Warehouse } from '../models/warehouse';
import { BusinessService } from './business.service';

/** Repairs that the server runs over one year. On sound books they change nothing. */
@Injectable({ providedIn: 'root' })
export class UpdaterService {
  private readonly http = inject(HttpService);

  updateInvoiceDocument(business: Business, year: FinancialYear) {
    return this.run(business, year, 'updateInvoiceDocument');
  }

  updateInvoiceWarehouse(business: Business, year: FinancialYear) {
    return this.run(business, year, 'updateInvoiceWarehouse');
  }

  updateWarehouseReceipt(business: Business, year: FinancialYear) {
    return this.run(business, year, 'updateWarehouseReceipt');
  }

  updateQuantity(business: Business, year: FinancialYear) {
    return this.run(business, year, 'updateQuantity');
  }

  createWarehouseReceipts(business: Business, year: FinancialYear, warehouse: Warehouse) {
    return this.run(business, year, 'createWarehouseReceipts', { warehouseId: warehouse.id });
  }

  updateReceipts(business: Business, year: FinancialYear) {
    return this.run(business, year, 'updateReceipts');
  }

  private run(business: Business, year: FinancialYear, repair: string, body = {}) {
    return this.http.post2(`updater/${repair}`, body, BusinessService.getHeader(business, year));
  }
}
