import { afterNextRender, Component, inject, Injector, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { InvoiceStatus, InvoiceType } from '@common/enums';
import { translator } from '@common/localization/translator';
import { InvoiceService } from '@core/api/invoice.service';
import { SettingService } from '@core/api/setting.service';
import { Invoice } from '@core/models/invoice';
import type { Salesman } from '@core/models/salesman';
import { InvoiceSetting } from '@core/models/settings';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';
import type { MenuItem } from '@kit/layers/menu-item';
import { notifyWarning } from '@kit/layers/notify';
import { HtmlEscapePipe } from '@kit/localization/html-escape.pipe';
import { RecordEditor, type RecordEditorConfig } from '@shared/records/record-editor';
import { RecordFrameComponent } from '@shared/records/record-frame.component';
import { catchError, forkJoin, map, type Observable, of } from 'rxjs';
import { invoiceKinds } from '../invoice-kinds';
import { InvoiceForm } from './invoice-form';
import { InvoiceHeadComponent } from './invoice-head.component';
import { InvoiceItemsComponent } from './invoice-items.component';

/** Where the quick invoice leaves its draft for "?action=quick". */
const quickInvoiceKey = 'quick-invoice-temp-invoice';
const emptyRows = 5;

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
        />
        <app-invoice-items
          [form]="form"
          [financialYear]="financialYear"
          [barcodeTemplates]="barcodeTemplates"
          [(loading)]="loading"
        />
      </ng-template>
    </app-record-frame>
  `,
})
export class InvoiceFragmentComponent extends RecordEditor<Invoice> {
  @ViewChild(InvoiceHeadComponent) private readonly head?: InvoiceHeadComponent;
  private readonly kind = invoiceKinds[inject(ActivatedRoute).snapshot.data['type'] as InvoiceType];
  protected readonly form = new InvoiceForm(this.businessUser, this.kind);
  protected barcodeTemplates: string[] = [];
  private readonly invoiceService = inject(InvoiceService);
  private readonly api = this.invoiceService.of(this.kind.type);
  private readonly settingService = inject(SettingService);
  private readonly sessionService = inject(SessionService);
  private readonly injector = inject(Injector);

  protected describe(): RecordEditorConfig<Invoice> {
    const { kind, form, business, financialYear: year } = this;
    return {
      title: kind.title,
      historyType: kind.historyType,
      archiveType: 'Invoice',
      notePrefix: 'invoice-',
      viewPermission: kind.rights.view,
      savePermission: kind.rights.save,
      listUrl: kind.listUrl,
      saved: 'Invoice-Saved',
      currency: ({ currency, currencyRate }) =>
        business.supportMultiCurrency && currency !== business.currency
          ? { local: true, currency, currencyRate }
          : null,
      load: (id) => {
        if (this.action !== 'return') return this.api.get(business, year, id);
        return kind.returnOf ? this.invoiceService.get(business, year, kind.returnOf, id) : of(form.create());
      },
      create: () => form.create(),
      copy: (invoice) => form.copy(invoice),
      save: (invoice) => this.api.save(business, year, invoice),
    };
  }

  override get title(): string {
    return this.id ? `${translator().translate(this.kind.title)} ${this.initialNumber}` : this.kind.title;
  }

  // ------------------------------------------------------------------------------------ Opening

  /** The invoice and the settings are asked for side by side; without the settings their defaults hold. */
  protected override first(): Observable<Invoice | null> {
    const { business, settingService, form } = this;
    const orElse = <T, D>(request: Observable<T>, otherwise: D) => request.pipe(catchError(() => of(otherwise)));
    return forkJoin([
      super.first(),
      orElse(settingService.getInvoiceSetting(business, this.financialYear).asObservable(), new InvoiceSetting()),
      form.allowUsePriceList ? orElse(settingService.getProductSetting(business).asObservable(), null) : of(null),
    ]).pipe(
      map(([invoice, setting, products]) => {
        form.useSettings(setting, products?.priceList);
        this.barcodeTemplates = products?.barcodeTemplates ?? [];
        return this.action === 'quick' ? quickInvoice() : invoice;
      }),
    );
  }

  protected override start(invoice: Invoice | null): void {
    if (invoice?.id && this.action === 'return') this.form.takeBack(invoice);
    super.start(invoice);
  }

  protected override initUI(): void {
    // Prices and serial numbers that were read for an earlier invoice may have changed by it.
    this.sessionService.resetCache();
    const { lines } = this.form;
    this.form.open(this.record);
    if (this.mobile || lines.items.length) return;
    while (lines.items.length < emptyRows) lines.addRow();
    afterNextRender(() => this.head?.focus(), { injector: this.injector });
  }

  protected override tracked(): unknown[] {
    return [this.form.lines.items];
  }

  protected override takesDefaultProject(): boolean {
    return this.id === 0 && !this.record.project;
  }

  protected selectDefaultSalesman(salesmen?: Salesman[]): void {
    this.preset(() => this.form.selectDefaultSalesman(salesmen));
  }

  override rateChanged(rate: number): void {
    this.record.currencyRate = rate;
  }

  // ------------------------------------------------------------------------------------ Saving

  override get disableSave(): boolean {
    return !this.form.lines.isValid;
  }

  override saveClick(): void {
    const { form } = this;
    if (!form.lines.isValid) return;
    if (!this.frame.validate()) return this.head?.unfold();
    if (form.exceedsCredit) notifyWarning('Contact-Credit-Is-Not-Enough', 6000);
    if (this.record.status === InvoiceStatus.Draft && !form.isWastage) this.saveChoices = this.choices();
    else if (form.allowApprove) this.saveAs(InvoiceStatus.Approved);
  }

  protected override choices(): MenuItem[] {
    const approve = { tone: 'success', visible: this.form.allowApprove } as const;
    return [
      { text: 'Draft', icon: 'draft', tone: 'default', action: () => this.saveAs(InvoiceStatus.Draft) },
      { text: 'Approved', icon: 'check', ...approve, action: () => this.saveAs(InvoiceStatus.Approved) },
      { text: 'Approved-Next', icon: 'doc-new', ...approve, action: () => this.saveAs(InvoiceStatus.Approved, true) },
    ];
  }

  protected override afterSave(): void {
    this.form.saved(this.record);
  }

  private saveAs(status: InvoiceStatus, next = false): void {
    const { form } = this;
    const isNew = this.id === 0;
    const rows = this.rowsToSend(form.lines.items, (row) => row.isEmpty());
    const sent = form.toSent(rows, status);
    this.checkPricesBeforeSave(sent, () =>
      this.submit(
        () => this.config.save(sent),
        () => {
          if (isNew) this.offerPriceUpdate();
          if (next) this.newClick();
          else if (this.may(this.kind.rights.view)) this.openPage(`${this.kind.viewUrl}/${this.id}`);
        },
      ),
    );
  }

  private checkPricesBeforeSave(sent: Invoice, goOn: () => void): void {
    if (!this.form.checksPrices) return goOn();
    this.run(this.invoiceService.checkSalesPrices(this.business, this.financialYear, sent), (lines) => {
      if (!lines.length) return goOn();
      // Escaped last: the digits of a character reference must stay Latin.
      const names = HtmlEscapePipe.fix(translator().convertDigits(lines.join(', ')));
      const html = translator()
        .translate('Invoice-Check-Sales-Price')
        .replace('{0}', () => names);
      this.messageBox.show({ title: 'Warning', html, type: 2, onYes: goOn });
    });
  }

  private offerPriceUpdate(): void {
    if (this.kind.type !== InvoiceType.Bill || this.mobile || !this.form.setting.showUpdateSalesPrice) return;
    const ids = this.record.items!.map(({ product }) => product!.id);
    const onYes = () => this.openPage(`${PageUrl.UpdatePrice}?id-list=${ids.join(',')}`);
    this.messageBox.show({ title: 'Information', text: 'Bill-Invoice-Update-Price', type: 2, onYes });
  }

  private openPage(page: string): void {
    void this.router.navigateByUrl(this.address(page));
  }
}

function quickInvoice(): Invoice | null {
  try {
    const json = JSON.parse(localStorage.getItem(quickInvoiceKey) ?? 'null');
    return json && new Invoice(json);
  } catch {
    return null; // what else may lie there is no invoice
  }
}
