/*
 * Binds the inherited calls of `ActiveListApi` to the paths and model of petty cash, adding none.
 */
import { Injectable } from '@angular/core';
import { PettyCash } from '../models/petty-cash';
import { ActiveListApi } from './entity-api';

@Injectable({ providedIn: 'root' })
export class PettyCashService extends ActiveListApi<PettyCash> {
  protected readonly area = 'pettyCash/';
  protected readonly model = PettyCash;
}
