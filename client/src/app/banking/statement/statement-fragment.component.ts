/*
 * Reads the bank's statement ten lines at a time, together with the customer, the deposit and the
 * balance in the books. Opening the screen and returning to the window go through read(), which
 * joins four requests and then renews the head and the page that was shown. Paging and filtering
 * go through load(), which asks for a page only if StatementPages doesn't hold it yet. Both build
 * their request from the period and sort order as they stand at that moment.
 */
import { Component, DestroyRef, EventEmitter, HostListener, inject, Input, type OnInit, Output } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import type { BankCustomer, DepositInfo } from '@common/calls/banking';
import { Permission } from '@common/permission';
import { BankService } from '@core/api/bank.service';
import { LocalCurrencyPipe, LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { Bank } from '@core/models/bank';
import { FinancialYear } from '@core/models/financial-year';
import type { StatementEntry } from '@core/models/statement-entry';
import { SessionService } from '@core/session.service';
import { Today } from '@core/today';
import { ButtonComponent } from '@kit/buttons/button.component';
import { CheckBoxComponent } from '@kit/editors/check-box.component';
import { notifyError } from '@kit/layers/notify';
import { SkeletonComponent } from '@kit/layers/skeleton.component';
import { StateComponent } from '@kit/layers/state.component';
import { DateRangeSelectorComponent } from '@shared/date-range-selector/date-range-selector.component';
import { FactComponent } from '@shared/records/fact.component';
import { FieldsComponent } from '@shared/records/fields.component';
import { forkJoin } from 'rxjs';
import { BankScreen } from '../bank-screen';
import { StatementLineComponent } from './statement-line.component';
import { gap, pageSize, StatementPages } from './statement-pages';

/** Shows the connected account as its bank tells of it, beside the account in the books. */
@Component({
  selector: 'app-statement-fragment',
  imports: [
    ButtonComponent,
    CheckBoxComponent,
    DateRangeSelectorComponent,
    FactComponent,
    FieldsComponent,
    LocalCurrencyPipe,
    LocalDigitsPipe,
    SkeletonComponent,
    StateComponent,
    StatementLineComponent,
    TranslatePipe,
  ],
  templateUrl: './statement-fragment.component.html',
  styleUrl: '../banking.scss',
  styles: `
    :host {
      max-width: 960px;
    }
    .controls,
    nav {
      flex-wrap: wrap;
      padding: var(--lg-gap) var(--lg-pad);
    }
    .controls {
      border-top: 1px solid var(--lg-line);
    }
    nav {
      justify-content: center;
      gap: 2px;
    }
    :host-context(.app-mobile) .wide {
      --span: 2;
    }
    [role='list'] {
      padding-inline: var(--lg-pad);
    }
  `,
})
export class StatementFragmentComponent extends BankScreen implements OnInit {
  @Input({ required: true }) bank!: Bank;
  /** Asks to be closed, since the statement can't be shown. */
  @Output() readonly requestClose = new EventEmitter<void>();

  endDate = new Date();
  /**
   * Needs endDate to be set first, so the order of these fields matters. The period starts at
   * midnight on the same day a year earlier: 15 March 2024 gives 15 March 2023, and 29 February
   * 2024 rolls over to 1 March 2023.
   */
  protected startDate = new Date(this.endDate.getFullYear() - 1, this.endDate.getMonth(), this.endDate.getDate());
  /** The year within which the period is chosen. */
  protected readonly financialYearForFilter = new FinancialYear({ startDate: this.startDate, endDate: this.endDate });
  protected ascending = false;
  protected matchMode = false;
  /**
   * Stays null until the first read has succeeded. A null bookBalance means that the user may not
   * see it, which differs from a balance of 0.
   */
  protected head: { customer: BankCustomer; deposit: DepositInfo; bookBalance: number | null } | null = null;
  protected pages = new StatementPages<StatementEntry>();
  protected readonly pageSize = pageSize;
  protected readonly gap = gap;
  private readonly session = inject(SessionService);
  private readonly bankService = inject(BankService);
  private readonly destroyed = inject(DestroyRef);

  constructor() {
    super();
    const today = inject(Today);
    today.follow<'endDate'>(this, 'endDate');
    today.follow(this.financialYearForFilter, 'endDate');
  }

  ngOnInit(): void {
    // Only the opening read asks to be closed on failure. A later one that fails leaves the
    // figures and lines that are already shown.
    this.read(() => this.requestClose.emit());
  }

  /**
   * Reads the lines again when the window is used again: they are recorded in windows of their own, and must not be
   * offered again afterwards.
   */
  @HostListener('window:focus')
  protected readAgain(): void {
    if (this.head && !this.loading) this.read();
  }

  /** Reads the shown page and the figures above it. */
  private read(refuse = () => {}): void {
    const { api, business, financialYear, bank, pages } = this;
    // Page and index are held from before the requests, for the user may move on meanwhile. If
    // page 2 was asked for and page 3 is open when the answer comes, renew() just replaces the
    // stored page 2.
    const { index } = pages;
    const bankCode = bank.code;
    // Gives one result when all four requests have completed, so head and lines change together;
    // an error in one of them ends the whole read.
    forkJoin([
      api.account(business, financialYear, { bankCode }),
      api.depositInfo(business, financialYear, { bankCode }),
      this.request(index),
      // The balance is asked for again, for the books may have changed since the account was connected.
      this.bankService.activeList(business, financialYear).asObservable(),
    ])
      .pipe(takeUntilDestroyed(this.destroyed))
      .subscribe({
        next: ([customer, deposit, lines, banks]) => {
          // The list of banks is a plain array without a success flag, so just the three bank
          // answers are checked. The first refusal gives the message, and nothing shown is
          // replaced.
          const refused = [customer, deposit, lines].find(({ success }) => !success);
          if (refused) {
            notifyError(refused.errorMessage);
            return refuse();
          }
          // Falls back on the bank that was passed in when the active list doesn't contain it.
          const { currencyBalance } = banks.find(({ id }) => id === bank.id) ?? bank;
          // Without that right the server tells no balance.
          const bookBalance = this.businessUser.hasPermission(Permission.Reports_51) ? currencyBalance : null;
          this.head = { customer: customer.data, deposit: deposit.data, bookBalance };
          pages.renew(index, lines.data);
        },
        error: refuse,
      });
  }

  protected applyFilter(): void {
    this.pages = new StatementPages();
    this.load(0);
  }

  protected load(page: number): void {
    // An answer that a new filter has overtaken goes to the pages that asked for it.
    const { pages } = this;
    // A stored page is shown without a request. If page 2 was full and page 3 comes back empty,
    // show() stays on page 2 and clears hasMore.
    if (pages.has(page)) pages.show(page);
    else this.ask(this.request(page), (lines) => pages.show(page, lines));
  }

  protected jumpTo(page: number): void {
    // Takes only pages that are loaded, for show() then finds the lines in its map; the gap value
    // would find none.
    this.pages.show(page);
    // Waits for the next task, so that the lines of the new page can be rendered before the
    // scrolling.
    setTimeout(() => this.session.getMessageBroadCast().next('Scroll-To-End'));
  }

  private request(page: number) {
    return this.api.depositStatement(this.business, this.financialYear, {
      bankCode: this.bank.code,
      offset: page * pageSize,
      length: pageSize,
      asc: this.ascending,
      from: this.startDate,
      to: this.endDate,
    });
  }
}
