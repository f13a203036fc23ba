import { Injectable } from '@angular/core';
import { caller } from './caller';

/** Repairs that the server runs over one year. On sound books they change nothing. */
@Injectable({ providedIn: 'root' })
export class UpdaterService {
  private readonly call = caller();

  readonly updateInvoiceDocument = this.call('updater/updateInvoiceDocument');
  readonly updateInvoiceWarehouse = this.call('updater/updateInvoiceWarehouse');
  readonly updateWarehouseReceipt = this.call('updater/updateWarehouseReceipt');
  readonly updateQuantity = this.call('updater/updateQuantity');
  readonly createWarehouseReceipts = this.call('updater/createWarehouseReceipts');
  readonly updateReceipts = this.call('updater/updateReceipts');
}
