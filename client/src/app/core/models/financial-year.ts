import { InventoryMethod } from '@common/enums';
import { DateHelper } from '../date-helper';
import { fill, type Json } from './model';

export class FinancialYear {
  /** The business's key, "y" and a number. */
  key = '';
  name = '';
  startDate = DateHelper.today();
  endDate = DateHelper.today();
  closed = false;
  /** The business's first year: its opening balance may be changed. */
  firstYear = false;
  useInventorySystem = false;
  inventoryMethod = InventoryMethod.FIFO;

  constructor(json?: Json) {
    fill(this, json, { dates: ['startDate', 'endDate'] });
  }
}
