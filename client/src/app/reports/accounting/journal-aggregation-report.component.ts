import { Component } from '@angular/core';
import type { JournalLine } from '@core/models/journal-line';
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
      const { start, end, projectId, documentRange, lastLoadOptions: loadOptions, rowCount } = this;
      const asked = { start, end, projectId, documentRange, loadOptions, rowCount };
      return [this.business, this.financialYear, 'journalAggregation', asked, null] as const;
    };
    return {
      title: 'Journal-Aggregation',
      filters: ['dates', 'documents', 'project'],
      paged: () => ({
        ...journalSource,
        loadFunction: (options) =>
          this.reportService.journalAggregation(...this.period, this.projectId, options, this.documentRange),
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
