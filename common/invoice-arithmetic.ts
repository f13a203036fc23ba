import { round, spread, sum } from './money';

/**
 * What an invoice comes to, for the screen, the books and the paper alike. Amounts go in and come out in the
 * invoice's currency, whose decimal places are `precision`.
 */

export interface PricedLine {
  quantity: number;
  unitPrice: number;
  discount: number;
  tax: number;
}

export interface PricedInvoice {
  items: readonly PricedLine[] | null;
  freight: number;
  others: readonly { amount: number; add: boolean }[] | null;
}

export interface LineAmounts {
  /** Quantity times unit price. */
  amount: number;
  discount: number;
  /** The amount less the discount. */
  net: number;
  tax: number;
  /** Net and tax. */
  totalAmount: number;
}

export interface InvoiceTotals {
  /** The lines' gross amounts. */
  amount: number;
  discount: number;
  tax: number;
  freight: number;
  additions: number;
  deductions: number;
  /** Additions less deductions. */
  other: number;
  total: number;
}

export function grossOf({ quantity, unitPrice }: Pick<PricedLine, 'quantity' | 'unitPrice'>, precision: number) {
  return round(quantity * unitPrice, precision);
}

export function percentOf(amount: number, percent: number, precision: number): number {
  return round((amount * percent) / 100, precision);
}

/**
 * The percent of an amount that comes to `part`: the `likely` one, else the roundest, so that it holds for other amounts
 * as it was meant.
 */
export function percentFor(part: number, amount: number, precision: number, likely?: number): number {
  if (!amount) return 0;
  const exact = (100 * part) / amount;
  const roundest = [0, 1, 2, 3, 4, 5, 6, 7, 8].map((places) => round(exact, places));
  return [likely ?? 0, ...roundest].find((percent) => percentOf(amount, percent, precision) === part) ?? exact;
}

/** What a discount comes to as it was typed: "10%" of the gross amount, or "10" itself. 0 for any other text. */
export function discountOf(formula: string, gross: number, precision: number): number {
  const figure = Number(formula.replace('%', ''));
  if (!Number.isFinite(figure)) return 0;
  return formula.includes('%') ? percentOf(gross, figure, precision) : round(figure, precision);
}

export function lineAmounts(line: PricedLine, precision: number): LineAmounts {
  const amount = grossOf(line, precision);
  const discount = round(line.discount, precision);
  const tax = round(line.tax, precision);
  const net = sum([amount, -discount], precision);
  return { amount, discount, net, tax, totalAmount: sum([net, tax], precision) };
}

export function invoiceTotals(invoice: PricedInvoice, precision: number): InvoiceTotals {
  const lines = (invoice.items ?? []).map((line) => lineAmounts(line, precision));
  const ofLines = (key: keyof LineAmounts) =>
    sum(
      lines.map((line) => line[key]),
      precision,
    );
  const ofOthers = (add: boolean) =>
    sum(
      (invoice.others ?? []).filter((other) => !!other.add === add).map((other) => other.amount),
      precision,
    );
  const freight = round(invoice.freight, precision);
  const [additions, deductions] = [ofOthers(true), ofOthers(false)];
  const other = sum([additions, -deductions], precision);
  return {
    amount: ofLines('amount'),
    discount: ofLines('discount'),
    tax: ofLines('tax'),
    freight,
    additions,
    deductions,
    other,
    total: sum([ofLines('totalAmount'), freight, other], precision),
  };
}

/** All that each line of a bill or purchase return cost but tax: its net and its share of freight and other costs. */
export function lineValues(invoice: PricedInvoice, precision: number): number[] {
  const nets = (invoice.items ?? []).map((line) => lineAmounts(line, precision).net);
  const { freight, other } = invoiceTotals(invoice, precision);
  return spread(freight + other, nets, precision).map((share, index) => sum([nets[index], share], precision));
}

/**
 * The charges from which goods that came back at a price were most likely taken, the likeliest first. Free pieces may have
 * come back in one line with others, whose average is then no price of either: what gave money has brought paid ones back.
 */
export function likeliestFirst<T>(charges: readonly T[], price: number, priceOf: (charge: T) => number): T[] {
  const isGift = (one: T) => price > 0 && !priceOf(one);
  const differs = (one: T) => Math.abs(priceOf(one) - price);
  return charges.toSorted((one, other) => Number(isGift(one)) - Number(isGift(other)) || differs(one) - differs(other));
}
