import { ApplicationRef, type EventEmitter, inject, Injectable } from '@angular/core';
import { GuardsCheckEnd, Router } from '@angular/router';
import type { InvoiceType, ReceiptKind, ReceiptType } from '@common/enums';
import type { ReferenceObject } from '@common/calls/documents';
import type { Account } from '@core/models/account';
import type { BusinessUser } from '@core/models/business-user';
import type { Contact } from '@core/models/contact';
import type { DocumentRange } from '@core/models/document-range';
import type { FinancialYear } from '@core/models/financial-year';
import type { Project } from '@core/models/project';
import type { Detail } from '@core/models/transaction-line';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';
import { notifyError } from '@kit/layers/notify';
import { showComponent } from '@kit/layers/show-component';
import { isPhone } from '@kit/phone';
import { filter, merge, type Observable, Subject, take } from 'rxjs';
import { Gallery } from '../attachments/gallery';
import { registeredViews, type View, type ViewName } from './views';

/** The choice of lines that the transactions view shows. */
export interface TransactionsScope {
  start: Date;
  end: Date;
  account: Account;
  /** Whether the lines on the accounts below it stay out. */
  alone: boolean;
  project: Project | null;
  subAccount: Detail | null;
  suppressBeginningBalance: boolean;
  openingDocuments: boolean;
  closingDocuments: boolean;
  afterClosing: boolean;
  documentRange: DocumentRange | null;
}

/** Opens a record of any area over the screen. Each view loads its record itself. */
@Injectable({ providedIn: 'root' })
export class ItemsViewService {
  private readonly app = inject(ApplicationRef);
  private readonly router = inject(Router);
  private readonly session = inject(SessionService);
  private readonly gallery = inject(Gallery);
  /** A second click while a view's code is on its way opens no second one. */
  private readonly opening = new Set<ViewName>();

  /** Shows a journal document; `highlight` is the id of the line that gets the focus. */
  showDocument(documentId: number, highlight = 0): void {
    void this.open('document', { documentId, highlight });
  }

  /** Opens the record for which a document was written. */
  showSource(source: ReferenceObject | null): void {
    switch (source?.type) {
      case 'invoice':
        return this.showInvoice(source.id, source.invoiceType!);
      case 'receipt':
        return this.showReceipt(source.id, source.receiptType!, source.receiptType2!);
      case 'transfer':
        return this.showTransfer(source.id);
      case 'installment':
        return this.showInstallmentAgreement(source.id, false);
      // The records that follow have no view, only a page.
      case 'salary':
        return this.openPage(`${PageUrl.Salary}?id=${source.id}`);
      case 'stockTaking':
        return this.openPage(`${PageUrl.StockTaking}/${source.id}`);
      case 'openingBalance':
        return this.openPage(PageUrl.OpeningBalance);
    }
  }

  private openPage(page: string): void {
    void this.router.navigateByUrl(PageUrl.getAppUrl(this.session.getCurrentFinancialYear().value!, page));
  }

  /**
   * Opens a page of the year with a number, if that isn't the open year: in a new tab, on phones in the same window.
   * Answers whether it has.
   */
  openInYear(year: number | undefined, page: string): boolean {
    const open = this.session.getCurrentFinancialYear().value!;
    const key = open.keyOf(year);
    if (key === open.key) return false;
    const address = PageUrl.getAppUrl({ key }, page);
    if (isPhone()) void this.router.navigateByUrl(address);
    else window.open(address, '_blank');
    return true;
  }

  showDocumentAggregation(documentId: number, highlight = 0): void {
    void this.open('documentAggregation', { documentId, highlight });
  }

  /** Shows the lines of an account in a period, with their running balance. */
  showTransactions(
    businessUser: BusinessUser,
    financialYear: FinancialYear,
    start: Date,
    end: Date,
    account: Account,
    project: Project | null,
    subAccount: Detail | null,
    suppressBeginningBalance: boolean,
    openingDocuments: boolean,
    closingDocuments: boolean,
    afterClosing: boolean,
    documentRange: DocumentRange | null = null,
    alone = false,
  ): void {
    const documents = { openingDocuments, closingDocuments, afterClosing, documentRange };
    const scope: TransactionsScope = {
      start,
      end,
      account,
      alone,
      project,
      subAccount,
      suppressBeginningBalance,
      ...documents,
    };
    void this.open('transactions', { businessUser, financialYear, scope });
  }

  showInvoice(invoiceId: number, invoiceType: InvoiceType): void {
    void this.open('invoice', { invoiceId, invoiceType });
  }

  showReceipt(receiptId: number, receiptType: ReceiptKind, receiptType2: ReceiptType): void {
    void this.open('receipt', { receiptId, receiptType, receiptType2 });
  }

  showWarehouseReceipt(receiptId: number): void {
    void this.open('warehouseReceipt', { receiptId });
  }

  showTransfer(transferId: number): void {
    void this.open('transfer', { transferId });
  }

  /**
   * Shows an agreement. Instalments can be received in its view: a screen that shows them reads again when it is
   * `closed`.
   */
  showInstallmentAgreement(agreementId: number, allowAction: boolean, closed?: () => void): void {
    void this.open('installmentAgreement', { agreementId, allowAction }, closed);
  }

  /** Opens the contact's editor. The answer tells of each save, and ends when the editor is closed. */
  editContact(contactId: number): Observable<Contact> {
    const saved = new Subject<Contact>();
    void this.open<View & { onSave: EventEmitter<Contact> }>('contact', { contactId }, () => saved.complete()).then(
      (view) => view?.onSave.subscribe((contact) => saved.next(contact)),
    );
    return saved;
  }

  showGallery(...files: Parameters<Gallery['show']>): void {
    void this.gallery.show(...files);
  }

  /** Opens a view. It belongs to the page from which it was opened, and goes with it. */
  private async open<V extends View>(name: ViewName, inputs: object, closed = () => {}): Promise<V | null> {
    const load = registeredViews.get(name);
    if (!load) throw new Error(`No area has registered the view "${name}"`);
    if (this.opening.has(name)) return null;
    this.opening.add(name);
    const component = await load().catch(() => notifyError('Connection-Error'));
    this.opening.delete(name);
    if (!component) return null;

    const view = showComponent(this.app, component, inputs);
    const leaving = this.router.events.pipe(filter((event) => event instanceof GuardsCheckEnd && event.shouldActivate));
    merge(view.instance.closeClick, leaving)
      .pipe(take(1))
      // The view is closed in the next turn, for it may give up while it is first drawn.
      .subscribe(() => queueMicrotask(() => (view.destroy(), closed())));
    return view.instance as V;
  }
}
