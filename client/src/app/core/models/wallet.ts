import { fill, type Json } from './model';

/** The account of a business with the service itself, in tomans. */
export class Wallet {
  /** The address by which other wallets find this one. */
  address = '';
  debit = 0;
  /** The currency of all movements. */
  currency = 'IRT';
  /** Whether the wallet is locked: then nothing comes in and nothing goes out. */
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
