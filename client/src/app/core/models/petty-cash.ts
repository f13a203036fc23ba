/*
 * Lays the answer's members over the defaults that `MoneyHolder` sets.
 */
import { fill, type Json } from './model';
import { MoneyHolder } from './money-holder';

export class PettyCash extends MoneyHolder {
  constructor(json?: Json) {
    super();
    fill(this, json);
  }
}
