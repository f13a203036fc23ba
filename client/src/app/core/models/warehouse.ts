/*
 * A warehouse as the app holds it: the shared record's fields plus two flags, filled from JSON.
 */
import { warehouseRecord } from '@common/records/warehouse';
import { fill, type Json, masterData } from './model';

export class Warehouse extends masterData(warehouseRecord) {
  active = true;
  isDefault = false;

  constructor(json?: Json) {
    super();
    fill(this, json);
  }

  get displayName(): string {
    return `${this.code} - ${this.name}`;
  }
}
