import { Injectable } from '@angular/core';
import { Warehouse } from '../models/warehouse';
import { ShortListApi } from './entity-api';

@Injectable({ providedIn: 'root' })
export class WarehouseService extends ShortListApi<Warehouse> {
  protected readonly area = 'warehouse/';
  protected readonly model = Warehouse;
}
