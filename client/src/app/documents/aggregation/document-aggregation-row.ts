import { EntryType, TransactionType } from '@common/enums';
import { translator } from '@common/localization/translator';
import type { Account } from '@core/models/account';
import { Transaction } from '@core/models/transaction';
import { newRandomId } from '@core/random-id';
import type { EntryRow } from '../entry/entry';

/** A line of an aggregated document: an account, and an amount in the business's currency on one side. */
export class DocumentAggregationRow implements EntryRow {
  readonly key = newRandomId();
  /** The id of the stored line from which the row came. */
  transactionId = 0;
  account: Account | null = null;
  type = TransactionType.Debit;
  amount = 0;
  description = '';
  /**
   * The account on which the line was made. Sums are made on groups too, which take no entries: a line may stay on its
   * account.
   */
  private readonly madeOn: number | undefined;

  constructor(source: Transaction | null = null) {
    if (!source) return;
    const { id, account, amount, type, description } = source;
    Object.assign(this, { transactionId: id, account, amount, type, description });
    this.madeOn = account?.id;
  }

  get debit(): number {
    return this.type === TransactionType.Debit ? this.amount : 0;
  }

  set debit(amount: number | null) {
    this.setAmount(amount ?? 0, TransactionType.Debit);
  }

  get credit(): number {
    return this.type === TransactionType.Credit ? this.amount : 0;
  }

  set credit(amount: number | null) {
    this.setAmount(amount ?? 0, TransactionType.Credit);
  }

  get isEmpty(): boolean {
    return !this.account && this.amount === 0;
  }

  get isValid(): boolean {
    const { account } = this;
    return this.isEmpty || (!!account && (account.entryType !== EntryType.None || account.id === this.madeOn));
  }

  get validationMessage(): string {
    return this.isValid ? '' : translator().translate('Validation-Required-Select', translator().translate('Account'));
  }

  createTransaction(): Transaction {
    const { account, amount, description, type } = this;
    return Object.assign(new Transaction(), { account, amount, description, type });
  }

  private setAmount(amount: number, type: TransactionType): void {
    if (amount >= 0) Object.assign(this, { amount, type });
  }
}
