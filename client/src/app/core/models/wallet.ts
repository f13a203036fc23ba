import { fill, type Json } from './model';

/** What a business has with the service itself, in tomans. */
export class Wallet {
  /** By which other wallets find it. */
  address = '';
  debit = 0;
  /** The currency of all movements. */
  currency = 'IRT';
  /** Nothing comes in and nothing goes out. */
  locked = false;

  constructor(json?: Json) {
    fill(this, json);
  }
}

export class WalletTransaction {
  id = 0;
  dateTime: Date | null = null;
  amount = 0;
  userName = '';
  note = '';

  constructor(json?: Json) {
    fill(this, json, { dates: ['dateTime'] });
  }
}
