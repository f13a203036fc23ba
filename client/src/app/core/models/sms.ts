import { SmsStatus } from '@common/enums';
import { fill, type Json } from './model';

/** The business's standing with the SMS panel. */
export class SmsAccountStatus {
  active = false;
  /** The numbers from which the business sends. */
  lines: string[] = [];
  credit = 0;

  constructor(json?: Json) {
    fill(this, json);
    this.lines ??= [];
    this.credit ??= 0;
  }
}

/** A text message that was sent. */
export class SmsMessage {
  id = 0;
  dateTime = new Date();
  status = SmsStatus.Indeterminate;
  mobile = '';
  text = '';
  cost = 0;

  constructor(json?: Json) {
    fill(this, json, { dates: ['dateTime'] });
  }
}
