/** The first sheet of a workbook as the server reads it. Dates come as on the wire. */
export interface ExcelFile {
  /** The titles of the first row. */
  columns: string[];
  colCount: number;
  rowCount: number;
  rows: (string | number | boolean | null)[][];
}

/** How a column is written: as text, as a number, as an amount of money. */
export type ExcelFormat = '' | 'N' | 'C';
