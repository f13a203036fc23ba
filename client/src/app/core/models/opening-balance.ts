import { TransactionType } from '@common/enums';
import { translator } from '@common/localization/translator';
import { OpeningBalanceItemType } from '@common/opening-balance';
import { CurrencyHelper } from '../currency-helper';
import type { Account } from './account';
import type { Bank } from './bank';
import type { Business } from './business';
import type { Cash } from './cash';
import type { Contact } from './contact';
import type { CurrencyConversionTable } from './currency-conversion-table';
import type { Document } from './document';
import type { PettyCash } from './petty-cash';
import type { Product } from './product';
import type { Project } from './project';
import { Transaction } from './transaction';
import type { Warehouse } from './warehouse';

const linked = ['bank', 'cash', 'pettyCash', 'contact', 'product', 'check', 'warehouse'] as const;

/** One line of the opening balance on its way to the server. */
export class OpeningBalanceItem {
  /** In the line's own currency. */
  readonly balance: number;
  readonly currencyRate: number;
  /** All of its product's, in the section of the stock. */
  readonly serialNumbers: string[];

  constructor(
    private readonly line: Transaction,
    business: Business,
    record: Pick<Document, 'currencyConversionTable' | 'serialNumbers'>,
    itemType: OpeningBalanceItemType,
  ) {
    const { bank, cash, pettyCash, check, currency, product } = line;
    const hasOwnCurrency = bank || cash || pettyCash || check || (currency && currency !== business.currency);
    this.balance = business.supportMultiCurrency && hasOwnCurrency ? line.currencyAmount : line.amount;
    const table = record.currencyConversionTable;
    this.currencyRate = CurrencyHelper.getCurrencyRate(business, currency, business.currency, table);
    this.serialNumbers = itemType === OpeningBalanceItemType.Inventory ? serialsOf(record, product) : [];
  }

  /** Without what is not set. */
  toSmallObject(): Record<string, unknown> {
    const { line, balance, currencyRate, serialNumbers } = this;
    const { type, currency, description, project, quantity } = line;
    return {
      ...{ balance, type, account: line.account?.toIdObject() ?? null, currency, currencyRate, description },
      ...Object.fromEntries(linked.flatMap((name) => (line[name] ? [[name, line[name].toIdObject()]] : []))),
      ...(project && { project }),
      ...(quantity !== 0 && { quantity }),
      ...(serialNumbers.length > 0 && { serialNumbers }),
    };
  }
}

/** Serial numbers stand on the record by the product's code: all rows of a product share them. */
export function serialsOf({ serialNumbers }: Pick<Document, 'serialNumbers'>, product: Product | null): string[] {
  return serialNumbers.flatMap(({ productCode, serial }) => (productCode === product?.code ? serial : []));
}

export const lineWith = (members: Partial<Transaction>) => Object.assign(new Transaction(), members);

const fault = (key: string) => (field: string) => translator().translate(key, translator().translate(field));
export const notChosen = fault('Validation-Required-Select');
export const notEntered = fault('Validation-Required');

const joined = (...faults: (string | false)[]) => faults.filter((text) => text).join('\n');

/** A row of the opening stock. */
export class OpeningBalanceProductItem {
  unitPrice = 0;
  quantity = 0;
  warehouse: Warehouse | null = null;
  project: Project | null = null;
  private chosen: Product | null = null;

  constructor(line?: Transaction) {
    if (!line) return;
    this.chosen = line.product;
    this.quantity = line.quantity;
    this.warehouse = line.warehouse;
    this.project = line.project;
    this.amount = line.amount;
  }

  get product(): Product | null {
    return this.chosen;
  }

  set product(product: Product | null) {
    this.chosen = product;
    this.unitPrice = product?.purchaseCost ?? 0;
  }

  get unit(): string {
    return this.chosen?.mainUnit ?? '';
  }

  get barcode(): string {
    return this.chosen?.barcode ?? '';
  }

  get productCode(): string {
    return this.chosen?.productCode ?? '';
  }

  get amount(): number {
    return this.unitPrice * this.quantity;
  }

  set amount(amount: number) {
    if (this.quantity <= 0) this.quantity = 1;
    this.unitPrice = amount / this.quantity;
  }

  get isEmpty(): boolean {
    return !(this.chosen || this.quantity || this.unitPrice || this.warehouse || this.project);
  }

  get isValid(): boolean {
    return !this.validationMessage;
  }

  get validationMessage(): string {
    return joined(
      !this.chosen && notChosen('Product'),
      !(this.quantity > 0) && notEntered('Quantity'),
      !(this.unitPrice > 0) && notEntered('Unit-Price'),
    );
  }

  createTransaction(account: Account): Transaction {
    const { amount, quantity, product, warehouse, project } = this;
    return lineWith({ amount, quantity, product, warehouse, project, account });
  }
}

/** A row of the bank accounts, cash desks or petty cashes. */
export class OpeningBalanceCashBankItem {
  bank: Bank | null = null;
  cash: Cash | null = null;
  pettyCash: PettyCash | null = null;
  project: Project | null = null;
  /** In the holder's currency. */
  balance = 0;
  /** The line's own value holds while its currency and balance stay. */
  private readonly stored: Transaction | null;

  constructor(
    readonly business: Business,
    line: Transaction | null,
    readonly currencyTable: CurrencyConversionTable | null,
    readonly type: OpeningBalanceItemType,
  ) {
    this.stored = line;
    if (!line) return;
    const { bank, cash, pettyCash, project, currencyAmount: balance } = line;
    Object.assign(this, { bank, cash, pettyCash, project, balance });
  }

  get holder(): Bank | Cash | PettyCash | null {
    return this.bank ?? this.cash ?? this.pettyCash;
  }

  get currency(): string {
    return this.holder?.currency ?? this.business.currency;
  }

  /** In the business's currency. */
  get amount(): number {
    const { business, balance, currency, stored } = this;
    if (stored?.currencyAmount === balance && stored.currency === currency) return stored.amount;
    return CurrencyHelper.convert(business, balance, currency, business.currency, this.currencyTable);
  }

  get isEmpty(): boolean {
    return !(this.holder || this.balance || this.project);
  }

  get isValid(): boolean {
    return !this.validationMessage;
  }

  get validationMessage(): string {
    return joined(
      !this.holder && notChosen(OpeningBalanceItemType[this.type]),
      !(this.balance > 0) && notEntered('Amount'),
    );
  }

  createTransaction(account: Account): Transaction {
    const { amount, balance: currencyAmount, currency, bank, cash, pettyCash, project } = this;
    return lineWith({ account, amount, currencyAmount, currency, bank, cash, pettyCash, project });
  }
}

/** A row of the debtors or creditors. */
export class OpeningBalanceContactItem {
  contact: Contact | null = null;
  currency: string;
  currencyAmount = 0;
  project: Project | null = null;
  account: Account | null = null;
  type = TransactionType.Debit;
  /** What the year before has left keeps its value while its currency and amount stay. */
  private readonly carried: Transaction | null;

  constructor(
    readonly business: Business,
    line: Transaction | null,
    readonly currencyTable: CurrencyConversionTable | null,
    isCarried = false,
  ) {
    this.currency = line?.currency || business.currency;
    this.carried = isCarried ? line : null;
    if (!line) return;
    const { contact, currencyAmount, project, account, type } = line;
    Object.assign(this, { contact, currencyAmount, project, account, type });
  }

  /** In the business's currency. */
  get amount(): number {
    const { business, currencyAmount, currency, currencyTable, carried } = this;
    if (carried?.currencyAmount === currencyAmount && carried.currency === currency) return carried.amount;
    return CurrencyHelper.convert(business, currencyAmount, currency, business.currency, currencyTable);
  }

  get isEmpty(): boolean {
    return !(this.contact || this.currencyAmount || this.project);
  }

  get isValid(): boolean {
    return !this.validationMessage;
  }

  get validationMessage(): string {
    return joined(!this.contact && notChosen('Contact'), !(this.currencyAmount > 0) && notEntered('Amount'));
  }

  createTransaction(): Transaction {
    const { account, amount, currencyAmount, currency, contact, type, project } = this;
    return lineWith({ account, amount, currencyAmount, currency, contact, type, project });
  }
}
