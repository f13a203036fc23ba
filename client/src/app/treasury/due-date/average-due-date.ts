import { currencyPrecision } from '@common/localization/currency-precision';
import { fromUnits, toUnits } from '@common/money';
import { DateHelper } from '@core/date-helper';

/** An amount that falls due on a day. */
export interface DueDateEntry {
  date: Date;
  amount: number;
  currency: string;
}

export interface DueDateAverage {
  /** The entries that were counted, each with the days from the start until it is due. */
  lines: (DueDateEntry & { days: number })[];
  amount: number;
  days: number;
  date: Date;
}

/** The one day on which all amounts of a currency can be settled. What is overdue counts as due at the start. */
export function averageDueDate(entries: DueDateEntry[], currency: string, start: Date): DueDateAverage {
  const precision = currencyPrecision(currency);
  const lines = entries
    .filter((entry) => entry.currency === currency)
    .map((entry) => ({ ...entry, days: Math.max(0, DateHelper.daysDifference(entry.date, start)) }));
  // Big whole numbers are exact. With fractions, the least noise would be rounded up to another day.
  let [total, weighted] = [0n, 0n];
  for (const line of lines) {
    const units = BigInt(toUnits(line.amount, precision));
    total += units;
    weighted += units * BigInt(line.days);
  }
  const days = total > 0n ? Number((weighted + total - 1n) / total) : 0;
  const date = DateHelper.cutDate(start);
  date.setDate(date.getDate() + days);
  return { lines, amount: fromUnits(Number(total), precision), days, date };
}
