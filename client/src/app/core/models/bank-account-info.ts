/*
 * Keeps a contact's bank account as plain texts and makes from them a label for display.
 */
import { fill, type Json } from './model';

/** A bank account of a contact. */
export class BankAccountInfo {
  bank = '';
  accountNumber = '';
  cardNumber = '';
  iban = '';
  bankId = '';

  constructor(json?: Json) {
    fill(this, json);
  }

  /**
   * `bankId` doesn't count: an entry with nothing else filled is still empty.
   */
  get isEmpty(): boolean {
    return !this.bank && !this.accountNumber && !this.cardNumber && !this.iban;
  }

  get displayName(): string {
    // The first number that is filled wins: with no account number but card "12", bank "A" shows
    // as "A (12)".
    const number = this.accountNumber || this.cardNumber || this.iban;
    return number ? `${this.bank} (${number})` : this.bank;
  }
}
