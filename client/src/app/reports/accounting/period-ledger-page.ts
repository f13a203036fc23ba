/*
 * Turns a short description of a ledger into a full report config over a list of accounts. `reads`
 * gets one function for the accounts and one for the lines of a chosen account; the lines are
 * asked for from the year's start, and `LedgerPeriodAggregator` makes the rows for the chosen
 * dates and period on the device. Subclasses call `ledger` from `describe` and supply the names,
 * the way to open a document and, if they like, a period.
 */
import { Directive } from '@angular/core';
import { translator } from '@common/localization/translator';
import { type LedgerLine, LedgerPeriodAggregator, type LedgerPeriodRow } from '@common/report-periods';
import { toWireDate } from '@common/wire-date';
import { map } from 'rxjs';
import type { ReportChoice } from '../frame/report-choice';
import type { ReportConfig } from '../frame/report-page';
import { AccountListPage } from './account-list-page';

interface PeriodLedger {
  /**
   * Also used to build method names: 'ledger2' leads to `ledger2Accounts` for the list and
   * `ledger2` for the lines, so a new name needs both in the service.
   */
  name: 'ledger2' | 'ledgerAggregation';
  title: Message;
  file: string;
  /** The choice of the period; without one every line has its row. */
  period?: ReportChoice;
  showDocument(documentId: number, lineId: number): void;
}

/**
 * The base of the ledger by periods and that of aggregated documents. The ticked accounts are printed, else the one
 * shown.
 */
@Directive()
export abstract class PeriodLedgerPage extends AccountListPage<LedgerPeriodRow, LedgerLine> {
  protected ledger({
    name,
    title,
    file,
    period,
    showDocument,
  }: PeriodLedger): ReportConfig<LedgerPeriodRow, LedgerLine[]> {
    const { column } = this;
    const fromYearStart = () => ({ ...this.range, start: this.financialYear.startDate });
    const printed = () => {
      // With accounts 3 and 7 ticked this is [3, 7]; with none ticked, a list of just the one
      // shown.
      const accountIds = this.ticked.length ? this.ticked.map(({ account }) => account.id) : [this.accountId];
      const asked = { ...this.range, accountIds, period: period?.value, rowCount: this.rowCount };
      return [...this.books, name, asked, null] as const;
    };
    return {
      title,
      filters: ['dates', 'documents', ...(period ? [period] : []), 'project'],
      balances: true,
      ...this.reads(
        fromYearStart,
        () =>
          this.reportService[`${name}Accounts`](...this.books, this.range).pipe(
            map((all) => all.map((account) => ({ account }))),
          ),
        (accountId) => this.reportService[name](...this.books, { ...fromYearStart(), accountId }),
      ),
      // Without a period 0 is passed, the value that By-Document has in the choice. The chosen
      // start goes in here because the lines are read from the year's start and may lie before it.
      rows: (lines) =>
        LedgerPeriodAggregator.apply(
          lines,
          period?.value ?? 0,
          toWireDate(this.start),
          toWireDate(this.end),
          translator(),
        ),
      columns: () => [
        // The columns are named as in the ledger, whose kept layout they share.
        column.date('date', 'Date', { name: 'date' }),
        column.number('documentNumber', 'Number', {
          name: 'number',
          open: (row) => showDocument(row.documentId, row.id),
          opens: (row) => row.documentId > 0,
          cssClass: 'report-amount report-credit',
        }),
        column.text('description', 'Description'),
        column.debit('debit', { total: true }),
        column.credit('credit', { total: true }),
        ...column.balance('balance', 'type'),
      ],
      grid: { stateKey: 'grid-ledger-v1', allowSort: false, allowFilter: false },
      file,
      tableId: 'ledger2',
      rowCountKey: 'ledger-print-row-count',
      print: (tableSetting) => this.printService.report(...printed(), tableSetting),
      excel: () => this.exportService.report(...printed()),
    };
  }
}
