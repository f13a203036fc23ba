import { currencyPrecision } from '@common/localization/currency-precision';
import { type NumberFormat, Translator, translator } from '@common/localization/translator';

const latin = new Translator('en');

/** The form of a number while it can be typed: a plain figure, its unit beside it. */
export interface NumberShape {
  grouping: boolean;
  minDecimals: number;
  maxDecimals: number;
  /** Whether the value is a share of one that is written in hundredths. */
  percent: boolean;
  unit: string;
  /** The currency of an amount; empty for other numbers. */
  currency: string;
}

/** Reads "#,##0.##", "0# mm", "0#.## %" or the description of a currency. */
export function numberShape(format: NumberFormat | null | undefined): NumberShape {
  if (format && typeof format === 'object') {
    if (!format.type && !format.currency) return numberShape(`#,##0.${'#'.repeat(format.precision ?? 4)}`);
    const currency = format.currency || translator().currency;
    const decimals = format.precision ?? currencyPrecision(currency);
    return { grouping: true, minDecimals: decimals, maxDecimals: decimals, percent: false, unit: '', currency };
  }
  const [, figure, rest] = /^([#0,.]*)(.*)$/s.exec(format || '#,##0.####')!;
  const decimals = figure.split('.')[1] ?? '';
  const unit = translator().translate(rest.replace(/['"]/g, '').trim());
  return {
    grouping: figure.includes(','),
    minDecimals: decimals.replace(/[^0]/g, '').length,
    maxDecimals: decimals.length,
    percent: unit === '%',
    unit,
    currency: '',
  };
}

/** The figure with Latin signs, as the box's mask sees it: "1,234.5". */
export function writeNumber(value: number | null | undefined, shape: NumberShape): string {
  if (value === null || value === undefined || isNaN(value)) return '';
  const { grouping, minDecimals, maxDecimals, percent } = shape;
  const pattern = `${grouping ? '#,##' : ''}0.${'0'.repeat(minDecimals).padEnd(maxDecimals, '#')}`;
  return latin.formatNumber(percent ? value * 100 : value, pattern);
}

/** A comma that somebody has typed. It looks like the mask's own, which move with every key, but stays where it is put. */
export const typedComma = '‚';

/**
 * Where the sign stands that begins a figure's decimals; -1 if none does. Of different signs the last one does, as in
 * "1.250,40", while several of one kind part thousands, as in "1.250.000". A single comma parts them where three digits
 * follow, as in "1,250", and so does a point where no decimals are taken.
 */
function findPoint(figure: string, maxDecimals: number, typed: boolean): number {
  const [, whole, sign, decimals] = /^-?(.*)([.,])(\d+)[.,]*$/.exec(figure) ?? [];
  if (!sign) return -1;
  const isPlain = sign === '.' && maxDecimals > 0;
  const partsThousands = /[.,]/.test(whole)
    ? whole.includes(sign) && decimals.length > 2
    : !isPlain && isThousand(whole, decimals, typed ? Math.max(maxDecimals, 2) : Infinity);
  return partsThousands ? -1 : figure.lastIndexOf(sign + decimals);
}

/**
 * Whether a single comma between these digits parts thousands. Somebody who types may have added digits to "8,000", so
 * zeros alone are no decimals, nor are more digits than there can be. Pasted figures may have any number of decimals.
 */
function isThousand(whole: string, behind: string, mostDecimals: number): boolean {
  if (behind.length > mostDecimals) return !whole.startsWith('0');
  return /^[1-9]\d{0,2}$/.test(whole) && (behind.length === 3 || (mostDecimals < Infinity && /^0{3,}$/.test(behind)));
}

/** The figure with a point before its decimals alone. */
export function withPoint(figure: string, maxDecimals: number, typed = false): string {
  const point = findPoint(figure, maxDecimals, typed);
  return figure.replace(/[.,]/g, (_, place) => (place === point ? '.' : ''));
}

/**
 * A text that is being typed with the mask's own signs in place of the typed ones, if they mean the same whatever digits
 * follow.
 */
export function settled(text: string, maxDecimals: number): string {
  if (text.includes(',')) return text;
  const figure = text.replaceAll(typedComma, ',');
  const [point, ...others] = ['', '0', '00', '000'].map((more) => findPoint(figure + more, maxDecimals, true));
  if (others.some((other) => other !== point)) return text;
  return figure.replace(/[.,]/g, (_, place) => (place === point ? '.' : ','));
}

/**
 * The digits before and behind the point of what stands in a box. In a figure without thousands, such as a tax rate, each
 * sign begins decimals: 8.875 is no 8875.
 */
function partsOf(text: string, { grouping, maxDecimals }: NumberShape): string[] {
  // The mask's own commas say nothing: they were set by the digits that stood there before.
  const figure = text.replaceAll(',', '').replaceAll(typedComma, grouping ? ',' : '.');
  return withPoint(figure, grouping ? maxDecimals : Math.max(maxDecimals, 1), true).split('.');
}

/** Whether a box can't take all decimals that were typed. */
export const leavesOut = (text: string, shape: NumberShape): boolean =>
  /[1-9]/.test(partsOf(text, shape)[1]?.slice(shape.maxDecimals) ?? '');

/** The number that stands in a box. Decimals that the box doesn't take are left out. */
export function readNumber(text: string, shape: NumberShape): number | null {
  const { maxDecimals, percent } = shape;
  const [whole, decimals = ''] = partsOf(text, shape);
  const kept = `${whole}.${decimals.slice(0, maxDecimals)}`;
  if (!/\d/.test(kept)) return null;
  // The figure goes through a text of 15 digits: 7 / 100 is 0.07, and 0.07 * 100 must not become 7.000000000000001.
  return percent ? Number((Number(kept) / 100).toPrecision(15)) : Number(kept);
}
