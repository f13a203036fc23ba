import { currencyPrecision } from '../../common/localization/currency-precision';
import { round } from '../../common/money';
import type { PaperSize } from '../../common/print/paper';
import type { Value } from './values';

type Read<Row, T> = (row: Row) => T | null | undefined;

/** One of the kinds of value says what the column holds; see `Value`. */
export interface Column<Row> {
  text?: Read<Row, string>;
  message?: Read<Row, Message>;
  code?: Read<Row, string | number>;
  date?: Read<Row, string | Date>;
  amount?: Read<Row, number>;
  number?: Read<Row, number>;
  flag?: Read<Row, boolean>;
  /** In place of a value: columns under one title, as debit and credit under "Turnover". */
  band?: Columns<Row>;

  /** Where it is not the column's key. */
  title?: Message;
  /** Millimetres, where no table setting says so: in forms, and in tables whose columns can't be chosen. */
  width?: number;
  sum?: boolean;
  /** A running balance: the row of sums repeats its last value. */
  running?: boolean;
  /** Zero is left blank: the unused side of debit and credit. */
  blankZero?: boolean;
  /** Of amounts that are not all in the table's currency. Those of different currencies get no sum. */
  currency?: Read<Row, string>;
  /** Of dates: "shortDateShortTime" adds the time. */
  format?: string;
  /** Steps of 3 mm. */
  indent?: Read<Row, number>;
  /** A second line, in grey. */
  below?: Read<Row, string>;
  /** Left out on upright A5. */
  onlyWide?: boolean;
}

/** By key, which is also the title. "#" numbers the rows and needs no entry in a list or report. */
export type Columns<Row> = Partial<Record<MessageKey | '#', Column<Row> | false | null>>;

export type Fact = [caption: Message, value: Value];

/** Rows and columns; the PDF and the spreadsheet both come from it. */
export interface Table<Row = any> {
  title: Message;
  /** Below the title, joined by commas: the period, the account. */
  about?: Value[];
  /** Above the table of a spreadsheet: the head of a record. */
  facts?: Fact[];
  rows: Row[];
  columns: Columns<Row>;
  /** Of its amounts; the business's unless said. */
  currency?: string;
  /** "top" rows are bold on a shade, "group" rows bold. */
  emphasis?: (row: Row) => 'top' | 'group' | null | undefined | false;
  /** Headings and sums among the rows take no number. */
  between?: (row: Row) => boolean;
  /** Stands in place of the sums, where rows hold each other as in a tree. */
  total?: Row;
  /** In place of "Sum". */
  sumTitle?: Message;
  /** Each page ends with the sums so far, and the next begins with them. */
  carry?: boolean;
  /** Where no table setting says so. */
  paperSize?: PaperSize;
}

/** Lets the columns know the type of the rows. */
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

export const hasFoot = (column: Column<unknown>) => !!(column.sum || column.running);

/** The sums of the rows that have gone by. */
export class Sums<Row> {
  private sums: number[];
  /** For each column the one currency of its amounts; null when they differ. */
  private readonly currencies: (string | null | undefined)[] = [];
  private last?: Row;

  constructor(
    private readonly columns: Column<Row>[],
    private readonly currency: string,
  ) {
    this.sums = columns.map(() => 0);
  }

  add(row: Row): void {
    this.last = row;
    this.sums = this.columns.map((column, place) => {
      if (!column.sum) return 0;
      const currency = column.currency?.(row) || this.currency;
      this.currencies[place] = [undefined, currency].includes(this.currencies[place]!) ? currency : null;
      const sum = this.sums[place] + ((column.amount ?? column.number)?.(row) ?? 0);
      return Number.isInteger(sum) ? sum : round(sum, column.amount ? currencyPrecision(currency) : 6);
    });
  }

  /** As they stand now, or those of a row that holds them; nothing for a column without one. */
  values(total?: Row): Value[] {
    return this.columns.map((column, place) => {
      const row = column.running ? (total ?? this.last) : column.sum ? total : undefined;
      if (row !== undefined) return valueOf({ ...column, blankZero: false }, row, this.currency);
      const currency = this.currencies[place];
      if (!column.sum || currency === null) return null;
      return column.amount ? { amount: this.sums[place], currency } : { number: this.sums[place] };
    });
  }
}
