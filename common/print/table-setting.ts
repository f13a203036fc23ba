/** One column of a printed table. */
export interface PrintedColumn {
  /** The column's first title. It never changes, so the server knows the column whatever the user calls it. */
  key: string;
  /** A message key, or the user's own text. */
  title: string;
  /** The width in millimetres; the widths of the visible columns are scaled to the page. */
  width: number;
  visible: boolean;
}

/** Which columns of a list or report are printed, in which order and on which paper. */
export interface TableSettingRecord {
  id: string;
  paperSize: string;
  columns: PrintedColumn[];
}

export const columnWidths = { min: 1, max: 200 };
export const longestColumnTitle = 100;
