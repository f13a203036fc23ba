import { DetailType, EntryType, MainAccountType, TransactionType } from '@common/enums';
import { translator } from '@common/localization/translator';
import { type CurrencyRate, toldRate } from '@common/money';
import { CurrencyHelper } from '../currency-helper';
import { newRandomId } from '../random-id';
import type { Account } from './account';
import { Bank } from './bank';
import type { Business } from './business';
import { Cash } from './cash';
import type { Check } from './check';
import { Contact } from './contact';
import type { CurrencyConversionTable } from './currency-conversion-table';
import { PettyCash } from './petty-cash';
import { Product } from './product';
import type { Project } from './project';
import { Transaction } from './transaction';

export type Detail = Product | Contact | Bank | Cash | PettyCash;

/** The sub-accounts that an account can ask for. */
const details = [
  { type: DetailType.Product, field: 'product', model: Product },
  { type: DetailType.Contact, field: 'contact', model: Contact },
  { type: DetailType.Bank, field: 'bank', model: Bank },
  { type: DetailType.Cash, field: 'cash', model: Cash },
  { type: DetailType.PettyCash, field: 'pettyCash', model: PettyCash },
] as const;

/** The members that a line and a journal line have in common, besides the account. */
const copied = [
  ...(['amount', 'type', 'currencyAmount', 'currency', 'description', 'quantity', 'project'] as const),
  ...(['product', 'contact', 'check', 'bank', 'cash', 'pettyCash'] as const),
];

/** An editable line of a journal document: an account, its sub-account, and an amount on one side in any currency. */
export class TransactionLine {
  readonly key = newRandomId();
  /** The id of the journal line from which the line was loaded. */
  transactionId = 0;
  type = TransactionType.Debit;
  /** The amount in the business's currency: always worked out from `currencyAmount`. */
  amount = 0;
  currencyAmount = 0;
  currency = '';
  product: Product | null = null;
  contact: Contact | null = null;
  check: Check | null = null;
  bank: Bank | null = null;
  cash: Cash | null = null;
  pettyCash: PettyCash | null = null;
  quantity = 0;
  description = '';
  project: Project | null = null;
  private chosenAccount: Account | null = null;
  /** The rate at which the line was stored. */
  private readonly told: readonly CurrencyRate[];

  constructor(
    source: Transaction | null,
    readonly business: Business,
    readonly currencyTable: CurrencyConversionTable | null = null,
  ) {
    this.told = toldRate(business.currency, source);
    if (!source) return;
    this.transactionId = source.id;
    this.chosenAccount = source.account;
    for (const field of copied) (this as any)[field] = source[field];
  }

  get account(): Account | null {
    return this.chosenAccount;
  }

  /** Sets the account. A sub-account that the new account doesn't ask for goes. */
  set account(account: Account | null) {
    this.chosenAccount = account;
    this.keepOnly(this.kind?.field);
  }

  get detail(): Detail | null {
    return this.kind ? this[this.kind.field] : null;
  }

  set detail(detail: Detail | null) {
    this.currency = this.business.currency;
    if (!this.account || !detail || !this.kind) {
      this.keepOnly(undefined);
    } else {
      const { field } = this.kind;
      this.keepOnly(field);
      (this as any)[field] = detail;
      // Money is counted in the currency of the account that holds it.
      if (this.holdsMoney) this.currency = (detail as Bank).currency;
    }
    this.updateAmount();
  }

  get detailName(): string {
    const { detail } = this;
    if (!detail) return '';
    return detail instanceof Contact ? detail.getDisplayName() : detail.displayName;
  }

  /**
   * The kind of sub-account: "Product", "Contact", "Bank", "Cash" or "PettyCash"; empty where the account asks for
   * none.
   */
  get detailType(): string {
    return this.kind ? DetailType[this.kind.type] : '';
  }

  get allowChangeCurrency(): boolean {
    return !this.holdsMoney;
  }

  get currency2(): string {
    return this.currency;
  }

  set currency2(currency: string) {
    this.currency = currency;
    this.updateAmount();
  }

  get debit(): number {
    return this.type === TransactionType.Debit ? this.currencyAmount : 0;
  }

  set debit(amount: number | null) {
    this.setAmount(amount, TransactionType.Debit);
  }

  get credit(): number {
    return this.type === TransactionType.Credit ? this.currencyAmount : 0;
  }

  set credit(amount: number | null) {
    this.setAmount(amount, TransactionType.Credit);
  }

  get actualDebit(): number {
    return this.type === TransactionType.Debit ? this.amount : 0;
  }

  get actualCredit(): number {
    return this.type === TransactionType.Credit ? this.amount : 0;
  }

  get isEquityAccount(): boolean {
    return this.account?.mainAccountType === MainAccountType.Equity;
  }

  updateAmount(): void {
    const { business, currencyAmount, currency, currencyTable, told } = this;
    const items = [...(currencyTable?.items ?? []), ...told];
    this.amount = CurrencyHelper.toHome(business, currencyAmount, currency, { items });
  }

  get isEmpty(): boolean {
    return !this.account && this.amount === 0 && this.currencyAmount === 0;
  }

  get isValid(): boolean {
    return this.isEmpty || (!this.faults().length && !(this.product && this.quantity < 0));
  }

  /** The faults that the user can't see at a glance, one a line. */
  get validationMessage(): string {
    if (this.isValid) return '';
    return this.faults()
      .map(([key, field]) => `${translator().translate(key, translator().translate(field))}\n`)
      .join('');
  }

  /**
   * Whether nobody has entered the rate of the line's currency. A stored line has its amount already, whatever that
   * came from.
   */
  get lacksRate(): boolean {
    const { business, amount, transactionId, currency, currencyTable } = this;
    return (!transactionId || amount === 0) && !CurrencyHelper.rateOf(business, currency, currencyTable);
  }

  createTransaction(): Transaction {
    const transaction = new Transaction();
    transaction.account = this.account;
    for (const field of copied) (transaction as any)[field] = this[field];
    return transaction;
  }

  private get kind() {
    return details.find(({ type }) => type === this.account?.detailType);
  }

  private get holdsMoney(): boolean {
    return ['Bank', 'Cash', 'PettyCash'].includes(this.detailType);
  }

  private keepOnly(kept: (typeof details)[number]['field'] | undefined): void {
    for (const { field } of details) if (field !== kept) this[field] = null;
    this.check = null;
    if (kept !== 'product') this.quantity = 0;
  }

  /** Sets the amount on one side; a box that was emptied holds null. */
  private setAmount(amount: number | null, type: TransactionType): void {
    if (amount !== null && amount < 0) return;
    this.currencyAmount = amount ?? 0;
    this.type = type;
    this.updateAmount();
  }

  /** The line's faults as message keys, each with the field it speaks of. */
  private faults(): [key: string, field: string][] {
    const faults: [string, string][] = [];
    if (!this.account || this.account.entryType === EntryType.None)
      faults.push(['Validation-Required-Select', 'Account']);
    if (this.kind && !this.detail) faults.push(['Validation-Required-Select', 'Sub-Account']);
    if (this.lacksRate) faults.push(['Exchange-Rate-Is-Missing', this.currency]);
    else if (this.currencyAmount <= 0) faults.push(['Validation-Required', 'Debit-Or-Credit']);
    else if (this.amount <= 0) faults.push(['Validation-Required', 'Amount']);
    return faults;
  }
}
