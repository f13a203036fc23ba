/** The one place where amounts are rounded. Halves go up, below zero too; null or 0 places mean whole units. */
export function round(value: number, precision: number | null = 0): number {
  const places = precision ?? 0;
  const whole = Math.trunc(value);
  // Counted in hundred-millionths: 0.285 * 100 is 28.499999999999996 and would round down.
  const fraction = Math.round((value - whole) * 1e8);
  const rounded = whole + Math.round(fraction / 10 ** (8 - places)) / 10 ** places;
  return rounded === 0 ? 0 : rounded; // never -0, which the screen would show as "-0"
}

/** An amount as a whole number of the currency's smallest unit, the form in which the ledger adds. */
export function toUnits(amount: number, precision: number): number {
  return Math.round(round(amount, precision) * 10 ** precision);
}

export function fromUnits(units: number, precision: number): number {
  return units / 10 ** precision;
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

/** The rate from one currency to another: the first item of either direction counts; 1 when none is usable. */
export function findRate(items: readonly CurrencyRate[], from: string, to: string): number {
  if (from === to) return 1;
  const item = items.find((i) => (i.from === from && i.to === to) || (i.from === to && i.to === from));
  if (!item || !isRate(item.rate)) return 1;
  const rate = item.from === from ? item.rate : 1 / item.rate;
  return isRate(rate) ? rate : 1;
}
