import { parseNumber, toLatinDigits } from '../localization/digits';

/** The first sheet of a workbook as the server reads it. Dates come as on the wire. */
export interface ExcelFile {
  /** The titles of the first row. */
  columns: string[];
  colCount: number;
  rowCount: number;
  rows: (string | number | boolean | null)[][];
  /** Where each row stands in the sheet, counted from 1 as spreadsheets do. */
  rowNumbers: number[];
}

/** The number that a cell holds or spells: null for an empty cell, NaN where it is something else. */
export function numberInCell(cell: unknown): number | null {
  if (typeof cell === 'number') return cell;
  const text = toLatinDigits(String(cell ?? '')).trim();
  if (text === '') return null;
  // Written so, 65 thousand looks like 65 with three decimals.
  return /^[1-9]\d{0,2}\.\d{3}$/.test(text) ? NaN : (parseNumber(text) ?? NaN);
}

/** How a column is written: as text, as a number, as an amount of money. */
export type ExcelFormat = '' | 'N' | 'C';
