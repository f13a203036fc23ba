import { TransactionType } from '@common/enums';
import { endBalance } from '@common/reports/account-balance';
import { Account } from './account';
import { fill, type Json } from './model';

/** An account with its turnover in a period. */
export class AccountBalanceRow {
  account = new Account();
  debit = 0;
  credit = 0;
  /** The balance with which the year was opened. */
  openingDebit = 0;
  openingCredit = 0;
  /** The balance that the days before the period left. */
  remainingDebit = 0;
  remainingCredit = 0;
  /** The balance at the end of the period. */
  readonly balance: number;
  readonly balanceType: TransactionType;

  constructor(json?: Json) {
    fill(this, json, { parts: { account: Account } });
    const balance = endBalance(this);
    this.balance = Math.abs(balance);
    this.balanceType = balance > 0 ? TransactionType.Debit : TransactionType.Credit;
  }

  get name(): string {
    return this.account.name;
  }

  get debitBalance(): number {
    return this.balanceType === TransactionType.Debit ? this.balance : 0;
  }

  get creditBalance(): number {
    return this.balanceType === TransactionType.Credit ? this.balance : 0;
  }
}
