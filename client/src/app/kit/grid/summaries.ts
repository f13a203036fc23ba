/*
 * Works out the totals of a grid and puts them into words. `addUp` goes through the items in
 * order, gets each value from `figure` or from the item's own `calculate`, formats it and files it
 * under its column, so several totals of one column keep the order of their items.
 */
import { round } from '@common/money';
import { translator } from '@common/localization/translator';
import type { SummaryItem } from '../types';
import { findColumn, type GridColumn } from './grid-column';

type Figure = Exclude<SummaryItem['summaryType'], 'custom'>;

export const summaryTypes: Figure[] = ['sum', 'avg', 'min', 'max', 'count'];

export const summaryNames: Record<Figure, MessageKey> = {
  sum: 'Total-Sum',
  avg: 'Total-Average',
  min: 'Total-Least',
  max: 'Total-Greatest',
  count: 'Total-Count',
};

/** A total as it is shown. */
export interface Total {
  text: string;
  isNegative: boolean;
}

/** The totals below each column, by its id. */
export function addUp(
  rows: any[],
  items: SummaryItem[],
  columns: GridColumn[],
  isFiltered = false,
): Record<string, Total[]> {
  const totals: Record<string, Total[]> = {};
  for (const item of items) {
    const column = findColumn(columns, item.column);
    // An item whose column isn't found is passed over.
    if (!column) continue;
    const type = item.summaryType;
    const value = type === 'custom' ? (item.calculate?.(rows, isFiltered) ?? null) : figure(rows, type, column);
    // A string from `calculate` is translated as a message; other values take the item's format
    // before the column's.
    let text: string;
    if (type === 'count') text = translator().formatNumber(value as number, '#,##0');
    else if (type === 'custom' && typeof value === 'string') text = translator().translate(value);
    else text = column.inWords(value, item.valueFormat ?? column.options.format);
    // Gets the text without its name; what it returns replaces name and text together.
    const told = item.customizeText?.({ value: value as number, text });
    const named = type === 'sum' || type === 'custom' ? text : `${translator().translate(summaryNames[type])}: ${text}`;
    (totals[column.id] ??= []).push({
      text: told === undefined ? named : translator().convertDigits(told),
      isNegative: typeof value === 'number' && value < 0,
    });
  }
  return totals;
}

/** The figure of one total; null when there is nothing to count with. */
function figure(rows: any[], type: Figure, column: GridColumn): unknown {
  // Counts rows, even those with an empty value.
  if (type === 'count') return rows.length;
  const values = rows.map(column.read).filter((value) => value !== null && value !== undefined && value !== '');
  if (type === 'min' || type === 'max') {
    // For 'min' with 5, then 3: 5 replaces null, and 3 replaces 5 as it isn't greater.
    const first = type === 'min' ? -1 : 1;
    return values.reduce((best, value) => (best === null || (value > best ? 1 : -1) === first ? value : best), null);
  }
  // Adding fractions leaves noise behind the eighth place.
  const sum = round(
    values.reduce((total, value) => total + Number(value), 0),
    8,
  );
  // Empty values don't weigh in: 10, null and 20 average 15. Without values the sum is 0, but the
  // average null.
  return type === 'sum' ? sum : values.length ? sum / values.length : null;
}
