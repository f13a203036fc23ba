import { DateHelper } from '../date-helper';
import { fill, type Json } from './model';

/** One day of a chart. */
export class DayBalance {
  date = DateHelper.today();
  balance = 0;

  constructor(json?: Json) {
    fill(this, json, { dates: ['date'] });
  }
}
