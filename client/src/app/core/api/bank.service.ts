import { Injectable } from '@angular/core';
import { Bank } from '../models/bank';
import { ShortListApi } from './entity-api';

@Injectable({ providedIn: 'root' })
export class BankService extends ShortListApi<Bank> {
  protected readonly area = 'bank/';
  protected readonly model = Bank;
}
