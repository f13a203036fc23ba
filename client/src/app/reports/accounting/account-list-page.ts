import { Directive } from '@angular/core';
import type { SubAccountBalance } from '@common/reports/account-balance';
import { type Observable, of, switchMap, tap } from 'rxjs';
import { type ReportConfig, ReportPage } from '../frame/report-page';

export type AccountEntry = Pick<SubAccountBalance, 'account'> & Partial<SubAccountBalance>;

/** The base of reports with a list of accounts beside the lines of the chosen one; `app-account-list` draws both. */
@Directive()
export abstract class AccountListPage<Row, Line> extends ReportPage<Row, Line[]> {
  accounts: AccountEntry[] = [];
  /** The accounts that are to be printed together, where the list has boxes. They outlive a new filter, too. */
  ticked: AccountEntry[] = [];
  protected accountId = 0;
  private listed = '';

  /** The chosen account. The choice outlives a new filter, as long as the list still has the account. */
  get selectedAccount(): AccountEntry | null {
    return this.accounts.find(({ account }) => account.id === this.accountId) ?? null;
  }

  override get printable(): boolean {
    return super.printable && (!!this.selectedAccount || this.ticked.length > 0);
  }

  showLedger({ account }: AccountEntry): void {
    this.accountId = account.id;
    this.updateReport();
  }

  /**
   * Describes both reads. `filter` is what they depend on, or null while nothing can be read; the list is read only
   * when it changes.
   */
  protected reads(
    filter: () => unknown,
    readAccounts: () => Observable<AccountEntry[]>,
    readLines: (accountId: number) => Observable<Line[]>,
  ): Pick<ReportConfig<Row, Line[]>, 'own' | 'key' | 'read'> {
    const list = (accounts: AccountEntry[], listed: string) => {
      if (listed === this.listed) return;
      const before = new Set(this.ticked.map(({ account }) => account.id));
      const ticked = accounts.filter(({ account }) => before.has(account.id));
      Object.assign(this, { accounts, listed, ticked });
    };
    return {
      own: ['accountId'],
      key: () => (filter() === null ? (list([], ''), null) : [filter(), this.accountId]),
      read: () => {
        const asked = JSON.stringify(filter());
        const accounts =
          asked === this.listed ? of(this.accounts) : readAccounts().pipe(tap((found) => list(found, asked)));
        return accounts.pipe(switchMap(() => (this.selectedAccount ? readLines(this.accountId) : of([]))));
      },
    };
  }
}
