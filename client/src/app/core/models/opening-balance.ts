import { TransactionType } from '@common/enums';
import { translator } from '@common/localization/translator';
import { type CurrencyRate, findRate, isSameRate, toldRate } from '@common/money';
import { OpeningBalanceItemType } from '@common/opening-balance';
import { piecesInUnit, quantityMeant } from '@common/quantities';
import { CurrencyHelper } from '../currency-helper';
import type { Account } from './account';
import type { Bank } from './bank';
import type { Business } from './business';
import type { Cash } from './cash';
import type { Contact } from './contact';
import { CurrencyConversionTable } from './currency-conversion-table';
import { Document } from './document';
import type { Json } from './model';
import type { PettyCash } from './petty-cash';
import type { Product } from './product';
import type { Project } from './project';
import { Transaction } from './transaction';
import type { Warehouse } from './warehouse';

const holders = ['bank', 'cash', 'pettyCash', 'contact'] as const;
const linked = [...holders, 'product', 'check', 'warehouse'] as const;

/** The rates by which the opening balance goes: those that it has, and what was typed since it was read. */
export class OpeningRates extends CurrencyConversionTable {
  private readonly stored: readonly CurrencyRate[] = this.items;
  /** The state of the stored rates; empty while there are none. */
  private readonly stateMark: string;

  constructor(json: Json | null = null) {
    super(json ?? undefined);
    this.stateMark = json?.['stateMark'] ?? '';
    this.forgetTyped();
  }

  /** What a save sends. The server keeps the rates that are left out, which somebody else may have changed. */
  toTyped() {
    const isTyped = ({ from, to, rate }: CurrencyRate) => !isSameRate(rate, findRate(from, to, this.stored));
    return { items: this.items.filter(isTyped), stateMark: this.stateMark };
  }

  forgetTyped(): void {
    this.items = [...this.stored];
  }
}

/** A year's opening balance: its journal document, with the states of its sections. */
export class OpeningBalance extends Document {
  readonly rates: OpeningRates;
  readonly stateMarks: Partial<Record<OpeningBalanceItemType, string>>;
  /** Whether lines are left out that are closed to the member. */
  readonly isPartlyClosed: boolean;

  constructor(json?: Json) {
    super(json);
    this.stateMarks = json?.['stateMarks'] ?? {};
    this.isPartlyClosed = json?.['isPartlyClosed'] ?? false;
    this.currencyConversionTable = this.rates = new OpeningRates(json?.['currencyConversionTable']);
  }

  /** The currencies that have no rate to show, because their lines came by several. */
  mixedCurrencies({ currency: home }: Business): string[] {
    const used = new Set((this.transactions ?? []).map(({ currency }) => currency || home));
    return [...used].filter((currency) => findRate(currency, home, this.rates.items) === null);
  }
}

/** One line of the opening balance on its way to the server. */
export class OpeningBalanceItem {
  /** The balance in the line's own currency. */
  readonly balance: number;
  readonly currencyRate: number;
  /** All serial numbers of the line's product, in the section of the stock. */
  readonly serialNumbers: string[];

  constructor(
    private readonly line: Transaction,
    business: Business,
    record: Pick<Document, 'serialNumbers'>,
    itemType: OpeningBalanceItemType,
  ) {
    const { bank, cash, pettyCash, check, currency, product } = line;
    const hasOwnCurrency = bank || cash || pettyCash || check || (currency && currency !== business.currency);
    this.balance = business.supportMultiCurrency && hasOwnCurrency ? line.currencyAmount : line.amount;
    // A line that keeps its value keeps the rate that led to it.
    this.currencyRate = line.currencyAmount > 0 ? line.amount / line.currencyAmount : 1;
    this.serialNumbers = itemType === OpeningBalanceItemType.Inventory ? serialsOf(record, product) : [];
  }

  /** The line without the members that are not set. */
  toSmallObject(): Record<string, unknown> {
    const { line, balance, currencyRate, serialNumbers } = this;
    const { type, currency, amount, description, project, quantity } = line;
    return {
      balance,
      amount,
      type,
      account: line.account?.toIdObject() ?? null,
      currency,
      currencyRate,
      description,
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
  warehouse: Warehouse | null = null;
  project: Project | null = null;
  private chosen: Product | null = null;
  private counted = 0;
  /** The worth of a stored line whose goods nobody has counted: its account was merged into that of the stock, say. */
  private uncounted = 0;
  /** The price to which that worth came, until somebody types another. */
  private toldPrice = 0;

  constructor(private readonly line?: Transaction) {
    if (!line) return;
    this.chosen = line.product;
    this.counted = line.quantity;
    this.warehouse = line.warehouse;
    this.project = line.project;
    if (line.quantity > 0) this.amount = line.amount;
    else this.uncounted = line.amount;
  }

  get product(): Product | null {
    return this.chosen;
  }

  set product(product: Product | null) {
    this.chosen = product;
    this.unitPrice = product?.purchaseCost ?? 0;
    this.quantity = this.counted;
  }

  get quantity(): number {
    return this.counted;
  }

  set quantity(typed: number) {
    this.counted = this.chosen ? quantityMeant(typed, piecesInUnit(this.chosen)) : typed;
    const isTyped = this.unitPrice !== 0 && this.unitPrice !== this.toldPrice;
    if (isTyped || !(this.counted > 0 && this.uncounted)) return;
    this.amount = this.uncounted;
    this.toldPrice = this.unitPrice;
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
    return this.unitPrice * this.quantity || this.uncounted;
  }

  set amount(amount: number) {
    if (this.quantity <= 0) this.quantity = 1;
    const rounded = (value: number) => CurrencyHelper.fixAmount(value, translator().currency);
    const typed = rounded(amount / this.quantity);
    // The amount was rounded, so the price that somebody typed is told from it: another quantity is multiplied by that.
    this.unitPrice = rounded(typed * this.quantity) === amount ? typed : amount / this.quantity;
  }

  /** A new row has its warehouse before anything is typed. */
  get isEmpty(): boolean {
    return !(this.chosen || this.quantity || this.unitPrice || this.project);
  }

  get validationMessage(): string {
    return joined(
      !this.chosen && notChosen('Product'),
      !(this.quantity > 0) && notEntered('Quantity'),
      !(this.unitPrice > 0) && notEntered('Unit-Price'),
    );
  }

  createTransaction(account: Account): Transaction {
    const { amount, quantity, product, warehouse, project, line } = this;
    const description = (line?.product?.id === product?.id && line?.description) || '';
    return lineWith({ amount, quantity, product, warehouse, project, account, description });
  }
}

type Subject = Partial<Pick<Transaction, (typeof holders)[number] | 'currency'>>;

/** Whom a line is for, and in which currency. */
const subjectOf = (line: Subject) => [...holders.map((name) => line[name]?.id ?? 0), line.currency].join();

/** The stored lines of a section. A save values a row by the line that it corrects, even if the row was typed anew. */
export class StoredLines {
  private readonly bySubject: ReadonlyMap<string, Transaction>;

  constructor(lines: Transaction[]) {
    this.bySubject = new Map(lines.map((line) => [subjectOf(line), line]));
  }

  /** The line that a row corrects: its own, unless the row is for somebody else by now. */
  correctedBy(row: Subject, own: Transaction | null): Transaction | undefined {
    const subject = subjectOf(row);
    return own && subjectOf(own) === subject ? own : this.bySubject.get(subject);
  }
}

/**
 * The worth of an amount of the opening balance in the business's currency. A stored line keeps its value while its
 * amount and currency stay.
 */
export function openingWorth(
  { business, document }: OpeningRecord,
  { currency, currencyAmount }: Pick<Transaction, 'currency' | 'currencyAmount'>,
  stored: Transaction | undefined,
): number {
  if (stored?.currencyAmount === currencyAmount && stored.currency === currency) return stored.amount;
  const items = [...(document.currencyConversionTable?.items ?? []), ...toldRate(business.currency, stored)];
  return CurrencyHelper.toHome(business, currencyAmount, currency, { items });
}

/** The business and the document by whose rates a row goes. */
export interface OpeningRecord {
  business: Business;
  document: Pick<Document, 'currencyConversionTable'>;
}

/** The fault of a changed row whose currency has no rate; false for none. */
export function rateFault({ business, document }: OpeningRecord, currency: string): string | false {
  const rate = CurrencyHelper.rateOf(business, currency, document.currencyConversionTable);
  return !rate && translator().translate('Exchange-Rate-Is-Missing', currency);
}

/** A row that holds a balance in one currency. */
abstract class BalanceRow {
  project: Project | null;
  type: TransactionType;
  /** The balance in the row's currency, whichever its side. */
  protected currencyAmount: number;
  abstract readonly currency: string;

  /** `side` is where the section's balances stand. */
  constructor(
    protected readonly opening: OpeningRecord,
    private readonly stored: StoredLines,
    private readonly line: Transaction | null,
    private readonly side: TransactionType,
  ) {
    const { project = null, type = side, currencyAmount = 0 } = line ?? {};
    [this.project, this.type, this.currencyAmount] = [project, type, currencyAmount];
  }

  /** Whether the year before has left the balance on the other side. Only then can it be typed on either. */
  get isTurned(): boolean {
    return !!this.line && this.line.type !== this.side;
  }

  /** The balance in the row's currency; below zero on the other side. */
  get balance(): number {
    return this.signed(this.currencyAmount);
  }

  set balance(balance: number) {
    const { Debit, Credit } = TransactionType;
    this.type = balance < 0 ? (this.side === Debit ? Credit : Debit) : this.side;
    this.currencyAmount = Math.abs(balance);
  }

  /** The balance in the business's currency; below zero on the other side. */
  get amount(): number {
    const { currency, currencyAmount, corrected } = this;
    return this.signed(openingWorth(this.opening, { currency, currencyAmount }, corrected));
  }

  private get corrected(): Transaction | undefined {
    return this.stored.correctedBy(this, this.line);
  }

  protected get amountFaults() {
    return [!this.currencyAmount && notEntered('Amount'), !this.amount && rateFault(this.opening, this.currency)];
  }

  protected lineWith(members: Partial<Transaction>): Transaction {
    const { currency, currencyAmount, project, type, corrected } = this;
    const description = corrected?.description ?? '';
    return lineWith({
      amount: Math.abs(this.amount),
      currency,
      currencyAmount,
      project,
      type,
      description,
      ...members,
    });
  }

  private signed(amount: number): number {
    return this.type === this.side ? amount : 0 - amount;
  }
}

/** A row of the bank accounts, cash desks or petty cashes. */
export class OpeningBalanceCashBankItem extends BalanceRow {
  bank: Bank | null;
  cash: Cash | null;
  pettyCash: PettyCash | null;

  constructor(
    opening: OpeningRecord,
    stored: StoredLines,
    line: Transaction | null,
    readonly itemType: OpeningBalanceItemType,
  ) {
    super(opening, stored, line, TransactionType.Debit);
    const { bank = null, cash = null, pettyCash = null } = line ?? {};
    [this.bank, this.cash, this.pettyCash] = [bank, cash, pettyCash];
  }

  get holder(): Bank | Cash | PettyCash | null {
    return this.bank ?? this.cash ?? this.pettyCash;
  }

  get currency(): string {
    return this.holder?.currency ?? this.opening.business.currency;
  }

  get isEmpty(): boolean {
    return !(this.holder || this.currencyAmount || this.project);
  }

  get validationMessage(): string {
    return joined(!this.holder && notChosen(OpeningBalanceItemType[this.itemType]), ...this.amountFaults);
  }

  createTransaction(account: Account): Transaction {
    const { bank, cash, pettyCash } = this;
    return this.lineWith({ account, bank, cash, pettyCash });
  }
}

/** A row of the debtors or creditors. */
export class OpeningBalanceContactItem extends BalanceRow {
  contact: Contact | null;
  currency: string;
  private readonly account: Account;

  constructor(
    opening: OpeningRecord,
    stored: StoredLines,
    line: Transaction | null,
    side: TransactionType,
    account: Account,
  ) {
    super(opening, stored, line, side);
    this.contact = line?.contact ?? null;
    this.currency = line?.currency || opening.business.currency;
    this.account = line?.account ?? account;
  }

  get isEmpty(): boolean {
    return !(this.contact || this.currencyAmount || this.project);
  }

  get validationMessage(): string {
    return joined(!this.contact && notChosen('Contact'), ...this.amountFaults);
  }

  createTransaction(): Transaction {
    const { account, contact } = this;
    return this.lineWith({ account, contact });
  }
}
