import { pettyCashRecord } from '@common/records/holders';
import { masterData } from './model';

/** The base of the business's bank accounts, cash desks and petty cashes. */
export abstract class MoneyHolder extends masterData(pettyCashRecord) {
  debit = 0;
  credit = 0;
  /** The balance in the business's currency. */
  balance = 0;
  /** The balance in the holder's own currency. */
  currencyBalance = 0;
  active = false;
  isDefault = false;

  get displayName(): string {
    return this.code ? `${this.code} - ${this.name}` : this.name;
  }
}
