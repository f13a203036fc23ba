import type { AccountType, TransactionType } from '@common/enums';
import type { Filter } from '@common/filter';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { type OpeningBalanceItemType, sectionOf } from '@common/opening-balance';
import type { ExcelFormat } from '@common/print/excel-file';
import type { Account } from '@core/models/account';
import type { Business } from '@core/models/business';
import type { Check } from '@core/models/check';
import type { Document } from '@core/models/document';
import type { FinancialYear } from '@core/models/financial-year';
import type { ShareHolder } from '@core/models/share-holder';
import type { Transaction } from '@core/models/transaction';
import type { ValidationRule } from '@kit/types';
import type { EditableColumn } from '@shared/editable-grid/editable-column';

/** What the sections are made from. */
export interface Opening {
  business: Business;
  financialYear: FinancialYear;
  document: Document;
  accounts: Account[];
  shareHolders: ShareHolder[];
}

type Select = 'bank' | 'cash' | 'pettyCash' | 'contact' | 'product' | 'warehouse' | 'account' | 'detail' | 'currency';

export interface SectionColumn<R = any> extends EditableColumn<R> {
  dataField: string;
  /** The editor of the column's cells; without one they are only read. */
  editor?: Select | 'money' | 'quantity' | 'text' | 'date';
  /** On a phone, the row's form can't be left while this is empty. */
  required?: boolean;
  maxLength?: number;
  /** Whether the select offers to make a new record. */
  showNewButton?: boolean;
  /** The currency in which the editor shows a row's amount. */
  currencyOf?: (row: R) => string;
  /** Whether a row's amount may be below zero. */
  allowsNegative?: (row: R) => boolean;
  /** The accounts that its select offers. */
  filter?: Filter;
}

/** A row in a phone's list: a cheque, or a name over what stands at both ends of a line. */
export type ListItem =
  { check: Check } | { name: string; detail?: string; start: string; end?: string; startTone?: Tone; endTone?: Tone };
export type Tone = 'green' | 'red';

/** One section of the opening balance, as its grid shows, checks, saves and exports it. */
export interface Section<R extends object = any> {
  /** The message keys that follow the page's own in the title. */
  title: MessageKey[];
  stateKey: string;
  /** The section's number in a save; missing where the section is only read. */
  itemType?: OpeningBalanceItemType;
  columns: SectionColumn<R>[];
  rows: R[];
  /** Makes a new row; missing where the rows are given. */
  newRow?: () => R;
  /** What is wrong with a row, one reason a line; empty for one that can be saved. */
  faults?: (row: R) => string;
  /** Whether a row is empty: it is then left out of a save without a word. */
  isEmpty?: (row: R) => boolean;
  isLocked?: (row: R) => boolean;
  lineOf?: (row: R) => Transaction;
  listItem: (row: R) => ListItem;
  sheet: [title: Message, cell: (row: R) => unknown, format?: ExcelFormat][];
}

/** The record's lines that belong to a section. */
export const linesIn = ({ document }: Opening, itemType: OpeningBalanceItemType) =>
  (document.transactions ?? []).filter(({ account }) => sectionOf(account!) === itemType);

export const findAccount = ({ accounts }: Opening, role: AccountType) =>
  accounts.find(({ accountType }) => accountType === role)!;

/** Whether the business keeps more than one currency. */
export const hasOtherCurrencies = (business: Business) =>
  business.supportMultiCurrency && business.getOtherCurrencies().length > 0;

/** An amount; one on the other side than its section's stands in brackets. */
export function money(amount: number, currency: string): string {
  const text = translator().formatCurrency(Math.abs(amount), { type: 'currency', currency });
  return amount < 0 ? `(${text})` : text;
}

export const required: ValidationRule[] = [{ type: 'required' }];
export const atLeast = (min: number): ValidationRule[] => [...required, { type: 'range', min }];

export function moneyColumn<R>(
  dataField: string,
  caption: Message,
  currencyOf: (row: R) => string,
  more: Partial<SectionColumn<R>> = {},
): SectionColumn<R> {
  return {
    dataField,
    caption,
    currencyOf,
    editor: 'money',
    dataType: 'number',
    width: 150,
    customizeText: ({ value, data }) => money(value ?? 0, currencyOf(data)),
    validationRules: atLeast(0.01),
    ...more,
  };
}

/** The balances of rows that may stand on the other side. */
export const balanceColumn = <R extends { currency: string; isTurned: boolean }>(caption: Message) =>
  moneyColumn<R>('balance', caption, ({ currency }) => currency, {
    allowsNegative: ({ isTurned }) => isTurned,
    validationRules: [{ type: 'custom', validationCallback: ({ value }) => !!value, message: 'Validation-Required' }],
  });

/** A row's amount in the business's currency. */
export function convertedColumn<R>({ currency }: Business, more: Partial<SectionColumn<R>> = {}): SectionColumn<R> {
  const caption = madeText(`${translator().translate('Amount')} (${currency})`);
  return moneyColumn('amount', caption, () => currency, { editor: undefined, ...more });
}

/**
 * The same in a sheet, which titles it by the currency. Nobody can work it out there, for each balance was carried over at a
 * rate of its own.
 */
export const convertedCells = <R extends object>(
  business: Business,
  amountOf: (row: R) => number,
): Section<R>['sheet'] => (hasOtherCurrencies(business) ? [['Amount', amountOf, 'C']] : []);

/** The format of amounts that are each in their own currency. */
export const ownFormat = (business: Business): ExcelFormat => (hasOtherCurrencies(business) ? 'N' : 'C');

export const currencyColumn: SectionColumn = {
  dataField: 'currency',
  caption: 'Currency',
  editor: 'currency',
  width: 100,
  validationRules: required,
};

export function contactColumn(dataField: string, caption: Message, minWidth = 200): SectionColumn {
  return {
    dataField,
    caption,
    minWidth,
    editor: 'contact',
    validationRules: required,
    calculateDisplayValue: (row) => row[dataField]?.getDisplayName(),
    searchColumns: [`${dataField}.displayName`, `${dataField}.code`],
  };
}

/** A column of records that a select of the same name picks. */
export function recordColumn(editor: Select, caption: Message, searched: string[], more: Partial<SectionColumn> = {}) {
  const { dataField = editor } = more;
  return {
    dataField,
    caption,
    editor,
    showNewButton: true,
    validationRules: required,
    ...(more.width ? {} : { minWidth: 200 }),
    calculateDisplayValue: (row) => row[dataField]?.displayName,
    searchColumns: searched.map((field) => `${dataField}.${field}`),
    ...more,
  } satisfies SectionColumn;
}

/** Debit less credit of some lines, or the reverse. */
export const balanceOf = (lines: Transaction[], side: TransactionType) =>
  lines.reduce((sum, { type, amount }) => sum + (type === side ? amount : -amount), 0);
