import { Injectable } from '@angular/core';
import type { HttpRequest } from '../http-request';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { Receipt } from '../models/receipt';
import { toList } from './answers';
import { ReceiptApi } from './receipt.service';

@Injectable({ providedIn: 'root' })
export class PaymentService extends ReceiptApi {
  protected readonly area = 'payment/';

  getInvoicePayments(business: Business, year: FinancialYear, invoiceId: number): HttpRequest<Receipt[]> {
    return this.read(business, year, `getInvoicePayments/${invoiceId}`).pipe(toList(Receipt));
  }
}
