/*
 * Reads, saves and deletes the cash records of a business through inherited calls under `cash/`.
 */
import { Injectable } from '@angular/core';
import { Cash } from '../models/cash';
import { ActiveListApi } from './entity-api';

@Injectable({ providedIn: 'root' })
export class CashService extends ActiveListApi<Cash> {
  protected readonly area = 'cash/';
  protected readonly model = Cash;
}
