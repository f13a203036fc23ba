import { Directive, inject, type OnInit, ViewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { PrintSettingService } from '@app/printing/tables/print-setting.service';
import { type CheckTab, checkTabs, openConditions } from '@common/checks';
import { CheckStatus, DocumentType, ReceiptKind } from '@common/enums';
import { joinFilters } from '@common/filter';
import { type ExportCondition, exportFilter, type ExportOptions } from '@common/list-export';
import { translator } from '@common/localization/translator';
import type { Permission } from '@common/permission';
import { receiptRights } from '@common/receipt-rights';
import { ExportService } from '@core/api/export.service';
import { PaymentService } from '@core/api/payment.service';
import { PrintService } from '@core/api/print.service';
import { DateHelper } from '@core/date-helper';
import { deliver } from '@core/deliver';
import type { HttpRequest } from '@core/http-request';
import type { Check } from '@core/models/check';
import type { Document } from '@core/models/document';
import type { Receipt } from '@core/models/receipt';
import { Questions } from '@core/questions';
import { recordName } from '@core/record-name';
import { runRequest } from '@core/run-request';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { SessionService } from '@core/session.service';
import { Today } from '@core/today';
import { UiHelperService } from '@core/ui-helper.service';
import { Utils } from '@core/utils';
import { dataSource, heldDataSource } from '@kit/data/data-source';
import { customStore } from '@kit/data/stores';
import type { MenuItem } from '@kit/layers/menu-item';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { clearErrors, notifyError } from '@kit/layers/notify';
import type { ArrayStore, Column } from '@kit/types';
import { ExchangeRatesService } from '@shared/currency-table/exchange-rates.service';
import { CallOutcome } from '@shared/object-list/call-outcome';
import { chosenBefore } from '@shared/object-list/list-memory';
import type { ObjectListConfig, SortColumn } from '@shared/object-list/object-list-config';
import type { HolderKind } from '../fields/holders';
import { StatementRow } from '../statement-row';
import type { CheckApi, ReceiptLink } from './check-api';
import { CheckListComponent } from './check-list.component';
import type { CheckStep } from './check-step';

/** A command for a cheque. It is offered in the states that it names, or in all if it names none. */
export interface CheckCommand extends Pick<MenuItem, 'text' | 'icon' | 'tone'> {
  permission: Permission;
  states?: CheckStatus[];
  /** The kinds of holder of which the member needs one to give it. */
  holders?: readonly HolderKind[];
  /** Whether it is also offered in a closed year, where nothing can be booked any more. */
  inClosedYear?: true;
  run(check: Check): void;
}

/** A column with a `status` stands only on the tab of that state. */
export type CheckColumn = Column<Check> & { status?: CheckStatus };

export interface CheckListConfig {
  paid: boolean;
  api: CheckApi;
  title: Message;
  stateKey: string;
  /** The name under which the print settings know the table. */
  tableId: string;
  /** The name of its PDF and its spreadsheet, without the ending. */
  fileName: string;
  columns: CheckColumn[];
  searchColumns: string[];
  sortColumns: SortColumn[];
  /** The steps by which these cheques move on. The steps back, and the views, are the same for all cheques. */
  steps: CheckCommand[];
  viewDocumentsPermission: Permission;
  deletePermission: Permission;
}

/** The year's cheques of one side, around `app-check-list`. They come once and are filtered and changed on the device. */
@Directive()
export abstract class CheckList implements OnInit {
  abstract readonly config: CheckListConfig;

  private readonly session = inject(SessionService);
  readonly businessUser = this.session.getCurrentBusinessUser().value!;
  readonly financialYear = this.session.getCurrentFinancialYear().value!;
  readonly business = this.businessUser.business;
  readonly mobile = inject(UiHelperService).isMobileVersion();
  protected readonly query = inject(ActivatedRoute).snapshot.queryParamMap;
  protected readonly messageBox = inject(MessageBoxService);
  private readonly exchangeRates = inject(ExchangeRatesService);
  private readonly questions = inject(Questions);
  private readonly paymentService = inject(PaymentService);
  private readonly printService = inject(PrintService);
  private readonly exportService = inject(ExportService);
  private readonly printSettingService = inject(PrintSettingService);
  private readonly selects = inject(SelectDataSourceBuilder);
  /** The row of a bank's statement by which a cheque was cleared, if the address hands one over. */
  protected readonly statement = inject(StatementRow);
  @ViewChild(CheckListComponent) private readonly view!: CheckListComponent;

  list!: ObjectListConfig<Check>;
  tabs: CheckTab[] = [];
  private readonly tabBefore = chosenBefore<number>(() => this.selectedTab);
  selectedTab = 0;
  /** The conditions of the last tab, which shows the cheques of a daily notice. */
  private due: ExportCondition[] = [];
  private dueDays = '';
  loading = false;
  /** The cheques that are chosen in the grid: one, or several for the average due date. */
  selectedChecks: Check[] = [];
  // What lies over the list; each member is null while it isn't open.
  actionSheetItems: MenuItem[] | null = null;
  step: CheckStep | null = null;
  checkDocuments: Document[] | null = null;
  checkReceipts: ReceiptLink[] | null = null;
  averageDueDateVisible = false;
  private readonly dataSource = heldDataSource(
    dataSource<Check>({
      store: customStore({ load: () => this.config.api.list2(this.business, this.financialYear).toPromise() }),
      paginate: true,
      pageSize: 20,
    }),
  );
  private readonly setLoading = (on: boolean) => (this.loading = on);
  private readonly outcome = new CallOutcome(
    (wasLost) => this.view.objectList.readAgain(wasLost),
    () => !!this.step,
  );

  constructor() {
    this.dataSource.onChange(() => this.leaveOvertakenStep());
    inject(Today)
      .turned.pipe(takeUntilDestroyed())
      .subscribe(() => this.dayTurned());
  }

  ngOnInit(): void {
    const { paid, title, stateKey, columns, searchColumns, sortColumns } = this.config;
    this.selects.resetCache();
    this.tabs = checkTabs(paid, DateHelper.today());
    this.openDueTab();
    this.selectedTab = this.tabBefore ?? this.selectedTab;
    this.dataSource.filter(this.tabs[this.selectedTab].filter);
    this.list = {
      title,
      stateKey,
      sortColumns,
      listSearchColumns: searchColumns,
      gridColumns: columns.map((column) => ({ ...column, available: this.shows(column), ...this.askedFilter(column) })),
      dataSource: this.dataSource,
      serverSide: false,
      listViewShowCommands: true,
      showAdd: false,
      showEdit: false,
      showDelete: false,
      showMore: false,
    };
  }

  /** By the new day other cheques are overdue. The days of a notice stay those that its tab names. */
  private dayTurned(): void {
    const tabs = checkTabs(this.config.paid, DateHelper.today());
    this.tabs = this.tabs.map((tab, place) => tabs[place] ?? tab);
    this.dataSource.filter(this.tabs[this.selectedTab].filter);
    this.view.objectList.reload();
  }

  /** The state of the cheques on the open tab, if they all have the same. */
  get tabStatus(): CheckStatus | undefined {
    return this.tabs[this.selectedTab].status;
  }

  tabSelected(tab: number): void {
    this.selectedTab = tab;
    const { grid } = this.view.objectList;
    for (const column of this.config.columns) {
      if (column.status !== undefined) grid?.columnOption(column.name!, 'available', this.shows(column));
    }
    grid?.clearSelection();
    this.dataSource.filter(this.tabs[tab].filter);
    this.view.objectList.reload();
  }

  /** The cheques that a daily notice has counted stand on a tab of their own, which prints know as its conditions. */
  private openDueTab(): void {
    const days = Utils.parseDueDays(this.query.get('date-range'));
    if (!days) return;
    this.dueDays = translator().translate('Period-x-To-y', ...days.map((day) => translator().formatDate(day)));
    this.due = [{ field: 'date', operation: 'between', value: days }, ...openConditions];
    this.selectedTab = this.tabs.push({ text: 'Filter', filter: exportFilter(this.due) }) - 1;
  }

  private shows({ status }: CheckColumn): boolean {
    return status === undefined || status === this.tabStatus;
  }

  /** Other pages lead here with the number of a cheque. */
  private askedFilter({ dataField }: Column): Partial<Column> {
    const number = this.query.get('n');
    return dataField === 'number' && number ? { filterValue: number } : {};
  }

  // ------------------------------------------------------------------------------------ Commands

  showCommands(check: Check): void {
    if (this.loading) return;
    this.actionSheetItems = this.commands()
      .filter(
        ({ states, permission, holders, inClosedYear }) =>
          (states?.includes(check.status) ?? true) &&
          (holders?.some((kind) => this.businessUser.hasAny(kind)) ?? true) &&
          (inClosedYear || !this.financialYear.closed) &&
          this.businessUser.hasPermission(permission),
      )
      .map(({ text, icon, tone, run }) => ({ text, icon, tone, action: () => run(check) }));
  }

  private commands(): CheckCommand[] {
    const { api, steps, viewDocumentsPermission, deletePermission } = this.config;
    const { business, financialYear: year } = this;
    return [
      ...steps,
      {
        text: 'Change-To-Normal',
        icon: 'revert',
        tone: 'default',
        permission: deletePermission,
        states: [CheckStatus.Deposited, CheckStatus.Cleared, CheckStatus.Refunded],
        run: ({ id }) =>
          this.messageBox.show({
            title: 'Change-To-Normal',
            text: 'Check-Delete-Documents-Confirm',
            type: 2,
            onYes: () => this.run(api.deleteDocuments(business, year, id), (check) => this.updateCheck(id, check)),
          }),
      },
      {
        text: 'View-Transactions',
        icon: 'accounting',
        permission: viewDocumentsPermission,
        inClosedYear: true,
        run: ({ id }) => this.run(api.getDocuments(business, year, id), (found) => (this.checkDocuments = found)),
      },
      {
        text: 'View-Receipts',
        icon: 'money',
        permission: viewDocumentsPermission,
        inClosedYear: true,
        run: ({ id }) => this.run(api.getReceipts(business, year, id), (found) => (this.checkReceipts = found)),
      },
      {
        text: 'Delete',
        icon: 'trash',
        tone: 'danger',
        permission: deletePermission,
        run: (check) =>
          this.questions.askDelete(
            [recordName(check, 'Bank-Check')],
            () => this.run(api.delete(business, year, check.id), () => this.updateCheck(check.id, null)),
            'Delete',
            check.sourceType === DocumentType.Opening ? 'Check-Delete-Are-You-Sure' : undefined,
          ),
      },
    ];
  }

  /** Opens a step with what is proposed for it. */
  protected ask(step: CheckStep, proposed: Partial<CheckStep> | null = null): void {
    Object.assign(step, proposed);
    this.step = step;
  }

  /** Opens a step with what the payment that spent the cheque proposes, if the member may see that payment. */
  protected askByPayment(step: CheckStep, propose: (payment: Receipt) => Partial<CheckStep>): void {
    const { business, financialYear: year } = this;
    this.run(this.config.api.getReceipts(business, year, step.check.id), (links) => {
      const link = links.find(({ isPayment }) => isPayment);
      const payment = link?.receipt;
      const rights = payment && receiptRights(ReceiptKind.Payment, payment.receiptType2, 'View');
      if (!payment || !this.businessUser.hasPermission(rights)) return this.ask(step);
      const key = year.keyOf(link!.year);
      this.run(this.paymentService.get(business, { key }, payment.id), (whole) => this.ask(step, propose(whole)));
    });
  }

  /** Closes a step with a cheque that somebody else has moved or deleted: it could only be refused again. */
  private leaveOvertakenStep(): void {
    if (!this.step || this.dataSource.isLoading()) return;
    const { check } = this.step;
    const { rows } = this.dataSource.store() as ArrayStore<Check>;
    const now = rows.find(({ id }) => id === check.id);
    if (now?.status === check.status) return;
    this.step = null;
    clearErrors();
    if (!now) return void notifyError('Check-Not-Found');
    const name = recordName(now, 'Bank-Check');
    notifyError(translator().translate('Check-Is-x-Now', name, translator().translate(now.titleOf(now.status))));
  }

  closeStep(): void {
    this.step = null;
    this.outcome.popupClosed();
  }

  /** Takes a step at the present rate of the cheque's currency. */
  takeStep(step: CheckStep): void {
    const { currency } = step.check;
    this.exchangeRates
      .ask(currency, { local: true, currency, currencyRate: 0 })
      .subscribe((rate) => !this.loading && this.sendStep(step, rate));
  }

  private sendStep(step: CheckStep, rate: number): void {
    this.run(step.send(step, rate), (check) => {
      this.step = null;
      this.updateCheck(check.id, check);
      if (check.status === CheckStatus.Cleared) this.statement.recorded();
    });
  }

  private updateCheck(id: number, check: Check | null): void {
    const { rows } = this.dataSource.store() as ArrayStore<Check>;
    const place = rows.findIndex((row) => row.id === id);
    if (place >= 0) rows.splice(place, 1, ...(check ? [check] : []));
    // The selects show the balances of holders and contacts, which the step has changed.
    this.selects.resetCache();
    this.view.objectList.grid?.clearSelection();
    this.view.objectList.refresh();
  }

  private run<T>(request: HttpRequest<T>, done: (answer: T) => void): void {
    runRequest(this.outcome.follow(request), this.setLoading, done);
  }

  // ------------------------------------------------------------------------------------ Files

  /** What the list shows, as the server's files are told it. */
  private get shown() {
    const { grid } = this.view.objectList;
    const gridOptions: ExportOptions = grid ? Utils.getGridLoadOptions(grid) : { filter: [], sort: [] };
    if (this.due.length > 0 && this.selectedTab === this.tabs.length - 1) {
      gridOptions.filter.unshift(...this.due);
      gridOptions.gridFilter = joinFilters(exportFilter(this.due), gridOptions.gridFilter);
      gridOptions.filteredBy = [this.dueDays, ...(gridOptions.filteredBy ?? [])];
    }
    return { tab: this.selectedTab, gridOptions, idList: [] };
  }

  print(target: 'print' | 'pdf'): void {
    const { paid, tableId, fileName } = this.config;
    const { shown } = this;
    this.printSettingService.show(tableId, null, target === 'pdf').subscribe((tableSetting) => {
      const print = this.printService[paid ? 'paidChecksList' : 'receivedChecksList'];
      const request = print(this.business, this.financialYear, { ...shown, tableSetting });
      deliver(request, { target, name: `${fileName}.pdf`, loading: this.setLoading });
    });
  }

  excel(): void {
    const { paid, fileName } = this.config;
    const sheet = this.exportService[paid ? 'paidChecks' : 'receivedChecks'];
    const request = sheet(this.business, this.financialYear, this.shown);
    deliver(request, { name: `${fileName}.xlsx`, loading: this.setLoading });
  }

  // ------------------------------------------------------------------------------------ Average due date

  /** While the average due date is on, several cheques can be chosen, and there are no other commands. */
  get showDueDateCommands(): boolean {
    return !!this.list.allowMultiSelect;
  }

  startAverageDueDate(): void {
    this.list.allowMultiSelect = true;
    // The row that the list has chosen by itself doesn't count as one that the user chooses.
    this.view.objectList.grid?.clearSelection();
    this.askForRows();
  }

  calculateAverageDueDate(): void {
    if (this.selectedChecks.length < 2) this.askForRows();
    else this.averageDueDateVisible = true;
  }

  endAverageDueDate(): void {
    this.list.allowMultiSelect = false;
    this.view.objectList.grid?.clearSelection();
  }

  private askForRows(): void {
    this.messageBox.show({ title: 'Information', text: 'First-Check-Rows2' });
  }
}
