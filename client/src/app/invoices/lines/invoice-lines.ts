import { InvoiceStatus, type InvoiceType } from '@common/enums';
import { invoiceTotals, type InvoiceTotals } from '@common/invoice-arithmetic';
import { invoiceKinds } from '@common/invoice-kinds';
import { currencyPrecision } from '@common/localization/currency-precision';
import { longestDescription, longestNote } from '@common/invoice-texts';
import { round, sum } from '@common/money';
import type { PriceListName } from '@common/price-list';
import { numberedPieces, settled, unitFactor } from '@common/quantities';
import type { CogsResult } from '@common/calls/products';
import { CurrencyHelper } from '@core/currency-helper';
import type { Business } from '@core/models/business';
import { Invoice } from '@core/models/invoice';
import type { Product } from '@core/models/product';
import { averageCost } from '../entry/average-cost';
import type { Scan } from '../entry/barcode-lookup';
import { InvoiceItemRow } from './invoice-item-row';
import type { ReturnedCosts } from './returned-costs';
import { isSameSerial } from './same-serial';

export interface LineTotals extends InvoiceTotals {
  /** The quantity as it was typed, whatever the units. */
  quantity: number;
}

const serialText = (serials: string[]) => serials.join(', ');

/** The lines of the invoice that is being edited, with their changes and totals. */
export class InvoiceLines {
  invoice = new Invoice();
  /**
   * The lines in the order of the screen, the empty ones too. The list is changed in place while an invoice is open.
   */
  items: InvoiceItemRow[] = [];
  totals!: LineTotals;
  /** Whether there is a line, and none is wrong. */
  isValid = false;
  taxEnabled = true;
  /** The list from which new lines take their prices. */
  priceList: PriceListName | null = null;
  allowAddDuplicateRows = true;
  /** The place where serial numbers are written out: "Description", or else in the invoice's note. */
  serialNumberPlace = 'Description';
  /** The discount rules that the lines have taken: with each change they give their discounts anew. */
  rules: { apply(lines: InvoiceLines): void; ruleOver(row: InvoiceItemRow): unknown } | null = null;
  /** The costs of the invoice that the return takes back. */
  returnedCosts: ReturnedCosts | null = null;
  /** Those of the invoice that a return names which was written by hand: only its goods go by them, no costs beside these. */
  named: ReturnedCosts | null = null;
  /** Whether a discount that somebody was granted as an amount stays the same part of its line, however much is sold. */
  holdsDiscounts = () => false;
  /** The copy that was edited last in the form of a line. */
  private copied: InvoiceItemRow | null = null;
  private writing: InvoiceItemRow | null = null;
  /** The lines that somebody has written and left, each with its product. */
  private readonly finished = new Set<string>();
  /**
   * An amount that was typed for the whole invoice, with the share that each line has got for its product, and what lines
   * had got before for others, which may come back.
   */
  private whole: { amount: string; shares: Map<string, string>; former: Map<string, string> } | null = null;

  constructor(
    private readonly business: Business,
    readonly type: InvoiceType,
  ) {
    this.calcTotals();
  }

  /**
   * Takes over the lines of an invoice. Those with a tax of their own keep it, also while tax is off. It stays off where it
   * was turned off for the whole invoice. Older ones don't say so: a draft without any tax counts as one, but what was
   * approved may have none because its products weren't taxed then.
   */
  open(invoice: Invoice): void {
    this.invoice = invoice;
    this.rules = this.whole = this.copied = null;
    this.items = (invoice.items ?? []).map((item) => {
      const row = new InvoiceItemRow(this.business, invoice, this.type, item);
      return Object.assign(row, { priceList: this.priceList, soldAs: this.soldAs });
    });
    this.settleTaxRates();
    const untaxed = this.items.filter((row) => !row.tax);
    const isDraft = invoice.id > 0 && invoice.status === InvoiceStatus.Draft;
    const isFreed = untaxed.length === this.items.length && untaxed.some((row) => row.isFreedFromTax);
    invoice.withoutTax ??= Number(isDraft && isFreed);
    if (invoice.withoutTax) this.taxEnabled = false;
    for (const row of untaxed) row.setEnableTax(this.taxEnabled, true);
    if (invoice.sharesDiscount) this.holdWhole();
    this.calcTotals();
  }

  /**
   * Finds out at which percent each line was taxed. The rounded tax of small money fits several, so that the larger lines tell:
   * first those whose products are taxed alike by now, for they were so then.
   */
  private settleTaxRates(): void {
    const rates = new Map<number, Set<number>>();
    const open = this.items.filter(({ net, taxTyped }) => net > 0 && !taxTyped);
    for (const row of open.toSorted((one, other) => other.net - one.net)) {
      const alike = rates.get(row.productTax) ?? new Set();
      row.chooseTaxRate([...alike, row.productTax, ...[...rates.values()].flatMap((others) => [...others])]);
      rates.set(row.productTax, alike.add(row.taxRate));
    }
  }

  /** Takes over the server's answer. The lines stay, and belong to it from now on. */
  saved(invoice: Invoice): void {
    this.invoice = invoice;
    for (const row of this.items) row.invoice = invoice;
    const { isTraded } = invoiceKinds[this.type];
    this.filled.forEach((row, place) => {
      const stored = invoice.items![place];
      row.saved(stored);
      // Goods that nobody pays for are worth what they cost, whatever price was typed.
      if (!isTraded) row.unitPrice = stored.unitPrice;
    });
    if (!isTraded) this.calcTotals();
  }

  get filled(): InvoiceItemRow[] {
    return this.items.filter((row) => !row.isEmpty());
  }

  /** The lines, and the copy that was edited last before the line whose place it may take. */
  get editedRows(): InvoiceItemRow[] {
    const { items, copied } = this;
    const place = items.findIndex(({ key }) => key === copied?.key);
    if (!copied || items[place] === copied) return items;
    return place < 0 ? [...items, copied] : items.toSpliced(place, 0, copied);
  }

  /** The units in which lines may count a product: its own, then those in which stored ones were written. */
  unitsOf({ id, mainUnit, subUnit }: Product): string[] {
    return [mainUnit, subUnit, ...this.filled.flatMap(({ product, units }) => (product!.id === id ? units : []))];
  }

  /** Makes a copy in which other lines can be tried out. */
  copy(): InvoiceLines {
    const { invoice, taxEnabled, priceList, filled } = this;
    const items = filled.map((row) => row.clone());
    return Object.assign(new InvoiceLines(this.business, this.type), { invoice, taxEnabled, priceList, items });
  }

  /** Makes a line that isn't among the others yet. */
  newRow(): InvoiceItemRow {
    const row = new InvoiceItemRow(this.business, this.invoice, this.type);
    row.setEnableTax(this.taxEnabled);
    return Object.assign(row, { priceList: this.priceList, soldAs: this.soldAs });
  }

  /**
   * Whether a line is to cost what its goods were charged for, whoever brings them back by now and in which money. A return
   * that knows its invoice finds that there.
   */
  takesCharge(row: InvoiceItemRow): boolean {
    return invoiceKinds[this.type].returnOf !== null && !this.returnedCosts && row.hasGivenTerms;
  }

  private readonly soldAs = (product: Product) => this.returnedCosts?.lineOf(product) ?? null;

  /** Moves a line; positions count from 1. */
  move(from: number, to: number): void {
    if (this.items[from - 1] && this.items[to - 1]) this.items.splice(to - 1, 0, ...this.items.splice(from - 1, 1));
  }

  calcTotals(): void {
    const { filled, invoice } = this;
    if (this.holdsDiscounts()) for (const row of filled) if (!this.rules?.ruleOver(row)) row.holdDiscount();
    this.rules?.apply(this);
    this.keepWhole();
    const items = filled.filter((row) => row.isValid());
    this.isValid = items.length > 0 && items.length === filled.length;
    this.returnedCosts?.follow(invoice, items);
    this.named?.settle(invoice, items);
    this.totals = {
      ...invoiceTotals({ items, freight: invoice.freight, others: invoice.others }, this.precision),
      quantity: round(
        items.reduce((all, { quantity }) => all + quantity, 0),
        8,
      ),
    };
  }

  /** Lets go of the invoice that the return has named, with what its lines have made up for. */
  leaveNamed(): void {
    if (!this.named) return;
    this.named = null;
    for (const row of this.items) row.dropRest();
  }

  /** Gives a copy that is edited apart from the lines the discount that it will have in its line's place. */
  discountCopy(copy: InvoiceItemRow): void {
    this.copied = copy;
    const source = this.returnedCosts ?? this.named;
    if (!this.rules && !source) return;
    const items = this.items.map((row) => (row.key === copy.key ? copy : row.clone()));
    if (!items.includes(copy)) items.push(copy);
    source?.settle(
      this.invoice,
      items.filter((row) => !row.isEmpty() && row.isValid()),
    );
    if (!this.rules) return;
    // The rules remember the lines that they have discounted last, which are still the old ones.
    const rules = Object.create(this.rules) as typeof this.rules;
    rules!.apply(Object.assign(Object.create(this) as InvoiceLines, { items }));
  }

  /**
   * Is called after the user has changed a line; one in which he or she goes on writing keeps to itself until
   * `lineLeft`.
   */
  gridEdited(writing: InvoiceItemRow | null = null): void {
    const written = writing ?? this.writing ?? this.copied;
    this.writing = writing;
    if (!this.allowAddDuplicateRows) this.mergeDuplicate(written);
    if (written !== writing && written?.product) this.finished.add(placeOf(written));
    this.calcTotals();
  }

  /** Is called when the user goes on in another line, or saves. */
  lineLeft(next: InvoiceItemRow | null = null): void {
    if (this.writing && this.writing !== next) this.gridEdited();
  }

  /** Lets an invoice that has just begun have tax, or none. */
  enableTax(enabled: boolean): void {
    this.taxEnabled = enabled;
    for (const row of this.items) row.setEnableTax(enabled, true);
    this.calcTotals();
  }

  toggleTax(): void {
    this.taxEnabled = !this.taxEnabled;
    this.invoice.withoutTax = Number(!this.taxEnabled);
    // One line without tax was freed from it. Where no line has any, the whole invoice was written without.
    const isFree = this.items.every((row) => !row.tax);
    for (const row of this.items) {
      // The tax is turned through its other state, for a line may have kept a tax of its own while tax was off.
      row.setEnableTax(!this.taxEnabled, isFree);
      row.setEnableTax(this.taxEnabled, isFree);
    }
    this.calcTotals();
  }

  usePriceList(list: PriceListName | null): void {
    this.priceList = list;
    for (const row of this.items) row.usePriceList(list);
    this.calcTotals();
  }

  /** The discount of the whole invoice as one types it: the percent that all lines have, or the amount. */
  get givenDiscount(): string {
    const [first, ...others] = new Set(this.filled.map(({ discountFormula }) => discountFormula));
    if (first?.includes('%') && !others.length) return first;
    // Faulty lines count too: one may have its fault from this very discount.
    return String(this.sumOf('discount') || '');
  }

  /** The sum of all lines, those with a fault too. */
  sumOf(field: 'amount' | 'discount'): number {
    return sum(
      this.filled.map((row) => row[field]),
      this.precision,
    );
  }

  /** Sets a typed discount, which takes the place of every line's, and of the rules. */
  setDiscount(text: string): void {
    this.rules = null;
    for (const row of this.filled) row.dropDiscount();
    this.shareWhole(text);
    this.calcTotals();
  }

  /** Whether a line has more discount than it comes to, as when less of its goods is sold. */
  get hasTooMuchDiscount(): boolean {
    return this.filled.some(({ discount, amount }) => discount > amount);
  }

  /** Whether the discounts are shares of one amount that the whole invoice was granted. */
  get sharesDiscount(): boolean {
    return !!this.whole;
  }

  /** Counts the lines in another unit of the same money. */
  recount(rate: number): void {
    for (const row of this.items) row.recount(rate);
    if (this.whole) this.holdWhole();
  }

  private shareWhole(amount: string): void {
    this.shareDiscount(amount, this.filled);
    this.holdWhole(amount);
  }

  /** Takes the discounts that the lines have for the shares of one amount. */
  private holdWhole(amount = String(this.sumOf('discount'))): void {
    const shares = new Map(this.filled.map((row) => [placeOf(row), row.discountFormula]));
    const former = new Map([...(this.whole?.former ?? []), ...shares]);
    this.whole = Number(amount) ? { amount, shares, former } : null;
  }

  /**
   * Shares the amount that the whole invoice was granted anew once a line has gone, has other goods or can't bear its
   * share, until somebody gives a line a discount of its own. Who may give no discounts leaves each line its share.
   */
  private keepWhole(): void {
    const { whole, filled } = this;
    if (!whole) return;
    const hasOwn = (row: InvoiceItemRow) => {
      const [share, former] = [whole.shares, whole.former].map((shares) => shares.get(placeOf(row)));
      return !(share === undefined ? ['', former] : [share]).includes(row.discountFormula);
    };
    const isShared = !this.hasTooMuchDiscount && this.sumOf('discount') === Number(whole.amount);
    if (!filled.length || filled.some(hasOwn)) this.whole = null;
    else if (!isShared && this.sumOf('amount') > 0 && !this.holdsDiscounts()) this.shareWhole(whole.amount);
  }

  /** Gives lines one discount. A percent holds for each; an amount is shared by their gross amounts. */
  shareDiscount(text: string, rows: InvoiceItemRow[]): void {
    const { precision } = this;
    const amount = Number(text);
    const whole = rows.reduce((all, row) => all + row.quantity * row.unitPrice, 0);
    if (Number.isNaN(amount) || !whole) return rows.forEach((row) => row.setDiscount(text));
    const shares = rows.map((row) => round((amount * row.quantity * row.unitPrice) / whole, precision));
    const rest = sum([amount, -sum(shares, precision)], precision);
    // The first line that can bear it takes the difference that rounding has left: a gift without a price can't.
    const bears = (row: InvoiceItemRow, place: number) =>
      shares[place] + rest >= 0 && shares[place] + rest <= row.amount;
    const first = Math.max(0, rows.findIndex(bears));
    shares[first] = sum([shares[first], rest], precision);
    rows.forEach((row, place) => row.setDiscount(shares[place] ? String(shares[place]) : ''));
  }

  /**
   * The first line that holds a scan's product in the unit that it counts, so that one step takes back one scan, and at the
   * price that the scan names if any, or in which nothing stands. A stored line in which the unit counts differently is left
   * alone. What bears no label costs what it always does, also beside labelled goods, gifts and those at a typed price.
   */
  private lineFor(scan: Scan): InvoiceItemRow | undefined {
    const { product, price } = scan;
    const { currencyRate, currency } = this.invoice;
    const named = typeof price === 'number' && CurrencyHelper.fromHome(price, currencyRate);
    const alone = Object.assign(this.newRow(), { product });
    const fits = (row: InvoiceItemRow) => {
      const counted = unitOf(scan, row);
      const isSamePrice =
        named === false
          ? !row.standsApart(alone.priceOf(counted), counted)
          : !row.isGivenAway && row.priceOf(counted) === CurrencyHelper.fixAmount(named, currency);
      return counted === row.unit && isSamePrice && row.getConvertFactor() === unitFactor(product, counted);
    };
    return this.items.find((row) => (row.product ? row.product.id === product.id && fits(row) : !row.isBegun));
  }

  /** Counts a product into the line that suits the scan, else into a new one. */
  productScanned(scan: Scan): InvoiceItemRow {
    const { product, quantity, price } = scan;
    const row = this.lineFor(scan) ?? this.addRow();
    const counted = unitOf(scan, row);
    if (row.product) row.addQuantity(quantity || 1);
    else {
      row.product = product;
      row.quantity = quantity || 1;
      row.giveUnit(counted);
      if (typeof price === 'number') row.giveLabelPrice(price);
    }
    this.calcTotals();
    return row;
  }

  /** Puts a serial number on the line of its product, unless a line has it. */
  addSerial(product: Product, serial: string): void {
    const own = this.filled.filter((row) => row.product!.id === product.id);
    if (own.some(({ serialNumbers }) => serialNumbers.some((one) => isSameSerial(one, serial)))) return;
    const row = own[0] ?? this.items.find((row) => !row.isBegun) ?? this.addRow();
    if (!row.product) row.product = product;
    this.giveSerial(row, serial);
  }

  giveSerial(row: InvoiceItemRow, serial: string): void {
    const before = row.serialNumbers;
    row.serialNumbers = [...before, serial];
    this.serialChanged(row, before);
  }

  /**
   * Follows a change of a line's serial numbers, with its quantity and their text. Each names one piece, so what fills no
   * whole boxes is counted by the piece.
   */
  serialChanged(row: InvoiceItemRow, before: string[]): void {
    const { length } = row.serialNumbers;
    // Who has only looked at them leaves the pieces without a number.
    const isSame = serialText(before) === serialText(row.serialNumbers);
    if (isSame && length <= numberedPieces(row.quantity, row.piecesInUnit)) return;
    if (before.length || length) {
      const counted = () => settled(length / row.piecesInUnit);
      if (!Number.isInteger(counted())) row.giveUnit(row.smallestUnit);
      row.quantity = Math.ceil(counted());
    }
    this.rewriteSerials(row, serialText(before), serialText(row.serialNumbers));
    this.calcTotals();
  }

  /** Prices the first of the rows that holds each product at the average of its cost layers. */
  priceAtCost(rows: InvoiceItemRow[], results: CogsResult[]): void {
    const { currency } = this.business;
    const priced = new Set<InvoiceItemRow>();
    for (const result of results) {
      const row = rows.find(({ product }) => product?.id === result.productId);
      const price = averageCost(result, currency);
      if (!row || price === null || priced.has(row)) continue;
      row.givePrice({ price, currency });
      priced.add(row);
    }
    this.calcTotals();
  }

  addRow(): InvoiceItemRow {
    const row = this.newRow();
    this.items.push(row);
    return row;
  }

  /** Adds empty lines to write in, up to five in all. */
  pad(): void {
    while (this.items.length < 5) this.addRow();
  }

  private get precision(): number {
    return currencyPrecision(this.invoice.currency);
  }

  /** Takes out the empty lines; answers whether there were any. */
  dropEmpty(): boolean {
    const { items, filled } = this;
    return items.splice(0, items.length, ...filled).length > filled.length;
  }

  /**
   * Joins the last line to one above it that holds the same at the same price, and leaves it empty. Only the line that was
   * `written` for the first time may take another price for that.
   */
  private mergeDuplicate(written: InvoiceItemRow | null): void {
    const isNew = (row: InvoiceItemRow) => row.key === written?.key && !this.finished.has(placeOf(row));
    const firstOf = (row: InvoiceItemRow) => this.items.find((other) => row.mayJoin(other, isNew(row)))!;
    const { writing } = this;
    const double = this.filled.findLast(
      (row) => row.quantity > 0 && firstOf(row) !== row && row !== writing && firstOf(row) !== writing,
    );
    if (!double) return;
    const kept = firstOf(double);
    const before = kept.serialNumbers;
    kept.addQuantity(double.quantity, double.unit);
    kept.serialNumbers = [...new Set([...before, ...double.serialNumbers])];
    this.rewriteSerials(double, serialText(double.serialNumbers), '');
    this.rewriteSerials(kept, serialText(before), serialText(kept.serialNumbers));
    double.clear();
  }

  private rewriteSerials(row: InvoiceItemRow, before: string, now: string): void {
    if (before === now) return;
    const { invoice } = this;
    if (this.serialNumberPlace === 'Description')
      row.description = rewritten(row.description, before, now, longestDescription);
    else invoice.note = rewritten(invoice.note, before, now, longestNote);
  }
}

const placeOf = ({ key, product }: InvoiceItemRow) => `${key} ${product!.id}`;

/** A text in which one list of serial numbers takes the place of another, unless that is too long for it. */
function rewritten(text: string, before: string, now: string, longest = Infinity): string {
  const whole = replaced(text, before, now);
  return whole.length > longest ? replaced(text, before, '') : whole;
}

function replaced(text: string, before: string, now: string): string {
  // Only the whole text counts: the serial number "12" is not the end of "Drill X12".
  const whole = new RegExp(`(^| - |\\s)${before.replace(/[^\p{L}\p{N} ,-]/gu, escaped)}(?=$|\\s)`, 'u');
  if (before && whole.test(text)) return text.replace(whole, (_, lead) => now && lead + now);
  return [text, now].filter((part) => part).join(' - ');
}

/** Leaves the serial numbers out of a copy, and out of its texts: each names one piece, which has come or gone. */
export function dropSerials(invoice: Invoice): void {
  for (const item of invoice.items ?? []) {
    const before = serialText(item.serialNumbers);
    item.description = rewritten(item.description, before, '');
    invoice.note = rewritten(invoice.note, before, '');
    item.serialNumbers = [];
  }
}

/**
 * The unit in which a scan counts into a line: "2" is a product's sub unit, any other text its main one. What a code names
 * without a unit is meant in the main one, too. A mere product is one more of what somebody has chosen to count.
 */
function unitOf({ product, unit, quantity, price }: Scan, row: InvoiceItemRow): string {
  if (row.product && !row.unitGiven && !unit && !quantity && typeof price !== 'number') return row.unit;
  return (unit === '2' && product.subUnit) || product.mainUnit;
}

const escaped = (sign: string) => `\\u{${sign.codePointAt(0)!.toString(16)}}`;
