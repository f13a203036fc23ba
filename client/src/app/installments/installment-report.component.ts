/*
 * Reports the instalments of a period in two tabs, one with a row for each instalment and one with
 * the lines that `agreementLines` makes of the same rows. The base page works from the config that
 * `describe` returns, whose functions choose rows, columns and table by the current `tab`. An
 * address with a range of due days widens the period where needed and presets filters on the first
 * tab. Small private methods build the groups of columns, some of them shared by both tabs.
 */
import { Component, inject } from '@angular/core';
import type { ReportColumn } from '@app/reports/frame/report-columns';
import { ReportGridComponent } from '@app/reports/frame/report-grid.component';
import { type ReportConfig, ReportPage } from '@app/reports/frame/report-page';
import { ReportComponent } from '@app/reports/frame/report.component';
import { choiceColumn } from '@app/treasury/columns';
import { InstallmentAgreementStatus, InstallmentStatus } from '@common/enums';
import { type AgreementLine, agreementLines, agreementStatusTexts, installmentStatusTexts } from '@common/installments';
import type { Grid } from '@core/api/file-api';
import { InstallmentService } from '@core/api/installment.service';
import type { InstallmentAgreement, InstallmentReportRow } from '@core/models/installment-agreement';
import { PageUrl } from '@core/page-url';
import { Utils } from '@core/utils';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { TabsComponent } from '@kit/layers/tabs.component';
import { StatusMarkComponent } from '@shared/status-mark.component';

/**
 * A row of either tab. Both kinds carry an `agreement`, on which the shared columns rely.
 */
type Row = InstallmentReportRow | AgreementLine<InstallmentAgreement>;

/**
 * Settings of a column that isn't shown but still filters: a row with 0 owed drops out, one with 1
 * stays.
 */
const isOwed = { visible: false, allowHiding: false, selectedFilterOperation: '>', filterValue: 0 } as const;

/** The instalments that are due in a period, and what they say of each agreement. */
@Component({
  selector: 'app-installment-report',
  imports: [CellTemplateDirective, ReportComponent, ReportGridComponent, StatusMarkComponent, TabsComponent],
  template: `
    <app-report [page]="this">
      <ng-template #above
        ><lg-tabs [items]="tabs" [selectedIndex]="tab" (selectedIndexChange)="openTab($event)"
      /></ng-template>
      <ng-template #body>
        <!-- Each tab has a grid of its own, with its own layout. -->
        @for (shown of [tabs[tab]]; track shown.text) {
          <app-report-grid
            [label]="shown.text"
            [dataSource]="dataSource"
            [columns]="gridColumns"
            [settings]="shown.grid"
          >
            <ng-template lgCell="agreement" let-cell
              ><app-status-mark [status]="cell.data.agreement.statusText"
            /></ng-template>
            <ng-template lgCell="installment" let-cell
              ><app-status-mark [status]="cell.data.installment.statusText"
            /></ng-template>
          </app-report-grid>
        }
      </ng-template>
    </app-report>
  `,
})
export class InstallmentReportComponent extends ReportPage<Row, InstallmentReportRow[]> {
  /** The days for which a daily notice has counted the instalments: the address has their number, and they filter the grid. */
  private readonly dueSoon = Utils.parseDueDays(this.query('date-range'));
  // At a year's end, some of those are due in the next one.
  private readonly days = [this.financialYear.startDate, this.financialYear.endDate, ...(this.dueSoon ?? [])].map(
    Number,
  );
  /**
   * The earliest and the latest of all the days. With a year that ends on 20 March and a notice
   * for 18 to 25 March, the start stays the year's first day and the end becomes 25 March. Without
   * a notice the period is just the year. `days` holds numbers, as `Math.min` and `Math.max` need
   * them, and must be set before these two fields.
   */
  override start = new Date(Math.min(...this.days));
  override end = new Date(Math.max(...this.days));
  protected tab = 0;
  /**
   * The order gives `tab` its meaning: 0 is the instalments, 1 the agreements. Each has a
   * `stateKey` of its own, so one grid's layout doesn't overwrite the other's.
   */
  protected readonly tabs: { text: MessageKey; grid: { stateKey: string } }[] = [
    { text: 'Installments', grid: { stateKey: 'grid-installment-report-1' } },
    { text: 'Agreements', grid: { stateKey: 'grid-installment-report-2' } },
  ];
  private readonly service = inject(InstallmentService);

  /**
   * The functions read `tab`, `start` and `end` when they are called, so one config holds for both
   * tabs and for a changed period.
   */
  protected describe(): ReportConfig<Row, InstallmentReportRow[]> {
    // The server counts the reports from 1, so tab 0 asks for report 1 and tab 1 for report 2.
    const asked = (gridOptions: Grid) => ({ start: this.start, end: this.end, report: this.tab + 1, gridOptions });
    return {
      title: 'Installment-Status-Report',
      filters: ['dates'],
      // The tab isn't part of this request: both tabs draw on the same answer.
      read: () => this.service.getInstallmentReport(...this.books, { start: this.start, end: this.end }),
      rows: (all) => (this.tab === 0 ? all : agreementLines(all)),
      columns: () => (this.tab === 0 ? this.installmentColumns() : this.agreementColumns()),
      file: 'installment-report',
      // Gives `installmentReport1` for tab 0 and `installmentReport2` for tab 1, so each has its
      // own print settings.
      tableId: () => `installmentReport${this.tab + 1}`,
      print: (tableSetting, grid) =>
        this.printService.installmentReport(...this.books, { ...asked(grid), tableSetting }),
      excel: (grid) => this.exportService.installmentReport(...this.books, asked(grid)),
    };
  }

  protected openTab(tab: number): void {
    // Must come first, since the config's columns and rows are chosen by it.
    this.tab = tab;
    this.createGridColumns();
    this.updateReport();
  }

  private installmentColumns(): ReportColumn<Row>[] {
    // `dueSoon` is set only when the page was opened with a range of due days. The columns then
    // start with filters for what the notice counted: agreements in progress, days within the
    // range, unpaid instalments and a rest above 0. Otherwise no filter is preset.
    const { column, dueSoon } = this;
    return [
      ...this.naming(dueSoon ? { filterValue: InstallmentAgreementStatus.InProgress } : {}),
      column.number('installment.number', 'Installment', { width: 120, noteLabel: 'Installment' }),
      column.dueDate(
        'installment.date',
        'Date',
        dueSoon ? { selectedFilterOperation: 'between', filterValue: dueSoon, width: 210 } : {},
      ),
      column.amount('installment.amount', 'Amount', { total: true, place: 'figure' }),
      {
        ...choiceColumn('installment.status', 'Status', installmentStatusTexts),
        width: 150,
        place: 'second',
        cellTemplate: 'installment',
        ...(dueSoon && { filterValue: InstallmentStatus.Unpaid }),
      },
      // Nor does a notice count what the money on the contact's account pays.
      ...(dueSoon ? [column.number('installment.owedPart', 'Rest', isOwed)] : []),
      ...this.reaching(),
      ...this.progress(false),
    ];
  }

  /**
   * An agreement has a single line here, so its figures can be summed. The notice's filters aren't
   * applied on this tab.
   */
  private agreementColumns(): ReportColumn<Row>[] {
    return [
      ...this.naming({}),
      this.column.date('agreement.date'),
      ...this.reaching(),
      ...this.counted('overdue', 'Overdue', true),
      ...this.counted('delayed', 'Delayed', true),
      ...this.progress(true),
    ];
  }

  /**
   * The columns that name the agreement. `ofStatus` is spread last, so a preset filter wins over
   * the column's defaults.
   */
  private naming(ofStatus: Partial<ReportColumn<Row>>): ReportColumn<Row>[] {
    // Gives the view a callback that reads the report again, since a change to an agreement can
    // alter its figures.
    const open = ({ agreement }: Row) => this.views.showInstallmentAgreement(agreement.id, false, () => this.reload());
    const status = choiceColumn('agreement.status', 'Agreement-Status', agreementStatusTexts);
    return [
      this.column.number('agreement.number', 'Agreement-Number', { width: 170, noteLabel: 'Agreement', open }),
      { ...status, place: 'more', cellTemplate: 'agreement', ...ofStatus },
    ];
  }

  private reaching(): ReportColumn<Row>[] {
    // Reads the contact's id without a check, so an agreement in this report must come with its
    // contact.
    const card = ({ agreement }: Row) => this.address(`${PageUrl.RptContactCard}/${agreement.contact!.id}`);
    return [
      this.column.link('agreement.contact.displayName', 'Contact', {
        // The address is built only for users who may open contact cards; the others get null
        // instead of one.
        href: (row) => (this.businessUser.allowContactCard ? card(row) : null),
      }),
      this.column.text('agreement.contact.phone', 'Phone', { width: 130 }),
      this.column.text('agreement.contact.mobile', 'Mobile', { width: 130 }),
    ];
  }

  /** Columns with an agreement's own figures, which have no sum where it stands in several rows. */
  private progress(total: boolean): ReportColumn<Row>[] {
    // If an agreement with 500 received stood in three rows, a sum would make 1500 of it; hence
    // the instalments tab passes false.
    return [
      ...this.counted('agreement.paid', 'Received', total),
      ...this.counted('agreement.remaining', 'Remaining', total),
    ];
  }

  /**
   * Makes a pair of columns from one stem. `agreement.paid` with `Received` reads
   * `agreement.paidCount` and `agreement.paidAmount`, under the captions `Received-Count` and
   * `Received-Amount`. A new stem needs both fields and both messages.
   */
  private counted(
    field: string,
    caption: 'Overdue' | 'Delayed' | 'Received' | 'Remaining',
    total: boolean,
  ): ReportColumn<Row>[] {
    return [
      this.column.quantity(`${field}Count`, `${caption}-Count`, { width: 140, total }),
      this.column.amount(`${field}Amount`, `${caption}-Amount`, { total }),
    ];
  }
}
