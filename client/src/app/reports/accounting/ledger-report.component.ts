/*
 * Shows the lines of an account that the user picks or the address names. `prepare` takes the
 * account, sub-account, project and dates from the address; `key` turns the choice into `shown`,
 * from which reading, printing and export take their ids. The read covers the whole year and names
 * no project, and `rows` cuts the answer down to the chosen dates and project. Another account,
 * sub-account or document range changes the key.
 */
import { Component, inject } from '@angular/core';
import { AccountSelectComponent } from '@app/documents/account/account-select.component';
import { DetailSelectComponent } from '@app/documents/account/detail-select.component';
import { DetailType } from '@common/enums';
import { fromWireDate } from '@common/wire-date';
import { AccountService } from '@core/api/account.service';
import { BankService } from '@core/api/bank.service';
import { CashService } from '@core/api/cash.service';
import { ContactService } from '@core/api/contact.service';
import { PettyCashService } from '@core/api/petty-cash.service';
import { ProductService } from '@core/api/product.service';
import { ProjectService } from '@core/api/project.service';
import type { Account } from '@core/models/account';
import { allDocuments } from '@core/models/document-range';
import { LedgerTransaction } from '@core/models/ledger-transaction';
import { Project } from '@core/models/project';
import type { Detail } from '@core/models/transaction-line';
import { EMPTY, merge, type Observable, switchMap, tap, toArray } from 'rxjs';
import { type ReportConfig, ReportPage } from '../frame/report-page';
import { ReportComponent } from '../frame/report.component';

/**
 * The lines of one account, or of one of its sub-accounts. The year's lines are read once; other dates or projects cost
 * no call.
 */
@Component({
  selector: 'app-ledger-report',
  imports: [AccountSelectComponent, DetailSelectComponent, ReportComponent],
  template: `
    <app-report [page]="this">
      <ng-template #filters>
        <app-account-select
          label="Account"
          allowSelectAllAccounts
          showClearButton
          style="--width: 280px"
          [businessUser]="businessUser"
          [financialYear]="financialYear"
          [disabled]="loading"
          [value]="account"
          (valueChange)="account = $event; updateReport()"
        />
        <app-detail-select
          label="Sub-Account"
          anyContact
          showClearButton
          style="--width: 260px"
          [businessUser]="businessUser"
          [financialYear]="financialYear"
          [account]="account"
          [disabled]="loading"
          [value]="detail"
          (valueChange)="details.set(account!.detailType, $event); updateReport()"
        />
      </ng-template>
    </app-report>
  `,
})
export class LedgerReportComponent extends ReportPage<LedgerTransaction> {
  protected account: Account | null = null;
  /** The chosen sub-account of each kind, which stays while other accounts are looked at. */
  protected readonly details = new Map<DetailType, Detail | null>();
  private readonly accountService = inject(AccountService);
  private readonly projectService = inject(ProjectService);
  private readonly detailServices = new Map([
    [DetailType.Contact, inject(ContactService)],
    [DetailType.Bank, inject(BankService)],
    [DetailType.Cash, inject(CashService)],
    [DetailType.PettyCash, inject(PettyCashService)],
    [DetailType.Product, inject(ProductService)],
  ] as [DetailType, { get(...record: Parameters<BankService['get']>): Observable<Detail> }][]);
  private readonly suppressBeginningBalance = !!this.query('sbb');
  /** The accounts whose lines are shown: they stay when the account is cleared. */
  private shown: { accountId: number; detailId: number } | null = null;

  /**
   * Looked up by the account's kind. A contact chosen on one account comes back with the next
   * account of that kind, and isn't applied to a bank account.
   */
  protected get detail(): Detail | null {
    return (this.account && this.details.get(this.account.detailType)) ?? null;
  }

  /**
   * The lines may stay on the screen after the account is cleared, but printing needs a chosen
   * one.
   */
  override get printable(): boolean {
    return super.printable && !!this.account;
  }

  protected describe(): ReportConfig<LedgerTransaction, LedgerTransaction[]> {
    const { financialYear: year, suppressBeginningBalance } = this;
    // Needs `shown`, so it may run only after `key` has set it. The ids are spread last and win
    // over fields of the same name.
    const asked = () => ({ ...allDocuments, ...this.range, ...this.shown! });
    return {
      title: 'Ledger',
      filters: ['dates', 'own', 'documents', 'project'],
      balances: true,
      own: ['account', 'details'],
      prepare: () => this.loadParams(),
      key: () => {
        // `shown` changes only when there is an account. If account 5 is cleared, `shown` still
        // names 5 and the key stays equal; before the first choice it's null.
        if (this.account) this.shown = { accountId: this.account.id, detailId: this.detail?.id ?? 0 };
        return this.shown && [this.shown, this.documentRange];
      },
      choose: 'Choose-An-Account',
      // The year's dates and project 0 replace those in `asked()`. That is why the key can leave
      // out dates and project: were the chosen ones sent, each change would need another read.
      read: () =>
        this.reportService.getTransactions(...this.books, {
          ...asked(),
          start: year.startDate,
          end: year.endDate,
          projectId: 0,
        }),
      rows: (all) => LedgerTransaction.within(all, this.start, this.end, this.projectId, !suppressBeginningBalance),
      columns: () => this.column.ledger((id, line) => this.views.showDocument(id, line)),
      grid: { stateKey: 'grid-ledger-v1', allowSort: false },
      file: 'ledger',
      tableId: 'ledger',
      print: (tableSetting, gridOptions) =>
        this.printService.ledger(...this.books, { ...asked(), suppressBeginningBalance, gridOptions, tableSetting }),
      excel: (gridOptions) => this.exportService.ledger(...this.books, { ...asked(), gridOptions }),
    };
  }

  /**
   * Reads the address. It may name the dates ("s", "e", as 2026-03-21), the account ("aid"), a sub-account ("did") and
   * a project ("pid").
   */
  private loadParams(): Observable<unknown> {
    const { business, financialYear: year } = this;
    const [accountId, detailId, projectId] = ['aid', 'did', 'pid'].map((name) => this.idInQuery(name));
    // Dates that the address doesn't name stay as the page had them.
    this.start = fromWireDate(this.query('s')) ?? this.start;
    this.end = fromWireDate(this.query('e')) ?? this.end;
    // A negative id isn't looked up on the server: a project with the id -1 is made on the spot,
    // whichever negative number was given.
    if (projectId < 0) this.project = new Project({ id: -1 });

    const detailOf = (account: Account) => {
      this.account = account;
      // Without a sub-account in the address, or a service for the account's kind, there is no
      // second call.
      const service = detailId ? this.detailServices.get(account.detailType) : null;
      return (
        service?.get(business, year, detailId).pipe(tap((one) => this.details.set(account.detailType, one))) ?? EMPTY
      );
    };
    // The sub-account waits for its account, since the account's kind decides which service to
    // ask; the project is read alongside.
    const named: Observable<unknown>[] = [
      accountId ? this.accountService.get(business, year, accountId).pipe(switchMap(detailOf)) : EMPTY,
      projectId > 0
        ? this.projectService.get(business, year, projectId).pipe(tap((one) => (this.project = one)))
        : EMPTY,
    ];
    // toArray gives one value when all is done, even an empty list if the address names nothing.
    // forkJoin wouldn't do: with an EMPTY among its sources it completes without a value.
    return merge(...named).pipe(toArray());
  }
}
