import { filterByAny } from '@app/treasury/columns';
import { TransactionType } from '@common/enums';
import { currencyName } from '@common/localization/currency-name';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import type { Business } from '@core/models/business';
import type { FinancialYear } from '@core/models/financial-year';
import type { LedgerTransaction } from '@core/models/ledger-transaction';
import { Utils } from '@core/utils';
import { staysInSight } from '@kit/grid/column-options';
import type { IconName } from '@kit/icons/icon.component';
import type { Column } from '@kit/types';

/** An account in the form in which its cell shows it. */
export interface AccountName {
  name: string;
  level: number;
  parentName?: string;
}

export type Tone = 'green' | 'red' | 'blue' | 'orange' | 'purple';

/** A column with its total, and with the members that the cells of `app-report-grid` ask for. */
export interface ReportColumn<R = any> extends Column<R> {
  columns?: ReportColumn<R>[];
  /**
   * The total: true for the sum of the rows that pass the grid's filters; else a figure or message key from them. Of rows
   * in a tree only the highest count.
   */
  total?: boolean | ((rows: R[], isFiltered: boolean) => number | string | null);
  /** Answers a click; rows for which `opens` is false show a plain value. */
  open?: (row: R) => void;
  opens?: (row: R) => boolean;
  href?: (row: R) => string | null;
  account?: (row: R) => AccountName;
  /** The side of a balance: null for one of zero, undefined for a row that has none. */
  side?: (row: R) => TransactionType | null | undefined;
  /** Whether the row has an amount on this side, and its amount in another currency. */
  filled?: (row: R) => boolean;
  foreign?: (row: R) => { amount: number; currency: string } | null;
  tone?: (row: R) => Tone | null | undefined | false;
  /** The icon before a word with a tone. */
  icon?: (row: R) => IconName;
}

type More<R> = Partial<ReportColumn<R>>;

/** The lines of a journal, a ledger or a card, as the debit and credit cells read them. */
interface Line {
  type?: TransactionType | null;
  currency?: string;
  currencyAmount?: number;
}

/** What a line has in another currency than the business's; nothing where only the worth of that money has changed. */
export const foreignPart = ({ currency, currencyAmount: amount }: Line, home: string) =>
  currency && amount && currency !== home ? { amount, currency } : null;

/**
 * The text of a figure. One below zero stands in brackets: a minus would change its place with the direction of what is
 * beside it.
 */
export const figureText = ({ value, text }: { value: unknown; text: string }) =>
  typeof value === 'number' ? text.replace(/^\u200e?[-−](.*)$/, '($1)') : text;

/**
 * Makes the columns of reports. Each function takes the field and caption, then whatever the column has beside or in
 * place of the usual.
 */
export class ReportColumns<R = any> {
  constructor(
    private readonly business: Business,
    private readonly year: FinancialYear | null = null,
    /** The currency in which amounts are written. */
    private readonly currency = business.currency,
  ) {}

  /** Makes the columns of another grid of the same page: of other rows, or in another currency. */
  of<Other = R>(currency = this.business.currency): ReportColumns<Other> {
    return new ReportColumns(this.business, this.year, currency);
  }

  text(dataField: string, caption: Message, more: More<R> = {}): ReportColumn<R> {
    return { dataField, caption, dataType: 'string', minWidth: more.width ? undefined : 200, ...more };
  }

  /** A date, with the year's months in its header filter. */
  date(dataField: string, caption: Message = 'Date', more: More<R> = {}): ReportColumn<R> {
    const headerFilter = Utils.createDateHeaderFilter(this.business, this.year);
    const calculateFilterExpression = Utils.calcDateHeaderFilter(dataField);
    return { dataField, caption, dataType: 'date', width: 104, headerFilter, calculateFilterExpression, ...more };
  }

  /** A day on which something is due, with all months in its header filter in which that may be. */
  dueDate(dataField: string, caption: Message = 'Due-Date', more: More<R> = {}): ReportColumn<R> {
    const headerFilter = this.year && Utils.createDueDateHeaderFilter(this.business, this.year);
    return this.date(dataField, caption, { ...(headerFilter && { headerFilter }), ...more });
  }

  /** A record's number; with `open` a link to its view. */
  number(dataField: string, caption: Message = 'Number', more: More<R> = {}): ReportColumn<R> {
    return this.figure(dataField, caption, { width: 92, format: '#', cellTemplate: more.open && 'open', ...more });
  }

  /** A name or code that opens something: a view with `open`, another page with `href`. */
  link(dataField: string, caption: Message, more: More<R>): ReportColumn<R> {
    return this.text(dataField, caption, { cellTemplate: more.href ? 'href' : 'open', ...more });
  }

  quantity(dataField: string, caption: Message = 'Quantity', more: More<R> = {}): ReportColumn<R> {
    return this.figure(dataField, caption, {
      width: 84,
      format: Utils.getGridNumberFormat(),
      place: 'more',
      ...more,
    });
  }

  /** A quantity with its unit behind it. */
  counted(
    dataField: string,
    caption: Message,
    unit: (row: R) => string | undefined,
    more: More<R> = {},
  ): ReportColumn<R> {
    const customizeText = ({ value, text, data }: { value: number; text: string; data: R }) =>
      text && `${figureText({ value, text })} ${translator().convertDigits(unit(data) ?? '')}`.trim();
    return this.quantity(dataField, caption, {
      width: 110,
      place: undefined,
      customizeText,
      cssClass: 'report-amount report-counted',
      ...more,
    });
  }

  flag(dataField: string, caption: Message, more: More<R> = {}): ReportColumn<R> {
    return { dataField, caption, dataType: 'boolean', width: 84, ...more };
  }

  /** A number shown by its name: `names` holds their message keys. */
  named(dataField: string, caption: Message, names: Record<number, string>, more: More<R> = {}): ReportColumn<R> {
    const dataSource = Object.entries(names).map(([id, name]) => ({
      id: Number(id),
      name: translator().translate(name),
    }));
    return { dataField, caption, width: 120, lookup: { dataSource, valueExpr: 'id', displayExpr: 'name' }, ...more };
  }

  amount(dataField: string, caption: Message = 'Amount', more: More<R> = {}): ReportColumn<R> {
    const format = { type: 'currency', currency: this.currency } as const;
    return this.figure(dataField, caption, { width: 150, format, cssClass: 'report-amount', ...more });
  }

  debit(dataField = 'debit', more: More<R> = {}): ReportColumn<R> {
    return this.amount(dataField, 'Debit', {
      cssClass: 'report-amount report-debit',
      place: 'figure',
      sign: 'Debit-Short',
      ...more,
    });
  }

  credit(dataField = 'credit', more: More<R> = {}): ReportColumn<R> {
    return this.amount(dataField, 'Credit', {
      cssClass: 'report-amount report-credit',
      place: 'figure',
      sign: 'Credit-Short',
      ...more,
    });
  }

  /** Puts debit and credit under one head, which names the currency. */
  band(caption: Message, columns: ReportColumn<R>[]): ReportColumn<R> {
    return this.inCurrency({ name: caption, caption, columns });
  }

  /** A column whose head names the currency. */
  inCurrency(column: ReportColumn<R>): ReportColumn<R> {
    const t = translator();
    const caption = madeText(`${t.translate(column.caption)} (${currencyName(t, this.currency)})`);
    return { name: column.dataField, ...column, caption };
  }

  /**
   * The debit and credit of lines. The side on which a line has nothing stays empty, a carried balance (`type` null)
   * fills both, and an amount in another currency stands below.
   */
  sides(more: More<R> = {}): ReportColumn<R>[] {
    const of = (side: TransactionType, field: string): More<R> => ({
      cellTemplate: 'amount',
      filled: (row) => {
        const { type } = row as Line;
        return type === null || type === side || !!Utils.parseValue(row, field);
      },
      foreign: (row) => foreignPart(row as Line, this.currency),
      ...more,
    });
    return [
      this.debit('debit', of(TransactionType.Debit, 'debit')),
      this.credit('credit', of(TransactionType.Credit, 'credit')),
    ];
  }

  /** A balance without a sign, and Dr or Cr beside it. */
  balance(field = 'balance', sideField = 'balanceType'): ReportColumn<R>[] {
    const side = (row: R) =>
      Utils.parseValue(row, field) ? (Utils.parseValue(row, sideField) as TransactionType) : null;
    const plain = { allowFiltering: false, allowHeaderFiltering: false };
    return [
      this.amount(field, 'Balance', { place: 'second' }),
      {
        name: `${field}-side`,
        dataField: sideField,
        caption: 'Balance-Type',
        width: 62,
        cellTemplate: 'side',
        place: 'behind',
        side,
        ...plain,
      },
    ];
  }

  /** An account's name, marked by its level, behind that of its parent if one is given. */
  account(dataField: string, account: (row: R) => AccountName, more: More<R> = {}): ReportColumn<R> {
    return this.text(dataField, 'Account', { cellTemplate: 'account', account, ...more });
  }

  /** The lines of a ledger with their running balance; `open` shows a line's document. */
  ledger(
    this: ReportColumns<LedgerTransaction>,
    open: (documentId: number, lineId: number) => void,
  ): ReportColumn<LedgerTransaction>[] {
    return [
      this.date('document.dateTime', 'Date', { name: 'date' }),
      this.number('document.number', 'Number', {
        name: 'number',
        open: (line) => open(line.document.id, line.id),
        opens: (line) => line.document.id > 0,
        calculateDisplayValue: (line) => line.document.number || null,
      }),
      this.account('name', (line) => line, {
        minWidth: 150,
        calculateFilterExpression: filterByAny(['name', 'parentName']),
      }),
      this.text('detail', 'Sub-Account', { width: 180, place: 'note' }),
      this.text('description', 'Description', { minWidth: 150, place: 'title' }),
      ...this.sides({ total: true }),
      ...this.balance(),
      this.quantity('quantity', 'Quantity', { calculateDisplayValue: (line) => line.quantity || null }),
    ];
  }

  /** The magnifier at a row's end, which opens what is behind its figures. */
  details(open: (row: R) => void, more: More<R> = {}): ReportColumn<R> {
    const fixed = {
      ...staysInSight,
      allowSorting: false,
      allowResizing: false,
      allowReordering: false,
      allowHiding: false,
    } as const;
    const cells = { cellTemplate: 'details', headerTemplate: 'details-head', alignment: 'center' } as const;
    return { name: 'details', caption: 'View-Transactions', width: 50, open, ...cells, ...fixed, ...more };
  }

  private figure(dataField: string, caption: Message, more: More<R>): ReportColumn<R> {
    return { dataField, caption, dataType: 'number', customizeText: figureText, ...more };
  }
}

/** Options for a column whose cells are bold in a colour; rows without one stay as they are. */
export const toned = <R>(tone: NonNullable<ReportColumn<R>['tone']>): More<R> => ({ cellTemplate: 'toned', tone });

/** Keeps lines with a running balance in their order, and of the header filters only that of the date. */
export const asRunning = <R>(columns: ReportColumn<R>[]): ReportColumn<R>[] =>
  columns.map((column) => ({ ...column, allowSorting: false, allowHeaderFiltering: column.dataType === 'date' }));

export const bySign = (value: number): Tone | null => (value > 0 ? 'green' : value < 0 ? 'red' : null);
