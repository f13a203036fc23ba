import { afterNextRender, Component, inject, Injector, ViewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { InvoicePrintSettingComponent } from '@app/printing/options/invoice-print-setting.component';
import { StatementRow } from '@app/treasury/statement-row';
import { QuickWarehouseReceiptComponent } from '@app/warehouse/quick/quick-warehouse-receipt.component';
import { InvoiceStatus, InvoiceType, WarehouseReceiptStatus } from '@common/enums';
import { invoiceKinds, returnRights } from '@common/invoice-kinds';
import { isPaidOnline } from '@common/online-payment';
import { Permission } from '@common/permission';
import { countedIn } from '@common/price-list';
import { SettingService } from '@core/api/setting.service';
import type { HttpRequest } from '@core/http-request';
import { HttpService } from '@core/http.service';
import { Invoice } from '@core/models/invoice';
import { deepClone } from '@core/models/model';
import type { Receipt } from '@core/models/receipt';
import { InvoiceSetting } from '@core/models/settings';
import { PageUrl } from '@core/page-url';
import { Questions } from '@core/questions';
import { recordName } from '@core/record-name';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { WayBack } from '@core/way-back';
import { ButtonComponent } from '@kit/buttons/button.component';
import { notifyError, notifySuccess, notifyWarning } from '@kit/layers/notify';
import { RecordFrameComponent } from '@shared/records/record-frame.component';
import { forkJoin, map, type Observable } from 'rxjs';
import { invoicePages } from '../invoice-pages';
import { explainInvoiceRefusal } from '../invoice-refusals';
import { settledTitle } from '../list/invoice-tabs';
import { newReceipt, receiptPermissions } from './invoice-receipt';
import { InvoiceReceiptPopupComponent } from './invoice-receipt-popup.component';
import { InvoiceScreen } from './invoice-screen';
import { InvoiceSendComponent } from './invoice-send.component';
import { InvoiceViewSimpleComponent } from './invoice-view-simple.component';

/** The page of a saved invoice of the route's type, with all that can be done with it. */
@Component({
  selector: 'app-invoice-view-fragment',
  imports: [
    ButtonComponent,
    InvoicePrintSettingComponent,
    InvoiceReceiptPopupComponent,
    InvoiceSendComponent,
    InvoiceViewSimpleComponent,
    QuickWarehouseReceiptComponent,
    RecordFrameComponent,
  ],
  templateUrl: './invoice-view-fragment.component.html',
  styles: `
    .commands {
      --lg-button-text: start;
      display: grid;
      gap: 2px;
    }
    hr {
      margin: 4px 0;
      border: 0;
      border-top: 1px solid var(--lg-line);
    }
    hr:last-child,
    hr:first-child,
    hr + hr {
      display: none;
    }
  `,
})
export class InvoiceViewFragmentComponent extends InvoiceScreen {
  private readonly route = inject(ActivatedRoute).snapshot;
  private readonly statement = inject(StatementRow);
  private readonly wayBack = inject(WayBack);
  private readonly yearKey = this.financialYear.key;
  readonly invoiceId = Number(this.route.paramMap.get('id')) || 0;
  readonly invoiceType: InvoiceType = this.route.data['type'];

  protected readonly traded = invoiceKinds[this.invoiceType].isTraded;
  protected readonly delivery = WarehouseReceiptStatus;
  protected invoiceSetting = new InvoiceSetting();
  /** The receipt or payment that is being written. */
  protected receipt: Receipt | null = null;
  protected showQuickWarehouseReceipt = false;
  protected sending = false;
  protected readonly settledTitle = settledTitle;
  @ViewChild(RecordFrameComponent) private readonly frame!: RecordFrameComponent;
  private readonly injector = inject(Injector);
  private readonly settingService = inject(SettingService);
  private readonly questions = inject(Questions);
  private readonly explain = explainInvoiceRefusal(inject(HttpService));

  constructor() {
    super();
    inject(SelectDataSourceBuilder).resetCache();
  }

  protected override load(): Observable<Invoice> {
    return forkJoin([super.load(), this.settingService.getInvoiceSetting(this.business)]).pipe(
      map(([invoice, setting]) => {
        this.invoiceSetting = setting;
        return invoice;
      }),
    );
  }

  protected override initUI(): void {
    const focus = () => !this.receipt && this.frame.focusCommand();
    if (!this.mobile) afterNextRender(focus, { injector: this.injector });
  }

  // ------------------------------------------------------------------------------------ What is offered

  override get showDelete(): boolean {
    return this.id > 0 && this.may(this.kind.rights.delete);
  }

  /** Phones have the spreadsheet under "More". */
  override get showExcel(): boolean {
    return super.showExcel && !this.mobile;
  }

  override get showMore(): boolean {
    const { rights } = this.kind;
    const ofPhones = this.mobile && (this.traded || this.may(rights.print));
    return ofPhones || this.may(rights.save) || (this.traded && this.may(rights.changeStatus));
  }

  override get showCollapse(): boolean {
    return true;
  }

  protected get showProfit(): boolean {
    return this.invoiceSetting.showProfit && this.may(Permission.Reports_36);
  }

  protected get allowReceipt(): boolean {
    return this.traded && this.isOpen && !this.record.paid && this.may(receiptPermissions(this.kind));
  }

  protected get allowWarehouseReceipt(): boolean {
    const { status, trackedLines } = this.record;
    const isAwaited = status === InvoiceStatus.Approved && trackedLines > 0 && !this.financialYear.closed;
    return isAwaited && this.may(Permission.WarehouseReceipt_Save);
  }

  protected get onlinePaymentEnable(): boolean {
    const { currency, toPay } = this.record;
    const isAsked = this.invoiceType === InvoiceType.Sales && this.isOpen && toPay > 0 && !this.financialYear.closed;
    return isAsked && isPaidOnline(this.invoiceSetting, currency);
  }

  protected get mayReturn(): boolean {
    const rights = returnRights(this.kind);
    return !!rights && this.may(rights);
  }

  private get isOpen(): boolean {
    const { status, rest } = this.record;
    return status === InvoiceStatus.Approved && rest > 0;
  }

  // ------------------------------------------------------------------------------------ Leaving

  override back(): void {
    this.wayBack.leaveRecord(this.financialYear, this.pages.listUrl);
  }

  override editClick(): void {
    // The editor takes the view's place, and the view that of the editor once it has saved.
    this.openPage(`${this.pages.editUrl}/${this.id}`, true);
  }

  protected copyInvoice(): void {
    this.openPage(`${this.pages.editUrl}/${this.id}?action=copy`);
  }

  protected returnInvoice(): void {
    this.openPage(`${invoicePages[this.kind.returnedBy!].editUrl}/${this.id}?action=return`);
  }

  override deleteClick(): void {
    const { useInventorySystem } = this.financialYear;
    const isDelivered = useInventorySystem && this.record.warehouseReceiptStatus !== this.delivery.NoReceipt;
    if (this.receipts.length) notifyError('Unable-To-Delete-Because-Invoice-Has-Payment', 6000);
    if (isDelivered) notifyError('Unable-To-Delete-Because-Invoice-Has-WarehouseReceipt', 6000);
    if (this.receipts.length || isDelivered) return;
    const request = this.invoiceService.delete(...this.books, this.invoiceType, [this.id]).handleError(this.explain);
    this.questions.askDelete([recordName(this.record, this.kind.title)], () => this.run(request, () => this.back()));
  }

  private openPage(page: string, replaceUrl = false): void {
    void this.router.navigateByUrl(this.address(page), { replaceUrl });
  }

  // ------------------------------------------------------------------------------------ Settling

  protected markAsPaid(paid: boolean): void {
    this.mark(this.invoiceService.changePaidStatus(...this.books, this.invoiceType, { idList: [this.id], paid }));
  }

  protected markAsSend(sent: boolean): void {
    this.mark(this.invoiceService.changeSentStatus(...this.books, this.invoiceType, { idList: [this.id], sent }));
  }

  /** Changes the invoice's mark and reads it again: receipts or an agreement may keep it settled, whatever its mark. */
  private mark(request: HttpRequest<unknown>): void {
    this.run(request.handleError(this.explain), () => {
      notifySuccess('Update-Successful');
      this.readAgain();
    });
  }

  protected readAgain(done = () => {}): void {
    this.run(this.invoiceService.get(...this.books, this.invoiceType, this.id), (invoice) => {
      this.record = invoice;
      done();
    });
  }

  /** Shows what became of the goods. The popup that moves them all at once has nothing left to do where others have. */
  protected readGoods(hasReceipts: boolean): void {
    this.readAgain(() => {
      const isLeft = this.record.warehouseReceiptStatus === WarehouseReceiptStatus.NoReceipt;
      if (!hasReceipts && !isLeft) this.showQuickWarehouseReceipt = false;
    });
  }

  protected addReceipt(): void {
    const { toPay, remaining: openAmount } = this.record;
    // Money that comes although all goods were returned can still be booked, but nobody is asked for any.
    if (!toPay && openAmount) notifyWarning('Nothing-Left-After-Returns', 15_000);
    if (this.financialYear.closed) {
      // An invoice stays behind with its year. What is owed of it went on with the contact, who settles it in the open one.
      const page = this.kind.isPayment ? PageUrl.Pay : PageUrl.Receive;
      const { contact, currency, number } = this.record;
      // In rials and tomans the open year counts in its own unit; other money is owed as it is.
      const [home] = countedIn([{ price: toPay, currency }], this.business.currency);
      const money = home === undefined ? `${toPay}&currency=${currency}` : home;
      const owed = `contact=${contact!.id}&amount=${money}`;
      const ofInvoice = `invoice=${this.id}&type=${this.invoiceType}&number=${encodeURIComponent(number)}`;
      return this.openPage(`${page}?${owed}&${ofInvoice}`);
    }
    const asked = new Invoice({ ...this.record, remaining: toPay });
    this.receipt = Object.assign(newReceipt(asked, this.kind, this.statement.entry), { openAmount });
  }

  protected showReceipt(receipt: Receipt): void {
    this.receipt = Object.assign(deepClone(receipt), { invoice: this.record });
  }

  /**
   * Closes the receipt, and reads the invoice anew with what became of it: the answer to a save may have been lost. The command
   * that has opened the receipt goes once the invoice is settled.
   */
  protected receiptClosed(): void {
    this.receipt = null;
    if (this.financialYear.key === this.yearKey) return this.fetchRecord();
    // The receipt has gone on in another year. This invoice isn't there, and has gone itself where its year was deleted.
    const year = this.session.getFinancialYearList().value?.find(({ key }) => key === this.yearKey);
    if (!year) return this.back();
    void this.router.navigateByUrl(PageUrl.getAppUrl(year, `${this.pages.viewUrl}/${this.id}`), { replaceUrl: true });
  }
}
