import { TransactionType } from '@common/enums';
import { translator } from '@common/localization/translator';
import { CurrencyHelper } from '@core/currency-helper';
import type { Account } from '@core/models/account';
import type { Business } from '@core/models/business';
import type { Document } from '@core/models/document';
import type { DocumentAggregation } from '@core/models/document-aggregation';
import type { Transaction } from '@core/models/transaction';
import { Utils } from '@core/utils';
import type { SummaryItem } from '@kit/types';
import type { EditableColumn } from '@shared/editable-grid/editable-column';

/** A journal document or an aggregated one: their screens are made of the same pieces. */
export type Entry = Document | DocumentAggregation;

/** A line of either kind of document, as the grids show and edit it. */
export interface EntryRow {
  readonly key: string;
  transactionId: number;
  account: Account | null;
  description: string;
  type: TransactionType;
  /** The amount in the business's currency. */
  amount: number;
  /** The debit in the line's own currency, where it has one; the credit follows. */
  readonly debit: number;
  readonly credit: number;
  readonly currency?: string;
  readonly currencyAmount?: number;
  readonly detailName?: string;
  readonly isEmpty: boolean;
  readonly isValid: boolean;
  readonly validationMessage: string;
  createTransaction(): Transaction;
}

/** The most lines that stand below one another and scroll, as on paper; a longer document is turned by pages. */
export const scrolledLines = 200;

/** The sum of one side in the business's currency; lines that are not valid count too. */
export function totalOf(rows: EntryRow[], side: TransactionType, { currency }: Business): number {
  const sum = rows.reduce((total, { type, amount }) => (type === side ? total + amount : total), 0);
  return CurrencyHelper.fixAmount(sum, currency);
}

/** The sums below the two columns of amounts, in the business's currency, whatever the lines are in. */
export const entrySums = (business: Business): { totalItems: SummaryItem<EntryRow>[] } => ({
  totalItems: [
    { column: 'debit', summaryType: 'custom', calculate: (rows) => totalOf(rows, TransactionType.Debit, business) },
    { column: 'credit', summaryType: 'custom', calculate: (rows) => totalOf(rows, TransactionType.Credit, business) },
  ],
});

export const isForeign = (row: Pick<EntryRow, 'currency'>, business: Business) =>
  !!row.currency && row.currency !== business.currency;

/** The columns of the lines. Those of an aggregated document have neither sub-accounts nor currencies. */
export function entryColumns(
  business: Business,
  aggregation: boolean,
  allowEditing: boolean,
): EditableColumn<EntryRow>[] {
  const currencies = !aggregation && business.supportMultiCurrency;
  const money = (amount: number, currency?: string, always = false) =>
    amount || always ? translator().formatCurrency(amount, { currency: currency || business.currency }) : '';
  /**
   * Whether a line is a revaluation on this side. It moves none of the foreign money, so a zero shows on which side it
   * stands.
   */
  const isRevalued = (row: EntryRow, side: TransactionType) =>
    row.type === side && row.amount > 0 && isForeign(row, business);
  const amount = { dataType: 'number', width: 150, format: Utils.getGridCurrencyFormat(business) } as const;
  const columns: (EditableColumn<EntryRow> | false)[] = [
    {
      dataField: 'account',
      caption: 'Account',
      width: aggregation ? 320 : 240,
      cellTemplate: 'cellTemplate1',
      searchColumns: ['account.name'],
    },
    !aggregation && {
      dataField: 'detail',
      caption: 'Sub-Account',
      width: 220,
      calculateDisplayValue: (row) => row.detailName,
      searchColumns: ['detailName'],
    },
    { dataField: 'description', caption: 'Description', minWidth: 100 },
    currencies && { dataField: 'currency2', caption: 'Currency', width: 80 },
    {
      ...amount,
      dataField: 'debit',
      caption: 'Debit',
      customizeText: ({ data }) => money(data.debit, data.currency, isRevalued(data, TransactionType.Debit)),
    },
    {
      ...amount,
      dataField: 'credit',
      caption: 'Credit',
      customizeText: ({ data }) => money(data.credit, data.currency, isRevalued(data, TransactionType.Credit)),
    },
    currencies && {
      ...amount,
      dataField: 'amount',
      caption: 'Amount',
      customizeText: ({ data }) => (isForeign(data, business) ? money(data.amount) : ''),
    },
  ];
  return columns.flatMap((column) => (column ? [{ ...column, allowEditing }] : []));
}
