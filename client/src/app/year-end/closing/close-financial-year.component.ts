/*
 * Shows the result of an open year, lets the user set the tax, the division and the next year, and
 * sends it all in one request that closes the year. load() reads the share holders and then the
 * result, and hands a ResultSplit to initUI(). From there close() checks and asks, send() builds
 * the request from split and newYear, and explain() sorts the refusals. The mark that came with
 * the result goes back with the request, so a result that has changed can be refused and read
 * again. A finished closing and a year found closed both leave through goOnIn().
 */
import { afterNextRender, Component, ElementRef, inject, Injector, ViewChild } from '@angular/core';
import { RouterLink } from '@angular/router';
import { inventoryMethods, yearName } from '@app/businesses/basis-choices';
import { AccountSelectComponent } from '@app/documents/account/account-select.component';
import { openAfresh } from '@app/frame/open-afresh';
import { invoicePages } from '@app/invoices/invoice-pages';
import type { Answer } from '@common/calls/described';
import { DetailType, MainAccountType } from '@common/enums';
import { anyFilter } from '@common/filter';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { invoiceKinds } from '@common/invoice-kinds';
import { DivisionAccount } from '@common/opening-balance';
import { CloseFinancialYearService } from '@core/api/close-financial-year.service';
import { DateHelper } from '@core/date-helper';
import { type HttpFailure, isUnanswered } from '@core/http-request';
import { HttpService } from '@core/http.service';
import { LocalDigitsPipe, LocalNumberPipe, TranslatePipe } from '@core/localization/pipes';
import type { Account } from '@core/models/account';
import type { FinancialYear } from '@core/models/financial-year';
import { PageUrl } from '@core/page-url';
import { runRequest } from '@core/run-request';
import { Utils } from '@core/utils';
import { ButtonComponent } from '@kit/buttons/button.component';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import { FieldComponent } from '@kit/editors/field.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { RadioGroupComponent } from '@kit/editors/radio-group.component';
import { SelectDatePickerTypeDirective } from '@kit/editors/select-date-picker-type.directive';
import { SwitchComponent } from '@kit/editors/switch.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { enterField } from '@kit/editors/type-on';
import { notifyWarning } from '@kit/layers/notify';
import { StateComponent } from '@kit/layers/state.component';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { CurrencyAmountComponent } from '@shared/currency-amount.component';
import { FirstLoadComponent } from '@shared/first-load.component';
import { NumericEditableGridCellComponent } from '@shared/numeric-keypad/numeric-editable-grid-cell.component';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';
import { map, switchMap, throwError } from 'rxjs';
import { YearEndPage } from '../year-end-page';
import { closingRefusal } from './closing-refusal';
import { ResultSplit } from './result-split';
import { yearAfter } from './year-after';

/**
 * One heading with its explanation and links. The query narrows a list to a status, and is left
 * out where the link needs none.
 */
interface LeftBehind {
  title: MessageKey;
  info: MessageKey;
  links: { text: string; url: string; query?: { status: string } }[];
}

/** The id of the choice that lets the user name an account. */
const other = 0;
/** The refusal of a result that is another by now. */
const renewed: MessageKey = 'Renewed-Meanwhile';
/** The refusal where somebody else has closed the year meanwhile. */
const closed: MessageKey = 'Financial-Year-Is-Closed';

/** Gathers what the closing of a year needs to know: the tax, the division of the result, and the next year. */
@Component({
  selector: 'app-close-financial-year',
  imports: [
    AccountSelectComponent,
    AppHeaderComponent,
    ButtonComponent,
    CurrencyAmountComponent,
    DateBoxComponent,
    FieldComponent,
    FirstLoadComponent,
    LocalDigitsPipe,
    LocalizeSelectBoxDirective,
    LocalNumberPipe,
    NumberBoxComponent,
    NumericEditableGridCellComponent,
    RadioGroupComponent,
    RouterLink,
    SelectBoxComponent,
    SelectDatePickerTypeDirective,
    StateComponent,
    SwitchComponent,
    TextBoxComponent,
    TranslatePipe,
    ValidationGroupDirective,
  ],
  templateUrl: './close-financial-year.component.html',
  styleUrl: './close-financial-year.component.scss',
})
export class CloseFinancialYearComponent extends YearEndPage {
  /**
   * Reads the directive instead of the element, so that close() can validate the account on its
   * own.
   */
  @ViewChild('group1', { read: ValidationGroupDirective }) private readonly accountGroup?: ValidationGroupDirective;
  private readonly closeFinancialYearService = inject(CloseFinancialYearService);
  private readonly http = inject(HttpService);
  /** Whether an earlier try had no answer, and may have closed the year. */
  private wasUnanswered = false;
  private readonly injector = inject(Injector);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** The division of the result; null until the result is known. */
  protected split: ResultSplit | null = null;
  /** What the next year doesn't take along, with links to it: once this year is closed, it can't be finished any more. */
  protected leftBehind: LeftBehind[] = [];
  protected accountChoices: { id: number; name: string }[] = [];
  protected selectedAccountType: number = DivisionAccount.ProfitAndLoss;
  protected selectedAccount: Account | null = null;
  protected createContactBalance = true;
  /**
   * A draft that the form changes in place; send() takes its values from here.
   */
  protected readonly newYear = yearAfter(this.business, this.financialYear);
  /**
   * The day after the last day of the closing year, taken once, so a later change of the start
   * date does not move the limit.
   */
  protected readonly minDate = this.newYear.startDate;

  protected readonly other = other;
  protected readonly inventoryMethods = inventoryMethods;
  protected readonly moneyFormat = Utils.getGridCurrencyFormat(this.business);
  /**
   * Any of the three groups will do for the list, but close() still turns down an account whose
   * detail type is not a contact.
   */
  protected readonly accountFilter = anyFilter(
    [MainAccountType.Assets, MainAccountType.Liabilities, MainAccountType.Equity].map((group) => [
      'mainAccountType',
      '=',
      group,
    ]),
  );

  private readonly tracker = new UnsavedChangesTracker();
  protected failed = false;
  /** The server's mark of the result on the screen. */
  private resultMark?: string;

  constructor() {
    super();
    // For a year that is closed already no result is read, and split stays null.
    if (!this.financialYear.closed) this.load();
  }

  /** Reads the result, also once more where it has changed since: what was typed for it stays. */
  protected load(done = () => {}): void {
    this.failed = false;
    const { business } = this;
    // This only prepares the call. Its answer is subscribed to after the share holders have come,
    // because ResultSplit needs them; a failure of either sets failed.
    const result = this.closeFinancialYearService.getResult(business, this.financialYear);
    this.loadShareHolders()
      .pipe(
        switchMap((holders) =>
          result.asObservable().pipe(
            map(({ profitOrLoss, resultMark, ...rest }) => {
              // Mark and figures are taken from the same answer, so the mark that is sent belongs
              // to the result on the screen.
              this.resultMark = resultMark;
              this.leftBehind = this.leftBehindOf(rest);
              return new ResultSplit(profitOrLoss, holders, business.currency, this.split);
            }),
          ),
        ),
      )
      .subscribe({ next: (split) => (this.initUI(split), done()), error: () => (this.failed = true) });
  }

  private leftBehindOf(result: Partial<Answer<'closeFinancialYear/getResult'>>): LeftBehind[] {
    // A part that the answer leaves out counts as empty, or as 0 for the tax invoices, and so
    // makes no heading.
    const { drafts = [], undelivered = [], openCounts = [], unsentTaxInvoices = 0 } = result;
    const text = (title: MessageKey, count: number) =>
      `${translator().translate(title)}: ${translator().formatNumber(count, '#,##0')}`;
    const url = (page: string) => PageUrl.getAppUrl(this.financialYear, page);
    // Makes one link for each kind of invoice, to the list of that kind filtered by the status.
    const invoices = (counts: typeof drafts, status: string) =>
      counts.map(({ invoiceType, count }) => ({
        text: text(invoiceKinds[invoiceType].listTitle, count),
        url: url(invoicePages[invoiceType].listUrl),
        query: { status },
      }));
    // A stock-taking is linked by itself, not through a list. Its number names it, so it is
    // written without grouping: 1234, where a count would read 1,234.
    const counts = openCounts.map(({ id, number }) => ({
      text: `${translator().translate('Stock-Taking')} ${translator().formatNumber(number, '0')}`,
      url: url(`${PageUrl.StockTaking}/${id}`),
    }));
    const taxOffice = { text: text('Tax-Collect', unsentTaxInvoices), url: url(PageUrl.TaxCollect) };
    const all: LeftBehind[] = [
      { title: 'Draft-Invoices', info: 'Draft-Invoices-Info', links: invoices(drafts, 'draft') },
      { title: 'Undelivered-Invoices', info: 'Undelivered-Invoices-Info', links: invoices(undelivered, 'undelivered') },
      { title: 'Open-Stock-Takings', info: 'Open-Stock-Takings-Info', links: counts },
      { title: 'Unsent-Tax-Invoices', info: 'Unsent-Tax-Invoices-Info', links: unsentTaxInvoices ? [taxOffice] : [] },
    ];
    // Headings without links are dropped, so an empty list means that nothing is left behind.
    return all.filter(({ links }) => links.length);
  }

  private initUI(split: ResultSplit): void {
    // Both are asked before split is replaced and the snapshot reset, since either step would
    // change the answer.
    const [isFirst, isTyped] = [!this.split, this.tracker.hasChangedDiscardTime()];
    this.split = split;
    this.accountChoices = [
      { id: DivisionAccount.ProfitAndLoss, name: 'ProfitAndLoss' },
      { id: DivisionAccount.OwnBalance, name: split.isLoss ? 'AccountsReceivable' : 'AccountsPayable' },
      { id: other, name: 'Other' },
    ];
    // With unsaved input the old snapshot stays, so a renewed result does not make that input look
    // saved. toJSON reads the fields when called and thus sees a later split as well.
    if (!isTyped) this.tracker.resetSnapshot({ toJSON: () => [this.newYear, this.split] });
    // A renewed result is scrolled into view, as the user is elsewhere on the page by then. The
    // first time, the focus waits for the next render, when the fields exist; the injector is
    // passed because this runs outside the injection context.
    if (!isFirst) this.element.querySelector('.result')!.scrollIntoView({ block: 'center' });
    else if (!this.mobile) afterNextRender(() => this.focusFirst(), { injector: this.injector });
  }

  private focusFirst(): void {
    // Takes whichever comes first in the form, an input or a switch.
    const field = this.element.querySelector<HTMLElement>('form input, form [role=switch]');
    if (field) enterField(field, { preventScroll: true });
  }

  protected endDateChanged(endDate: Date | null): void {
    // An emptied date leaves the name as it is.
    if (endDate) this.newYear.name = yearName(endDate, this.newYear.name);
  }

  protected close({ division }: ResultSplit): void {
    // The account matters only if something is divided and the user names one. Validation comes
    // first, because the next check relies on an account being chosen.
    if (division > 0 && this.selectedAccountType === other) {
      if (!this.accountGroup!.validate().isValid) return;
      if (this.selectedAccount!.detailType !== DetailType.Contact) return notifyWarning('Profit-Loss-Account-Error');
    }
    const { endDate } = this.financialYear;
    const texts = [translator().translate('Close-Are-You-Sure')];
    // Until the next year begins, nothing could be booked.
    if (DateHelper.today() <= endDate)
      texts.unshift(translator().translate('Year-Not-Over', translator().formatDate(endDate)));
    // Where the year is not over, that warning stands before the question. It does not bar the
    // closing: the user can still say yes.
    const text = madeText(texts.join(' '));
    this.messageBox.show({ title: 'Close-Fiscal-Year', text, type: 2, onYes: () => this.send() });
  }

  private send(): void {
    const { name, startDate, endDate, useInventorySystem, inventoryMethod } = this.newYear;
    const { tax, division, isLoss } = this.split!;
    // With nothing to divide, close() lets "other" pass without an account, and this fallback then
    // fills the gap. The id of the choice itself is never sent.
    const named = this.selectedAccount?.id ?? DivisionAccount.ProfitAndLoss;
    const closing = this.closeFinancialYearService.close(this.business, this.financialYear, {
      newYearName: name,
      newYearStartDate: startDate,
      newYearEndDate: endDate,
      useInventorySystem,
      inventoryMethod,
      tax,
      profitDivision: isLoss ? 0 - division : division,
      accountType: this.selectedAccountType === other ? named : this.selectedAccountType,
      createContactBalanceDocument: this.createContactBalance,
      resultMark: this.resultMark,
    });
    // explain() works on the failure before runRequest sees it, and passes on an error in its own
    // branches, so the success message stays away.
    const request = closing.handleError((failure) => this.explain(failure));
    runRequest(this.tracker.follow(request), this.setLoading, (year) => {
      this.messageBox.show({ text: 'Financial-Year-Closed-Successfully', onClose: () => this.goOnIn(year) });
    });
  }

  private explain(failure: HttpFailure) {
    const { status, error } = failure;
    // Noted before any return and never taken back: if a later try finds the year closed, the
    // message can say that the earlier one may have done it.
    this.wasUnanswered ||= isUnanswered(failure);
    if (status !== 400 && status !== 404) return this.http.defaultErrorHandler(failure);
    // The warning is handed over as a callback, so it shows once the new result is on the page,
    // and not if reading it fails.
    if (error === renewed) this.load(() => notifyWarning(renewed, 10_000));
    else if (error === closed)
      this.messageBox.show({
        title: 'Warning',
        text: this.wasUnanswered ? 'Financial-Year-Closed-Before' : closed,
        // Opened afresh, the app knows that this year is closed, and offers the one that goes on.
        onClose: () => this.goOnIn(this.financialYear),
      });
    else this.messageBox.show({ title: 'Error', text: closingRefusal(error), width: this.mobile ? 360 : 500 });
    return throwError(() => failure);
  }

  /** Opens a year afresh, unless the user works in another business by now. */
  private goOnIn(year: FinancialYear): void {
    // The message box may stay open while the user changes the business; leading them away then
    // would disturb other work.
    if (this.sessionService.getCurrentBusinessUser().value?.business.key !== this.business.key) return;
    // Clears the mark of unsaved changes before leaving, since what was typed has no further use.
    this.tracker.resetSnapshot();
    void openAfresh(this.router, PageUrl.getAppUrl(year, PageUrl.Dashboard));
  }
}
