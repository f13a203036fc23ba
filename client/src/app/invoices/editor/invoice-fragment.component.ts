import { Component, inject, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { InvoiceStatus, InvoiceType } from '@common/enums';
import { invoiceKinds } from '@common/invoice-kinds';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import type { Invoice } from '@core/models/invoice';
import { PageUrl } from '@core/page-url';
import { afterSaves, forgetSteps, forgetTyping } from '@core/saving';
import type { MenuItem } from '@kit/layers/menu-item';
import { notifyError, notifyWarning } from '@kit/layers/notify';
import type { RecordEditorConfig } from '@shared/records/record-editor';
import { RecordFrameComponent } from '@shared/records/record-frame.component';
import { EMPTY, Observable, of, tap } from 'rxjs';
import { invoicePages } from '../invoice-pages';
import { ReturnedCosts } from '../lines/returned-costs';
import { endHandOver, handedOver } from './hand-over';
import { InvoiceEditor } from './invoice-editor';
import { InvoiceForm } from './invoice-form';
import { InvoiceHeadComponent } from './invoice-head.component';
import { InvoiceItemsComponent } from './invoice-items.component';

/** The page on which an invoice of the route's type is written: it opens and saves; `InvoiceForm` has the rules. */
@Component({
  selector: 'app-invoice-fragment',
  imports: [InvoiceHeadComponent, InvoiceItemsComponent, RecordFrameComponent],
  template: `
    <app-record-frame [screen]="this">
      <ng-template #body>
        <app-invoice-head
          [hidden]="collapsed"
          [form]="form"
          [financialYear]="financialYear"
          [initialNumber]="initialNumber"
          [(automaticCode)]="automaticCode"
          (projectsLoaded)="selectDefaultProject($event)"
          (salesmenLoaded)="selectDefaultSalesman($event)"
          (currencyChosen)="takeRate(record.currency)"
          (entered)="items.grid.writeOn()"
        />
        <app-invoice-items
          #items
          [form]="form"
          [financialYear]="financialYear"
          [barcodeTemplates]="barcodeTemplates"
          [readSource]="readSource"
          [readOnly]="readOnly"
          [(loading)]="loading"
        />
      </ng-template>
    </app-record-frame>
  `,
})
export class InvoiceFragmentComponent extends InvoiceEditor {
  @ViewChild(InvoiceHeadComponent) private readonly head?: InvoiceHeadComponent;
  @ViewChild(InvoiceItemsComponent) private readonly lineTools?: InvoiceItemsComponent;
  private readonly kind = invoiceKinds[inject(ActivatedRoute).snapshot.data['type'] as InvoiceType];
  private readonly pages = invoicePages[this.kind.type];
  protected readonly form = new InvoiceForm(this.businessUser, this.kind);

  protected override describe(): RecordEditorConfig<Invoice> {
    const { kind, pages, form, business, financialYear: year } = this;
    const config = super.describe();
    return {
      ...config,
      historyType: pages.historyType,
      listUrl: pages.listUrl,
      currency: ({ currency, currencyRate }) =>
        business.supportMultiCurrency && currency !== business.currency
          ? { local: true, currency, currencyRate }
          : null,
      load: (id, from = year) => {
        if (this.action !== 'return') return config.load(id, from);
        if (!kind.returnOf) return of(form.create());
        return this.invoiceService.get(business, from, kind.returnOf, id).pipe(tap(refuseDraft));
      },
      copy: (invoice) => form.copy(invoice),
    };
  }

  // ------------------------------------------------------------------------------------ Opening

  constructor() {
    super();
    // A sale from the counter that waits for the editor's first answers is nowhere else any more.
    this.tracker.isUnfinished = () => this.initializing && !!this.handedOver?.unsaved;
    // Whoever has left the page all the same has given it up.
    this.destroyRef.onDestroy(() => this.handedOver?.unsaved && endHandOver());
  }

  private get handedOver() {
    return this.action === 'quick' ? handedOver(this.session.getCurrentCloudUser().value!, this.financialYear) : null;
  }

  protected override start(invoice: Invoice | null): void {
    if (invoice?.id && this.action === 'return') this.takeBack(invoice);
    else if (invoice?.returnOf) this.followSource(invoice);
    const handed = this.handedOver;
    super.start(handed?.invoice ?? invoice);
    if (handed) this.form.goOnFrom(handed);
    if (handed?.unsaved) this.tracker.countAsChanged();
  }

  /** An agreement goes on asking for the interest on goods that have all come back, until somebody ends it. */
  private takeBack(invoice: Invoice): void {
    const { runningAgreement, returns } = invoice;
    this.form.takeBack(invoice);
    this.warnOfReturns(returns);
    if (!runningAgreement) return;
    this.messageBox.show({ title: 'Warning', text: 'Agreement-Runs-On-Invoice', textParams: [runningAgreement] });
  }

  /** Names the earlier returns to who begins one with the same goods again. */
  private warnOfReturns(returns: string[]): void {
    const text = translator().translate('Invoice-Returned-Before', translator().listed(returns));
    if (returns.length) notifyWarning(madeText(text), 8000);
  }

  /** Reads the invoice that a return takes back, for who may see it. */
  protected readonly readSource = ({ returnOf, returnedYear }: Pick<Invoice, 'returnOf' | 'returnedYear'>) => {
    const { kind, business, financialYear } = this;
    if (!this.may(invoiceKinds[kind.returnOf!].rights.view)) return EMPTY;
    const year = this.findYear(financialYear.keyOf(returnedYear)) ?? financialYear;
    return this.invoiceService.get(business, year, kind.returnOf!, returnOf).handleError(() => EMPTY);
  };

  /** Lets the costs of a stored or copied return follow its lines too; without its source they stay as they are. */
  private followSource(invoice: Invoice): void {
    const { lines } = this.form;
    this.readSource(invoice).subscribe((source) => {
      // Another record may have been begun since.
      if (this.record.returnOf !== invoice.returnOf) return;
      lines.returnedCosts = new ReturnedCosts(source, invoice);
      // Other returns may have come since the draft was saved, and it may be the last one now.
      if (invoice.status === InvoiceStatus.Draft) this.preset(() => lines.calcTotals());
      if (invoice.id) return;
      this.preset(() => (invoice.openReturns = source.returns.length));
      this.warnOfReturns(source.returns);
    });
  }

  protected override initUI(): void {
    super.initUI();
    this.lineTools?.lookup.forget();
  }

  protected override renewTerms(): void {
    super.renewTerms();
    this.lineTools?.lookup.forget();
  }

  private readonly writeOn = () => this.lineTools?.grid.writeOn();

  override get addLine() {
    return this.readOnly ? null : this.writeOn;
  }

  // ------------------------------------------------------------------------------------ Saving

  override saveClick(): void {
    const { form } = this;
    if (!this.validate()) return this.head?.unfold();
    if (!this.prepare()) return;
    this.warnOfCredit();
    if (this.record.status === InvoiceStatus.Draft && !form.isWastage) this.saveChoices = this.choices();
    else if (form.allowApprove) this.saveAndGoOn(InvoiceStatus.Approved);
  }

  protected override choices(): MenuItem[] {
    const approve = { tone: 'success', visible: this.form.allowApprove } as const;
    return [
      { text: 'Draft', icon: 'draft', tone: 'default', action: () => this.saveAndGoOn(InvoiceStatus.Draft) },
      { text: 'Approved', icon: 'check', ...approve, action: () => this.saveAndGoOn(InvoiceStatus.Approved) },
      {
        text: 'Approved-Next',
        icon: 'doc-new',
        ...approve,
        action: () => this.saveAndGoOn(InvoiceStatus.Approved, true),
      },
    ];
  }

  private saveAndGoOn(status: InvoiceStatus, next = false): void {
    const isNew = this.id === 0;
    let isStored = false;
    this.saveAs(status, (payment) => {
      isStored = true;
      if (this.action === 'quick') endHandOver();
      if (isNew) this.offerPriceUpdate(next);
      // The view takes the editor's place: a step back from there leads to where the invoice was begun.
      if (!next && this.may(this.kind.rights.view)) this.openPage(`${this.pages.viewUrl}/${this.id}`, true);
      // The save that was refused before its money came had given the next invoice up.
      if (next && payment) afterSaves(() => this.newClick());
    });
    // The next invoice is asked for now, so that what is typed during the save waits for it.
    if (next) afterSaves(() => (isStored ? this.newClick() : forgetTyping()));
  }

  private offerPriceUpdate(next: boolean): void {
    if (this.kind.type !== InvoiceType.Bill || this.mobile || !this.form.setting.showUpdateSalesPrice) return;
    const ids = this.record.items!.map(({ product }) => product!.id);
    const question = new Observable<never>((asked) => {
      const onYes = () => {
        forgetSteps();
        this.openPage(`${PageUrl.UpdatePrice}?id-list=${ids.join(',')}`);
      };
      const onClose = () => asked.complete();
      this.messageBox.show({ title: 'Information', text: 'Bill-Invoice-Update-Price', type: 2, onYes, onClose });
    });
    // The next invoice, and what is typed for it, waits for the answer.
    (next ? this.tracker.follow(question) : question).subscribe();
  }
}

/** Closes the editor over a draft: nobody can give back what has not been traded. */
function refuseDraft({ status }: Invoice): void {
  if (status !== InvoiceStatus.Draft) return;
  notifyError('Invoice-Is-Draft', 6000);
  throw new Error('Invalid-Invoice-Status');
}
