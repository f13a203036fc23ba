/** The one place where amounts are rounded. Halves go up, below zero too; null or 0 places mean whole units. */
export function round(value: number, precision: number | null = 0): number {
  const places = precision ?? 0;
  const whole = Math.trunc(value);
  // So large a number has no such places: it lies nearest to its figure already.
  if (Math.abs(whole) * 10 ** places > Number.MAX_SAFE_INTEGER) return value;
  // A number is sure of 15 digits. The digits behind them are noise: 0.285 * 100 is 28.499999999999996.
  const kept = Math.max(places, Math.min(8, 15 - String(Math.abs(whole)).length));
  const fraction = Math.round((value - whole) * 10 ** kept);
  // The result is divided once, at the end: 7 + 0.69 would be 7.6899999999999995.
  const rounded = (whole * 10 ** places + Math.round(fraction / 10 ** (kept - places))) / 10 ** places;
  return rounded === 0 ? 0 : rounded; // never -0, which the screen would show as "-0"
}

/** The next higher amount that a currency with so many places has. */
export const roundUp = (value: number, precision: number): number =>
  Math.ceil(round(value * 10 ** precision, 6)) / 10 ** precision;

/** An amount as a whole number of the currency's smallest unit, the form in which the ledger adds. */
export function toUnits(amount: number, precision: number): number {
  return Math.round(round(amount, precision) * 10 ** precision);
}

export function fromUnits(units: number, precision: number): number {
  return units / 10 ** precision;
}

/** A sum of amounts, added in whole units: 0.1 and 0.2 make 0.3. */
export function sum(amounts: readonly number[], precision: number): number {
  const units = amounts.reduce((total, amount) => total + toUnits(amount, precision), 0);
  return fromUnits(units, precision);
}

/**
 * The one way in which the books divide an amount. Each share is the rounded running total less the one before, so
 * nothing is left over. Weights that come to nothing count as equal. Without a precision the shares are whole.
 */
export function spread(total: number, weights: readonly number[], precision = 0): number[] {
  const whole = weights.reduce((all, weight) => all + weight, 0);
  const units = toUnits(total, precision);
  let weighed = 0;
  let given = 0;
  return weights.map((weight, index) => {
    weighed += weight;
    const due = round(units * (whole ? weighed / whole : (index + 1) / weights.length));
    const share = due - given;
    given = due;
    return fromUnits(share, precision);
  });
}

/** One exchange rate: how many `to` units stand for one `from` unit. */
export interface CurrencyRate {
  from: string;
  to: string;
  rate: number;
}

/** A rate that can multiply an amount: finite and above zero. */
export function isRate(rate: unknown): rate is number {
  return typeof rate === 'number' && Number.isFinite(rate) && rate > 0;
}

/** A rate read the other way round, without the noise of the division: 1 / (1 / 501000) is 500999.9999999999. */
export function turnedRate(rate: number): number {
  const turned = 1 / rate;
  const plain = Number(turned.toPrecision(12));
  return Math.abs(plain / turned - 1) < 1e-14 ? plain : turned;
}

/**
 * A rate as people read it: in the direction in which the business's table holds the pair, for so they have entered it,
 * and else with no figure below 1.
 */
export function readableRate({ from, to, rate }: CurrencyRate, table: readonly CurrencyRate[] = []): CurrencyRate {
  const holds = (one: string, other: string) =>
    table.some((item) => isFixedPair(item.from, one) && isFixedPair(item.to, other));
  const [isHeld, isHeldTurned] = [holds(from, to), holds(to, from)];
  const turns = isHeld === isHeldTurned ? rate <= 1 : isHeldTurned;
  return turns && isRate(1 / rate) ? { from: to, to: from, rate: turnedRate(rate) } : { from, to, rate };
}

/** Whether two rates are one, however often either was turned round. */
export const isSameRate = (one: number | null, other: number | null) =>
  one === other || (!!one && !!other && Math.abs(one / other - 1) < 1e-9);

/** A toman is ten rials: both count one money, which has one rate, and no table needs to say so. */
export const moneyOf = (currency: string) => (currency === 'IRT' ? 'IRR' : currency);
const sizeOf = (currency: string) => (currency === 'IRT' ? 10 : 1);

/** Whether two currencies have a rate that nobody enters. */
export const isFixedPair = (one: string, other: string) => moneyOf(one) === moneyOf(other);

/**
 * Follows the currencies that are chosen for a record whose amounts keep their figures. Only rials and tomans, which count
 * one money, turn into each other, whatever was chosen in between. What somebody types is meant in the currency that he sees.
 */
export class CountedMoney {
  /** What somebody has last typed, or what was stored. */
  private typed = { currency: '', figures: [] as number[] };
  /** What has become of it in the currency that is shown. */
  private shown: number[] = [];
  private unit = '';
  /** By what the typed figures were multiplied since. */
  private turned = 1;

  /** Leaves one currency for another, and answers by what the figures are to be multiplied. */
  turn(from: string, to: string, figures: number[]): number {
    const places = this.findShown(figures);
    // Somebody has typed another one. Rows that were added empty or deleted say nothing of the currency.
    if (!this.unit || figures.some((figure, row) => figure && places[row] < 0)) {
      this.typed = { currency: from, figures };
      this.unit = from;
      this.turned = 1;
    } else this.typed.figures = places.map((place) => this.typed.figures[place] ?? 0);
    const isBack = this.typed.currency === to;
    const isSameMoney = isFixedPair(this.unit, to);
    const rate = isBack ? 1 / this.turned : isSameMoney ? sizeOf(this.unit) / sizeOf(to) : 1;
    this.turned *= rate;
    if (isBack || isSameMoney || moneyOf(this.unit) !== 'IRR') this.unit = to;
    return rate;
  }

  /** Where each of the figures was shown; -1 for a new one. */
  private findShown(figures: number[]): number[] {
    const left: (number | null)[] = [...this.shown];
    return figures.map((figure) => {
      const place = left.indexOf(figure);
      if (place >= 0) left[place] = null;
      return place;
    });
  }

  /** Keeps in mind what the figures have become, to know whether somebody types others. */
  show(figures: number[]): void {
    this.shown = figures;
  }

  /** The figures as they were typed in this currency: on the way back nothing is lost that was rounded off. */
  typedIn(currency: string): number[] | null {
    return this.typed.currency === currency ? this.typed.figures : null;
  }
}

/**
 * How many units of `to` one unit of `from` is worth, by the first table that says it in either direction: a record's
 * own goes before the business's. Null for a pair that nobody has entered, which must be asked for.
 */
export function findRate(
  from: string,
  to: string,
  ...tables: (readonly CurrencyRate[] | null | undefined)[]
): number | null {
  if (isFixedPair(from, to)) return sizeOf(from) / sizeOf(to);
  const rates = tables
    .flatMap((items) => items ?? [])
    .flatMap((item) => [item, { from: item.to, to: item.from, rate: 1 / item.rate }])
    .filter((item) => isFixedPair(item.from, from) && isFixedPair(item.to, to) && isRate(item.rate))
    .map((item) => item.rate * (sizeOf(from) / sizeOf(item.from)) * (sizeOf(item.to) / sizeOf(to)));
  return rates[0] ?? null;
}

/**
 * What one unit of a record's money comes to in the currency of another. Each was written at a rate to the business's own
 * currency, but rials and tomans are one money at any rate.
 */
export const rateBetween = (from: string, fromRate: number, to: string, toRate: number): number =>
  findRate(from, to) ?? fromRate / toRate;

/**
 * The rate that a stored line tells by its amounts. By it the line is corrected where its record has no rate for the
 * currency, because the lines came by several.
 */
export function toldRate(
  home: string,
  line: { currency?: string; currencyAmount?: number; amount: number } | null | undefined,
): CurrencyRate[] {
  const { currency = home, currencyAmount = 0, amount = 0 } = line ?? {};
  return currencyAmount > 0 ? [{ from: currency, to: home, rate: amount / currencyAmount }] : [];
}

/**
 * The rates that a record keeps: its own, and those of the business for the currencies that it has come to use. So it
 * stays clear with which it was written, whatever the business enters later.
 */
export function keptRates(
  home: string,
  currencies: Iterable<string>,
  own: readonly CurrencyRate[],
  ofBusiness: readonly CurrencyRate[] = [],
): CurrencyRate[] {
  const unsaid = [...new Set(currencies)].filter((currency) => findRate(currency, home, own) === null);
  const taken = ofBusiness.filter((item) => unsaid.some((currency) => findRate(currency, home, [item]) !== null));
  return [...own, ...taken];
}
