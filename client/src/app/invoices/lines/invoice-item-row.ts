import { InvoiceStatus, InvoiceType } from '@common/enums';
import { discountOf, grossOf, lineAmounts, percentFor, percentOf } from '@common/invoice-arithmetic';
import { invoiceKinds } from '@common/invoice-kinds';
import { currencyPrecision } from '@common/localization/currency-precision';
import { findRate, round, roundUp, sum } from '@common/money';
import { countedIn, priceIn, type PriceListName } from '@common/price-list';
import { bookedFactor, piecesInLine, piecesInUnit, unitFactor } from '@common/quantities';
import { CurrencyHelper } from '@core/currency-helper';
import type { Business } from '@core/models/business';
import { type Invoice, InvoiceItem } from '@core/models/invoice';
import type { Product } from '@core/models/product';
import type { Project } from '@core/models/project';
import type { Warehouse } from '@core/models/warehouse';
import { newRandomId } from '@core/random-id';

/** A price of a main unit in a currency of its own. */
export type MoneyPrice = { price: number; currency: string };
type PriceTerms = { mainPrice: number; givenPrice: number | null; isAgreed: boolean; hasLabelPrice: boolean };

/**
 * A line of an invoice while it is edited or shown. A product brings its description, unit, price and tax, so whoever
 * sets several values sets the product first. Amounts are in the invoice's currency.
 */
export class InvoiceItemRow {
  readonly key = newRandomId();
  description = '';
  /** The product's main unit and its sub unit, and that in which the stored line was written. */
  units: string[] = [];
  /** The quantity in `unit`. */
  quantity = 0;
  /** The discount as it was typed: "10%", or an amount. */
  discountFormula = '';
  /** The price list from which a product takes its price. */
  priceList: PriceListName | null = null;
  serialNumbers: string[] = [];
  /** What the last goods of an invoice give back beyond their price and percentages, for the parts before were rounded. */
  rest = { price: 0, discount: 0, tax: 0 };
  project: Project | null = null;
  /** The warehouse, for screens that move the goods at once. */
  warehouse: Warehouse | null = null;
  /** The line in which the invoice that is taken back has sold a product. */
  soldAs: (product: Product) => InvoiceItem | null = () => null;

  /** The stored line from which this one goes on; null once another product was chosen. */
  private stored: InvoiceItem | null = null;
  /** The currency of its amounts, whatever the invoice's has become. */
  private storedIn = '';
  /** The line that came with the record, as it was when another product was chosen in it, and its currency. */
  private replaced: { line: InvoiceItemRow; currency: string } | null = null;
  private chosen: Product | null = null;
  private chosenUnit = '';
  /** Whether the unit came with a label or a serial number: nobody has chosen it for more of the product. */
  unitGiven = false;
  private price = 0;
  /** The price of one main unit, not rounded, so that going from unit to unit loses nothing. */
  private mainPrice = 0;
  /** The same of the price that came with the product or the record; null where somebody has typed that one. */
  private givenPrice: number | null = 0;
  /** Whether the price stood on a label, or was typed in an invoice that was copied, or in another currency. */
  private isAgreed = false;
  /** Whether the price stood on the label of these very goods: others of the product cost what they always do. */
  hasLabelPrice = false;
  /** Whether the price was agreed before the invoice got another price list, which holds for more of the product. */
  isOfLeftList = false;
  /** Whether the price was typed, stored or given to this line, not taken from the product. */
  private ownPrice = false;
  /** What the line was given by a label, a price list of its own or its cost. It is the same money in any currency. */
  private source: MoneyPrice | null = null;
  /** The price that the line had in a currency and by a price list that were left: it comes back with them. */
  private left: {
    currency: string;
    priceList: PriceListName | null;
    unit: string;
    price: number;
    terms: PriceTerms;
    /** The main unit's price with which the line went on. */
    kept: number;
  } | null = null;
  /** The discount that came with the record or from a rule; null where somebody had typed the stored one. */
  private givenDiscount: string | null = '';
  /** The discount without what makes up for a price that was rounded up; null where that was not. */
  private discountBefore: string | null = null;
  private taxEnabled = true;
  /** The tax that holds instead of the product's percent. An amount that came with free goods was for `of` main units. */
  private ownTax: { amount: number; of?: number } | { percent: number } | null = null;
  /** The tax that held instead when tax was turned off. */
  private taxBefore: typeof this.ownTax = null;

  constructor(
    private readonly business: Business | null,
    /** The invoice of the line; after a save it is the server's answer. */
    public invoice: Invoice | null,
    readonly type: InvoiceType,
    item?: InvoiceItem,
  ) {
    if (item) this.take(item);
  }

  get product(): Product | null {
    return this.chosen;
  }
  set product(product: Product | null) {
    const before = this.chosen;
    const same = product?.id === before?.id;
    // The first one is the record's: a return finds each of its goods in the invoice that it takes back.
    if (!same && this.stored) this.replaced ??= { line: this.clone(), currency: this.currency };
    // What came off goods that are taken back goes with them.
    const isReturn = invoiceKinds[this.type].returnOf !== null;
    if (!same && isReturn && !this.discountTyped) this.giveDiscount('');
    this.chosen = product;
    this.goOnFrom(same ? this.stored : null);
    if (same || (product && this.takeReplaced(product))) return;
    const info = invoiceKinds[this.type].withCustomer ? product?.salesInfo : product?.purchaseInfo;
    this.description = info || product?.name || '';
    this.chosenUnit = product?.mainUnit ?? '';
    this.unitGiven = false;
    this.quantity = product ? this.quantity || 1 : 0;
    this.serialNumbers = [];
    this.ownTax = this.taxBefore = this.left = null;
    this.isAgreed = this.hasLabelPrice = this.isOfLeftList = false;
    this.source = null;
    // An amount was taken off the goods that stood here before.
    if (!product || (before && !this.discountFormula.includes('%'))) this.giveDiscount('');
    this.takePrice();
    const sold = product && this.soldAs(product);
    if (sold) this.take(sold, this.quantity);
  }

  /** Takes the line again that was left by mistake, unless the invoice's terms have changed since. */
  private takeReplaced(product: Product): boolean {
    const { replaced, currency, priceList, taxEnabled, project, warehouse } = this;
    const line = replaced?.line;
    const isOnSameTerms = currency === replaced?.currency && priceList === line!.priceList;
    if (line?.product!.id !== product.id || !isOnSameTerms) return false;
    const quantity = this.quantity || line.quantity;
    // A percent that was typed meanwhile holds for any goods, an amount only for those that it was taken off.
    const { discountFormula, givenDiscount } = this.discountTyped && !Number(this.discountFormula) ? this : line;
    Object.assign(this, line, { chosen: product, quantity, project, warehouse, discountFormula, givenDiscount });
    this.setEnableTax(taxEnabled);
    return true;
  }

  /** Empties the line for good, whose goods stand in another one now. */
  clear(): void {
    this.product = null;
    this.replaced = null;
  }

  get unit(): string {
    return this.chosenUnit;
  }
  /** Changes the unit. The quantity stays, the price is converted. */
  set unit(unit: string) {
    if (unit === this.chosenUnit) return;
    this.price = this.priceOf(unit);
    this.chosenUnit = unit;
    this.unitGiven = false;
  }

  /** Counts in the unit of a label or a serial number. */
  giveUnit(unit: string): void {
    if (unit === this.unit) return;
    this.unit = unit;
    this.unitGiven = true;
  }

  /** The line's price for one of the product's units. */
  priceOf(unit: string): number {
    return unit === this.unit ? this.price : this.unitPriceAt(this.mainPrice, unit);
  }

  /** Whether what makes one of another unit costs the same here: pieces at a rounded price don't add up to their box's. */
  makesUp(unit: string): boolean {
    const price = (this.price * this.getConvertFactor()) / this.getConvertFactor(unit);
    return unit === this.unit || round(price, this.precision) === this.priceOf(unit);
  }

  /**
   * Whether a line can be joined to another: the same product stands there on the same terms, and at the price that has
   * been given for it here, or at one that this line `takes`. Stored lines stay apart, as they were written, and so do lines in which a unit counts
   * differently.
   */
  mayJoin(other: InvoiceItemRow, takes: boolean): boolean {
    if (other === this) return true;
    if (other.product?.id !== this.product!.id || (this.stored?.id && other.stored?.id)) return false;
    if (other.getConvertFactor(this.unit) !== this.getConvertFactor() || !other.makesUp(this.unit)) return false;
    const isSamePrice =
      (takes && !this.ownPrice && !other.standsApart(this.price, this.unit)) || other.priceOf(this.unit) === this.price;
    const isFixed = this.discount !== 0 && !this.discountFormula.includes('%');
    const terms = ({ discountFormula, taxRate, project }: InvoiceItemRow) => [discountFormula, taxRate, project?.id];
    return isSamePrice && !isFixed && terms(other).join() === terms(this).join();
  }

  /** The number of the line's units that make a main unit. */
  getConvertFactor(unit = this.unit): number {
    // Goods come back as they were counted when they went.
    const isBooked = this.invoice?.status === InvoiceStatus.Approved || invoiceKinds[this.type].returnOf !== null;
    return (this.product && (isBooked ? bookedFactor : unitFactor)(this.product, unit, this.stored)) || 1;
  }

  get smallestUnit(): string {
    const factor = (unit: string) => this.getConvertFactor(unit);
    return this.units.reduce((smallest, unit) => (factor(unit) > factor(smallest) ? unit : smallest));
  }

  /** Whether the discount leaves nothing to pay of a price. */
  get isGivenAway(): boolean {
    return this.amount > 0 && !this.net;
  }

  /**
   * Whether the price holds for these very goods alone, and not for more of the product, which cost the `usual` one: it
   * stood on their label, they are a gift, somebody has typed it for a customer, or it is of a price list that the invoice
   * has left. What a vendor charges holds for all.
   */
  standsApart(usual: number, unit: string): boolean {
    const price = this.priceOf(unit);
    // A stored or handed over line only knows that its price was agreed, and no longer whether by a label or a list.
    const isAgreed = this.priceTyped || this.isAgreed || !!this.source;
    const isAgreedHere = !price || this.isOfLeftList || (isAgreed && invoiceKinds[this.type].withCustomer);
    return this.hasLabelPrice || this.isGivenAway || (usual > 0 && usual !== price && isAgreedHere);
  }

  /** How many pieces with serial numbers the line's unit has. Those of a stored line count as they did then. */
  get piecesInUnit(): number {
    const { product, unit, stored } = this;
    const factor = this.getConvertFactor();
    const inMainUnit = unit === product!.mainUnit ? piecesInUnit(product!) : Math.max(factor, 1);
    return piecesInLine(inMainUnit / factor, unit, stored);
  }

  get mainQuantity(): number {
    return this.quantity / this.getConvertFactor();
  }

  /** Adds a quantity that is counted in either of the product's units. */
  addQuantity(quantity: number, unit = this.unit): void {
    this.quantity = round(this.quantity + (quantity * this.getConvertFactor()) / this.getConvertFactor(unit), 8);
  }

  get unitPrice(): number {
    return this.rest.price ? sum([this.price, this.rest.price], this.precision) : this.price;
  }
  set unitPrice(price: number) {
    this.mainPrice = this.mainPriceOf(price, this.currency, [this.givenPrice ?? 0, this.productPrice]);
    // Who takes off what the price makes up for means just this one.
    if (this.rest.price && price === this.price) this.givenPrice = null;
    if (price !== this.price) {
      if (this.discountBefore !== null && !this.discountTyped) this.giveDiscount(this.discountBefore);
      this.discountBefore = null;
    }
    this.rest = { ...this.rest, price: 0 };
    this.price = price;
    this.ownPrice = true;
    this.hasLabelPrice = false;
    this.source = null;
  }

  /** The main unit's price that makes one of the line's unit. A known one stays that, for all that was rounded off here. */
  private mainPriceOf(price: number, currency: string, known: number[]): number {
    const factor = this.getConvertFactor();
    const all = [...known, ...countedIn(this.product?.priceList ?? [], currency)];
    return all.find((main) => CurrencyHelper.fixAmount(main / factor, currency) === price) ?? price * factor;
  }

  /** Whether the line came with a record: a stored one, or one that is copied or returned. */
  get isTaken(): boolean {
    return !!this.stored;
  }

  /** Whether nobody has typed the price, and it follows the currency: the product's, or what the line was given. */
  get followsCurrency(): boolean {
    return !!this.product && (!this.ownPrice || !!this.source);
  }

  /** What was typed here and follows nothing else: the price of a main unit, and a discount and a tax that are no percentage. */
  get typedFigures(): number[] {
    const tax = this.ownTax ?? this.taxBefore;
    return [
      this.followsCurrency ? 0 : this.mainPrice,
      Number(this.discountFormula) || 0,
      tax && 'amount' in tax ? tax.amount : 0,
    ];
  }

  /** Whether somebody has typed the price: only then does it say what the product costs from now on. */
  get priceTyped(): boolean {
    return this.givenPrice !== this.mainPrice;
  }

  /** What a price comes to for the line's unit, in the invoice's currency. */
  priceFrom(source: MoneyPrice): number {
    return this.unitPriceAt(this.counted(source));
  }

  /** Sets a price that nobody has typed. */
  givePrice(source: MoneyPrice): void {
    this.source = source;
    this.left = null;
    this.hasLabelPrice = false;
    this.takePrice();
  }

  /** Sets the price that a label names for the line's unit, in the business's currency. It holds whoever buys the goods. */
  giveLabelPrice(price: number): void {
    const { currency } = this.business!;
    this.givePrice({ price: this.mainPriceOf(price, currency, [this.homePrice]), currency });
    this.isAgreed = this.hasLabelPrice = true;
  }

  /** What is known of the price beside its figure. */
  private get priceTerms(): PriceTerms {
    const { mainPrice, givenPrice, isAgreed, hasLabelPrice } = this;
    return { mainPrice, givenPrice, isAgreed, hasLabelPrice };
  }

  /** Takes another line's price for this one's unit, typed or not. */
  takePriceOf(other: InvoiceItemRow): void {
    const { ownPrice, source, priceTerms } = other;
    Object.assign(this, priceTerms, { price: other.priceOf(this.unit), ownPrice, source });
  }

  /**
   * Goes on with the figure of a typed price in another currency. There it is no price that somebody has given the
   * product.
   */
  keepTypedPrice(): void {
    if (!this.priceTyped) return;
    this.isAgreed = true;
    this.givenPrice = this.mainPrice;
  }

  /** Goes on in another unit of the same money, as rials are counted in tomans. The way back is exact, too. */
  recount(rate: number): void {
    const turned = (amount: number) => round(amount * rate, 8);
    if (this.ownPrice) {
      const { left, mainPrice } = this;
      this.mainPrice = turned(mainPrice);
      if (left?.kept === mainPrice) left.kept = this.mainPrice;
      this.givenPrice &&= turned(this.givenPrice);
      this.price = this.unitPriceAt(this.mainPrice);
    }
    const { discountFormula: formula, givenDiscount, ownTax, taxBefore } = this;
    if (Number(formula)) {
      this.discountFormula = String(turned(Number(formula)));
      if (givenDiscount === formula) this.givenDiscount = this.discountFormula;
    }
    if (ownTax && 'amount' in ownTax) this.ownTax = { ...ownTax, amount: turned(ownTax.amount) };
    if (taxBefore && 'amount' in taxBefore) this.taxBefore = { ...taxBefore, amount: turned(taxBefore.amount) };
  }

  /** Lets a stored price that nobody has typed follow the price lists again. An agreed one follows the currency alone. */
  freePrice(): void {
    if (!this.stored || !this.ownPrice || this.source || this.priceTyped) return;
    this.leavePrice();
    if (!this.isAgreed) this.ownPrice = false;
    // What was typed here, before the currency changed, stays a mere figure.
    else if (this.left!.terms.isAgreed) this.source = { price: this.mainPrice, currency: this.currency };
  }

  /** Keeps the price in mind, for the case that the invoice comes back to its currency and price list. */
  leavePrice(): void {
    if (!this.ownPrice || this.source) return;
    const { currency, priceList, unit, price, priceTerms: terms } = this;
    this.left ??= { currency, priceList, unit, price, terms, kept: terms.mainPrice };
  }

  /** Takes the price again that was left with a currency or a price list, unless somebody has typed another one since. */
  private takeLeftPrice(): void {
    const { left, currency, priceList } = this;
    if (left?.currency !== currency || left.priceList !== priceList) return;
    this.left = null;
    if (this.priceTyped || (this.ownPrice && this.mainPrice !== left.kept)) return;
    Object.assign(this, left.terms, { ownPrice: true });
    this.price = left.unit === this.unit ? left.price : this.unitPriceAt(this.mainPrice);
  }

  /** Gives back only what its price and percentages come to. Answers whether it was more. */
  dropRest(): boolean {
    const { rest } = this;
    this.rest = { price: 0, discount: 0, tax: 0 };
    return Object.values(rest).some(Boolean);
  }

  /** The price that a price list has for the line's unit; the product's own where it has none. */
  listPrice(list: PriceListName): number {
    return this.unitPriceAt(this.mainPriceIn(list));
  }

  /** Takes another price list; a price that nobody has typed follows it. */
  usePriceList(list: PriceListName | null): void {
    this.priceList = list;
    this.takeLeftPrice();
    if (!this.ownPrice || this.source) this.takePrice();
  }

  /**
   * Whether a draft sells or buys at another price than the product's own, which is worth the same in any unit and
   * currency. A product may have none, or none that the reader may know.
   */
  isPriceChanged(): boolean {
    if (!this.product || this.invoice?.status !== InvoiceStatus.Draft) return false;
    if (this.type !== InvoiceType.Sales && this.type !== InvoiceType.Bill) return false;
    const { productPrice } = this;
    // Nothing is left of a small price once it is rounded for a piece.
    return productPrice !== 0 && (!this.unitPrice || this.unitPrice !== this.unitPriceAt(productPrice));
  }

  /** The quantity times the unit price. */
  get amount(): number {
    return grossOf(this, this.precision);
  }

  get discount(): number {
    const { discountFormula: formula, rest, precision } = this;
    const discount = discountOf(formula, this.amount, precision);
    return formula && !formula.includes('%') ? discount : Math.max(sum([discount, rest.discount], precision), 0);
  }

  setDiscount(formula: string): void {
    this.discountFormula = formula;
  }

  /** Takes the discount off, also off the goods that were left by mistake. */
  dropDiscount(): void {
    for (const row of [this, this.replaced?.line]) row?.setDiscount('');
  }

  /** Whether somebody has typed the discount, or taken it off: the rules leave it alone then. */
  get discountTyped(): boolean {
    return this.givenDiscount !== this.discountFormula;
  }

  /** Sets a discount that nobody has typed. */
  giveDiscount(formula: string): void {
    this.discountFormula = formula;
    this.givenDiscount = formula;
  }

  /**
   * Lets a discount that came with the line go on as the same part of it, unless it has been taken back. On a sale it is no
   * higher for more pieces: those were granted none.
   */
  holdDiscount(): void {
    const { stored, discountTyped, discountFormula } = this;
    const isSale = this.type === InvoiceType.Sales;
    if (!discountFormula || !stored?.discount || (!isSale && stored.discountFormula?.includes('%'))) return;
    // Rials and tomans count one money. In any other, the discount stays the same part.
    const rate = findRate(this.storedIn, this.currency) ?? this.amount / stored.amount;
    const { grantedAmount, grantedDiscount } = stored;
    const granted = grantedAmount ? { ...stored, amount: grantedAmount, discount: grantedDiscount } : stored;
    const [amount, discount] = [granted.amount, granted.discount].map((figure) => round(figure * rate, 8));
    const part = this.partOf(granted);
    const isAmount = this.amount === amount && part !== stored.discountFormula;
    this.discountFormula = isAmount || (isSale && this.amount > amount) ? String(discount) : part;
    if (!discountTyped) this.givenDiscount = this.discountFormula;
  }

  /** The discount of a stored line as a percentage: the typed one where it was that. */
  private partOf({ discount, amount, discountFormula }: Pick<InvoiceItem, 'discount' | 'amount' | 'discountFormula'>) {
    const precision = currencyPrecision(this.storedIn);
    const isPercent = discountFormula?.includes('%') && discountOf(discountFormula, amount, precision) === discount;
    if (isPercent) return discountFormula!;
    const percent = percentFor(discount, amount, precision);
    // One with more than two decimals only happens to fit this amount: of a larger one it would be some rials off.
    return `${round(percent, 2) === percent ? percent : (100 * discount) / amount}%`;
  }

  /** How many main units a stored return has with a discount that nobody has typed: a part of them may have been free. */
  get storedWithDiscount(): number {
    const { stored, discountTyped } = this;
    const isPart = !!this.invoice?.id && !!stored?.discount && stored.discount < stored.amount;
    return isPart && !discountTyped ? stored.mainQuantity : 0;
  }

  /** Whether it has another number of them by now. */
  get isRecounted(): boolean {
    const { storedWithDiscount: before } = this;
    return before > 0 && before !== this.mainQuantity;
  }

  /** Lets the discount follow the part of the pieces that is free, which was another one before. Answers whether it changes. */
  followFree(before: number, now: number): boolean {
    const { discountFormula } = this;
    const stored = this.stored!;
    // What is paid of a piece that isn't free. The stored discount was rounded.
    const rounding = 1 / stored.amount;
    const exact = (1 - stored.discount / stored.amount) / (1 - before);
    const paid = Math.abs(exact - round(exact, 4)) < rounding ? round(exact, 4) : exact;
    if (paid > 1) return false;
    const percent = round(100 * (1 - paid * (1 - now)), 8);
    this.giveDiscount(now === before ? this.partOf(stored) : percent ? `${percent}%` : '');
    return this.discountFormula !== discountFormula;
  }

  /** Takes another line's discount, typed or not. */
  takeDiscountOf({ discountFormula, givenDiscount }: InvoiceItemRow): void {
    Object.assign(this, { discountFormula, givenDiscount });
  }

  /** The amount less the discount, on which the tax is reckoned. */
  get net(): number {
    return sum([this.amount, -this.discount], this.precision);
  }

  get tax(): number {
    return this.taxTyped ? this.dueTax : Math.max(sum([this.dueTax, this.rest.tax], this.precision), 0);
  }
  set tax(amount: number) {
    this.ownTax = { amount: round(amount, this.precision) };
  }

  /** Whether the tax is an amount that holds whatever the line comes to. */
  get taxTyped(): boolean {
    return !!this.ownTax && 'amount' in this.ownTax && !this.ownTax.of;
  }

  /** What the line's amount or percent of tax comes to. */
  private get dueTax(): number {
    const { ownTax: own, precision } = this;
    if (!own || 'percent' in own) return percentOf(this.net, own ? own.percent : this.productTax, precision);
    return round(own.of ? (own.amount * this.mainQuantity) / own.of : own.amount, precision);
  }

  get taxPercent(): number {
    const own = this.ownTax;
    if (own && 'percent' in own) return own.percent;
    return percentFor(this.dueTax, this.net, this.precision);
  }
  set taxPercent(percent: number) {
    this.ownTax = { percent };
  }

  /** Sets a tax that came with the line's amounts. It goes on following them at its percent, or the number of free goods. */
  giveTax(amount: number): void {
    // What was turned into the invoice's money may have parts of its smallest unit.
    const tax = round(amount, this.precision);
    if (this.tax !== tax) this.taxPercent = percentFor(tax, this.net, this.precision);
    if (this.tax !== tax) this.ownTax = { amount: tax, of: this.mainQuantity };
  }

  /** Takes another line's tax as it was set there: a percent goes on following the line's amounts. */
  takeTax({ ownTax }: InvoiceItemRow): void {
    this.ownTax = ownTax;
  }

  /** The percent that goes on holding when the line's quantity changes. */
  get taxRate(): number {
    return this.ownTax ? this.taxPercent : this.productTax;
  }

  /** Goes on at the first of some percentages that comes to the line's tax, if any does. */
  chooseTaxRate(percents: number[]): void {
    const rate = percents.find((percent) => percentOf(this.net, percent, this.precision) === this.tax);
    if (rate !== undefined && rate !== this.taxRate) this.taxPercent = rate;
  }

  /** What the product's rate makes of the line. */
  private get usualTax(): number {
    return percentOf(this.net, this.productTax, this.precision);
  }

  /** Whether the line bears no tax, though its product would. */
  get isFreedFromTax(): boolean {
    return !this.tax && this.usualTax > 0;
  }

  /** Whether the line's tax isn't that of its product, however somebody else has rounded it. */
  get isTaxedOtherwise(): boolean {
    return Math.abs(this.tax - this.usualTax) > Math.max(this.net / 1000, 10 ** -this.precision);
  }

  /**
   * Turns the tax on or off. Turned on again, the line has the tax that it had, unless that is to be forgotten: then it has
   * that of its product.
   */
  setEnableTax(enabled: boolean, forget = false): void {
    if (enabled === this.taxEnabled) return;
    const { ownTax, taxBefore } = this;
    this.ownTax = enabled ? (ownTax ?? taxBefore) : null;
    this.taxBefore = enabled || forget ? null : ownTax;
    this.taxEnabled = enabled;
  }

  /** The amount less the discount, with the tax. */
  get totalAmount(): number {
    return lineAmounts(this, this.precision).totalAmount;
  }

  isEmpty(): boolean {
    return !this.product;
  }

  /** Whether something was typed in the line. */
  get isBegun(): boolean {
    return !!(this.product || this.description || this.quantity || this.price || this.discountFormula || this.ownTax);
  }

  isValid(): boolean {
    return !this.fault;
  }

  /** The reason for which the line can't be saved, as a message key. */
  get fault(): string {
    if (this.isEmpty()) return this.isBegun ? 'Line-Needs-Product' : '';
    if (!(this.quantity > 0)) return 'Line-Needs-Quantity';
    if (this.unitPrice < 0 || this.discount < 0) return 'Line-Amount-Below-Zero';
    // Such a discount makes the tax negative as well.
    if (this.net < 0) return 'Line-Discount-Too-Large';
    return this.tax < 0 ? 'Line-Amount-Below-Zero' : '';
  }

  createInvoiceItem(): InvoiceItem {
    const { product, project, quantity, unit, unitGiven, unitPrice, priceTyped } = this;
    const { discountFormula, discountTyped, taxTyped } = this;
    const { amount, discount, tax, totalAmount } = lineAmounts(this, this.precision);
    return Object.assign(new InvoiceItem(), {
      id: this.stored?.id ?? 0,
      product,
      project,
      quantity,
      unit,
      unitGiven,
      unitFactor: this.getConvertFactor(),
      subFactor: this.stored?.subFactor ?? 0,
      unitPrice,
      mainPrice: this.mainPrice,
      priceTyped,
      priceAgreed: this.isAgreed || !!this.source,
      ofLeftList: this.isOfLeftList,
      amount,
      discountFormula,
      discount,
      discountTyped,
      tax,
      taxTyped,
      totalAmount,
      description: this.description,
      serialNumbers: [...this.serialNumbers],
    });
  }

  /**
   * Goes on after a save, as if the line had been opened: its price belongs to it. The product may have got the typed price,
   * so that the one before is news again.
   */
  saved(stored: InvoiceItem): void {
    if (this.dropRest()) this.take(stored);
    this.goOnFrom(stored);
    this.left = this.replaced = this.source = null;
    this.ownPrice = true;
    this.isAgreed = stored.priceAgreed;
    if (stored.priceTyped) this.givenPrice = null;
  }

  /** Changes a stored line from now on: what was written in its unit counts as it did there. */
  goOnFrom(stored: InvoiceItem | null): void {
    const { product } = this;
    if (stored !== this.stored) this.storedIn = this.currency;
    this.stored = stored;
    const units = product && [product.mainUnit, product.subUnit || product.mainUnit, stored?.unit || product.mainUnit];
    this.units = [...new Set(units)];
  }

  /** Makes a copy that is edited in the line's place, under the same key. */
  clone(): InvoiceItemRow {
    const copy = new InvoiceItemRow(this.business, this.invoice, this.type);
    return Object.assign(copy, this, { serialNumbers: [...this.serialNumbers] });
  }

  /** The values that the check for unsaved changes compares. */
  toJSON() {
    return [this.createInvoiceItem(), this.warehouse];
  }

  private get currency(): string {
    return this.invoice?.currency || this.business?.currency || '';
  }

  private get precision(): number {
    return currencyPrecision(this.currency);
  }

  /** The percent at which the product is taxed today. */
  get productTax(): number {
    const { product } = this;
    const { isTraded, withCustomer } = invoiceKinds[this.type];
    if (!product || !this.taxEnabled || !isTraded) return 0;
    if (withCustomer) return product.salesTaxable ? product.salesTax : 0;
    return product.purchaseTaxable ? product.purchaseTax : 0;
  }

  /** The product's own price for a main unit, in the invoice's currency and not rounded. */
  private get productPrice(): number {
    return CurrencyHelper.fromHome(this.homePrice, this.invoice?.currencyRate ?? 1);
  }

  /** The same in the business's currency. */
  private get homePrice(): number {
    const { product } = this;
    return (invoiceKinds[this.type].withCustomer ? product?.salesPrice : product?.purchaseCost) ?? 0;
  }

  private unitPriceAt(mainPrice: number, unit = this.unit): number {
    return round(mainPrice / this.getConvertFactor(unit), this.precision);
  }

  private mainPriceIn(list: PriceListName | null): number {
    const listed = list && priceIn(this.product?.priceList ?? [], list);
    return (listed && countedIn([listed], this.currency)[0]) || this.productPrice;
  }

  /** A price in the invoice's currency. The product's own stands in where no rate leads there. */
  private counted(source: MoneyPrice): number {
    const [same] = countedIn([source], this.currency);
    if (same !== undefined) return same;
    const home = CurrencyHelper.toHome(this.business!, source.price, source.currency);
    return CurrencyHelper.fromHome(home, this.invoice!.currencyRate) || this.productPrice;
  }

  private takePrice(): void {
    this.mainPrice = this.source ? this.counted(this.source) : this.mainPriceIn(this.priceList);
    this.price = this.unitPriceAt(this.mainPrice);
    this.givenPrice = this.mainPrice;
    this.ownPrice = !!this.source;
  }

  /** Whether the line stood in the record as it was opened, or last saved. */
  get isStored(): boolean {
    return !!this.stored?.id;
  }

  /**
   * Whether the line's terms are those of its product, or were given to it: nobody has typed even the same. Those of an
   * approved invoice were agreed, and so were those of the invoice that a stored return takes back.
   */
  get hasGivenTerms(): boolean {
    const { stored, invoice } = this;
    const isAgreed = this.isStored && (invoice?.status !== InvoiceStatus.Draft || !!invoice.returnOf);
    const hasOwnPrice = stored ? this.priceTyped : !this.followsCurrency;
    const isTyped = hasOwnPrice || this.discountTyped || this.taxTyped || !!stored?.taxTyped;
    return !!this.product && !isAgreed && !isTyped && !this.hasLabelPrice;
  }

  /** Brings the goods back as they went, or as they cost now where that isn't known. The unit stays. */
  comeBackAs(sold: InvoiceItem | null): void {
    if (!sold && !this.stored) return;
    const { unit, unitGiven, quantity, description, project, serialNumbers, taxEnabled } = this;
    if (sold) this.take(sold, quantity);
    else {
      this.goOnFrom(null);
      this.giveDiscount('');
      this.ownTax = null;
      this.takePrice();
    }
    Object.assign(this, { chosenUnit: unit, unitGiven, description, project, serialNumbers });
    if (sold) this.chargeAs(sold);
    else this.price = this.unitPriceAt(this.mainPrice);
    if (!taxEnabled) this.ownTax = null;
  }

  /**
   * Lets the line come to what its goods were charged in another unit. Where no price makes just that, it has the next higher
   * one, and a discount of the difference.
   */
  private chargeAs({ unitPrice, unitFactor, amount, discount }: InvoiceItem): void {
    const factor = this.getConvertFactor();
    const price = (round(unitPrice, this.precision) * unitFactor) / factor;
    this.price = roundUp(price, this.precision);
    this.mainPrice = this.givenPrice = this.price * factor;
    const isExact = round(price, 8) === this.price;
    this.discountBefore = isExact ? null : this.discountFormula;
    if (!isExact) this.giveDiscount(`${round(100 * (1 - ((1 - discount / amount) * price) / this.price), 8)}%`);
  }

  /** Takes over a stored line, or a part of it. It keeps its figures, whatever has become of its product's. */
  private take(item: InvoiceItem, part = item.quantity): void {
    this.dropRest();
    this.chosen = item.product;
    this.goOnFrom(item);
    this.chosenUnit = item.unit || (item.product?.mainUnit ?? '');
    this.unitGiven = item.unitGiven;
    this.description = item.description;
    this.quantity = item.quantity;
    this.givenPrice = item.mainPrice;
    this.unitPrice = item.unitPrice;
    this.givenPrice = item.priceTyped ? null : this.mainPrice;
    this.isAgreed = item.priceAgreed;
    this.isOfLeftList = item.ofLeftList;
    this.project = item.project;
    this.serialNumbers = [...item.serialNumbers];
    this.discountFormula = item.discountFormula ?? '';
    const isReturn = invoiceKinds[this.type].returnOf !== null;
    if (this.discount !== item.discount) {
      // A return's discount stays a part, also when the last goods took what the parts before had left.
      const percent = percentFor(item.discount, this.amount, this.precision);
      this.discountFormula = isReturn ? `${percent}%` : String(item.discount);
    }
    // What somebody has typed in a sale comes back with its goods.
    const isOfSale = isReturn && (!item.id || !!this.invoice?.returnOf);
    this.givenDiscount = item.discountTyped && !isOfSale ? null : this.discountFormula;
    // Of a typed tax, too, a part of the goods gives back its part.
    if (item.taxTyped && !isReturn) this.tax = item.tax;
    else this.giveTax(item.tax);
    this.quantity = part;
  }
}
