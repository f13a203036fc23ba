/*
 * Draws the accounts as a list and the lines of the chosen one as a grid, and keeps no state of
 * its own. A tap goes to `showLedger` of the page, which stores the account's id and updates the
 * report; a change of the boxes goes to `tick`. The results come back through the page's
 * `accounts`, `ticked`, `selectedAccount` and `dataSource`. The list may report the ticks it was
 * just given, which `tick` ignores because the ids are equal.
 */
import { booleanAttribute, Component, Input } from '@angular/core';
import { TransactionType } from '@common/enums';
import { LocalCurrencyPipe, LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import { ListComponent } from '@kit/list/list.component';
import { WholeNumbersDirective } from '@kit/whole-numbers.directive';
import { ReportGridComponent } from '../frame/report-grid.component';
import type { AccountListPage } from './account-list-page';

/** The body of an `AccountListPage`: the accounts, and beside or below them the lines of the chosen one. */
@Component({
  selector: 'app-account-list',
  imports: [
    ListComponent,
    LocalCurrencyPipe,
    LocalDigitsPipe,
    ReportGridComponent,
    TranslatePipe,
    WholeNumbersDirective,
  ],
  template: `
    <lg-list
      label="Accounts"
      keyField="account.id"
      showSelectAll
      tickByBox
      [height]="page.mobile ? '36dvh' : '100%'"
      [dataSource]="page.accounts"
      [selection]="ticks ? 'multiple' : 'none'"
      [preselected]="page.ticked"
      [disabled]="page.loading"
      [emptyText]="(page.allData === null && page.config.choose) || 'Nothing-To-Display'"
      (itemTap)="page.showLedger($event.itemData)"
      (selectionChange)="page.tick($event)"
    >
      <ng-template let-entry>
        <div class="entry" [attr.aria-current]="entry === page.selectedAccount || null">
          <small class="lg-cut" [lgWholeNumbers]="entry.account.parentPath | localDigits"></small>
          {{ entry.account.name | localDigits }}
          @if (entry.balance !== undefined) {
            @let side = !entry.balance ? '' : entry.balanceType === debit ? 'Debit' : 'Credit';
            (
            <span [class]="side"
              >{{ entry.balance | localCurrency: { currency: page.business.currency } }} {{ side | translate }}</span
            >
            )
          }
        </div>
      </ng-template>
    </lg-list>
    <app-report-grid
      [label]="page.config.title"
      [dataSource]="page.dataSource"
      [columns]="page.gridColumns"
      [settings]="page.config.grid"
      [emptyText]="
        page.selectedAccount ? 'Nothing-To-Display' : page.ticked.length ? 'Choose-Ticked-Account' : 'Choose-An-Account'
      "
    />
  `,
  styles: `
    :host {
      display: grid;
      flex: 1;
      grid-template: minmax(0, 1fr) / clamp(220px, 24%, 33%) minmax(0, 1fr);
      min-height: 0;
    }
    lg-list {
      border-inline-end: 1px solid var(--lg-line-2);
    }
    :host-context(.app-mobile) {
      flex: none;
      grid-template: auto minmax(50dvh, auto) / minmax(0, 1fr);
      lg-list {
        border-inline-end: 0;
        border-bottom: 1px solid var(--lg-line-2);
      }
    }
    .entry {
      padding-block: 4px;
      font-weight: 500;
    }
    small {
      display: block;
      color: var(--lg-ink-3);
      font-size: var(--lg-small);
      font-weight: 400;
    }
    lg-list ::ng-deep .face:has([aria-current]) {
      background: var(--lg-selected);
    }
    [aria-current] {
      color: var(--lg-accent);
      font-weight: 600;
    }
    .Debit {
      color: var(--lg-debit);
    }
    .Credit {
      color: var(--lg-credit);
    }
  `,
})
export class AccountListComponent {
  /**
   * The types of row and line are left open, as the template only passes the rows and columns on
   * to the grid.
   */
  @Input({ required: true }) page!: AccountListPage<any, any>;
  /**
   * Whether the list has boxes. `booleanAttribute` lets the bare attribute `ticks` count as true,
   * though it arrives as an empty string.
   */
  @Input({ transform: booleanAttribute }) ticks = false;

  /**
   * A template reaches only members of its class, hence this copy of the enum value. A balance of
   * 0 gets no side, another one is Debit or else Credit, and an entry without a balance shows no
   * brackets. The side serves as CSS class and as translation key, so renaming it touches both.
   */
  protected readonly debit = TransactionType.Debit;
}
