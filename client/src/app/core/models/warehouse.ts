import { fill, type Json, MasterData } from './model';

export class Warehouse extends MasterData {
  code = '';
  name = '';
  warehouseKeeper = '';
  address = '';
  phone = '';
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
