import { Injectable } from '@angular/core';
import { Cash } from '../models/cash';
import { ShortListApi } from './entity-api';

@Injectable({ providedIn: 'root' })
export class CashService extends ShortListApi<Cash> {
  protected readonly area = 'cash/';
  protected readonly model = Cash;
}
