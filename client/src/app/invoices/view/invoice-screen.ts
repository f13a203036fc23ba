/*
 * Supplies what a record view needs to show one saved invoice: how to load it, its title, its
 * permissions and its Excel export. Subclasses name the invoice by id and type, and the type
 * selects the kind and the pages from which the rest follows. Loading fetches invoice and receipts
 * side by side, keeps the receipts in a field and returns the invoice alone to the base class.
 */
import { Directive, inject } from '@angular/core';
import type { InvoiceType } from '@common/enums';
import { type InvoiceKind, invoiceKinds } from '@common/invoice-kinds';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { ExportService } from '@core/api/export.service';
import { InvoiceService } from '@core/api/invoice.service';
import { PaymentService } from '@core/api/payment.service';
import { ReceiptService } from '@core/api/receipt.service';
import type { Invoice } from '@core/models/invoice';
import type { Receipt } from '@core/models/receipt';
import { RecordView, type RecordViewConfig } from '@shared/records/record-view';
import { forkJoin, map, type Observable, of } from 'rxjs';
import { invoicePages } from '../invoice-pages';

/** The base of the page and the popup that show a saved invoice with its receipts or payments. */
@Directive()
export abstract class InvoiceScreen extends RecordView<Invoice> {
  abstract readonly invoiceId: number;
  abstract readonly invoiceType: InvoiceType;

  /**
   * Filled by `load()` as a side effect, and replaced as a whole on every load.
   */
  protected receipts: Receipt[] = [];
  /**
   * The first two arguments of each service call here, spread in front of the others. The pair is
   * taken once, when the screen is created.
   */
  protected readonly books = [this.business, this.financialYear] as const;
  protected readonly invoiceService = inject(InvoiceService);
  private readonly receiptService = inject(ReceiptService);
  private readonly paymentService = inject(PaymentService);
  private readonly exportService = inject(ExportService);

  /**
   * A getter, because the subclass's fields are not yet set while those of this class are
   * initialised.
   */
  protected get kind(): InvoiceKind {
    return invoiceKinds[this.invoiceType];
  }

  protected get pages() {
    return invoicePages[this.invoiceType];
  }

  protected describe(): RecordViewConfig<Invoice> {
    const { title, rights, type } = this.kind;
    const { historyType, editUrl } = this.pages;
    const { business } = this;
    return {
      id: this.invoiceId,
      title,
      historyType,
      editUrl,
      archiveType: 'Invoice',
      notePrefix: 'invoice-',
      viewPermission: rights.view,
      savePermission: rights.save,
      printPermission: rights.print,
      load: () => this.load(),
      excel: ({ id, number, contactTitle }) => ({
        request: this.exportService.invoice(...this.books, type, id),
        name: `${number} - ${contactTitle}.xlsx`,
      }),
      // Gives a read-only rate only off mobile, in a business with several currencies, and for an
      // invoice in a foreign one. With IRR as the currency of the business, an invoice in USD gets
      // it and one in IRR gets null.
      currency: ({ currency, currencyRate }) =>
        !this.mobile && business.supportMultiCurrency && currency !== business.currency
          ? { local: true, currency, currencyRate, readOnly: true }
          : null,
    };
  }

  override get title(): Message {
    const { title } = this.kind;
    // Without an id the plain message key is returned. Otherwise the text is translated here, as
    // the number has to be joined to it: 'Invoice' and 17 become 'Invoice 17'.
    return this.id ? madeText(`${translator().translate(title)} ${this.record.number}`) : title;
  }

  protected load(): Observable<Invoice> {
    const invoice = this.invoiceService.get(...this.books, this.invoiceType, this.invoiceId);
    // `forkJoin` emits once both requests have completed, and fails if either one fails, so the
    // invoice is never passed on without its receipts being settled.
    return forkJoin([invoice, this.loadReceipts()]).pipe(
      map(([loaded, receipts]) => {
        // Set before the invoice is passed on, so whoever receives the record finds the matching
        // receipts in place.
        this.receipts = receipts;
        return loaded;
      }),
    );
  }

  private loadReceipts(): Observable<Receipt[]> {
    const { isPayment } = this.kind;
    // A user without the right still gets the invoice, with an empty list. It has to be `of([])`,
    // since with a source that completes without a value `forkJoin` would emit nothing and the
    // invoice would be lost.
    if (!this.may(isPayment ? Permission.Payment_View : Permission.Receipt_View)) return of([]);
    return isPayment
      ? this.paymentService.getInvoicePayments(...this.books, { id: this.invoiceId })
      : this.receiptService.getInvoiceReceipts(...this.books, { id: this.invoiceId });
  }
}
