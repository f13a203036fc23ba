/*
 * Describes a report of capital rows to the shared report frame: the template passes the page
 * itself in, and the returned object says how to read, show, print and export. Those calls start
 * from the same `books`, so paper and file concern what the grid shows.
 */
import { Component } from '@angular/core';
import type { CapitalRow } from '@common/statements';
import { type ReportConfig, ReportPage } from '../frame/report-page';
import { ReportComponent } from '../frame/report.component';

/** Shows how the owners' capital changed in the year. */
@Component({
  selector: 'app-capital-statement-report',
  imports: [ReportComponent],
  template: `<app-report [page]="this" />`,
})
export class CapitalStatementReportComponent extends ReportPage<CapitalRow> {
  protected describe(): ReportConfig<CapitalRow, CapitalRow[]> {
    const { column } = this;
    return {
      title: 'Capital-Statement',
      read: () => this.reportService.capitalStatement(...this.books),
      columns: () => [
        column.text('description', 'Description'),
        column.amount('amount'),
        column.date('dateTime'),
        column.details((row) => this.views.showDocument(row.documentId), {
          caption: 'Document-Title',
          // A row with the documentId 0 stands for no document, so its details can't be opened;
          // one with 12 can.
          opens: (row) => row.documentId > 0,
          available: this.businessUser.allowDocumentView,
        }),
      ],
      grid: { stateKey: 'grid-capital-statement', allowSort: false, allowFilter: false },
      file: 'capital',
      tableId: 'capitalStatement',
      print: (tableSetting) => this.printService.capitalStatement(...this.books, { tableSetting }),
      excel: () => this.exportService.capitalStatement(...this.books),
    };
  }
}
