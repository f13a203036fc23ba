/*
 * Asks the server about receipts, with a shared base for services of the same shape. The abstract
 * class fixes the model and the paged list of items, and leaves `area` to each concrete service.
 * The fields of `ReceiptService` don't rely on `area`, as they spell out their whole path.
 */
import { Injectable } from '@angular/core';
import type { LoadOptions, Page } from '@common/filter';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { Receipt, ReceiptItemListRow } from '../models/receipt';
import { toList } from './answers';
import { NumberedApi } from './entity-api';

/** The calls that receipts and payments have in common. */
export abstract class ReceiptApi extends NumberedApi<Receipt> {
  protected readonly model = Receipt;

  itemsList(business: Business, year: FinancialYear, options: LoadOptions): Promise<Page<ReceiptItemListRow>> {
    // The rows are built as `ReceiptItemListRow`, not as the class's own model.
    return this.page(business, year, 'itemsList', options, ReceiptItemListRow);
  }
}

@Injectable({ providedIn: 'root' })
export class ReceiptService extends ReceiptApi {
  protected readonly area = 'receipt/';

  readonly getInvoiceReceipts = this.call.get('receipt/getInvoiceReceipts/:id', toList(Receipt));
  readonly getOnlinePaymentKey = this.call('receipt/getOnlinePaymentKey');
  readonly sendPaymentLinkViaEmail = this.call('receipt/sendPaymentLinkViaEmail');
  readonly checkDuplicate = this.call('receipt/checkDuplicate');
}
