/** What the business's bank accounts, cash desks and petty cashes have in common. */
export abstract class MoneyHolder {
  id = 0;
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

  toIdObject() {
    return { id: this.id };
  }

  get displayName(): string {
    return `${this.code} - ${this.name}`;
  }
}
