import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { OpeningBalanceItemType } from '@common/opening-balance';
import { Permission } from '@common/permission';
import { AccountService } from '@core/api/account.service';
import { FinancialYearService } from '@core/api/financial-year.service';
import { OpeningBalanceService } from '@core/api/opening-balance.service';
import type { HttpFailure } from '@core/http-request';
import { TranslatePipe } from '@core/localization/pipes';
import type { Account } from '@core/models/account';
import { OpeningBalance, OpeningBalanceItem } from '@core/models/opening-balance';
import type { ShareHolder } from '@core/models/share-holder';
import { runRequest } from '@core/run-request';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { BeginTypingDirective } from '@kit/editors/begin-typing.directive';
import { IconComponent } from '@kit/icons/icon.component';
import { notifySuccess } from '@kit/layers/notify';
import { StateComponent } from '@kit/layers/state.component';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { CurrencyAmountComponent } from '@shared/currency-amount.component';
import { type CurrencySetting, ExchangeRatesService } from '@shared/currency-table/exchange-rates.service';
import { LoadingComponent } from '@shared/loading.component';
import { IntroService } from '@shared/tours/intro.service';
import { buildOpeningBalance } from '@shared/tours/tours';
import { forkJoin, of, switchMap, tap, throwError } from 'rxjs';
import { YearEndPage } from '../year-end-page';
import { equationOf, type Group } from './equation';
import { OpeningSectionComponent } from './opening-section.component';
import { linesIn, type Opening, type Section } from './section';

/** What a year begins with: assets equal liabilities and equity, each made of sections that open for editing. */
@Component({
  selector: 'app-opening-balance',
  imports: [
    AppHeaderComponent,
    BeginTypingDirective,
    ButtonComponent,
    CurrencyAmountComponent,
    IconComponent,
    LoadingComponent,
    OpeningSectionComponent,
    StateComponent,
    TranslatePipe,
  ],
  templateUrl: './opening-balance.component.html',
  styleUrl: './opening-balance.component.scss',
})
export class OpeningBalanceComponent extends YearEndPage implements Opening {
  private readonly openingBalanceService = inject(OpeningBalanceService);
  private readonly accountService = inject(AccountService);
  private readonly financialYearService = inject(FinancialYearService);
  private readonly exchangeRates = inject(ExchangeRatesService);
  private readonly intro = new IntroService(this.sessionService, inject(UiHelperService), this.life);

  document = new OpeningBalance();
  accounts: Account[] = [];
  shareHolders: ShareHolder[] = [];
  protected mayChange = false;
  /** The member may change opening balances, but the settings keep this year's from being changed. */
  protected fixed = false;
  /** The groups of tiles; none if the record could not be read. */
  protected groups: Group[] = [];
  /** The section that is open. */
  protected section: Section | null = null;
  protected currencySetting: CurrencySetting = { local: false, currency: '', currencyRate: 1 };

  constructor() {
    super();
    this.load();
  }

  protected get allowChange(): boolean {
    return this.mayChange && !this.document.locked;
  }

  protected load(): void {
    const { business, financialYear: year } = this;
    this.initializing = true;
    forkJoin([
      this.accountService.list(business, year).asObservable(),
      this.financialYearService.getDocumentsDateRange(business, year).asObservable(),
      // Whoever can't enter any reads the balance as it is.
      this.loadShareHolders(!this.businessUser.hasPermission(Permission.ShareHolders_Save)),
      this.exchangeRates.renew(),
    ])
      .pipe(
        switchMap(([accounts, { allowEditOpeningBalance }, shareHolders]) => {
          Object.assign(this, { accounts, shareHolders });
          const mayEdit = !year.closed && this.businessUser.hasPermission(Permission.OpeningBalance_Edit);
          this.mayChange = mayEdit && (year.firstYear || allowEditOpeningBalance);
          this.fixed = mayEdit && !this.mayChange;
          return this.openingBalanceService.get(business, year).handleError((failure) => this.emptyRecord(failure));
        }),
        takeUntilDestroyed(this.life),
      )
      .subscribe({
        next: (document: OpeningBalance) => {
          this.take(document);
          this.initializing = false;
          this.intro.start(buildOpeningBalance());
        },
        error: () => (this.initializing = false),
      });
  }

  private emptyRecord(failure: HttpFailure) {
    if (failure.error !== 'Opening-Balance-Not-Found') return throwError(() => failure);
    return of(new OpeningBalance());
  }

  /** Takes over the record as the server has answered it. */
  protected take(document: OpeningBalance): void {
    this.document = document;
    this.section = null;
    this.groups = equationOf(this);
    this.currencySetting = {
      ...this.currencySetting,
      table: document.rates,
      mixed: document.mixedCurrencies(this.business),
      readOnly: !this.allowChange,
    };
  }

  /** A rate that was typed for rows which were not saved goes with them. */
  protected closeSection(isOld: boolean): void {
    this.section = null;
    this.document.rates.forgetTyped();
    if (isOld) this.load();
  }

  /**
   * Saves the record's own rates at once. One section is sent along unchanged, and the lines of all sections follow the
   * rates.
   */
  protected saveRates(): void {
    const { business, financialYear, document } = this;
    const itemType = OpeningBalanceItemType.Bank;
    const items = linesIn(this, itemType).map((line) => new OpeningBalanceItem(line, business, document, itemType));
    const request = this.openingBalanceService.update(business, financialYear, itemType, items, document, true);
    // What was not stored must not look as if it were.
    const forget = tap<OpeningBalance>({ error: () => document.rates.forgetTyped() });
    runRequest(request.asObservable().pipe(forget), this.setLoading, (saved) => {
      this.take(saved);
      notifySuccess('Save-Successful', 2000);
    });
  }
}
