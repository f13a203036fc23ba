import { InvoiceStatus } from '@common/enums';
import { groupBy } from '@common/group-by';
import { lineAmounts, percentFor, type PricedLine } from '@common/invoice-arithmetic';
import { currencyPrecision } from '@common/localization/currency-precision';
import { findRate, round, roundUp, sum } from '@common/money';
import { subFactorOf } from '@common/quantities';
import { type Invoice, InvoiceItem, InvoiceOtherCost } from '@core/models/invoice';
import type { Product } from '@core/models/product';
import type { InvoiceItemRow } from './invoice-item-row';

type Costs = Pick<Invoice, 'freight' | 'others'>;
type Line = PricedLine & Pick<InvoiceItem, 'product' | 'mainQuantity'>;

interface MainPrice {
  price: number;
  units: number;
}

/** What hasn't come back of a product yet, and how many rounded figures have gone into that. */
interface Left {
  /**
   * Without gifts, where other pieces were paid: these bear what there is to give back. Below 0, gifts came back in one line
   * with the others.
   */
  quantity: number;
  free: number;
  net: number;
  tax: number;
  figures: number;
  /** What of its net went with a price that was rounded for another unit, in the smallest unit of money. */
  lost: number;
  /** What a main unit cost in each line of the invoice, and how many units that line counted for it. */
  mainPrices: MainPrice[];
}

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

/**
 * What an invoice that is taken back has charged beside its prices. A return of a part of the goods gives back the same
 * part of it, until somebody types others. Each part is rounded, so the last one takes what the others have left.
 */
export class ReturnedCosts {
  private readonly currency: string;
  private readonly items: readonly InvoiceItem[];
  private readonly whole: Costs;
  private readonly weights: number[];
  /** What the invoice's other returns have given back. */
  private readonly parts: (Invoice['returnedParts'][number] & { rate: number })[];
  private readonly left = new Map<number, Left>();
  /** The products of which not all was free. */
  private readonly paid: Set<number>;
  /** What one unit of the source's money counts in the return, which may go on in tomans where the source has rials. */
  private rate: number;
  /** What belongs to the lines as they were last: who finds something else in the return has it from the user. */
  private given: Costs;
  /** The figures of an approved return by product: they stay until somebody changes a line with it. */
  private readonly approved: Map<number, string>;

  /** A new return is made of the `source` itself. */
  constructor(
    source: Invoice,
    private readonly invoice = source,
  ) {
    const items = (this.items = [...(source.items ?? [])]);
    const isApproved = invoice !== source && invoice.id > 0 && invoice.status === InvoiceStatus.Approved;
    const own = groupBy((isApproved && invoice.items) || [], productOf);
    this.approved = new Map([...own].map(([id, lines]) => [id, figuresOf(lines)]));
    this.currency = source.currency;
    this.rate = findRate(source.currency, invoice.currency) ?? 1;
    // A return that leaves his freight to the carrier goes on so.
    const freight = source.freightContact && !invoice.freight ? 0 : source.freight;
    this.whole = { freight, others: source.others };
    this.weights = this.weightsOf(items);
    this.parts = source.returnedParts
      .filter(({ id }) => id !== invoice.id)
      .map((part) => ({ ...part, rate: findRate(part.currency, source.currency) ?? 1 }));
    this.paid = new Set(items.filter((line) => lineAmounts(line, this.precision).net > 0).map(productOf));
    for (const line of items) this.count(line.product!.id, line, 1);
    for (const { lines, rate } of this.parts) for (const line of lines) this.count(line.productId, line, -1, rate);
    const whole = { freight, others: charged(source.others) };
    this.given = invoice === source ? whole : this.partFor(invoice.items ?? []);
  }

  /** The line in which the invoice has a product, for one that was put into the return anew: it comes back as it went. */
  lineOf(product: Product): InvoiceItem | null {
    const { currency, invoice, items, paid } = this;
    const rate = findRate(currency, invoice.currency);
    const own = items.filter((one) => one.product!.id === product.id && (!paid.has(product.id) || one.totalAmount > 0));
    // Of several lines the one with most pieces is the likeliest.
    const [line] = own.toSorted((one, other) => other.mainQuantity - one.mainQuantity);
    return line && rate ? comingBack(line, product, this.currency, rate) : null;
  }

  /** Goes on in the return's new currency. Of the costs `before`, those that nobody had typed still follow the lines. */
  recount(rate: number, before: Costs): void {
    const { invoice, given } = this;
    this.rate = findRate(this.currency, invoice.currency) ?? round(this.rate * rate, 8);
    const areOthersGiven = isSame(charged(before.others), given.others);
    this.given = {
      freight: before.freight === given.freight ? invoice.freight : NaN,
      others: areOthersGiven ? charged(invoice.others) : null,
    };
  }

  /** Whether nobody has typed others than these. */
  gives({ freight, others }: Pick<Invoice, 'freight' | 'others'>): boolean {
    return freight === this.given.freight && isSame(charged(others), this.given.others);
  }

  /** Lets the costs follow the lines of the return, unless another invoice is edited by now. */
  follow(invoice: Invoice, items: readonly InvoiceItemRow[]): void {
    if (invoice !== this.invoice) return;
    this.settle(invoice, items);
    const { given } = this;
    const part = this.partFor(items);
    if (invoice.freight === given.freight) invoice.freight = given.freight = part.freight;
    if (isSame(charged(invoice.others), given.others)) invoice.others = given.others = part.others;
  }

  /** Lets the last goods of each product take what the roundings have left of their discounts and taxes. */
  settle(invoice: Invoice, items: readonly InvoiceItemRow[]): void {
    if (invoice !== this.invoice) return;
    for (const [id, rows] of groupBy(items, productOf)) {
      // Who has typed a discount has seen the price beside it.
      for (const row of rows) row.rest = { price: row.discountTyped ? row.rest.price : 0, discount: 0, tax: 0 };
      if (this.approved.get(id) === figuresOf(rows)) continue;
      // A free piece bears none of it, unless all are free and have but their tax.
      const open = rows.filter(({ discountTyped }) => !discountTyped);
      const row =
        open.findLast(({ net }) => net > 0) ??
        open.findLast((one) => this.lostInPrice(one) > 0) ??
        open.findLast(({ tax }) => tax > 0);
      if (!row) continue;
      const due = sum([row.net, this.restOf('net', rows)], this.precision);
      // No discount makes up for a box's price that was rounded off for each piece, but the next higher price does.
      const missing = due - row.amount;
      if (missing > 0 && !row.priceTyped) row.rest.price = roundUp(missing / row.quantity, this.precision);
      row.rest.discount = sum([row.net, -due], this.precision);
      row.rest.tax = this.restOf('tax', rows);
    }
  }

  /** Counts a line of the source, or takes off one of a part, of whose money one unit is worth `rate` of the source's. */
  private count(productId: number, line: PricedLine & { mainQuantity: number }, sign: number, rate = 1): void {
    const nothing: Left = { quantity: 0, free: 0, net: 0, tax: 0, figures: 0, lost: 0, mainPrices: [] };
    const { quantity, free, net, tax, figures, lost, mainPrices } = this.left.get(productId) ?? nothing;
    const own = lineAmounts(line, this.precision);
    const lostHere = lostInPrice(line, mainPrices, this.precision, 1 / rate);
    const counted = this.quantityOf(productId, line, lostHere);
    this.left.set(productId, {
      quantity: quantity + sign * counted,
      free: free + sign * (line.mainQuantity - counted),
      net: net + sign * own.net * rate,
      tax: tax + sign * own.tax * rate,
      figures: figures + Math.max(rate, 1),
      lost: lost + Math.max(lostHere * rate, sign < 0 ? this.takenOver(productId, line, rate) : 0),
      mainPrices: sign > 0 ? [...mainPrices, mainPriceOf(line)] : mainPrices,
    });
  }

  /**
   * What a line of another return has taken over, in the smallest unit, because those before it came back at a price that
   * was rounded for the sub unit. They may have been corrected since, and no longer show it.
   */
  private takenOver(productId: number, line: PricedLine & { mainQuantity: number }, rate: number): number {
    const netOf = (one: PricedLine) => lineAmounts(one, this.precision).net;
    const sold = this.items.filter((one) => productOf(one) === productId);
    const all = sold.reduce((total, one) => total + one.mainQuantity, 0);
    const share = sold.reduce((total, one) => total + netOf(one), 0) * (line.mainQuantity / all);
    const taken = Math.abs(netOf(line) * rate - share);
    const most = Math.max(...sold.map((one) => lostInSubUnits(one, this.precision))) * (all - line.mainQuantity);
    // The line's own part is rounded as well.
    return taken <= most + 10 ** -this.precision ? round(taken * 10 ** this.precision, 4) : 0;
  }

  /** How much of its product a line brings back. One whose small price was rounded to nothing is no gift. */
  private quantityOf(productId: number, line: PricedLine & { mainQuantity: number }, lost: number): number {
    const { net, amount } = lineAmounts(line, this.precision);
    const isGift = this.paid.has(productId) && net <= 0 && (amount > 0 || !lost);
    return isGift ? 0 : line.mainQuantity;
  }

  /** Whether no more of a product is left to come back after some lines, in which gifts may come back with the others. */
  private isLast({ quantity, free }: Left, lines: readonly Line[]): boolean {
    const back = lines.reduce((all, line) => all + this.quantityOf(productOf(line), line, this.lostInPrice(line)), 0);
    return back > quantity - 0.00005 && back < quantity + free + 0.00005;
  }

  private lostInPrice(line: Line): number {
    return lostInPrice(line, this.left.get(line.product!.id)?.mainPrices ?? [], this.precision, this.rate);
  }

  /** What the lines with the last goods of a product leave of a figure; 0 while there are more of them to come back. */
  private restOf(figure: 'net' | 'tax', lines: readonly Line[]): number {
    const left = this.left.get(lines[0].product!.id);
    if (!left || !this.isLast(left, lines)) return 0;
    const own = lines.map((line) => lineAmounts(line, this.precision)[figure]);
    // The tax follows from the net, whatever that has lost: an agreed price has its own.
    const lost = figure === 'net' ? lines.reduce((all, line) => all + this.lostInPrice(line), left.lost) : 0;
    return this.roundedOff(left[figure] * this.rate - sum(own, this.precision), left.figures + lines.length + lost);
  }

  /** A difference that so many rounded figures can make. A greater one was typed by somebody, and stays. */
  private roundedOff(difference: number, figures: number): number {
    const rest = round(difference, this.precision);
    return Math.abs(rest) * 10 ** this.precision <= figures * Math.max(this.rate, 1) ? rest : 0;
  }

  private partFor(items: readonly Line[]): Costs {
    const { freight, others } = this.whole;
    const weight = this.weights.findIndex((one) => one > 0);
    const share = Math.min(this.weightsOf(items, this.rate)[weight] / (this.weights[weight] * this.rate), 1) || 0;
    const own = groupBy(items, productOf);
    const isWhole = [...this.left].every(([id, left]) => this.isLast(left, own.get(id) ?? []));
    const figures = this.parts.reduce((all, { rate }) => all + Math.max(rate, 1), 1);
    const part = (cost: number, before: number[]) => {
      const left = before.reduce((rest, one, place) => rest - one * this.parts[place].rate, cost) * this.rate;
      // Nothing is given back twice: earlier returns may have had more than their share.
      const most = Math.max(left * Math.sign(cost), 0);
      const due = Math.min(round(Math.abs(cost) * this.rate * share, this.precision), round(most, this.precision));
      return sum([due, isWhole ? this.roundedOff(most - due, figures) : 0], this.precision) * Math.sign(cost);
    };
    const before = ({ title }: InvoiceOtherCost, place: number) =>
      this.parts.map(({ others }) => {
        const same = others[place]?.title === title ? others[place] : others.find((one) => one.title === title);
        return same?.amount ?? 0;
      });
    return {
      freight: part(
        freight,
        this.parts.map((one) => one.freight),
      ),
      others: charged(
        (others ?? []).map(
          (cost, place) => new InvoiceOtherCost({ ...cost, amount: part(cost.amount, before(cost, place)) }),
        ),
      ),
    };
  }

  private get precision(): number {
    return currencyPrecision(this.invoice.currency);
  }

  /** What the costs are shared by: the net of the goods, or what they would cost where all are free, or their number. */
  private weightsOf(items: readonly Line[], rate = 1): number[] {
    const lines = items.map((line) => ({ ...lineAmounts(line, this.precision), count: line.mainQuantity * rate }));
    return (['net', 'amount', 'count'] as const).map((weight) => lines.reduce((all, line) => all + line[weight], 0));
  }
}

/** A line's discount as a percent, so that whoever takes back a part gives back that part's discount. */
export function partOf({ discountFormula, discount, amount }: InvoiceItem, currency: string): string {
  if (discountFormula.includes('%')) return discountFormula;
  const percent = percentFor(discount, amount, currencyPrecision(currency));
  return percent ? `${percent}%` : '';
}

/** The line in which goods went, for one in which they come back: `rate` turns its money into that of the return. */
export function comingBack(line: Partial<InvoiceItem>, product: Product, currency: string, rate: number): InvoiceItem {
  const own = { id: 0, product, priceTyped: false, taxTyped: false, ofLeftList: false, serialNumbers: [] };
  const sold = Object.assign(new InvoiceItem(), line, own);
  sold.discountFormula = partOf(sold, currency);
  for (const figure of ['unitPrice', 'mainPrice', 'amount', 'discount', 'tax'] as const)
    sold[figure] = round(sold[figure] * rate, 8);
  return sold;
}

/** The costs without those of which nothing is left once they are rounded. */
const charged = (others: Costs['others']) => (others ?? []).filter(({ amount }) => amount !== 0);

const productOf = ({ product }: Line) => product!.id;
const figuresOf = (lines: readonly Pick<InvoiceItem, 'quantity' | 'unit' | 'unitPrice' | 'discount' | 'tax'>[]) =>
  JSON.stringify(
    lines.map(({ quantity, unit, unitPrice, discount, tax }) => [quantity, unit, unitPrice, discount, tax]),
  );

/**
 * What a line misses, in the smallest unit, because the invoice's price was rounded for another unit of the product. The
 * prices are turned into the line's money by the rate.
 */
function lostInPrice(
  { quantity, mainQuantity, unitPrice }: PricedLine & { mainQuantity: number },
  mainPrices: MainPrice[],
  precision: number,
  rate: number,
): number {
  const lostOf = ({ price }: MainPrice) =>
    Math.abs(price * rate * mainQuantity - unitPrice * quantity) * 10 ** precision;
  // Either price may have been rounded, for each unit of its line.
  const found = mainPrices.find(
    (one) => lostOf(one) <= Math.max(quantity, one.units * mainQuantity * Math.max(rate, 1)) / 2 + 0.00005,
  );
  return found ? round(lostOf(found), 4) : 0;
}

/** What a main unit loses when it is counted in sub units, whose price is rounded. */
function lostInSubUnits(line: InvoiceItem, precision: number): number {
  const { price } = mainPriceOf(line);
  const factor = line.subFactor || subFactorOf(line.product!) || 1;
  return Math.abs(round(price / factor, precision) * factor - price);
}

const mainPriceOf = ({ unitPrice, quantity, mainQuantity }: PricedLine & { mainQuantity: number }): MainPrice => ({
  price: (unitPrice * quantity) / mainQuantity,
  units: quantity / mainQuantity,
});
