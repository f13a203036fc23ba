import { Injectable } from '@angular/core';
import { MoneyTransfer } from '../models/money-transfer';
import { RecordApi } from './entity-api';

@Injectable({ providedIn: 'root' })
export class MoneyTransferService extends RecordApi<MoneyTransfer> {
  protected readonly area = 'moneyTransfer/';
  protected readonly model = MoneyTransfer;
}
