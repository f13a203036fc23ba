/*
 * Reads the chart of accounts with its debit and credit figures and derives the rest from that one
 * answer: the tree or flat list, the view, the columns and their totals. Which documents count is
 * settled by the read and so belongs to `key`; columns, view and level merely reshape the rows
 * held in `allData`. `stages` translates the choice of documents for reading, printing, exporting
 * and opening transactions alike, and `total` serves both the columns and the check for unequal
 * sides.
 */
import { Component } from '@angular/core';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { accountViews, atLevel, highestAccounts, isInView } from '@common/reports/account-balance';
import { CurrencyHelper } from '@core/currency-helper';
import { AccountBalanceRow } from '@core/models/account-balance';
import { ReportChoice } from '../frame/report-choice';
import { type ReportConfig, ReportPage } from '../frame/report-page';
import { ReportComponent } from '../frame/report.component';
import { UnbalancedDocumentsComponent } from './unbalanced-documents.component';

/**
 * This spells out eight field names, among them `openingDebit`, `remainingCredit`, `debit` and
 * `creditBalance`, so that a misspelt one fails to compile.
 */
type Figure = `${'opening' | 'remaining'}${'Debit' | 'Credit'}` | `${'debit' | 'credit'}${'' | 'Balance'}`;

/**
 * These have to stay below `only`, because one number carries both meanings: 3 is the tree down to
 * level 3, 13 is level 3 by itself.
 */
const levels = [1, 2, 3, 4, 5, 6];
/** This is added to a level that stands for itself alone. */
const only = 10;

/** The trial balance: the chart of accounts with the amounts on each, in two to eight columns. */
@Component({
  selector: 'app-trial-balance-report',
  imports: [ReportComponent, UnbalancedDocumentsComponent],
  template: `
    <app-report [page]="this">
      <ng-template #above>
        @if (unbalanced) {
          <app-unbalanced-documents [page]="this" />
        }
      </ng-template>
    </app-report>
  `,
})
export class TrialBalanceReportComponent extends ReportPage<AccountBalanceRow> {
  private readonly columns = new ReportChoice(
    'Columns',
    [2, 4, 6, 8].map((count) => [count, madeText(`${count}`)]),
    { value: 4, width: 90, changed: () => this.createGridColumns() },
  );
  private readonly viewType = new ReportChoice('View', accountViews);
  /**
   * `stages` goes by the place of an entry, counted from 0, so the order here can't change without
   * it.
   */
  private readonly type = new ReportChoice('Which-Documents', [
    'All',
    'Exclude-Closing-Documents',
    'Exclude-Opening-Documents',
    'Exclude-Opening-Closing-Documents',
    'After-Closing-Temporary-Accounts',
  ]);
  /**
   * 'All' is 0, the plain levels are 1 to 6 by their place, and the single ones 11 to 16 by the
   * number given with them. For 0 the fallback is Infinity, which opens every account.
   */
  private readonly level = new ReportChoice(
    'Level',
    [
      'All',
      ...levels.map((level) => madeText(`${level}`)),
      ...levels.map((level): [number, Message] => [
        only + level,
        madeText(`${translator().translate('Only')} ${level}`),
      ]),
    ],
    { width: 120, changed: () => this.openDownTo(this.level.value || Infinity) },
  );

  protected describe(): ReportConfig<AccountBalanceRow, AccountBalanceRow[]> {
    const { columns, viewType, type, level } = this;
    const asked = () => ({
      ...this.range,
      ...this.stages,
      viewType: viewType.value,
      level: level.value,
      expanded: this.expanded,
    });
    return {
      title: 'Trial-Balance',
      filters: ['dates', 'documents', columns, viewType, type, level, 'project'],
      balances: true,
      // View, level and number of columns are missing here because `read` doesn't depend on them.
      key: () => [this.start, this.end, this.projectId, this.documentRange, type.value],
      read: () => this.reportService.getTrialBalance(...this.books, { ...this.range, ...this.stages }),
      // This opens levels 1 to 3, which brings level 4 into sight.
      answered: () => this.openDownTo(4),
      rows: (all) => (this.isFlat ? this.ofLevel(all) : all).filter((row) => isInView(this.viewType.value, row)),
      // The columns depend on the choice: 2 gives the turnover, 4 adds the balance, 6 the
      // beginning balance and 8 the opening balance.
      columns: () => [
        this.column.account('account.name', ({ account }) => account),
        ...(columns.value >= 8 ? [this.pair('Opening-Balance', 'openingDebit', 'openingCredit')] : []),
        ...(columns.value >= 6 ? [this.pair('Beginning-Balance', 'remainingDebit', 'remainingCredit')] : []),
        this.pair('Turn-Over', 'debit', 'credit'),
        ...(columns.value >= 4 ? [this.pair('Balance', 'debitBalance', 'creditBalance')] : []),
        this.column.details((row) => this.showTransactions(row)),
      ],
      grid: { key: 'account.id' },
      tree: { parentField: 'account.parentId' },
      file: 'trial-balance',
      tableId: () => `trialBalance-${columns.value}`,
      print: (tableSetting, gridOptions) =>
        this.printService.trialBalance(...this.books, {
          ...asked(),
          columns: columns.value,
          gridOptions,
          tableSetting,
        }),
      excel: (gridOptions) => this.exportService.trialBalance(...this.books, { ...asked(), gridOptions }),
    };
  }

  /**
   * Both totals are taken over the whole book, so neither the view nor a filter in the grid can
   * make the sides differ. Without an answer both are 0 and count as equal.
   */
  protected get unbalanced(): boolean {
    return this.total('debit') !== this.total('credit');
  }

  /**
   * Choices 0 to 3 stand for both kinds of document, opening alone, closing alone and neither.
   * Choice 4 also leaves out both, and sets the third flag.
   */
  private get stages() {
    const { value } = this.type;
    return {
      includeClosingDocument: value === 0 || value === 2,
      includeOpeningDocument: value <= 1,
      afterClosingTemporaryAccounts: value === 4,
    };
  }

  /**
   * Opening the accounts above a level brings that level into sight: 3 opens levels 1 and 2. The
   * list of open rows is replaced, not extended.
   */
  private openDownTo(level: number): void {
    this.expanded = (this.allData ?? [])
      .filter(({ account }) => account.level < level)
      .map(({ account }) => account.id);
  }

  private get isFlat(): boolean {
    return this.level.value > only;
  }

  /** One level alone makes a flat list, in which no row stands below another. */
  private ofLevel(all: AccountBalanceRow[]): AccountBalanceRow[] {
    // The rows are copied because those in `allData` must keep their `parentId` for the tree,
    // should another level be chosen.
    return atLevel(all, this.level.value - only).map(
      (row) => new AccountBalanceRow({ ...row, account: { ...row.account, parentId: 0 } }),
    );
  }

  /** The sum of a figure over some of the rows, or over the whole book, whatever the view leaves out. */
  private total(figure: Figure, some?: AccountBalanceRow[]): number {
    const all = this.allData ?? [];
    // In the tree an account's figures include those of the accounts below it, so adding up all
    // rows would count amounts twice; hence the highest ones alone are summed. Rows found in a
    // flat list have already been through `ofLevel` and are taken as they are.
    const rows = this.isFlat ? (some ?? this.ofLevel(all)) : highestAccounts(some ?? all, all);
    const sum = rows.reduce((sum, row) => sum + row[figure], 0);
    return CurrencyHelper.fixAmount(sum, this.business.currency);
  }

  private pair(caption: Message, debit: Figure, credit: Figure) {
    // Eight columns of this width fit a small desktop.
    const width = this.columns.value === 8 ? 138 : 150;
    // Without a filter the found rows are ignored, and `undefined` makes `total` take the whole
    // book, including rows that the view hides.
    const total = (figure: Figure) => (found: AccountBalanceRow[], isFiltered: boolean) =>
      this.total(figure, isFiltered ? found : undefined);
    return this.column.band(caption, [
      this.column.debit(debit, { width, total: total(debit) }),
      this.column.credit(credit, { width, total: total(credit) }),
    ]);
  }

  private showTransactions({ account }: AccountBalanceRow): void {
    const { businessUser, financialYear, start, end, project, documentRange } = this;
    const { includeOpeningDocument, includeClosingDocument, afterClosingTemporaryAccounts } = this.stages;
    // In the list of one level, an account above it stands for what was booked on itself.
    const alone = this.isFlat && account.level < this.level.value - only;
    // The order is that of the parameters below, opening before closing, which differs from the
    // order in `stages`. `as const` keeps it a tuple, so that it can be spread into them.
    const stages = [includeOpeningDocument, includeClosingDocument, afterClosingTemporaryAccounts] as const;
    this.views.showTransactions(
      businessUser,
      financialYear,
      start,
      end,
      account,
      project,
      null,
      false,
      ...stages,
      documentRange,
      alone,
    );
  }
}
