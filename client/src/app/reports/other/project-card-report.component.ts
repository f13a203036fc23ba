/*
 * Turns the card of one project into a headline of profit or loss, a list of linked figures and
 * two monthly charts. A project named by the address starts as a bare id; the card is read for it
 * and the chosen dates, and the answer goes to showCard, which builds result, figures and charts
 * in one go. The template draws them once allData is there and asks for a project otherwise. One
 * helper makes the links and checks the member's right to a page before it gives out the address.
 */
import { Component } from '@angular/core';
import { type Params, RouterLink } from '@angular/router';
import { currencyName } from '@common/localization/currency-name';
import { translator } from '@common/localization/translator';
import { HttpService } from '@core/http.service';
import { LocalCurrencyPipe, LocalDigitsPipe, LocalNumberPipe, TranslatePipe } from '@core/localization/pipes';
import { Project } from '@core/models/project';
import type { ProjectCard, ProjectCardKind } from '@core/models/project-card';
import { mayOpen } from '@core/page';
import { PageUrl } from '@core/page-url';
import { Utils } from '@core/utils';
import { ChartComponent, type ChartPoint } from '@kit/charts/chart.component';
import type { ChartSeries } from '@kit/charts/plot';
import { StateComponent } from '@kit/layers/state.component';
import { of } from 'rxjs';
import { CurrencyAmountComponent } from '@shared/currency-amount.component';
import { CardPage } from '../cards/card-page';
import type { ReportConfig } from '../frame/report-page';
import { ReportComponent } from '../frame/report.component';

/** A figure of the card, with the page that shows the records behind it. */
interface Figure {
  title: Message;
  sum: number;
  /**
   * Left out for figures that are not counted, and the template then draws no count line. A count
   * of 0 is still shown, for the template compares with undefined.
   */
  count?: number;
  /** The address of that page; null where the member may not see it. */
  address: string | null;
  /**
   * Null together with the address, so a figure without a page carries no filters either.
   */
  query: Params | null;
}

/** Shows what one project earned, cost and is owed, and its months. */
@Component({
  selector: 'app-project-card-report',
  imports: [
    ChartComponent,
    CurrencyAmountComponent,
    LocalCurrencyPipe,
    LocalDigitsPipe,
    LocalNumberPipe,
    ReportComponent,
    RouterLink,
    StateComponent,
    TranslatePipe,
  ],
  template: `
    <app-report [page]="this">
      <ng-template #body>
        @if (allData; as card) {
          <div class="summary">
            <div class="subject">
              <div class="who">
                <img alt="" [src]="picture" />
                <h2>{{ card.project.title | localDigits }}</h2>
              </div>
              <a
                class="result"
                [class.green]="card.profitOrLoss > 0"
                [class.red]="card.profitOrLoss < 0"
                [routerLink]="result.address"
                [queryParams]="result.query"
              >
                <b>{{ result.title | translate }}</b>
                <span class="figure">{{ result.sum | localCurrency }}</span>
                {{ currency }}
              </a>
            </div>
            <div class="figures">
              @for (figure of figures; track figure.title) {
                <a [routerLink]="figure.address" [queryParams]="figure.query">
                  <small>{{ figure.title | translate }}</small>
                  <b><app-currency-amount [amount]="figure.sum" [currency]="business.currency" /></b>
                  @if (figure.count !== undefined) {
                    <small>{{ 'Count' | translate }}: {{ figure.count | localNumber }}</small>
                  }
                </a>
              }
            </div>
          </div>
          <div class="charts">
            @for (chart of charts; track $index) {
              <lg-chart
                argumentField="date"
                interval="month"
                zoom="pan"
                showLegend
                [label]="chart.series[0].name"
                [data]="chart.data"
                [series]="chart.series"
                [unit]="currency"
                [format]="money"
                [tooltip]="hint"
              />
            }
          </div>
        } @else {
          <lg-state role="status" [text]="config.choose!" />
        }
      </ng-template>
    </app-report>
  `,
  styleUrl: '../cards/card-summary.scss',
  styles: `
    b {
      font-weight: 600;
    }
    .result {
      display: flex;
      flex-wrap: wrap;
      align-items: baseline;
      gap: 0 6px;
      &:not(.green, .red) {
        color: var(--lg-ink-2);
      }
    }
    .figures {
      display: grid;
      flex: 1 1 420px;
      grid-template-columns: repeat(auto-fill, minmax(max(140px, 18%), 1fr));
      gap: 8px 12px;
      border-inline-start: 1px solid var(--lg-line);
      a > * {
        display: block;
      }
    }
    .charts {
      display: grid;
      flex: 1;
      grid-auto-rows: minmax(200px, 1fr);
      gap: 8px;
      padding: 8px var(--lg-pad);
    }
    lg-chart {
      height: auto;
    }
  `,
})
export class ProjectCardReportComponent extends CardPage<ProjectCard> {
  /**
   * Has no value until showCard has run, so the template must read it inside the block that waits
   * for allData.
   */
  protected result!: Figure;
  /**
   * Replaced as a whole by showCard. The template tracks the entries by title, so no two may have
   * the same one.
   */
  protected figures: Figure[] = [];
  /**
   * The first series also names its chart, so no series list may be empty.
   */
  protected charts: { data: object[]; series: ChartSeries[] }[] = [];
  protected readonly picture = `${HttpService.apiUrl}bdata/other/project.jpg`;
  protected readonly money = Utils.getGridCurrencyFormat(this.business);
  protected readonly currency = currencyName(translator(), this.business.currency);

  /** The hint of a point, which also tells the number of invoices. */
  protected readonly hint = ({ series: { valueField }, argumentText, valueText, rows }: ChartPoint) => {
    const t = translator();
    // A row counts when it has the field at all, even with the value 0. Of three rows with sales
    // 0, sales 5 and bills 3, a sales point tells 2.
    const count = `${t.translate('Count')}: ${t.formatNumber(rows.filter((row) => valueField in row).length)}`;
    return [{ bold: argumentText }, valueText, ...(valueField === 'sales' || valueField === 'bills' ? [count] : [])];
  };

  protected describe(): ReportConfig<object, ProjectCard> {
    return {
      title: 'Project-Card',
      filters: ['dates', 'project'],
      balances: true,
      // Sets the project and passes it on in one expression. A record id of 0 gives null; any
      // other id gives a project that knows just its id until showCard puts the full one in its
      // place.
      prepare: () => of((this.project = this.recordId ? new Project({ id: this.recordId }) : null)),
      choose: 'Choose-A-Project',
      // Null without a project; otherwise the values that tell one reading from another.
      key: () => this.project && [this.projectId, this.start, this.end],
      read: () => this.cards.getProjectCard(...this.books, this.period),
      answered: (card) => this.showCard(card),
      record: () =>
        this.projectId > 0
          ? { archiveType: 'Project', id: this.projectId, noteKey: `project-${this.projectId}` }
          : null,
    };
  }

  /**
   * Builds all that the template shows from one answer. The helpers invoices and booked both end
   * in figure, so the right to open a page is checked in one place.
   */
  private showCard(card: ProjectCard): void {
    this.project = card.project;
    // The filters that every linked page gets. The unary plus turns a date into its milliseconds,
    // so a start of 1000 and an end of 2000 give "1000-2000".
    const query = { project: this.projectId, 'date-range': `${+this.start}-${+this.end}` };
    // What is in `more` is spread after the shared filters, so it adds to them and wins where a
    // key is the same. Debtors thus ask for the project, the date range and type 1.
    const figure = (title: Message, sums: { sum: number; count?: number }, page: string, more: Params = {}): Figure => {
      // When mayOpen refuses this address, link is null. Spreading null adds nothing, so the two
      // nulls set before it stay and the figure has no link.
      const address = this.address(page);
      const link = mayOpen(this.businessUser, address) ? { address, query: { ...query, ...more } } : null;
      return { title, ...sums, address: null, query: null, ...link };
    };
    // Both the sum and the count of the total are taken over, and the linked list is narrowed to
    // approved invoices.
    const invoices = (title: Message, kind: ProjectCardKind, list: string) =>
      figure(title, card.totalOf(kind), list, { status: 'approved' });
    // Just the sum is picked from the total, so no count appears. The account is found by a
    // composed name: 'revenue' reads card.revenueAccountId.
    const booked = (title: Message, kind: 'revenue' | 'expense') =>
      figure(title, { sum: card.totalOf(kind).sum }, PageUrl.RptExploreAccounts, { account: card[`${kind}AccountId`] });
    // The sign moves into the title: -250 is shown as 'Loss' with 250, and 0 as 'Profit'. The
    // template takes the colour from the card's own signed value, not from this sum.
    this.result = figure(
      card.profitOrLoss < 0 ? 'Loss' : 'Profit',
      { sum: Math.abs(card.profitOrLoss) },
      PageUrl.RptProfitLoss,
    );
    // This order is the order on the screen. The inventory is a bare number and has to be wrapped,
    // while debtors and creditors already hold their sum; these two share a page and differ by
    // type.
    this.figures = [
      invoices('Sales-Invoice', 'sales', PageUrl.SalesList),
      invoices('Bill-Invoice', 'bills', PageUrl.BillList),
      invoices('Sales-Return-Invoice', 'salesReturn', PageUrl.SalesReturnList),
      invoices('Purchase-Return-Invoice', 'purchaseReturn', PageUrl.PurchaseReturnList),
      invoices('Wastage-Invoice', 'wastage', PageUrl.WastageList),
      booked('Revenue', 'revenue'),
      booked('Expense', 'expense'),
      figure('Inventory', { sum: card.inventory }, PageUrl.RptInventory),
      figure('Debtors', card.debtors, PageUrl.RptDebtorsCreditors, { type: 1 }),
      figure('Creditors', card.creditors, PageUrl.RptDebtorsCreditors, { type: 2 }),
    ];
    // Both kinds are merged into one list of rows, and valueField picks a kind out of it. The
    // kinds therefore have to be the field names of the merged rows; the hint compares with the
    // same names.
    const chart = (name: MessageKey, first: ProjectCardKind, otherName: MessageKey, second: ProjectCardKind) => ({
      data: card.merge(first, second),
      series: [
        { name, valueField: first, color: '#1ab394' },
        { name: otherName, valueField: second, color: '#ed5565' },
      ],
    });
    this.charts = [
      chart('Sales-Invoice', 'sales', 'Bill-Invoice', 'bills'),
      chart('Revenue', 'revenue', 'Expense', 'expense'),
    ];
  }
}
