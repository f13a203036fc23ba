/*
 * Sets up a journal that is loaded from the server by pages, with the columns and grid settings
 * that the other journal uses too. The grid's load options go to `journalAggregation` with each
 * load; print and export send the last of them, so that they follow what was asked for on the
 * screen.
 */
import { Component } from '@angular/core';
import type { JournalLine } from '@common/reports/journal-line';
import { type ReportConfig, ReportPage } from '../frame/report-page';
import { ReportComponent } from '../frame/report.component';
import { journalColumns, journalGrid, journalRowCountKey, journalSource } from './journal-lines';

/** The journal of the aggregated documents. */
@Component({
  selector: 'app-journal-aggregation-report',
  imports: [ReportComponent],
  template: `<app-report [page]="this" />`,
})
export class JournalAggregationReportComponent extends ReportPage<JournalLine> {
  protected describe(): ReportConfig<JournalLine, JournalLine[]> {
    const file = () => {
      const asked = { ...this.range, loadOptions: this.lastLoadOptions, rowCount: this.rowCount };
      return [...this.books, 'journalAggregation', asked, null] as const;
    };
    return {
      title: 'Journal-Aggregation',
      filters: ['dates', 'documents', 'project'],
      paged: () => ({
        ...journalSource,
        // The source takes a promise, while the service gives an observable. The range is read
        // anew at each load, so a page fetched later uses the dates of that moment.
        loadFunction: (loadOptions) =>
          this.reportService.journalAggregation(...this.books, { ...this.range, loadOptions }).toPromise(),
      }),
      columns: () => journalColumns(this.column, (id, line) => this.views.showDocumentAggregation(id, line)),
      grid: journalGrid,
      file: 'journal-aggregation',
      tableId: 'journal1',
      rowCountKey: journalRowCountKey,
      print: (tableSetting) => this.printService.report(...file(), tableSetting),
      excel: () => this.exportService.report(...file()),
    };
  }
}
