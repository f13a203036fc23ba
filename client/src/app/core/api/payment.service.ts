/*
 * Binds the inherited calls of `ReceiptApi` to the payment paths, and adds the payments of an
 * invoice as `Receipt` models.
 */
import { Injectable } from '@angular/core';
import { Receipt } from '../models/receipt';
import { toList } from './answers';
import { ReceiptApi } from './receipt.service';

@Injectable({ providedIn: 'root' })
export class PaymentService extends ReceiptApi {
  protected readonly area = 'payment/';

  readonly getInvoicePayments = this.call.get('payment/getInvoicePayments/:id', toList(Receipt));
}
