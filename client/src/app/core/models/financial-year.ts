import { InventoryMethod } from '@common/enums';
import { DateHelper } from '../date-helper';
import { fill, type Json } from './model';

export class FinancialYear {
  /** The key of the year: the business's key, "y" and a number. */
  key = '';
  name = '';
  startDate = DateHelper.today();
  endDate = DateHelper.today();
  closed = false;
  /** Whether this is the business's first year, whose opening balance may be changed. */
  firstYear = false;
  useInventorySystem = false;
  inventoryMethod = InventoryMethod.FIFO;

  /** The mark of what was read, which travels back when it is written. */
  stateMark?: string;

  constructor(json?: Json) {
    fill(this, json, { dates: ['startDate', 'endDate'] });
  }

  /** The key of the business's year with a number; that of this one where none is told. */
  keyOf(number: number | undefined): string {
    return number ? this.key.replace(/\d+$/, String(number)) : this.key;
  }

  /** The day, or the year's first one where that is later: it may begin ahead, once the last year is closed early. */
  firstDayFrom(day: Date): Date {
    return day < this.startDate ? new Date(this.startDate) : day;
  }

  /** What has to be done before anything of today can be booked, by the member or by others; null in a running year. */
  endedHint(isAdmin: boolean): MessageKey | null {
    if (this.closed || DateHelper.compare(DateHelper.today(), this.endDate) <= 0) return null;
    return isAdmin ? 'Financial-Year-Has-Ended' : 'Financial-Year-Has-Ended-Ask';
  }
}
