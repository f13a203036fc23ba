import { Injectable } from '@angular/core';
import type { LoadOptions, Page } from '@common/filter';
import type { HttpRequest } from '../http-request';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { Receipt, ReceiptItemListRow } from '../models/receipt';
import { toList } from './answers';
import { NumberedApi } from './entity-api';

/** What receipts and payments answer alike. */
export abstract class ReceiptApi extends NumberedApi<Receipt> {
  protected readonly model = Receipt;

  itemsList(business: Business, year: FinancialYear, options: LoadOptions): Promise<Page<ReceiptItemListRow>> {
    return this.page(business, year, 'itemsList', options, ReceiptItemListRow);
  }
}

@Injectable({ providedIn: 'root' })
export class ReceiptService extends ReceiptApi {
  protected readonly area = 'receipt/';

  getInvoiceReceipts(business: Business, year: FinancialYear, invoiceId: number): HttpRequest<Receipt[]> {
    return this.read(business, year, `getInvoiceReceipts/${invoiceId}`).pipe(toList(Receipt));
  }

  readonly getOnlinePaymentKey = this.call('receipt/getOnlinePaymentKey');
  readonly sendPaymentLinkViaEmail = this.call('receipt/sendPaymentLinkViaEmail');

  /** Whether another receipt has the reference. */
  checkDuplicate(
    business: Business,
    year: FinancialYear,
    referenceNumber: string,
    currentReceiptId: number,
  ): HttpRequest<boolean> {
    return this.send(business, year, 'checkDuplicate', { referenceNumber, currentReceiptId });
  }
}
