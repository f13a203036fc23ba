/*
 * Shows a journal in one of two ways, as `type` says. Line by line, `paged` returns a source from
 * which the grid loads its pages. By days or months, `paged` returns null, so `read` fetches sums
 * and `rows` groups them here. The sums and the chart of accounts are kept in the component, so
 * coming back to the sums with the same filters costs no new read of them. Print and export choose
 * between two endpoints by the same `byPeriods`.
 */
import { Component, inject } from '@angular/core';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import type { JournalPeriodRow, ReportChartData } from '@common/report-periods';
import { toWireDate } from '@common/wire-date';
import { AccountService } from '@core/api/account.service';
import type { Grid } from '@core/api/file-api';
import type { Account } from '@core/models/account';
import type { JournalLine } from '@common/reports/journal-line';
import type { SourceOptions } from '@core/source-options';
import { CheckBoxComponent } from '@kit/editors/check-box.component';
import { forkJoin, map, type Observable, of } from 'rxjs';
import { ReportChoice } from '../frame/report-choice';
import type { ReportColumn, ReportColumns } from '../frame/report-columns';
import { ReportGridComponent } from '../frame/report-grid.component';
import { type ReportConfig, ReportPage } from '../frame/report-page';
import { ReportComponent } from '../frame/report.component';
import { accountColumn, journalColumns, journalGrid, journalRowCountKey, journalSource } from './journal-lines';

/** The journal line by line, read by pages; or summed by days or months on the device, out of one answer. */
@Component({
  selector: 'app-journal-report',
  imports: [CheckBoxComponent, ReportComponent, ReportGridComponent],
  template: `
    <app-report [page]="this">
      <ng-template #body>
        @if (byPeriods) {
          <app-report-grid label="Journal" [dataSource]="dataSource" [columns]="gridColumns2" [settings]="settings2" />
        } @else {
          <app-report-grid label="Journal" [dataSource]="dataSource" [columns]="gridColumns" [settings]="settings" />
        }
      </ng-template>
      <ng-template #printOptions>
        @if (byPeriods) {
          <lg-check-box label="Title-Per-Document" [(value)]="documentTemplate" />
        }
      </ng-template>
    </app-report>
  `,
})
export class JournalReportComponent extends ReportPage<any, ReportChartData> {
  private readonly accountService = inject(AccountService);
  private readonly status = new ReportChoice('Which-Documents', ['All', 'Manual', 'Automatic'], { width: 130 });
  private readonly type = new ReportChoice('View', ['By-Document', 'By-Day', 'By-Month'], {
    width: 150,
    // The level matters only to the sums, so it's offered only with them.
    changed: () => (this.level.hidden = !this.byPeriods),
  });
  private readonly level = new ReportChoice('Level', ['All', ...[...'123456'].map(madeText)], { width: 100 });
  protected readonly settings = journalGrid;
  /**
   * A key of its own, for the two grids differ in their columns and so can't share a kept layout.
   */
  protected readonly settings2 = { stateKey: 'grid-journal-v2' };
  protected readonly gridColumns2 = periodColumns(this.column);
  protected documentTemplate = false;
  private accounts: Account[] | null = null;
  /** The last sums, which outlive a look at the lines. */
  private kept: { filter: string; journal: ReportChartData } | null = null;

  protected get byPeriods(): boolean {
    // 0 is the first entry, By-Document; 1 and 2 are days and months.
    return this.type.value !== 0;
  }

  protected describe(): ReportConfig<any, ReportChartData> {
    const { status, type, level } = this;
    // `changed` takes care of later choices; the state at the start is set here.
    level.hidden = !this.byPeriods;
    // Serves print and export, and isn't the method `lines`, which feeds the grid. The status goes
    // as a number here, but as a filter there.
    const lines = () => ({ ...this.range, status: status.value, loadOptions: this.lastLoadOptions });
    const periods = (gridOptions: Grid) => ({
      ...this.range,
      status: status.value,
      type: type.value,
      level: level.value,
      gridOptions,
    });
    return {
      title: 'Journal',
      filters: ['dates', 'documents', status, 'project', type, level],
      // Days and months share a key, for both come from the same sums: going from 1 to 2, or to
      // another level, needs only `rows` again. Going from lines to sums changes it.
      key: () => [this.filters, this.byPeriods],
      paged: () => (this.byPeriods ? null : this.lines()),
      read: () => this.sums(),
      rows: (journal) => journal.getResults(toWireDate(this.end), type.value, level.value, translator()),
      columns: () => journalColumns(this.column, (id, line) => this.views.showDocument(id, line)),
      file: 'journal',
      tableId: () => (this.byPeriods ? 'journal2' : 'journal1'),
      rowCountKey: journalRowCountKey,
      print: (tableSetting, gridOptions) => {
        const { books, rowCount, documentTemplate } = this;
        return this.byPeriods
          ? this.printService.journal2(...books, { ...periods(gridOptions), documentTemplate, tableSetting, rowCount })
          : this.printService.journal1(...books, { ...lines(), tableSetting, rowCount });
      },
      excel: (gridOptions) =>
        this.byPeriods
          ? this.exportService.journal2(...this.books, periods(gridOptions))
          : this.exportService.journal1(...this.books, lines()),
    };
  }

  /**
   * One string, so that two sets of choices can be compared by value; two arrays with equal
   * contents would differ under ===. View and level are left out, as the sums are read without
   * them.
   */
  private get filters(): string {
    return JSON.stringify([this.start, this.end, this.projectId, this.status.value, this.documentRange]);
  }

  private lines(): SourceOptions<JournalLine> {
    // 0 sets no filter, 1 asks for documents whose isManual is true, 2 for those where it's false.
    const { value } = this.status;
    return {
      ...journalSource,
      customFilter: value ? ['document.isManual', '=', value === 1] : null,
      loadFunction: (loadOptions) =>
        this.reportService.journal1(...this.books, { ...this.range, loadOptions }).toPromise(),
    };
  }

  private sums(): Observable<ReportChartData> {
    const filter = this.filters;
    if (this.kept?.filter === filter) return of(this.kept.journal);
    const sums = this.reportService.journal2(...this.books, { ...this.range, status: this.status.value });
    // The chart is read once and then reused, whatever the filters.
    const chart: Observable<Account[]> = this.accounts
      ? of(this.accounts)
      : this.accountService.list(this.business, this.financialYear);
    // Waits for both answers, as the accounts must be handed to the sums before `rows` works on
    // them. If either fails, nothing is kept.
    return forkJoin([sums, chart]).pipe(
      map(([journal, accounts]) => {
        this.accounts = accounts;
        // The kept object is the one on which setAccounts is called, so a later hit returns it
        // without passing the accounts again.
        this.kept = { filter, journal };
        return journal.setAccounts(accounts);
      }),
    );
  }
}

function periodColumns(column: ReportColumns<JournalPeriodRow>): ReportColumn<JournalPeriodRow>[] {
  return [
    column.number('number'),
    column.date('date'),
    accountColumn(column),
    column.text('description', 'Description'),
    column.debit(),
    column.credit(),
  ];
}
