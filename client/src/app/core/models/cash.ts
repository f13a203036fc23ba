import { fill, type Json } from './model';
import { MoneyHolder } from './money-holder';

/** A cash desk. */
export class Cash extends MoneyHolder {
  taxAcceptanceNumber = '';
  taxPaymentSwitch = '';
  taxTerminalNumber = '';

  constructor(json?: Json) {
    super();
    fill(this, json);
  }
}
