import { Directive } from '@angular/core';
import type { SubAccountBalance } from '@common/reports/account-balance';
import { type Observable, of, switchMap, tap } from 'rxjs';
import { type ReportConfig, ReportPage } from '../frame/report-page';

export type AccountEntry = Pick<SubAccountBalance, 'account'> & Partial<SubAccountBalance>;

const idsOf = (entries: AccountEntry[]) => entries.map(({ account }) => account.id);

/** The base of reports with a list of accounts beside the lines of the chosen one; `app-account-list` draws both. */
@Directive()
export abstract class AccountListPage<Row, Line> extends ReportPage<Row, Line[]> {
  accounts: AccountEntry[] = [];
  /** The accounts that are to be printed together, where the list has boxes. They outlive a new filter, too. */
  ticked: AccountEntry[] = [];
  protected accountId = 0;
  private listed = '';
  /** Whether the user has ticked all that were listed, and not only one. */
  private allTicked = false;
  /** The ids of ticked accounts that the list has under another filter only. */
  private absent = new Set<number>();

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
    return {
      own: ['accountId'],
      key: () => (filter() === null ? (this.list([], ''), null) : [filter(), this.accountId]),
      read: () => {
        const asked = JSON.stringify(filter());
        const accounts =
          asked === this.listed ? of(this.accounts) : readAccounts().pipe(tap((found) => this.list(found, asked)));
        return accounts.pipe(switchMap(() => (this.selectedAccount ? readLines(this.accountId) : of([]))));
      },
    };
  }

  /** Takes over what is ticked now. The list also tells what it was given. */
  tick(ticked: AccountEntry[]): void {
    if (String(idsOf(ticked)) === String(idsOf(this.ticked))) return;
    this.ticked = ticked;
    this.allTicked = ticked.length > 1 && ticked.length === this.accounts.length;
  }

  /** Lists other accounts. Where all were ticked, all are. */
  private list(accounts: AccountEntry[], listed: string): void {
    if (listed === this.listed) return;
    const absent = new Set([...this.absent, ...idsOf(this.ticked)]);
    const ticked = accounts.filter(({ account }) => absent.delete(account.id) || this.allTicked);
    Object.assign(this, { accounts, listed, ticked, absent });
  }
}
