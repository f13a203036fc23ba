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

/**
 * A comma that somebody has typed. It looks like one, but stays where it is put: only the digits after it tell what it
 * means, while the mask's own commas move with every key.
 */
export const typedComma = '‚';

/** A second point that somebody has typed. It says nothing yet: both part thousands once a digit follows. */
export const typedPoint = '․';

/**
 * The figure with a point before its decimals alone. Commas part thousands where groups of three digits follow them, as
 * in "1,250,400"; otherwise the last one begins the decimals, as in "1250,40". Dots may part thousands, too; one such
 * dot alone is a decimal sign, where decimals are taken.
 */
export function withPoint(figure: string, maxDecimals: number): string {
  const isGrouped = /^[1-9]\d{0,2}(,\d{3})+$/.test(figure);
  const [, whole, decimals] = (!isGrouped && /^(\d*(?:,\d{3})*|\d{1,3}(?:\.\d{3})+),(\d*)$/.exec(figure)) || [];
  if (whole !== undefined) return `${whole.replace(/[.,]/g, '')}.${decimals}`;
  const hasDots = (maxDecimals ? /^\d{1,3}(\.\d{3}){2,}$/ : /^[1-9]\d{0,2}(\.\d{3})+$/).test(figure);
  return figure.replace(hasDots ? /\./g : /,/g, '');
}

/** The number that stands in a box. Decimals that the box doesn't take are left out. */
export function readNumber(text: string, { maxDecimals, percent }: NumberShape): number | null {
  const [, minus, typed] = /^(-?)(.*)$/.exec(text)!;
  // The mask's own commas say nothing: they were set by the digits that stood there before.
  const figure = withPoint(typed.replace(/[,․]/g, '').replaceAll(typedComma, ','), maxDecimals);
  const [whole, decimals = ''] = figure.split('.');
  const kept = `${minus}${whole}.${decimals.slice(0, maxDecimals)}`;
  if (!/\d/.test(kept)) return null;
  // The figure goes through a text of 15 digits: 7 / 100 is 0.07, and 0.07 * 100 must not become 7.000000000000001.
  return percent ? Number((Number(kept) / 100).toPrecision(15)) : Number(kept);
}
