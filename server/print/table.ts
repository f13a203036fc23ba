import { currencyPrecision } from '../../common/localization/currency-precision';
import { round } from '../../common/money';
import type { PaperSize } from '../../common/print/paper';
import { exact } from '../../common/quantities';
import type { Value } from './values';

type Read<Row, T> = (row: Row) => T | null | undefined;

/** A column of a table. It has one of the kinds of value, which says what the column holds; see `Value`. */
export interface Column<Row> {
  text?: Read<Row, string | { code: string }>;
  message?: Read<Row, Message>;
  code?: Read<Row, string | number>;
  date?: Read<Row, string | Date>;
  amount?: Read<Row, number>;
  number?: Read<Row, number>;
  flag?: Read<Row, boolean>;
  /** Columns under one title in place of a value, as debit and credit under "Turnover". */
  band?: Columns<Row>;

  /** The title, where it is not the column's key. */
  title?: Message;
  /**
   * The width in millimetres, where no table setting names one: in forms, and in tables whose columns can't be chosen.
   */
  width?: number;
  sum?: boolean;
  /** Whether the column holds a running balance: the row of sums repeats its last value. */
  running?: boolean;
  /** Whether zero is left blank, as on the unused side of debit and credit. */
  blankZero?: boolean;
  /** The currency of each amount, where not all are in the table's. Each currency then has its own sum. */
  currency?: Read<Row, string>;
  /** The unit of a number, which stands beside it. */
  unit?: Read<Row, string>;
  /** The pattern of dates: "shortDateShortTime" adds the time. */
  format?: string;
  /** How far the text is moved in, in steps of 3 mm. */
  indent?: Read<Row, number>;
  /** The text of a second line, in grey. */
  below?: Read<Row, string>;
  /** Whether the column is left out on upright A5. */
  onlyWide?: boolean;
  /** Whether the column is left out on all paper: a spreadsheet has room for it. */
  onlySheet?: boolean;
}

/**
 * The columns by their keys, which are also the titles. "#" numbers the rows and needs no entry in a list or report.
 */
export type Columns<Row> = Partial<Record<MessageKey | '#', Column<Row> | false | null>>;

export type Fact = [caption: Message, value: Value];

/** A table as rows and columns; the PDF and the spreadsheet both come from it. */
export interface Table<Row = any> {
  title: Message;
  /** What stands below the title, joined by commas: the period, the account. */
  about?: Value[];
  /** What stands above the table of a spreadsheet: the head of a record. */
  facts?: Fact[];
  rows: Row[];
  columns: Columns<Row>;
  /** The currency of the table's amounts; the business's unless said. */
  currency?: string;
  /** "top" rows are bold on a shade, "group" rows bold. */
  emphasis?: (row: Row) => 'top' | 'group' | null | undefined | false;
  /** Whether a row is a heading or sum among the others, and so takes no number. */
  between?: (row: Row) => boolean;
  /** Whether the rows below each heading have sums of their own, in place of those of all. */
  parted?: boolean;
  /** The row that stands in place of the sums, where rows contain each other as in a tree. */
  total?: Row;
  /** The title of the sums in place of "Sum", or of "Filtered sum". */
  sumTitle?: Message;
  /**
   * Whether filters have left rows out. A balance that ran over all rows is then no sum of those that are there. False
   * says that the filters of the request are not for this table.
   */
  filtered?: boolean;
  /** Whether each page ends with the sums so far, and the next begins with them. */
  carry?: boolean;
  /** The paper where no table setting names one. */
  paperSize?: PaperSize;
}

/** Makes a table. It lets the columns know the type of the rows. */
export const table = <Row>(description: Table<Row>): Table => description;

export function valueOf<Row>(column: Column<Row>, row: Row, currency?: string): Value {
  const figure = (value: number | null | undefined) => (column.blankZero && !value ? null : value);
  if (column.text) return column.text(row);
  if (column.amount) return { amount: figure(column.amount(row)), currency: column.currency?.(row) || currency };
  if (column.number) return { number: figure(column.number(row)) };
  if (column.code) return { code: column.code(row) };
  if (column.date) return { date: column.date(row), format: column.format };
  if (column.message) return { message: column.message(row) };
  return column.flag ? { flag: column.flag(row) } : '';
}

export const entriesOf = <Row>(columns: Columns<Row>) =>
  Object.entries(columns).filter((entry): entry is [Message, Column<Row>] => !!entry[1]);

/** Whether a row says to which account or document those below it belong. */
export const isHeading = <Row>({ between, emphasis }: Pick<Table<Row>, 'between' | 'emphasis'>, row: Row) =>
  !!between?.(row) && emphasis?.(row) === 'top';

export const hasFoot = (column: Column<unknown>) => !!(column.sum || column.running);

export const sumTitleOf = ({ sumTitle, filtered }: Pick<Table, 'sumTitle' | 'filtered'>): Message =>
  sumTitle ?? (filtered ? 'Filtered-Sum' : 'Sum');

/** The sums of the rows that have gone by, for each currency by itself. */
export class Sums<Row> {
  private readonly sums: Map<string, number>[];
  private last?: Row;

  constructor(
    private readonly columns: Column<Row>[],
    private readonly currency: string,
    private readonly filtered = false,
  ) {
    this.sums = columns.map(() => new Map());
  }

  add(row: Row): void {
    this.last = row;
    this.columns.forEach((column, place) => {
      if (!column.sum) return;
      const [sums, currency] = [this.sums[place], column.currency?.(row) || this.currency];
      sums.set(currency, (sums.get(currency) ?? 0) + ((column.amount ?? column.number)?.(row) ?? 0));
    });
  }

  /** Only the whole sum is rounded: what would be cut off row by row adds up. */
  private sumIn(currency: string, place: number): number {
    const sum = this.sums[place].get(currency) ?? 0;
    if (Number.isInteger(sum)) return sum;
    return this.columns[place].amount ? round(sum, currencyPrecision(currency)) : exact(sum);
  }

  /** Whether there is any sum that all rows share. */
  get any(): boolean {
    return this.columns.some(
      (column, place) => (column.running && !this.filtered) || (column.sum && this.sums[place].size < 2),
    );
  }

  /** The currencies of which each has sums of its own, because a column holds several: the table's comes first. */
  get currencies(): string[] {
    const found = new Set(this.sums.flatMap((sums) => (sums.size > 1 ? [...sums.keys()] : [])));
    return [...found].sort((a, b) => Number(b === this.currency) - Number(a === this.currency));
  }

  /** The sums of one of the `currencies`. */
  valuesIn(currency: string): Value[] {
    return this.sums.map(({ size }, place) => (size > 1 ? { amount: this.sumIn(currency, place), currency } : null));
  }

  /** The sums as they stand now, or those of a row that holds them; nothing for a column without one. */
  values(total?: Row): Value[] {
    const last = this.filtered ? undefined : this.last;
    return this.columns.map((column, place) => {
      const row = column.running ? (total ?? last) : column.sum ? total : undefined;
      if (row !== undefined) return valueOf({ ...column, blankZero: false }, row, this.currency);
      if (!column.sum || this.sums[place].size > 1) return null;
      const [currency = this.currency] = this.sums[place].keys();
      const sum = this.sumIn(currency, place);
      return column.amount ? { amount: sum, currency } : { number: sum };
    });
  }
}
