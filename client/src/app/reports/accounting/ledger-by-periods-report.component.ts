/*
 * Gives the period ledger a choice of period, which the base puts among the filters and uses to
 * build the rows, and opens documents by `showDocument`. The choice starts at 2, By-Month, while 0
 * would give the lines by document.
 */
import { Component } from '@angular/core';
import { ReportChoice } from '../frame/report-choice';
import { ReportComponent } from '../frame/report.component';
import { AccountListComponent } from './account-list.component';
import { PeriodLedgerPage } from './period-ledger-page';

/** The ledger of each account, by documents, days or months. */
@Component({
  selector: 'app-ledger-by-periods-report',
  imports: [AccountListComponent, ReportComponent],
  template: `<app-report [page]="this"
    ><ng-template #body><app-account-list ticks [page]="this" /></ng-template
  ></app-report>`,
})
export class LedgerByPeriodsReportComponent extends PeriodLedgerPage {
  protected describe() {
    return this.ledger({
      name: 'ledger2',
      title: 'Ledger2',
      file: 'ledger-by-periods',
      period: new ReportChoice('Period', ['By-Document', 'By-Day', 'By-Month'], { value: 2, width: 150 }),
      showDocument: (id, line) => this.views.showDocument(id, line),
    });
  }
}
