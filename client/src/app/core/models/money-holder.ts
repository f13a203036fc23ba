import { MasterData } from './model';

/** What the business's bank accounts, cash desks and petty cashes have in common. */
export abstract class MoneyHolder extends MasterData {
  code = '';
  name = '';
  debit = 0;
  credit = 0;
  /** In the business's currency. */
  balance = 0;
  /** In the holder's own currency. */
  currencyBalance = 0;
  currency = '';
  active = false;
  isDefault = false;
  notes = '';

  get displayName(): string {
    return `${this.code} - ${this.name}`;
  }
}
