import { Component, DestroyRef, EventEmitter, inject, Input, type OnInit, Output } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { PrintSettingService } from '@app/printing/tables/print-setting.service';
import { TransactionType } from '@common/enums';
import { ExportService } from '@core/api/export.service';
import { PrintService } from '@core/api/print.service';
import { ReportService } from '@core/api/report.service';
import { deliver } from '@core/deliver';
import { LocalCurrencyPipe, LocalDatePipe, LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import { LedgerTransaction } from '@core/models/ledger-transaction';
import { UiHelperService } from '@core/ui-helper.service';
import { Utils } from '@core/utils';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { type GridOptions, GridSettingsDirective } from '@kit/grid/grid-settings.directive';
import { GridComponent } from '@kit/grid/grid.component';
import type { Column } from '@kit/types';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { LoadingComponent } from '@shared/loading.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { FactComponent } from '@shared/records/fact.component';
import { FieldsComponent } from '@shared/records/fields.component';
import { ItemsViewService, type TransactionsScope } from '@shared/records/items-view.service';
import { RecordLinkComponent } from '@shared/records/record-link.component';

/** The lines of one account over a period, with their running balance. */
@Component({
  selector: 'app-transactions-view',
  imports: [
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    CellTemplateDirective,
    FactComponent,
    FieldsComponent,
    GridComponent,
    GridSettingsDirective,
    LoadingComponent,
    LocalCurrencyPipe,
    LocalDatePipe,
    LocalDigitsPipe,
    RecordLinkComponent,
    TranslatePipe,
  ],
  templateUrl: './transactions-view.component.html',
  styles: `
    .page {
      display: flex;
      flex-direction: column;
      height: 100%;
    }
    lg-grid {
      flex: 1;
      min-height: 0;
    }
    .parent {
      color: var(--lg-ink-3);
    }
    .debit {
      color: var(--lg-debit);
    }
    .credit {
      color: var(--lg-credit);
    }
    .foreign {
      font-size: var(--lg-small);
    }
    b {
      font-weight: 600;
    }
  `,
})
export class TransactionsViewComponent implements OnInit {
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input({ required: true }) scope!: TransactionsScope;
  @Output() readonly closeClick = new EventEmitter<void>();

  protected dataSource: LedgerTransaction[] | null = null;
  protected gridColumns: Column<LedgerTransaction>[] = [];
  protected loading = false;
  protected readonly transactionType = TransactionType;
  protected readonly views = inject(ItemsViewService);
  protected readonly settings: Partial<GridOptions> = {
    stateKey: 'grid-transactions-v1',
    showPager: true,
    pageSize: 15,
    allowSort: false,
    summaries: [
      { column: 'debit', type: 'sum' },
      { column: 'credit', type: 'sum' },
    ],
  };
  private readonly reportService = inject(ReportService);
  private readonly printService = inject(PrintService);
  private readonly exportService = inject(ExportService);
  private readonly printSettings = inject(PrintSettingService);
  private readonly mobile = inject(UiHelperService).isMobileVersion();
  private readonly destroyRef = inject(DestroyRef);

  /** The lines come from the year's first day on, for those before the period make its beginning balance. */
  ngOnInit(): void {
    const { start, suppressBeginningBalance } = this.scope;
    this.gridColumns = this.columns();
    this.reportService
      .getTransactions(...this.lines(this.financialYear.startDate), ...this.documents)
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe({
        next: (all) => (this.dataSource = LedgerTransaction.since(all, start, !suppressBeginningBalance)),
        error: () => this.closeClick.emit(),
      });
  }

  protected print(pdf: boolean): void {
    const { suppressBeginningBalance } = this.scope;
    this.printSettings.show('ledger').subscribe((setting) =>
      deliver(this.printService.ledger(...this.lines(), suppressBeginningBalance, setting, ...this.documents), {
        target: pdf || this.mobile ? 'pdf' : 'print',
        name: 'ledger.pdf',
        loading: (on) => (this.loading = on),
      }),
    );
  }

  protected excel(): void {
    const request = this.exportService.ledger(...this.lines(), ...this.documents);
    deliver(request, { name: 'ledger.xlsx', loading: (on) => (this.loading = on) });
  }

  /** Which lines are meant, as the read, the print and the export take it. */
  private lines(start = this.scope.start) {
    const { end, project, account, subAccount } = this.scope;
    const { business } = this.businessUser;
    return [business, this.financialYear, start, end, project?.id ?? 0, account.id, subAccount?.id ?? 0] as const;
  }

  private get documents() {
    const { openingDocuments, closingDocuments, afterClosing, documentRange } = this.scope;
    return [openingDocuments, closingDocuments, afterClosing, documentRange] as const;
  }

  private columns(): Column<LedgerTransaction>[] {
    const { business } = this.businessUser;
    const plain = { allowHeaderFiltering: false };
    const amount: Column = { ...plain, dataType: 'number', width: 140, format: Utils.getGridCurrencyFormat(business) };
    return [
      {
        dataField: 'document.dateTime',
        caption: 'Date',
        dataType: 'date',
        width: 120,
        headerFilter: Utils.createDateHeaderFilter(business, this.financialYear),
        calculateFilterExpression: Utils.calcDateHeaderFilter('document.dateTime'),
      },
      {
        ...plain,
        dataField: 'document.number',
        caption: 'Document-Title',
        dataType: 'number',
        format: '#',
        width: 76,
        cellTemplate: 'number',
      },
      { dataField: 'name', caption: 'Account', width: 190, cellTemplate: 'account' },
      { dataField: 'detail', caption: 'Sub-Account', width: 160 },
      { ...plain, dataField: 'description', caption: 'Description', minWidth: 150 },
      { ...amount, dataField: 'debit', caption: 'Debit', cellTemplate: 'side' },
      { ...amount, dataField: 'credit', caption: 'Credit', cellTemplate: 'side' },
      { ...amount, dataField: 'balance', caption: 'Balance', cellTemplate: 'balance' },
      {
        ...plain,
        dataField: 'balanceType',
        caption: 'Balance-Type',
        width: 64,
        allowFiltering: false,
        cellTemplate: 'balanceType',
      },
    ];
  }
}
