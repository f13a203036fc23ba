/*
 * Loads the ledger lines that `scope` describes, shows them in a report grid, and prints or
 * exports the same selection. The getters `books` and `asked` build the common part of each
 * request from the inputs, so the screen, the printout and the workbook mean the same account,
 * project and documents. Loading starts in `ngOnInit`, when the required inputs are set. Printing
 * and exporting also pass on the grid's current options and share the `loading` flag.
 */
import { Component, DestroyRef, EventEmitter, inject, Input, type OnInit, Output, ViewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { PrintSettingService } from '@app/printing/tables/print-setting.service';
import { ReportColumns } from '@app/reports/frame/report-columns';
import { ReportGridComponent } from '@app/reports/frame/report-grid.component';
import { ExportService } from '@core/api/export.service';
import { PrintService } from '@core/api/print.service';
import { ReportService } from '@core/api/report.service';
import { deliver } from '@core/deliver';
import { LocalDatePipe } from '@core/localization/pipes';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import { LedgerTransaction } from '@core/models/ledger-transaction';
import { UiHelperService } from '@core/ui-helper.service';
import type { Column } from '@kit/types';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { LoadingComponent } from '@shared/loading.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { FactComponent } from '@shared/records/fact.component';
import { FieldsComponent } from '@shared/records/fields.component';
import { ItemsViewService, type TransactionsScope } from '@shared/records/items-view.service';

/** A view of the lines of one account over a period, with their running balance. */
@Component({
  selector: 'app-transactions-view',
  imports: [
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    FactComponent,
    FieldsComponent,
    LoadingComponent,
    LocalDatePipe,
    ReportGridComponent,
  ],
  templateUrl: './transactions-view.component.html',
  styles: `
    .page {
      display: flex;
      flex-direction: column;
      height: 100%;
    }
  `,
})
export class TransactionsViewComponent implements OnInit {
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input({ required: true }) scope!: TransactionsScope;
  @Output() readonly closeClick = new EventEmitter<void>();

  /**
   * Null until the answer arrives, which tells waiting apart from an account without lines.
   */
  protected dataSource: LedgerTransaction[] | null = null;
  protected gridColumns: Column<LedgerTransaction>[] = [];
  protected loading = false;
  /**
   * Undefined until the grid has been rendered, hence the `?.` wherever its options are read.
   */
  @ViewChild(ReportGridComponent) private readonly grid?: ReportGridComponent;
  private readonly views = inject(ItemsViewService);
  /**
   * Sorting is off because a running balance makes sense only in the order in which it was added
   * up.
   */
  protected readonly settings = { stateKey: 'grid-transactions-v1', allowSort: false };
  private readonly reportService = inject(ReportService);
  private readonly printService = inject(PrintService);
  private readonly exportService = inject(ExportService);
  private readonly printSettings = inject(PrintSettingService);
  private readonly mobile = inject(UiHelperService).isMobileVersion();
  private readonly destroyRef = inject(DestroyRef);

  /** The lines come from the year's first day on, for those before the period make its beginning balance. */
  ngOnInit(): void {
    const { start, suppressBeginningBalance } = this.scope;
    const column = new ReportColumns<LedgerTransaction>(this.businessUser.business, this.financialYear);
    this.gridColumns = column.ledger((id, line) => this.views.showDocument(id, line));
    // `start` stands after the spread and so replaces the period's own. For a year from 1 January
    // and a period from 1 April, the request asks from 1 January, and `since` below is then given
    // 1 April.
    this.reportService
      .getTransactions(...this.books, { ...this.asked, start: this.financialYear.startDate })
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe({
        // The flag is negated for `since`, so a scope that leaves it unset passes true.
        next: (all) => (this.dataSource = LedgerTransaction.since(all, start, !suppressBeginningBalance)),
        // Without lines there is nothing to show, so a failed request asks the host to close the
        // view.
        error: () => this.closeClick.emit(),
      });
  }

  /**
   * Asks for the print settings first and sends the request only when they are given. Unlike the
   * load above, it keeps the period's own start and passes `suppressBeginningBalance` along with
   * it.
   */
  protected print(pdf: boolean): void {
    const { suppressBeginningBalance } = this.scope;
    // The grid's options are read at the click, before the settings open, so later changes to the
    // grid don't reach this printout.
    const asked = { ...this.asked, suppressBeginningBalance, gridOptions: this.grid?.gridOptions };
    this.printSettings.show('ledger', null, pdf).subscribe((tableSetting) =>
      deliver(this.printService.ledger(...this.books, { ...asked, tableSetting }), {
        target: pdf || this.mobile ? 'pdf' : 'print',
        name: 'ledger.pdf',
        loading: (on) => (this.loading = on),
      }),
    );
  }

  /**
   * Needs no settings, so the request goes out at once, with the grid's options as they are at the
   * click.
   */
  protected excel(): void {
    const asked = { ...this.asked, gridOptions: this.grid?.gridOptions };
    const request = this.exportService.ledger(...this.books, asked);
    deliver(request, { name: 'ledger.xlsx', loading: (on) => (this.loading = on) });
  }

  /**
   * `as const` makes this a tuple; TypeScript would refuse to spread an ordinary array into the
   * first two parameters of the service calls.
   */
  private get books() {
    return [this.businessUser.business, this.financialYear] as const;
  }

  /** The members that say which lines are meant. */
  private get asked() {
    // Each read builds a new object, so callers can spread it and override members, as `ngOnInit`
    // does with `start`. A missing project or sub-account is sent as id 0, while `account` must be
    // present.
    const { start, end, project, account, alone, subAccount, documentRange } = this.scope;
    return {
      start,
      end,
      projectId: project?.id ?? 0,
      accountId: account.id,
      alone,
      detailId: subAccount?.id ?? 0,
      includeOpeningDocument: this.scope.openingDocuments,
      includeClosingDocument: this.scope.closingDocuments,
      afterClosingTemporaryAccounts: this.scope.afterClosing,
      documentRange,
    };
  }
}
