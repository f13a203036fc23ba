/*
 * Binds the inherited calls of `NumberedApi` to the paths and model of money transfers, and adds
 * none.
 */
import { Injectable } from '@angular/core';
import { MoneyTransfer } from '../models/money-transfer';
import { NumberedApi } from './entity-api';

@Injectable({ providedIn: 'root' })
export class MoneyTransferService extends NumberedApi<MoneyTransfer> {
  protected readonly area = 'moneyTransfer/';
  protected readonly model = MoneyTransfer;
}
