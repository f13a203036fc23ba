import { MainAccountType, TransactionType } from '@common/enums';
import { currencyPrecision } from '@common/localization/currency-precision';
import { translator } from '@common/localization/translator';
import { sum } from '@common/money';

/** A slice or a bar of a chart. */
export interface Point {
  name: string;
  amount: number;
}

export interface CountedTotal {
  currency: string;
  sum: number;
  count: number;
}

export const sumOf = (points: { amount: number }[], currency: string): number =>
  sum(
    points.map(({ amount }) => amount),
    currencyPrecision(currency),
  );

/** The first points, as many as `count` says, and the rest as one. */
export function withOther(points: Point[], count: number | null | undefined, currency: string): Point[] {
  if (!count || points.length <= count) return points;
  return [
    ...points.slice(0, count),
    { name: translator().translate('Other'), amount: sumOf(points.slice(count), currency) },
  ];
}

/** The largest accounts of revenues or expenses. One that stands on the other side counts against its group. */
export function topAccounts(
  rows: { account: { name: string }; balance: number; balanceType: TransactionType }[],
  group: MainAccountType,
  count: number | null | undefined,
  currency: string,
): { total: number; points: Point[] } {
  const ownSide = group === MainAccountType.Revenue ? TransactionType.Credit : TransactionType.Debit;
  const all = rows
    .map(({ account: { name }, balance, balanceType }) => ({
      name,
      amount: balanceType === ownSide ? balance : 0 - balance,
    }))
    .sort((a, b) => b.amount - a.amount);
  const total = sumOf(all, currency);
  return { total, points: withOther(all, count, currency).filter(({ amount }) => amount !== 0 || total === 0) };
}

/** The totals in the order in which the currencies first occur. */
export function totalsByCurrency(rows: { amount: number; currency: string }[]): CountedTotal[] {
  return [...new Set(rows.map(({ currency }) => currency))].map((currency) => {
    const own = rows.filter((row) => row.currency === currency);
    return { currency, sum: sumOf(own, currency), count: own.length };
  });
}
