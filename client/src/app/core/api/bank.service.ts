/*
 * Reads, saves and deletes the banks of a business through inherited calls under `bank/`.
 */
import { Injectable } from '@angular/core';
import { Bank } from '../models/bank';
import { ActiveListApi } from './entity-api';

@Injectable({ providedIn: 'root' })
export class BankService extends ActiveListApi<Bank> {
  protected readonly area = 'bank/';
  protected readonly model = Bank;
}
