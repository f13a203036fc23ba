/*
 * Fits a petty cash into the row shared by the money holders. The component hands itself over as
 * the view, so the shared row reads the inputs, the picture and the configuration from here.
 */
import { Component, Input } from '@angular/core';
import { Permission } from '@common/permission';
import { PettyCash } from '@core/models/petty-cash';
import { PageUrl } from '@core/page-url';
import { HolderListView, type HolderListViewConfig } from '../holder/holder-list-view';
import { HolderListViewComponent } from '../holder/holder-list-view.component';

/** One petty cash in a list. */
@Component({
  selector: 'app-petty-cash-list-view',
  imports: [HolderListViewComponent],
  template: `<app-holder-list-view [view]="this" [holder]="pettyCash" />`,
})
export class PettyCashListViewComponent extends HolderListView {
  /**
   * The empty record gives the row something to read until the input is set.
   */
  @Input() pettyCash = new PettyCash();
  /**
   * The same path as in the petty cash editor; change both together.
   */
  readonly picture = 'bdata/other/petty-cash.jpg';
  readonly config: HolderListViewConfig = {
    panelClass: 'petty-cash-list-view-panel',
    reportPermission: Permission.Reports_53,
    reportText: 'Petty-Cash-Transactions',
    reportUrl: PageUrl.RptPettyCashTransactions,
  };
}
