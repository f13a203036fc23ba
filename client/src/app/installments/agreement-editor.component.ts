/*
 * Lets a user write an instalment agreement, and keeps it in step with the invoices it covers.
 * `describe` tells the base class how to load, create and save; `initUI` then wraps the record in
 * an `AgreementForm`, which works out the sums and the rows. Whenever the invoices turn out to owe
 * something else, on opening or after a refused save, the form calculates again and the user is
 * warned. Loading also brings the server's word on whether the agreement may be changed, and
 * `initUI` relies on having it.
 */
import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { InvoiceListViewComponent } from '@app/invoices/invoice-list-view.component';
import { ContactSelectComponent } from '@app/masterdata/contact/contact-select.component';
import { InstallmentPaymentMethod, InvoiceStatus, InvoiceType } from '@common/enums';
import { joinFilters } from '@common/filter';
import { formulaText, paymentMethodTexts, roundings } from '@common/installments';
import { type NumberFormat, translator } from '@common/localization/translator';
import { InstallmentService } from '@core/api/installment.service';
import { InvoiceService } from '@core/api/invoice.service';
import { CurrencyHelper } from '@core/currency-helper';
import { DateHelper } from '@core/date-helper';
import type { HttpFailure } from '@core/http-request';
import { TranslatePipe } from '@core/localization/pipes';
import type { FinancialYear } from '@core/models/financial-year';
import { InstallmentAgreement } from '@core/models/installment-agreement';
import type { Invoice } from '@core/models/invoice';
import { PageUrl } from '@core/page-url';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { RadioGroupComponent } from '@kit/editors/radio-group.component';
import { SelectDatePickerTypeDirective } from '@kit/editors/select-date-picker-type.directive';
import { TextAreaComponent } from '@kit/editors/text-area.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { clearErrors, notifyWarning } from '@kit/layers/notify';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { TagBoxComponent } from '@kit/select/tag-box.component';
import type { DataSource, ValidationRule } from '@kit/types';
import { CodeTextBoxComponent } from '@shared/code-text-box.component';
import { FieldsComponent } from '@shared/records/fields.component';
import { RecordEditor, type RecordEditorConfig } from '@shared/records/record-editor';
import { RecordFrameComponent } from '@shared/records/record-frame.component';
import { isMeantBy, soughtRecord } from '@shared/select/sought-record';
import { forkJoin, map } from 'rxjs';
import { agreementConfig, periodText } from './agreement-config';
import { AgreementForm, AgreementKind } from './agreement-form';
import { ScheduleEditorComponent } from './schedule-editor.component';

const { Check, Online, Other } = InstallmentPaymentMethod;

/**
 * The order counts: a new agreement starts with the first kind that the member is allowed.
 */
const kinds = [
  { id: AgreementKind.Invoices, text: 'Invoice' },
  { id: AgreementKind.Loan, text: 'Contact' },
];

/** The fields in which an invoice is sought. */
const searchFields = ['number', 'contactTitle', 'totalAmount', 'reference', 'project.title'];

/** The editor of an agreement with one contact, over its unpaid invoices or for a loan. It lays out the schedule. */
@Component({
  selector: 'app-installment-agreement-editor',
  imports: [
    CodeTextBoxComponent,
    ContactSelectComponent,
    DateBoxComponent,
    FieldsComponent,
    InvoiceListViewComponent,
    LocalizeSelectBoxDirective,
    NumberBoxComponent,
    RadioGroupComponent,
    RecordFrameComponent,
    ScheduleEditorComponent,
    SelectBoxComponent,
    SelectDatePickerTypeDirective,
    TagBoxComponent,
    TextAreaComponent,
    TextBoxComponent,
    TranslatePipe,
  ],
  templateUrl: './agreement-editor.component.html',
  styleUrl: './agreement.scss',
})
export class InstallmentAgreementEditorComponent extends RecordEditor<InstallmentAgreement> {
  /**
   * Missing until `initUI` has run, which is why `isLoan` and `initUI` itself read it with `?.`.
   */
  protected form!: AgreementForm;
  /**
   * Stays null until the source arrives. `initUI` builds it only while it is null, so a later run
   * keeps the one already there.
   */
  protected unpaidInvoices: DataSource<Invoice> | null = null;
  protected readonly noInvoices = CurrencyHelper.nothingIn(this.business, this.business.currency);
  protected readonly sales = InvoiceType.Sales;
  /** A loan belongs to no project, so who is kept to some can't make one. */
  private readonly allowed = {
    [AgreementKind.Invoices]: this.businessUser.allowInvoiceView(InvoiceType.Sales),
    [AgreementKind.Loan]: !this.businessUser.mustChooseProject,
  };
  /** Those allowed, and that of the open agreement. */
  protected kinds: typeof kinds = [];
  protected readonly formulas = [1, 2].map((id) => ({ id, text: formulaText(id) }));
  protected readonly paymentMethods = [Check, Online, Other].map((id) => ({ id, text: paymentMethodTexts[id] }));
  protected readonly periods = [3, 5, 7, 10, 14, 15, 20, 21, 30, 45, 60, 90, 120, 150, 180].map((id) => ({
    id,
    text: periodText(id),
  }));
  /**
   * A negative id is the choice of no rounding, shown as 'No'; the others show their own number.
   */
  protected readonly roundings = roundings.map((id) => ({ id, text: id < 0 ? 'No' : String(id) }));
  protected readonly loanRules: ValidationRule[] = [{ type: 'range', min: 1, ignoreEmptyValue: false }];
  protected readonly editorFormat: NumberFormat = {
    type: 'currency',
    currency: this.business.currency,
    precision: this.business.getCurrencyPrecision(this.business.currency),
  };
  protected readonly invoiceName = (invoice: Invoice | null) =>
    translator().convertDigits(invoice?.displayName(InvoiceType.Sales) ?? '');
  /**
   * Looks in the same fields that `offerInvoices` searches by.
   */
  protected readonly isMeant = (invoice: Invoice, typed: string) => isMeantBy(typed, invoice, searchFields);

  /**
   * Starts as true because a new agreement is never loaded. For a stored one `load` sets it before
   * `initUI` reads it.
   */
  private allowModifyInThisYear = true;
  private readonly service = inject(InstallmentService);
  private readonly invoiceService = inject(InvoiceService);
  private readonly sources = inject(SelectDataSourceBuilder);
  /**
   * `describe` spreads this, so it must not be called from the base class's constructor, where the
   * fields of this class aren't set yet.
   */
  private readonly common = agreementConfig(this.business, this.financialYear);

  protected describe(): RecordEditorConfig<InstallmentAgreement> {
    const { business, financialYear, service } = this;
    return {
      ...this.common,
      listUrl: PageUrl.InstallmentAgreements,
      // Replaces the `load` that was spread in from `common`. `forkJoin` waits for both answers,
      // and the flag is set before the agreement is passed on, so whoever receives the agreement
      // finds the flag up to date.
      load: (id) =>
        forkJoin([this.common.load(id), service.allowModify(business, financialYear, id)]).pipe(
          map(([agreement, allowed]) => ((this.allowModifyInThisYear = allowed), agreement)),
        ),
      create: () =>
        Object.assign(new InstallmentAgreement(), { date: DateHelper.today(), currency: business.currency }),
      save: (agreement) => service.save(business, financialYear, agreement),
      saved: 'Save-Successful',
    };
  }

  protected override get heading(): Message {
    return this.isLoan ? 'Loan-Agreement' : 'Installment-Agreement';
  }

  protected override get day(): Date | null {
    return this.record.date;
  }

  /**
   * An agreement has no rows before it is loaded, nor while it has no number of instalments, since
   * the form then calculates nothing.
   */
  override get disableSave(): boolean {
    return !this.record?.items?.length;
  }

  protected get isLoan(): boolean {
    return this.form?.type === AgreementKind.Loan;
  }

  protected override initUI(): void {
    const { record, allowed } = this;
    const first = kinds.find(({ id }) => allowed[id])?.id ?? AgreementKind.Invoices;
    // The kind is not read from a field of the record: an agreement with invoices is over them,
    // and one without is a loan.
    const stored = record.invoices?.length ? AgreementKind.Invoices : AgreementKind.Loan;
    // When this runs again for an unsaved agreement, the kind of the form before it is kept rather
    // than set back to the first.
    const kind = record.id ? stored : (this.form?.type ?? first);
    // The kind of the open agreement is listed even without the right to it. Someone who must
    // choose a project thus sees both kinds on a stored loan, if sales invoices are allowed, but
    // only invoices on a new agreement.
    this.kinds = kinds.filter(({ id }) => id === kind || allowed[id]);
    // A stored agreement can be changed only as a draft, and only if the server allowed it for
    // this year.
    const allowModify = !record.id || (this.allowModifyInThisYear && record.isDraft);
    // For a new agreement the constructor calculates at once; a stored one keeps its sums and
    // days.
    this.form = new AgreementForm(record, this.business, kind, allowModify);
    if (allowModify && allowed[AgreementKind.Invoices] && !this.unpaidInvoices) this.offerInvoices();
  }

  protected override start(record: InstallmentAgreement | null): void {
    super.start(record);
    // Has to follow `super.start`, since it needs the form. `isOutdated` is false where the terms
    // can't be changed, so an agreed schedule is not touched here.
    if (this.form.isOutdated) this.followInvoices();
  }

  private followInvoices(): void {
    this.form.invoicesChanged();
    notifyWarning('Agreement-Follows-Invoices');
  }

  protected invoicesChanged(): void {
    // The first chosen invoice sets the contact and the currency, and the form drops those that
    // differ. With three chosen and the second from another contact it answers 1, and the warning
    // appears.
    if (this.form.invoicesChanged() > 0) notifyWarning('Agreement-Has-One-Contact');
  }

  override save(): void {
    // The address is put together inside the callback, so it takes the id as it stands when that
    // runs, not when saving begins.
    const showIt = () => void this.router.navigateByUrl(this.address(`${PageUrl.InstallmentAgreementView}/${this.id}`));
    this.submit(this.config.save, showIt);
  }

  /** Goes on with what the invoices owe by now, when a payment came or one was changed while the agreement was written. */
  protected override keepTyped(failure: HttpFailure): void {
    super.keepTyped(failure);
    // Other failures are left to the base class alone.
    if (failure.error !== 'Agreement-Invoices-Have-Changed') return;
    const { business, financialYear, record } = this;
    // `forkJoin` gives the invoices in the order of this list, whichever answer comes first. That
    // matters because the first one decides the contact and the currency. If one request fails, no
    // invoice is replaced.
    const read = record.invoices!.map(({ id }) =>
      this.invoiceService.get(business, financialYear, InvoiceType.Sales, id).asObservable(),
    );
    this.run(forkJoin(read), (invoices) => {
      record.invoices = invoices;
      clearErrors(); // The warning says it, too.
      this.followInvoices();
      this.selects.renew();
    });
  }

  /** Invoices stay behind in their year: in the next one the agreement is about what their contact owes. */
  protected override moveTo(year: FinancialYear): void {
    // The kind must change before `invoicesChanged` is called, which reads it: for a loan it
    // empties the invoices but leaves the contact and the loan as they were. An agreement with
    // 6999 still owed becomes a loan of 6999.
    if (this.record.invoices?.length) {
      this.form.type = AgreementKind.Loan;
      this.form.invoicesChanged();
    }
    super.moveTo(year);
  }

  private offerInvoices(): void {
    const { business, financialYear } = this;
    // Offers approved sales invoices in the business's currency that are not paid, leaving out
    // those with nothing left to pay. They come in pages of 30, sorted by number.
    this.sources
      .createCacheDataSource<Invoice>({
        cacheKey: SelectDataSourceBuilder.InvoiceDataSource + InvoiceType.Sales,
        customFilter: joinFilters(
          ['status', '=', InvoiceStatus.Approved],
          ['paid', '=', false],
          ['!', ['toPay', '<=', 0]],
          ['currency', '=', business.currency],
        ),
        customSort: [{ selector: 'number', desc: false }],
        keyColumn: 'id',
        searchColumns: searchFields,
        enablePaging: true,
        pageSize: 30,
        loadFunction: (options) => this.invoiceService.list(business, financialYear, InvoiceType.Sales, options),
      })
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe((source) => {
        this.unpaidInvoices = source;
        source.store().beforeLoad((options) => {
          // Sends the typed text along with the request in the form that `soughtRecord` gives it.
          // Blank text leaves the options as they are.
          const text = source.searchValue().trim();
          if (text) options.sought = soughtRecord(text, searchFields);
        });
      });
  }
}
