/*
 * Shows the ledger lines of one bank account, cash desk or petty cash; the route's data says which
 * kind. The class supplies the base page with functions: prepare finds the holder, key names its
 * id, read fetches its lines, and rows narrows them to the dates and project on the device. So
 * another holder causes a request, while other dates or another project only derive the rows anew.
 * The holder's currency shapes the columns, which is why they are rebuilt whenever a holder is
 * chosen.
 */
import { Component, inject } from '@angular/core';
import { HolderSelectComponent } from '@app/treasury/fields/holder-select.component';
import type { HolderKind } from '@app/treasury/fields/holders';
import { BankService } from '@core/api/bank.service';
import { CardReportService } from '@core/api/card-report.service';
import { CashService } from '@core/api/cash.service';
import { PettyCashService } from '@core/api/petty-cash.service';
import { LedgerTransaction } from '@core/models/ledger-transaction';
import type { MoneyHolder } from '@core/models/money-holder';
import { CheckBoxComponent } from '@kit/editors/check-box.component';
import { map, type Observable, of, switchMap, tap } from 'rxjs';
import { asRunning } from '../frame/report-columns';
import { ReportGridComponent } from '../frame/report-grid.component';
import { type ReportConfig, ReportPage } from '../frame/report-page';
import { ReportComponent } from '../frame/report.component';

/**
 * The title, choose and file members are spread into the report's config, so their names must
 * match those of ReportConfig. A new HolderKind doesn't compile until it has an entry here.
 */
const kinds: Record<HolderKind, { title: MessageKey; choose: MessageKey; file: string; archiveType: string }> = {
  bank: { title: 'Bank-Transactions', choose: 'Choose-A-Bank', file: 'bank-transactions', archiveType: 'Bank' },
  cash: { title: 'Cash-Transactions', choose: 'Choose-A-Cash-Desk', file: 'cash-transactions', archiveType: 'Cash' },
  pettyCash: {
    title: 'Petty-Cash-Transactions',
    choose: 'Choose-A-Petty-Cash',
    file: 'petty-cash-transactions',
    archiveType: 'PettyCash',
  },
};

/** The lines of a bank account, a cash desk or a petty cash, in its own currency. The whole year is read at once. */
@Component({
  selector: 'app-holder-transactions-report',
  imports: [CheckBoxComponent, HolderSelectComponent, ReportComponent, ReportGridComponent],
  template: `
    <app-report [page]="this">
      <ng-template #filters>
        <app-holder-select
          style="--width: 340px"
          [kind]="kind"
          [businessUser]="businessUser"
          [financialYear]="financialYear"
          [disabled]="loading"
          [value]="holder"
          (valueChange)="choose($event); updateReport()"
        />
        @if (!mobile) {
          <lg-check-box
            label="Select-Several-Rows"
            style="order: 1"
            [value]="multiselect"
            (valueChange)="multiselect = !!$event"
          />
        }
      </ng-template>
      <ng-template #body>
        <app-report-grid
          [label]="config.title"
          [dataSource]="dataSource"
          [columns]="gridColumns"
          [settings]="config.grid"
          [selection]="multiselect ? 'multiple' : 'single'"
          [emptyText]="holder ? 'Nothing-To-Display' : config.choose!"
        />
      </ng-template>
    </app-report>
  `,
})
export class HolderTransactionsReportComponent extends ReportPage<LedgerTransaction> {
  /**
   * Must stand before the api field, whose initializer picks a service by this kind.
   */
  protected readonly kind: HolderKind = this.route.data['kind'];
  /**
   * While this is null, key is null too, so nothing is read and the grid asks for a choice.
   */
  protected holder: MoneyHolder | null = null;
  protected multiselect = false;
  private readonly cards = inject(CardReportService);
  private readonly api = { bank: inject(BankService), cash: inject(CashService), pettyCash: inject(PettyCashService) }[
    this.kind
  ];

  /**
   * The base calls this once and keeps the result. What can change, such as the holder and the
   * dates, must therefore be read inside the functions, not captured here.
   */
  protected describe(): ReportConfig<LedgerTransaction, LedgerTransaction[]> {
    const { business, kind } = this;
    const { archiveType, ...names } = kinds[kind];
    // For a bank this is bankTransactions. The one name selects the method of CardReportService,
    // the printed table and the report to print or export, so they must stay alike; "as const"
    // keeps the exact type that the method lookup needs.
    const tableId = `${kind}Transactions` as const;
    const asked = () => ({ ...this.period, id: this.holder!.id });
    return {
      ...names,
      filters: ['dates', 'own', 'project'],
      balances: true,
      own: ['holder', 'multiselect'],
      // Runs before the first read. If the lookup ends in 400, 401 or 404, the base goes on
      // without a holder and the member can choose one.
      prepare: () => this.named().pipe(tap((holder) => this.choose(holder))),
      // With holder 5 the key stays 5 when the range moves from March to April, so the base skips
      // the read and only runs rows.
      key: () => this.holder?.id ?? null,
      read: () => {
        // Takes away the former holder's lines, which would otherwise stand under the new holder
        // until the answer comes.
        this.dataSource = [];
        return this.cards[tableId](...this.books, { id: this.holder!.id }).pipe(map(inOwnCurrency));
      },
      // Starts from the whole answer after every change, so a wider range needs no new read.
      rows: (all) => LedgerTransaction.within(all, this.start, this.end, this.projectId),
      columns: () => {
        const column = this.column.of(this.holder?.currency);
        const all = column.ledger((documentId, lineId) => this.views.showDocument(documentId, lineId));
        const shown = all.filter(({ dataField }) => !['name', 'detail', 'quantity'].includes(dataField!));
        // With a business in EUR, a holder in USD gets its debit, credit and balance columns from
        // inCurrency; one in EUR, or none yet, keeps the plain columns.
        const isForeign = !!this.holder && this.holder.currency !== business.currency;
        const amounts = ['debit', 'credit', 'balance'];
        return asRunning(
          shown.map((one) => (isForeign && amounts.includes(one.dataField!) ? column.inCurrency(one) : one)),
        );
      },
      grid: { stateKey: `grid-${names.file}` },
      // A cash desk with code 12 gets the note key cash-12. Without a holder the header has no
      // record to offer.
      record: () => this.holder && { archiveType, id: this.holder.id, noteKey: `${kind}-${this.holder.code}` },
      tableId,
      // Unlike the read, print and export send the dates and the project. They need a chosen
      // holder, since asked reads its id.
      print: (setting, grid) => this.printService.report(...this.books, tableId, asked(), grid, setting),
      excel: (grid) => this.exportService.report(...this.books, tableId, asked(), grid),
    };
  }

  /**
   * Only sets the holder and its columns; the template calls updateReport afterwards to fetch the
   * lines.
   */
  protected choose(holder: MoneyHolder | null): void {
    this.holder = holder;
    this.createGridColumns();
  }

  /**
   * The holder in the address, or the only one there is. It is found in the list of those in use, which is open to every
   * member; a single record needs a right.
   */
  private named(): Observable<MoneyHolder | null> {
    const id = this.idInQuery('id');
    const inUse: Observable<MoneyHolder[]> = this.api.activeList(this.business, this.financialYear);
    // With no id, or one that isn't a whole number, a single holder is taken at once; with none or
    // several the member must choose.
    if (!id) return inUse.pipe(map((all) => (all.length === 1 ? all[0] : null)));
    return inUse.pipe(
      switchMap((all): Observable<MoneyHolder> => {
        const found = all.find((holder) => holder.id === id);
        // Reached when the id isn't in the list; only then is a second request made.
        return found ? of(found) : this.api.get(this.business, this.financialYear, id);
      }),
    );
  }
}

/**
 * Changes the lines in place, before the base keeps them, so it runs once per answer.
 */
function inOwnCurrency(lines: LedgerTransaction[]): LedgerTransaction[] {
  for (const line of lines) {
    // A line with amount 110 and currencyAmount 100 counts as 100 from here on.
    line.amount = line.currencyAmount;
    // Fills only an empty description; the line's own text wins over that of its document.
    line.description ||= line.document.description;
  }
  return lines;
}
