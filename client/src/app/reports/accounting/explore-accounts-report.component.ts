/*
 * Lets the user walk down a tree of accounts out of one trial balance. `read` asks without naming
 * an account; `level` then picks the rows under `accountId` and rebuilds the path in `navigation`.
 * A click on a row or on the path ends either in `show`, which changes `accountId` and asks for an
 * update, or in `showTransactions`, which leads to the lines. At the top, `accountId` is 0.
 */
import { Component, ViewChild } from '@angular/core';
import { accountsBelow } from '@common/reports/account-balance';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { Account } from '@core/models/account';
import { AccountBalanceRow } from '@core/models/account-balance';
import { beforeClosing } from '@core/models/document-range';
import { type ReportConfig, ReportPage } from '../frame/report-page';
import { ReportComponent } from '../frame/report.component';

/** Shows the chart of accounts level by level, from one answer. The address may name the "account" to begin below. */
@Component({
  selector: 'app-explore-accounts-report',
  imports: [LocalDigitsPipe, ReportComponent, TranslatePipe],
  template: `
    <app-report [page]="this">
      <ng-template #above>
        <nav [attr.aria-label]="'Accounts' | translate">
          <button type="button" [attr.aria-current]="!navigation.length || null" (click)="show(null)">
            {{ 'Accounts' | translate }}
          </button>
          @for (account of navigation; track account.id) {
            <span aria-hidden="true">:</span>
            <button type="button" [attr.aria-current]="$last || null" (click)="show(account)">
              {{ account.name | localDigits }}
            </button>
          }
        </nav>
      </ng-template>
    </app-report>
  `,
  styles: `
    nav {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      padding-inline: var(--lg-gap);
      border-bottom: 1px solid var(--lg-line);
      color: var(--lg-ink-3);
    }
    button {
      padding: var(--lg-gap);
      color: var(--lg-accent);
    }
    [aria-current] {
      color: var(--lg-ink);
      font-weight: 600;
    }
  `,
})
export class ExploreAccountsReportComponent extends ReportPage<AccountBalanceRow> {
  /** The accounts from the top down to the one whose accounts are listed. */
  protected navigation: Account[] = [];
  @ViewChild(ReportComponent) private readonly report!: ReportComponent;
  private accountId = this.idInQuery('account');

  protected describe(): ReportConfig<AccountBalanceRow, AccountBalanceRow[]> {
    const { column } = this;
    const total = { total: true };
    const asked = () => ({ ...beforeClosing, ...this.range });
    // Built anew at each call, since accountId changes as the user walks the tree. The read does
    // without it, but print and export must name the account, for it tells which level is on the
    // screen.
    const file = () => [...this.books, 'exploreAccounts', { ...asked(), accountId: this.accountId }] as const;
    return {
      title: 'Explore-Accounts',
      filters: ['dates', 'documents', 'project'],
      balances: true,
      read: () => this.reportService.getTrialBalance(...this.books, asked()),
      rows: (all) => this.level(all),
      columns: () => [
        column.link('account.name', 'Account', { open: ({ account }) => this.open(account) }),
        column.band('Turn-Over', [column.debit('debit', total), column.credit('credit', total)]),
        column.band('Balance', [column.debit('debitBalance', total), column.credit('creditBalance', total)]),
        column.details(({ account }) => this.showTransactions(account)),
      ],
      grid: { stateKey: 'grid-explore-accounts' },
      file: 'explore-accounts',
      tableId: 'exploreAccounts',
      print: (tableSetting, gridOptions) => this.printService.report(...file(), gridOptions, tableSetting),
      excel: (gridOptions) => this.exportService.report(...file(), gridOptions),
    };
  }

  /** Shows the accounts below one, or its lines where it has none. */
  protected show(account: Account | null): void {
    // An account with nothing below would give an empty level, so its lines are shown and
    // accountId stays as it was.
    if (account && !this.hasAccountsBelow(account.id)) return this.showTransactions(account);
    this.accountId = account?.id ?? 0;
    // What has found an account doesn't fit those below it.
    this.report.clearFilters();
    this.updateReport();
  }

  /** Opens a row. */
  private open(account: Account): void {
    // The level may hold a row for the very account it belongs to. Passing that one to `show`
    // would only bring the same level again, so its lines are opened instead.
    if (account.id === this.accountId) this.showTransactions(account);
    else this.show(account);
  }

  /**
   * Searches the whole answer, not the level shown. Before an answer is there, no account counts
   * as having others below it.
   */
  private hasAccountsBelow(id: number): boolean {
    return !!this.allData?.some(({ account }) => account.parentId === id);
  }

  /**
   * Moves accountId up to the parent if nothing lies below it, and to 0 if the account isn't in
   * the answer. hasAccountsBelow looks in allData, so that must already be set when this runs.
   */
  private level(all: AccountBalanceRow[]): AccountBalanceRow[] {
    const find = (id: number) => all.find(({ account }) => account.id === id)?.account;
    // The address may name an account that has none below it, or is gone.
    if (!this.hasAccountsBelow(this.accountId)) this.accountId = find(this.accountId)?.parentId ?? 0;
    this.navigation = [];
    // Climbs from the account to the top and puts each parent in front. With 11 under 1 and
    // accountId 11, it adds 11, then 1 before it, and ends when no account has the parent's id:
    // the path is 1, 11.
    for (let up = find(this.accountId); up; up = find(up.parentId)) this.navigation.unshift(up);
    return accountsBelow(all, this.accountId).map((row) => new AccountBalanceRow(row));
  }

  /** The row of the account whose level is shown stands for what was booked on the account itself. */
  private showTransactions(account: Account): void {
    const alone = account.id === this.accountId;
    const scope = [this.businessUser, this.financialYear, this.start, this.end, account, this.project] as const;
    this.views.showTransactions(...scope, null, false, true, false, false, this.documentRange, alone);
  }
}
