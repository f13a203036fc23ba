import { ChangeDetectorRef, Directive, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { newReceipt, onFormerAccounts, receiptPermissions } from '@app/invoices/view/invoice-receipt';
import { readOwedToday } from '@app/masterdata/contact/owed-today';
import { newTransaction } from '@app/treasury/receipt/transactions';
import { type InvoiceStatus, InvoiceType, ReceiptTransactionType } from '@common/enums';
import { keepGroups } from '@common/localization/grouped-figures';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { isRate } from '@common/money';
import { CardReportService } from '@core/api/card-report.service';
import { DiscountItemService } from '@core/api/discount-item.service';
import { InvoiceService } from '@core/api/invoice.service';
import { ReceiptService } from '@core/api/receipt.service';
import { SettingService } from '@core/api/setting.service';
import { type HttpFailure, isUnanswered } from '@core/http-request';
import { Invoice } from '@core/models/invoice';
import type { Receipt } from '@core/models/receipt';
import type { Salesman } from '@core/models/salesman';
import { beforeSaves } from '@core/saving';
import { clearErrors, notifyError, notifyWarning } from '@kit/layers/notify';
import { HtmlEscapePipe } from '@kit/localization/html-escape.pipe';
import { RecordEditor, type RecordEditorConfig } from '@shared/records/record-editor';
import { catchError, EMPTY, forkJoin, map, Observable, of, switchMap } from 'rxjs';
import type { InvoiceForm } from './invoice-form';

const warnAboveCredit = () => notifyWarning('Invoice-Above-Credit', 6000);

/** The base of the pages on which invoices are written: they open with the business's settings, and save. */
@Directive()
export abstract class InvoiceEditor extends RecordEditor<Invoice> {
  protected abstract readonly form: InvoiceForm;
  protected barcodeTemplates: string[] = [];
  protected readonly invoiceService = inject(InvoiceService);
  /** Saves once more what was refused, with its money. */
  private payWith: (payment: Receipt) => void = () => {};
  /** Whether a try to save has got no answer: it may be stored, and in what the customer owes by now. */
  private isUnanswered = false;
  private readonly drawing = inject(ChangeDetectorRef);
  private readonly settingService = inject(SettingService);
  private readonly discountItemService = inject(DiscountItemService);
  private readonly cards = inject(CardReportService);
  private readonly receipts = inject(ReceiptService);

  protected describe(): RecordEditorConfig<Invoice> {
    const { form, business, financialYear: year } = this;
    const api = this.invoiceService.of(form.kind.type);
    return {
      title: form.kind.title,
      archiveType: 'Invoice',
      notePrefix: 'invoice-',
      viewPermission: form.kind.rights.view,
      savePermission: form.kind.rights.save,
      saved: 'Invoice-Saved',
      load: (id, from = year) => api.get(business, from, id),
      create: () => form.create(),
      save: (invoice) => api.save(business, year, invoice),
    };
  }

  // ------------------------------------------------------------------------------------ Opening

  /** The invoice and the settings are asked for side by side. Without these, taxes and prices would be wrong. */
  protected override first(): Observable<Invoice | null> {
    return forkJoin([super.first(), this.readSettings()]).pipe(
      map(([invoice, settings]) => {
        this.form.useSettings(...settings);
        return invoice;
      }),
    );
  }

  /** The next invoice goes by the settings and price lists that hold by now. */
  protected override afterNew(): void {
    const begun = this.record;
    beforeSaves(this.readSettings())
      .pipe(
        takeUntilDestroyed(this.destroyRef),
        catchError(() => EMPTY),
      )
      .subscribe((settings) => {
        // Another invoice may have been begun since.
        if (this.record === begun) this.preset(() => this.form.renewSettings(...settings));
      });
  }

  private readSettings(): Observable<Parameters<InvoiceForm['useSettings']>> {
    const { form, business, settingService } = this;
    const products = settingService.getProductSetting(business).asObservable();
    return forkJoin([
      settingService.getInvoiceSetting(business).asObservable(),
      form.kind.withCustomer ? products : of(null),
    ]).pipe(
      map(([setting, products]) => {
        // Whoever sees no price lists weighs goods as everybody does.
        this.barcodeTemplates = products?.barcodeTemplates ?? [];
        return [setting, form.allowUsePriceList ? products?.priceList : []];
      }),
    );
  }

  protected override initUI(): void {
    // The cache is emptied: prices and serial numbers that were read for an earlier invoice may have changed by it.
    this.session.resetCache();
    this.isUnanswered = false;
    this.form.open(this.record);
    if (!this.mobile && !this.form.lines.items.length) this.form.lines.pad();
  }

  protected override edited() {
    return { items: this.form.lines.items.filter(({ isBegun }) => isBegun) };
  }

  protected override debtors() {
    return [this.record];
  }

  protected selectDefaultSalesman(salesmen?: Salesman[]): void {
    this.preset(() => this.form.selectDefaultSalesman(salesmen));
  }

  // ------------------------------------------------------------------------------------ Saving

  /** With a line there is something to save, and who tries is told what is wrong with it. */
  override get disableSave(): boolean {
    return !this.form.lines.filled.length;
  }

  protected warnOfCredit(): void {
    const { setting, exceedsCredit } = this.form;
    // Where the limit is strict, the server's refusal says so.
    if (setting.allowSaveWhenNoCredit && exceedsCredit) warnAboveCredit();
  }

  override rateChanged(rate: number, currency = this.record.currency): void {
    // Another currency may have been chosen since.
    if (currency === this.record.currency && rate !== this.record.currencyRate) this.form.setRate(rate);
  }

  /** Nothing that was typed is left out of a save: a line without its product holds it back. */
  protected override prepare(): boolean {
    const { form } = this;
    const place = form.lines.items.findIndex((row) => form.faultOf(row));
    if (place < 0) return true;
    const fault = translator().translate(form.faultOf(form.lines.items[place]));
    notifyError(translator().translate('Line-Fault', place + 1, fault));
    return false;
  }

  protected saveAs(status: InvoiceStatus, done: (payment?: Receipt) => void, payment?: Receipt): void {
    const { form } = this;
    if (!isRate(this.record.currencyRate)) return void this.awaitRate(this.record.currency);
    form.lines.lineLeft();
    const rows = this.rowsToSend(form.lines.items, (row) => row.isEmpty());
    const sent = form.toSent(rows, status);
    if (payment) Object.assign(sent, { payment, openAmount: form.openWith(this.record.remaining) });
    this.payWith = (receipt) => this.saveAs(status, done, receipt);
    const { paid } = this.record;
    const tell = () => {
      if (this.record.aboveCredit) warnAboveCredit();
      if (payment) this.closePayment();
      if ((paid || this.record.wasPaid) && !this.record.paid) this.tellOfRest();
      done(payment);
    };
    const save = () => this.submit(() => this.config.save(sent), tell);
    // The payment is asked for once the prices have been confirmed.
    if (payment) save();
    else this.checkPricesBeforeSave(sent, save);
  }

  /** Lets a customer without credit pay with the save: nobody has to leave the sale for that. */
  protected override keepTyped(failure: HttpFailure): void {
    super.keepTyped(failure);
    this.isUnanswered ||= isUnanswered(failure);
    const { form } = this;
    // The lines may have been written at prices and by discounts that others have changed since.
    if (failure.status === 400) this.renewTerms();
    if (failure.error === 'Discount-No-Longer-Given') form.processDiscountItems([]);
    const mayReceive = this.businessUser.hasPermission(receiptPermissions(form.kind));
    if (failure.error !== 'Contact-Credit-Is-Not-Enough' || form.payment || !mayReceive) return;
    clearErrors(); // The question says it, too.
    // He may have paid since the sale was begun, or another sale may have used what he had paid.
    const { record, business, financialYear: year } = this;
    const stored = record.id && !this.isUnanswered ? this.config.load(record.id) : of(record);
    const received: Observable<Receipt[]> = record.id
      ? this.receipts.getInvoiceReceipts(business, year, { id: record.id })
      : of([]);
    const onYes = () =>
      this.run(forkJoin([stored, received, this.renewBalances()]), ([found, receipts]) => {
        this.preset(() => record.takeAmounts(found));
        const { credited } = form;
        const receipt = this.newPayment(form.rest + onFormerAccounts(receipts, record));
        form.payment = { receipt, take: (payment) => this.takePayment(payment, credited) };
      });
    this.messageBox.show({ title: 'Warning', text: 'Customer-Pays-Now', type: 2, onYes });
  }

  /** Lets go of the prices that were read. */
  protected renewTerms(): void {
    this.selects.renewTerms();
  }

  /** Beside a try that may be stored, the customer has to his credit what he had before. */
  protected override renewBalances(): Observable<unknown> {
    if (this.isUnanswered) return of(null);
    const { cards, business, financialYear: year } = this;
    return super.renewBalances().pipe(switchMap(() => readOwedToday(cards, business, year, this.form.invoice.contact)));
  }

  /** Saves the sale with its money. What was to come off the customer's account may be gone from there by now. */
  private takePayment(payment: Receipt, shown: number): void {
    this.run(this.renewBalances(), () => {
      const { credited, invoice } = this.form;
      const { contact, currency } = invoice;
      const used = payment.transactions!.filter((one) => one.contact && one.contact.id === contact?.id);
      const fromAccount = used.reduce((sum, { amount }) => sum + amount, 0);
      const onYes = () => this.payWith(payment);
      if (credited >= Math.min(fromAccount, shown)) return onYes();
      const left = translator().formatCurrency(credited, { currency });
      const text = translator().translate('Contact-Credit-Has-Changed', contact!.displayName, left);
      this.messageBox.show({ title: 'Warning', text: 'Asks-First', textParams: [text], type: 2, onYes });
    });
  }

  /** A receipt for what is open of the sale. The credit that its customer has beside it pays first. */
  protected newPayment(rest: number): Receipt {
    const { invoice, kind, credited } = this.form;
    const { contact } = invoice;
    const receipt = newReceipt(new Invoice({ ...invoice, remaining: rest }), kind, null);
    receipt.description = ''; // It is to name the sale by the number that this will have.
    const credit = Math.min(credited, rest);
    if (credit > 0) {
      const onAccount = newTransaction(ReceiptTransactionType.Contact, credit);
      receipt.transactions = [Object.assign(onAccount, { contact })];
    }
    return receipt;
  }

  /** Closes the payment at once: whoever goes on to another page has nothing unsaved. */
  private closePayment(): void {
    this.form.payment = null;
    this.drawing.detectChanges();
  }

  protected tellOfRest(): void {
    const { toPay, currency } = this.record;
    if (toPay <= 0) return; // Returned goods make up for it.
    const rest = translator().formatCurrency(toPay, { currency });
    notifyWarning(madeText(translator().translate('Invoice-Open-Again', rest)), 10_000);
  }

  protected override afterSave(): void {
    const { form, record } = this;
    this.isUnanswered = false;
    form.saved(record);
    if (record.waitingCorrections) notifyWarning('Tax-Correction-Waits', 10_000);
    const used = form.rules.map(({ id }) => id);
    if (!used.length || !form.allowDiscountItems || form.kind.type !== InvoiceType.Sales) return;
    this.discountItemService
      .use(this.business, this.financialYear, {
        idList: used,
        info: record.displayName(InvoiceType.Sales),
        invoiceId: record.id,
      })
      // The sale has told its discounts already, and is saved whatever becomes of this.
      .handleError(() => EMPTY)
      .subscribe();
  }

  /** Opens a page, unless somebody has gone elsewhere while the invoice was being saved. */
  protected openPage(page: string, replaceUrl = false): void {
    if (!this.router.currentNavigation()) void this.router.navigateByUrl(this.address(page), { replaceUrl });
  }

  private checkPricesBeforeSave(sent: Invoice, goOn: () => void): void {
    if (!this.form.checksPrices) return goOn();
    const check = this.invoiceService
      .checkSalesPrices(this.business, this.financialYear, sent)
      .handleError(this.explainRows);
    // The question is part of the save, so that commands wait for its answer.
    this.run(check.pipe(switchMap((lines) => (lines.length ? this.askForPrices(lines) : of(true)))), goOn);
  }

  private askForPrices(lines: string[]): Observable<true> {
    // The names are escaped last: the digits of a character reference must stay Latin.
    const names = HtmlEscapePipe.inSentence(keepGroups(translator().convertDigits(translator().listed(lines))));
    const html = translator()
      .translate('Invoice-Check-Sales-Price')
      .replace('{0}', () => names);
    return new Observable((asked) => {
      const [onYes, onClose] = [() => asked.next(true), () => asked.complete()];
      this.messageBox.show({ title: 'Warning', html, type: 2, onYes, onClose });
    });
  }
}
