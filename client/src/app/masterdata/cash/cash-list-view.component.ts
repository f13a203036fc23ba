/*
 * Draws a cash desk with the shared holder view alone, adding no content of its own.
 */
import { Component, Input } from '@angular/core';
import { Permission } from '@common/permission';
import { Cash } from '@core/models/cash';
import { PageUrl } from '@core/page-url';
import { HolderListView, type HolderListViewConfig } from '../holder/holder-list-view';
import { HolderListViewComponent } from '../holder/holder-list-view.component';

/** One cash desk in a list. */
@Component({
  selector: 'app-cash-list-view',
  imports: [HolderListViewComponent],
  template: `<app-holder-list-view [view]="this" [holder]="cash" />`,
})
export class CashListViewComponent extends HolderListView {
  /**
   * An empty desk stands in until the input is set, so the shared view has a holder from the
   * start.
   */
  @Input() cash = new Cash();
  /**
   * A constant is enough here, for the picture doesn't depend on the desk.
   */
  readonly picture = 'bdata/other/cash.jpg';
  readonly config: HolderListViewConfig = {
    panelClass: 'cash-list-view-panel',
    reportPermission: Permission.Reports_52,
    reportText: 'Cash-Transactions',
    reportUrl: PageUrl.RptCashTransactions,
  };
}
