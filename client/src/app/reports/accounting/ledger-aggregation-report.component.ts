/*
 * Gives the period ledger its names and the way to open an aggregated document; reading, rows,
 * printing and export come from `ledger` in the base. It passes no period, so the lines aren't
 * summed by days or months.
 */
import { Component } from '@angular/core';
import { ReportComponent } from '../frame/report.component';
import { AccountListComponent } from './account-list.component';
import { PeriodLedgerPage } from './period-ledger-page';

/** The ledger of the aggregated documents. */
@Component({
  selector: 'app-ledger-aggregation-report',
  imports: [AccountListComponent, ReportComponent],
  template: `<app-report [page]="this"
    ><ng-template #body><app-account-list ticks [page]="this" /></ng-template
  ></app-report>`,
})
export class LedgerAggregationReportComponent extends PeriodLedgerPage {
  protected describe() {
    return this.ledger({
      name: 'ledgerAggregation',
      title: 'Ledger-Aggregation',
      file: 'ledger-aggregation',
      showDocument: (id, line) => this.views.showDocumentAggregation(id, line),
    });
  }
}
