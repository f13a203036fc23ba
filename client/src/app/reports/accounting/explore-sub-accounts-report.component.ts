/*
 * Shows one sub-account at a time: the accounts on which it has balances, and its lines on the
 * account chosen from that list. The kind decides what the select offers, the select sets
 * `detail`, and `accountId` narrows the lines. `reads`, from the base, gets a function that yields
 * null while no sub-account is chosen, one that reads the balances and one that reads the lines.
 * Changing the kind or the sub-account resets what depends on it.
 */
import { Component } from '@angular/core';
import { DetailSelectComponent } from '@app/documents/account/detail-select.component';
import { DetailType } from '@common/enums';
import { Account } from '@core/models/account';
import { beforeClosing } from '@core/models/document-range';
import { LedgerTransaction } from '@core/models/ledger-transaction';
import type { Detail } from '@core/models/transaction-line';
import { ReportChoice } from '../frame/report-choice';
import type { ReportConfig } from '../frame/report-page';
import { ReportComponent } from '../frame/report.component';
import { AccountListPage } from './account-list-page';
import { AccountListComponent } from './account-list.component';

/** Leads from a contact, product or holder to the accounts on which it stands, and to its lines on each. */
@Component({
  selector: 'app-explore-sub-accounts-report',
  imports: [AccountListComponent, DetailSelectComponent, ReportComponent],
  template: `
    <app-report [page]="this">
      <ng-template #filters>
        <app-detail-select
          label="Sub-Account"
          showClearButton
          style="--width: 300px"
          [businessUser]="businessUser"
          [financialYear]="financialYear"
          [account]="asking"
          [disabled]="loading"
          [value]="detail"
          (valueChange)="choose($event); updateReport()"
        />
      </ng-template>
      <ng-template #body><app-account-list [page]="this" /></ng-template>
    </app-report>
  `,
})
export class ExploreSubAccountsReportComponent extends AccountListPage<LedgerTransaction, LedgerTransaction> {
  protected detail: Detail | null = null;
  /** An account that asks for the chosen kind. It tells the select what to offer, so any such account will do. */
  protected asking = new Account({ detailType: DetailType.Contact });
  private readonly kind = new ReportChoice(
    'Type',
    [
      [DetailType.Contact, 'Contact'],
      [DetailType.Product, 'Product'],
      [DetailType.Bank, 'Bank'],
      [DetailType.Cash, 'Cash'],
      [DetailType.PettyCash, 'PettyCash'],
    ],
    {
      width: 140,
      // A sub-account of the old kind can't stay chosen under the new one. `asking` becomes a new
      // object instead of getting another detailType, for Angular compares inputs by reference and
      // the select would miss a change inside.
      changed: () => {
        this.asking = new Account({ detailType: this.kind.value });
        this.choose(null);
      },
    },
  );

  protected describe(): ReportConfig<LedgerTransaction, LedgerTransaction[]> {
    const { financialYear: year, kind } = this;
    // Reads detail unchecked, so it may run only when a sub-account is chosen. beforeClosing comes
    // after the period and wins where both have a field.
    const asked = () => ({
      ...this.period,
      ...beforeClosing,
      accountId: this.accountId,
      alone: true,
      detailId: this.detail!.id,
    });
    return {
      title: 'Explore-Sub-Accounts',
      filters: ['dates', kind, 'own', 'project'],
      balances: true,
      choose: 'Choose-A-Sub-Account',
      ...this.reads(
        () => this.detail && [this.detail.id, this.end, this.projectId],
        () =>
          this.reportService.subAccountBalances(...this.books, {
            ...this.period,
            detailType: kind.value,
            detailId: this.detail!.id,
          }),
        () => this.reportService.getTransactions(...this.books, { ...asked(), start: year.startDate }),
      ),
      own: ['detail', 'asking', 'accountId'],
      // The lines are read from the year's first day, whatever start is chosen, so `since` has the
      // earlier ones at hand. With a year from 1 January and a start of 1 March, those of January
      // and February are asked for too.
      rows: (all) => LedgerTransaction.since(all, this.start),
      // The lines don't name the account and the sub-account, for the list and the filter do.
      columns: () =>
        this.column
          .ledger((id, line) => this.views.showDocument(id, line))
          .filter(({ dataField }) => dataField !== 'name' && dataField !== 'detail'),
      grid: { stateKey: 'grid-transactions-v1', allowSort: false, allowFilter: false },
      file: 'sub-account',
      tableId: 'ledger',
      // Print and export take `asked()` as it is, without the year's start that the read puts over
      // it.
      print: (tableSetting) =>
        this.printService.ledger(...this.books, { ...asked(), suppressBeginningBalance: false, tableSetting }),
      excel: () => this.exportService.ledger(...this.books, asked()),
    };
  }

  /**
   * The chosen account comes from the list of the former sub-account, so it's given up; 0 means
   * that none is chosen.
   */
  protected choose(detail: Detail | null): void {
    this.detail = detail;
    this.accountId = 0;
  }
}
