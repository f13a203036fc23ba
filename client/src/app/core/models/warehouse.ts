import { fill, type Json } from './model';

export class Warehouse {
  id = 0;
  code = '';
  name = '';
  warehouseKeeper = '';
  address = '';
  phone = '';
  active = true;
  isDefault = false;

  constructor(json?: Json) {
    fill(this, json);
  }

  toIdObject() {
    return { id: this.id };
  }

  get displayName(): string {
    return `${this.code} - ${this.name}`;
  }
}
