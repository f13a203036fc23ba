/*
 * Draws a bank account through the frame shared by holders and adds a line with branch and account
 * number. The line is left out when both are empty, and the dot stands only between two values:
 * branch "Central" and number 123 give "Central · (123)", the number alone "(123)".
 */
import { Component, Input } from '@angular/core';
import { Permission } from '@common/permission';
import { LocalDigitsPipe } from '@core/localization/pipes';
import { Bank } from '@core/models/bank';
import { PageUrl } from '@core/page-url';
import { HolderListView, type HolderListViewConfig } from '../holder/holder-list-view';
import { HolderListViewComponent } from '../holder/holder-list-view.component';
import { bankPicture } from './bank-picture';

/** One bank account in a list. */
@Component({
  selector: 'app-bank-list-view',
  imports: [HolderListViewComponent, LocalDigitsPipe],
  template: `
    <app-holder-list-view [view]="this" [holder]="bank">
      @if (bank.branch || bank.accountNumber) {
        <div>
          {{ bank.branch | localDigits }}
          @if (bank.branch && bank.accountNumber) {
            ·
          }
          @if (bank.accountNumber) {
            <bdi dir="ltr">({{ bank.accountNumber | localDigits }})</bdi>
          }
        </div>
      }
    </app-holder-list-view>
  `,
  styles: `
    /* The number goes to the next line as a whole. */
    bdi {
      display: inline-block;
    }
  `,
})
export class BankListViewComponent extends HolderListView {
  /**
   * Begins as an empty bank, so that the template and `picture` have an object to read before the
   * input is set.
   */
  @Input() bank = new Bank();
  readonly config: HolderListViewConfig = {
    panelClass: 'bank-list-view-panel',
    reportPermission: Permission.Reports_51,
    reportText: 'Bank-Transactions',
    reportUrl: PageUrl.RptBankTransactions,
  };

  /**
   * A getter, because the bank arrives after construction: a plain field would keep the picture of
   * the empty one.
   */
  get picture(): string {
    return bankPicture(this.bank);
  }
}
