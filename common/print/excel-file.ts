import { withoutCurrency } from '../localization/currency-name';
import { fold } from '../fold';
import { parseNumber, toLatinDigits } from '../localization/digits';
import { translator } from '../localization/translator';
import { isMeasure } from '../quantities';
import { fromWireDate } from '../wire-date';

/**
 * The sheet of a workbook that was open when it was saved, as the server reads it. Dates come as on the wire, percents as
 * they are shown ("10%"), and formulas without a result as the fault that they show ("#N/A"). Of cells that are merged
 * over several rows, each has the text; a number stands in the first, and as "#MERGED!5" in the others.
 */
export interface ExcelFile {
  /** The titles of the first row. */
  columns: string[];
  colCount: number;
  rowCount: number;
  rows: (string | number | boolean | null)[][];
  /** Where each row stands in the sheet, counted from 1 as spreadsheets do. */
  rowNumbers: number[];
  /** How many of the rows are hidden; missing for none. */
  hiddenRows?: number;
  /** The places of the hidden columns; missing for none. */
  hiddenColumns?: number[];
  /** How many other sheets of the workbook have something in them; missing for none. */
  otherSheets?: number;
}

/**
 * Numbers in which a sign may part thousands as well as decimals ("2,5", "150.000"), or parts neither, and two that a blank
 * parts ("1,250,000 300"). Nobody can tell how much they are.
 */
const isUncertain = (text: string) =>
  /[,٬،].*\d\s+\d|\d\s+\d.*[,٬،]/.test(text) ||
  /^\D*(0|\d{4})\d*[,٬،\s]|\d[,٬،\s]+(?!\d{3}(\D|$))\d|[.٫]\d*[,٬،\s]/.test(text) ||
  /^\D*[1-9]\d{0,2}[.٫]\d{3}$/.test(text);

/** A number whose points can only part its thousands: "1.234.567", or "1.234,56" with a comma for the decimals. */
const withPoints = /^[-+]?\d{1,3}((\.\d{3}){2,}|(\.\d{3})+,\d\d?)$/;

const merged = /^#MERGED!(?:"(.*)"|(.+))$/;

/** Whether the cell repeats a number of several rows, which may be that of all together. */
export const isMerged = (cell: unknown): boolean => merged.test(String(cell));

/** What the cell holds in a column where a number of several rows is that of each, such as a code or a price. */
export function ofEachRow(cell: unknown): unknown {
  const [, text, number] = merged.exec(String(cell)) ?? [];
  return text ?? (number ? Number(number) : cell);
}

/** Whether a cell holds nothing, or the 0 of a formula that was filled down farther than anybody has typed. */
export const isBlank = (cell: unknown): boolean => /^(0( \D+|%)?)?$/.test(toLatinDigits(String(cell ?? '')).trim());

/** What people write where there is no code, besides a 0 or a dash. */
const noCode = 'ندارد بدونکد بدونبارکد فاقدکد فاقدبارکد n/a'.split(' ').map(fold);

/** Whether a cell says a code or a number by which something is known. */
export function hasCode(cell: unknown): boolean {
  const text = fold(String(cell ?? '')).replace(/\s/g, '');
  return /[^0\p{P}\p{S}]/u.test(text) && !noCode.includes(text);
}

/** Whether a cell says no number at all, as below a price the words of a note do. */
export const lacksFigure = (cell: unknown): boolean => !/\p{Nd}/u.test(String(cell ?? ''));

/** The number that a cell holds or spells: null for an empty cell, NaN where it is something else. */
export function numberInCell(cell: unknown): number | null {
  if (typeof cell === 'number') return cell;
  const text = toLatinDigits(String(cell ?? '')).trim();
  if (text === '') return null;
  if (withPoints.test(text)) return Number(text.replaceAll('.', '').replace(',', '.'));
  return isUncertain(text) ? NaN : (parseNumber(text) ?? NaN);
}

/** The figure and the word of a quantity that has one beside it, such as "6 packs". Any other cell stays as it is. */
function quantityParts(cell: unknown): [figure: unknown, word: string] {
  const text = toLatinDigits(String(cell ?? ''))
    .replace(/\p{Cf}/gu, '')
    .trim();
  const [, before = '', figure, after = ''] = /^(?:(\p{L}\D*)\s)?([-+−]?\d(?:.*\d)?)\s*(\p{L}\D*)?$/su.exec(text) ?? [];
  const word = `${before} ${after}`.trim();
  return word ? [figure, word] : [cell, ''];
}

/** The number in a cell with a quantity, beside which a word may stand. Whether that fits, `unitBeside` tells. */
export const quantityInCell = (cell: unknown): number | null => numberInCell(quantityParts(cell)[0]);

/** The same for what somebody has counted. */
export function countInCell(cell: unknown): number | null {
  const quantity = quantityInCell(cell);
  return quantity !== null && quantity < 0 ? NaN : quantity;
}

/** How units are compared: however they are spelled, and one like several. */
const plainUnit = (unit: unknown) =>
  fold(String(unit ?? '').replace(/(?<=\p{L}{2}[\s\u200c]?)ها\s*$/u, ''))
    .replace(/\s/g, '')
    .replace(/(?<=[a-z])s$/, '');
/** Makes a test for a unit that goes by several names. */
const isOneOf = (...names: string[]) => {
  const plain = names.map(plainUnit);
  return (unit: unknown) => plain.includes(plainUnit(unit));
};
const isPiece = isOneOf('عدد', 'تا', 'دانه', 'pc', 'piece');
const isKilogram = isOneOf('کیلوگرم', 'کیلو', 'kg', 'kilo', 'kilogram');
const isHour = isOneOf('ساعت', 'h', 'hr', 'hour');
/** Units that are one thing each. Any other may hold several, as a carton does, or measure, as an hour does. */
const isThing = isOneOf(...'دست ست سرویس دستگاه قطعه جلد شاخه حلقه رول set unit each ea item device roll'.split(' '));

/**
 * The one of a product's units that a text names, perhaps by another word. Where it has but one, such as "set", that is
 * the piece.
 */
export function unitNamed(units: string[], text: unknown): string | undefined {
  const isAlike = [isPiece, isKilogram, isHour].find((isOne) => isOne(text));
  const named = units.find((unit) => plainUnit(unit) === plainUnit(text)) ?? (isAlike && units.find(isAlike));
  const [only, ...others] = new Set(units.filter(Boolean));
  return named ?? (isPiece(text) && !others.length && isThing(only) ? only : undefined);
}

const isPack = isOneOf(
  ...'کارتن کارتون بسته جعبه جین شل پالت carton box boxe pack packet package case dozen pallet'.split(' '),
);

/** Whether a word is a unit wherever it stands, also for goods that are not counted in it. */
export const isUnit = (word: string): boolean => isPiece(word) || isPack(word) || isMeasure(word);

/**
 * In which of its product's units a figure is by the word beside it: the `usual` one where there is none; undefined where
 * it names something else. Pieces are what a product is counted in that has but one unit.
 */
export function unitBeside(cell: unknown, units: string[], usual: string): string | undefined {
  const [, word] = quantityParts(cell);
  if (!word) return usual;
  const [only = usual, ...others] = new Set(units.filter(Boolean));
  return unitNamed(units, word) ?? (isPiece(word) && !others.length && !isMeasure(only) ? only : undefined);
}

/** The number in a cell with money, beside which the currency may be named. Shopkeepers close it as "2,000/-". */
export function moneyInCell(cell: unknown, currency = translator().currency): number | null {
  if (typeof cell !== 'string') return numberInCell(cell);
  return numberInCell(withoutCurrency(toLatinDigits(cell).replace(/(?<=\d) *\/[-=](?!.*\d)/, ''), currency));
}

/** The price in a cell: of several rows it is that of each. */
export const priceInCell = (cell: unknown, _title = '', currency?: string): number | null =>
  moneyInCell(ofEachRow(cell), currency);

/** Whether a cell has a dash in place of a number. */
export const isDash = (cell: unknown): boolean => /^\s*[-–—]\s*$/.test(String(cell));

/** What a title says where bare numbers below it are shares. */
const namesShare = /[%٪]|درصد|percent|نرخ|(?<!\p{L})rate(?!\p{L})/iu;

/** The rate that a title names beside its sign: 10 in "Tax 10%". */
function rateInTitle(title: string): number | null {
  const [, before, after] = /([\d.٫]+) *(?:[%٪]|درصد|percent)|[%٪]([\d.٫]+)/i.exec(toLatinDigits(title)) ?? [];
  return numberInCell(before ?? after);
}

/** What a title names, without a rate and the sign of shares: "Tax" for "Tax 10%". */
export const withoutRate = (title: string): string =>
  toLatinDigits(title).replace(/\(?[\d.٫]* *(?:[%٪]|درصد|percent) *[\d.٫]*\)?/i, '');

/**
 * The same for an amount that may be written as a share: "10%", "٪10", or 10 below a title such as "Discount %" or "Tax
 * rate". There 0.1 may be a tenth or a thousandth, and what exceeds 100 is no share. Below "Tax 10%" stand amounts; where
 * one is the rate itself, 10 or 0.1, the share comes to the same. A dash stands for nothing, and so does "exempt".
 */
export function amountInCell(cell: unknown, title = '', currency?: string): number | string | null {
  const text = toLatinDigits(String(cell ?? '')).trim();
  if (isDash(text) || /^(معاف|exempt)$/i.test(text)) return 0;
  const [, before, after] = /^(?:[%٪] *([-−]?[\d.٫]+)|([-−]?[\d.٫]+) *(?:[%٪]|درصد|percent))$/i.exec(text) ?? [];
  const share = numberInCell(before ?? after);
  if (share !== null) return Number.isNaN(share) ? share : `${share}%`;
  const amount = moneyInCell(cell, currency);
  if (!amount || !namesShare.test(title)) return amount;
  const rate = rateInTitle(title);
  if (rate) return amount === rate || amount === rate / 100 ? `${rate}%` : amount;
  return amount < 1 || amount > 100 ? NaN : `${amount}%`;
}

/** The percentage in a cell where no amount can stand, with its sign or without. */
export function percentInCell(cell: unknown): number | null {
  const share = amountInCell(cell, '%');
  return typeof share === 'string' ? parseFloat(share) : share;
}

/** Stands for a formula whose result no program has worked out. People don't see it in their sheet. */
export const uncalculated = '#CALC!';
const faults = '#NULL! #DIV/0! #VALUE! #REF! #NAME? #NUM! #N/A #GETTING_DATA #SPILL!'.split(' ').concat(uncalculated);

/** What a cell among texts holds: nothing where its formula has no result, and a date as people write it. */
export const textInCell = (cell: unknown): unknown =>
  faults.includes(cell as string) ? null : withPlainDay(ofEachRow(cell));

/** A cell with a date as people write it, in the calendar of the window. */
export function withPlainDay(cell: unknown): unknown {
  const day = typeof cell === 'string' && /T00:00:00$/.test(cell) && fromWireDate(cell);
  return day ? toLatinDigits(translator().formatDate(day, 'yyyy/MM/dd')) : cell;
}

/** How a column is written: as text, as a number, as an amount of money. */
export type ExcelFormat = '' | 'N' | 'C';
