import { Injectable } from '@angular/core';
import { PettyCash } from '../models/petty-cash';
import { ShortListApi } from './entity-api';

@Injectable({ providedIn: 'root' })
export class PettyCashService extends ShortListApi<PettyCash> {
  protected readonly area = 'pettyCash/';
  protected readonly model = PettyCash;
}
