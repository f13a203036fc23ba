import { afterNextRender, Component, ElementRef, inject, ViewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { handOver } from '@app/invoices/editor/hand-over';
import { InvoiceEditor } from '@app/invoices/editor/invoice-editor';
import { InvoiceGridComponent } from '@app/invoices/editor/invoice-grid.component';
import { PriceListButtonComponent } from '@app/invoices/editor/price-list-button.component';
import type { Scan } from '@app/invoices/entry/barcode-lookup';
import type { InvoiceItemRow } from '@app/invoices/lines/invoice-item-row';
import { InvoiceTotalsComponent } from '@app/invoices/lines/invoice-totals.component';
import { InvoicePopupsComponent } from '@app/invoices/popups/invoice-popups.component';
import { HolderSelectComponent } from '@app/treasury/fields/holder-select.component';
import { WarehouseStocks } from '@app/warehouse/inventory/warehouse-stocks';
import { InvoiceStatus } from '@common/enums';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { ProductService } from '@core/api/product.service';
import { ReceiptService } from '@core/api/receipt.service';
import { SmsService } from '@core/api/sms.service';
import { WarehouseReceiptService } from '@core/api/warehouse-receipt.service';
import { isReachable } from '@core/closable-window';
import { DateHelper } from '@core/date-helper';
import type { HttpFailure } from '@core/http-request';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { Invoice } from '@core/models/invoice';
import type { Product } from '@core/models/product';
import type { Receipt } from '@core/models/receipt';
import type { Warehouse } from '@core/models/warehouse';
import { PageUrl } from '@core/page-url';
import { afterSaves } from '@core/saving';
import { hasUnsavedWork } from '@core/typed-work';
import { ButtonComponent } from '@kit/buttons/button.component';
import { notifyForLong, notifyWarning } from '@kit/layers/notify';
import type { RecordEditorConfig } from '@shared/records/record-editor';
import { RecordFrameComponent } from '@shared/records/record-frame.component';
import { timer } from 'rxjs';
import { PickerPlaceComponent } from '../picker/picker-place.component';
import { QuickProductSelectFragmentComponent } from '../picker/quick-product-select-fragment.component';
import { Checkout } from './checkout';
import { PrintPanelComponent, printouts } from './print-panel.component';
import { QuickInvoiceForm } from './quick-invoice-form';
import { QuickInvoiceHeadComponent } from './quick-invoice-head.component';
import { ReceivePanelComponent } from './receive-panel.component';
import { SmsPanelComponent } from './sms-panel.component';

/** The milliseconds before which no eye has read a warning. */
const readingTime = 700;
const hour = 60 * 60 * 1000;

const goodsOf = ({ product, warehouse, mainQuantity }: InvoiceItemRow) => ({
  product,
  warehouse,
  quantity: mainQuantity,
});

/** The counter: a sale is scanned or tapped together, approved by one save, paid and printed. */
@Component({
  selector: 'app-quick-invoice-fragment',
  imports: [
    ButtonComponent,
    HolderSelectComponent,
    InvoiceGridComponent,
    InvoicePopupsComponent,
    InvoiceTotalsComponent,
    LocalDigitsPipe,
    PickerPlaceComponent,
    PriceListButtonComponent,
    PrintPanelComponent,
    QuickInvoiceHeadComponent,
    QuickProductSelectFragmentComponent,
    ReceivePanelComponent,
    RecordFrameComponent,
    SmsPanelComponent,
    TranslatePipe,
  ],
  providers: [WarehouseStocks],
  templateUrl: './quick-invoice-fragment.component.html',
  styleUrl: './quick-invoice-fragment.component.scss',
})
export class QuickInvoiceFragmentComponent extends InvoiceEditor {
  @ViewChild(QuickInvoiceHeadComponent) private readonly head!: QuickInvoiceHeadComponent;
  @ViewChild(InvoiceGridComponent) protected readonly grid!: InvoiceGridComponent;
  @ViewChild(QuickProductSelectFragmentComponent) private readonly picker?: QuickProductSelectFragmentComponent;
  @ViewChild(InvoicePopupsComponent) private readonly ownPopups?: InvoicePopupsComponent;
  @ViewChild(ReceivePanelComponent) private readonly receivePanel?: ReceivePanelComponent;
  @ViewChild(PrintPanelComponent) private readonly printPanel?: PrintPanelComponent;
  @ViewChild('panels') private readonly panels?: ElementRef<HTMLElement>;

  protected readonly form = new QuickInvoiceForm(this.businessUser, this.financialYear);
  protected readonly checkout = new Checkout(
    this.form,
    {
      http: this.http,
      warehouseReceipts: inject(WarehouseReceiptService),
      receipts: inject(ReceiptService),
      sms: inject(SmsService),
    },
    {
      isLoading: () => this.loading,
      run: (request, done) => this.runBeside(request, done),
      preset: (change) => this.preset(change),
      whenStored: (step) => this.whenStored(step),
      renewBalances: () => this.renewBalances(),
      renewSale: (done) => this.renewSale(done),
      renewHolders: () => this.selects.renewBalances(),
      received: () => this.received(),
    },
  );
  protected readonly tools = [
    { popup: 'discount', icon: 'percent', name: 'Discount' } as const,
    { popup: 'note', icon: 'comment', name: 'Note' } as const,
    { popup: 'freight', icon: 'car', name: 'Freight' } as const,
    { popup: 'others', icon: 'more', name: 'Other-Costs' } as const,
  ].filter(({ popup }) => popup !== 'discount' || this.form.allowDiscount || this.form.allowDiscountItems);
  protected readonly printouts = printouts;
  protected productSelectVisible = false;
  /** The picker has a page of its own on phones. No amount in the invoice's own popups is a barcode either. */
  protected readonly hearsScans = () => isReachable(this.element) || !!this.ownPopups?.isOnTop;
  private readonly element: Element = inject(ElementRef).nativeElement;
  /** Until when nobody can have read that a scan has found nothing. */
  private missReadAt = 0;
  /** What was said of an article that has joined a paid sale, until that is saved again or left. */
  private joinNotice?: HTMLElement;
  private readonly productService = inject(ProductService);
  private readonly stocks = inject(WarehouseStocks);
  protected readonly isShort = (row: InvoiceItemRow) =>
    this.form.warehouseEnable && this.stocks.isShort(goodsOf(row), this.form.stocked.map(goodsOf));

  constructor() {
    super();
    this.destroyRef.onDestroy(() => this.joinNotice?.remove());
    this.tracker.isUnfinished = () => this.checkout.isUnfinished;
    this.tracker.unfinishedText = () => (this.checkout.hasWrongMoney ? 'New-Before-Money' : 'New-Are-You-Sure');
  }

  protected override describe(): RecordEditorConfig<Invoice> {
    return { ...super.describe(), subtitle: 'Quick-Invoice', listUrl: PageUrl.Dashboard };
  }

  /** The counter hides the date: a sale belongs to the day on which it is saved, whenever its first article was picked. */
  protected override get followsDay(): boolean {
    return this.isOfToday;
  }

  /**
   * A stored sale that was left on the screen makes room: the first customer of the new day has a sale of his or her own.
   * Around midnight somebody may still be paying.
   */
  protected override dayTurned(past: Date): void {
    super.dayTurned(past);
    const { record } = this;
    const makeRoom = () => {
      if (this.id && this.record === record && !hasUnsavedWork()) this.newClick();
    };
    const wait = DateHelper.today().getTime() + hour - Date.now();
    // The key that has woken the page counts for the new sale already.
    if (wait <= 0) makeRoom();
    else timer(wait).pipe(takeUntilDestroyed(this.destroyRef)).subscribe(makeRoom);
  }

  /** What is due again stands in the panel of whoever takes the money. */
  protected override tellOfRest(): void {
    if (!this.checkout.mayReceive) super.tellOfRest();
  }

  /** A page that is loaded again begins with the next sale. */
  protected override placeOf(): string {
    return '';
  }

  /** What was recorded for a sale has gone with it. */
  protected override becomeNew(): void {
    super.becomeNew();
    this.checkout.reset();
  }

  override get showAttached(): boolean {
    return false;
  }

  override get showCollapse(): boolean {
    return false;
  }

  protected override initUI(): void {
    super.initUI();
    this.joinNotice?.remove();
    this.checkout.reset();
    this.stocks.renew();
    this.readStocks();
    this.picker?.renew();
    this.backToPicker();
  }

  /** Shows the sale as a colleague has left it. What has been typed since its save stays, beside what was paid. */
  private renewSale(done: () => void): void {
    this.run(this.config.load(this.id), (stored) => {
      const { invoice, stocked } = this.form;
      if (stored.totalAmount === invoice.totalAmount || this.tracker.hasChangedDiscardTime()) {
        this.preset(() => invoice.takeAmounts(stored));
        return done();
      }
      this.take(stored);
      super.initUI();
      // No invoice says from which warehouse its goods come.
      for (const row of this.form.stocked) {
        row.warehouse = stocked.find(({ product }) => product!.id === row.product!.id)?.warehouse ?? null;
      }
      this.form.setDefaultWarehouse(this.form.defaultWarehouse);
      this.resetSnapshot();
      this.grid.refresh();
      done();
    });
  }

  protected selectDefaultWarehouse(warehouses?: Warehouse[]): void {
    this.preset(() => this.form.selectDefaultWarehouse(warehouses));
    this.grid?.refresh();
  }

  protected toggleWarehouse(): void {
    this.form.toggleWarehouse();
    this.readStocks();
  }

  /** Reads what the warehouses hold of the lines' goods, as long as these leave them with the sale. */
  private readStocks(): void {
    const { businessUser, financialYear, form } = this;
    if (form.warehouseEnable) this.stocks.read(businessUser, financialYear, form.stocked, () => this.grid.refresh());
  }

  /** Leads the focus back to the picker: the next thing is a scan, which must not land in a line, or an article's name. */
  protected backToPicker(): void {
    if (this.mobile) return;
    // A key may come before the page is drawn anew, and the picker stands there already, but for the first sale.
    this.picker?.focus();
    this.afterRender(() => this.picker?.focus());
  }

  // ------------------------------------------------------------------------------------ Picking

  /** Holds back an F8 that came before anybody could know that a scan finds nothing: the sale would lack an article. */
  protected productMissed(): void {
    this.missReadAt = Infinity;
    // The scan's own step ends first: what was asked for before now still comes before this.
    queueMicrotask(() => this.inTurn(() => (this.missReadAt = performance.now() + readingTime)));
  }

  private get isIncomplete(): boolean {
    return performance.now() < this.missReadAt;
  }

  protected productSelected(scan: Scan): void {
    this.warnOfPaid();
    this.form.warnOfProduct(scan);
    if (!this.form.selection.has(scan.product.id)) this.lookForSerials(scan.product);
    this.grid.refresh(this.form.productSelected(scan));
    this.readStocks();
    this.tracker.lookAgain();
    this.inTurn(() => this.refocus(), true);
  }

  /** Says of the first article that joins a paid sale where it goes: it may be the next customer's. */
  private warnOfPaid(): void {
    if (!this.id || this.checkout.rest > 0 || this.tracker.hasChangedDiscardTime()) return;
    const key = this.mobile ? '' : ' (F4)';
    this.joinNotice = notifyForLong(madeText(translator().translate('Added-To-Paid-Sale', this.record.number, key)));
  }

  /** Says where the serial numbers of a product are chosen: the lines of the counter have no place for them. */
  private lookForSerials({ id: productId, name, shouldTrackQuantity }: Product): void {
    if (!this.form.setting.enableSerialNumber || !shouldTrackQuantity) return;
    this.productService
      .getAvailableSerialNumbers(this.business, this.financialYear, { productId })
      .subscribe(({ length }) => {
        if (length) notifyWarning(madeText(translator().translate('Pick-Serials-In-Advanced', name)), 6000);
      });
  }

  protected setQuantity(product: Product, quantity: number): void {
    this.inTurn(() => {
      if (quantity > (this.form.selection.get(product.id) ?? 0)) this.warnOfPaid();
      this.form.setQuantity(product, quantity);
      if (!this.mobile) this.form.lines.pad();
      this.grid.refresh();
      this.readStocks();
      this.inTurn(() => this.refocus(), true);
    });
  }

  /** Lets go of the lines after one was deleted: an Enter means the next step again. */
  protected lineClicked({ target }: Event): void {
    if (!(target as Element).closest('button.command')) return;
    this.afterRender(() => {
      (document.activeElement as HTMLElement).blur();
      this.refocus();
    });
  }

  /**
   * Leads the keyboard on after an article was added or taken off: Enter means the next step again, and no printout of a
   * sale that has changed since it was paid. It comes as the next step, for which keys wait: one that is pressed before the
   * page is drawn would still print.
   */
  private refocus(): void {
    if (!this.picker?.isLeft && !this.printPanel?.hasKeyboard) return;
    if (this.id) this.nextStep();
    else this.backToPicker();
  }

  // ------------------------------------------------------------------------------------ Saving

  override get disableSave(): boolean {
    // A saved sale whose lines are all gone can't be saved again, and whoever tries is told what to do.
    return !this.form.allowApprove || (super.disableSave && !this.isEmptied);
  }

  private get isEmptied(): boolean {
    return !!this.id && !this.form.lines.filled.length;
  }

  override saveClick(): void {
    // An Enter that follows means the money, also when the save is refused.
    this.picker?.leaveBox();
    // The quantity that stood in a box there is taken first, in a step of its own.
    this.inTurn(() => this.store((payment) => (payment ? this.received() : this.nextStep())), true);
  }

  override newClick(): void {
    this.missReadAt = 0;
    super.newClick();
  }

  private store(done: (payment?: Receipt) => void): void {
    const { form } = this;
    if (this.loading || this.isIncomplete || !this.validate(this.head)) return;
    this.joinNotice?.remove();
    if (this.isEmptied) return notifyWarning('Sale-Without-Lines', 10_000);
    const wrong = form.lines.filled.find((row) => row.fault);
    if (!form.lines.isValid) return notifyWarning((wrong?.fault as MessageKey) ?? 'Invoice-Has-No-Lines');
    if (form.lines.items.some((row) => form.lacksWarehouse(row))) {
      this.head.askWarehouse();
      return notifyWarning('Lines-Need-Warehouse');
    }
    if (!this.id) this.warnOfCredit();
    const saved = (payment?: Receipt) => {
      this.checkout.invoiceSaved();
      this.picker?.readAgain(); // The sale has changed the stock that it shows.
      const block = this.mobile ? 'start' : 'nearest';
      this.afterRender(() => this.panels?.nativeElement.scrollIntoView({ block }));
      done(payment);
    };
    this.saveAs(InvoiceStatus.Approved, saved);
  }

  protected override keepTyped(failure: HttpFailure): void {
    super.keepTyped(failure);
    // The last sale stays on the screen, and the next customer's goods were added to it.
    if (failure.error === 'Edit-Time-Is-Over') notifyWarning('Scan-Into-New-Sale', 30_000);
  }

  protected override renewTerms(): void {
    super.renewTerms();
    this.picker?.readAgain();
  }

  protected override newPayment(rest: number): Receipt {
    return this.checkout.payInto(super.newPayment(rest));
  }

  /** Takes a step of the checkout with the sale as the screen shows it: what has changed since its save is saved first. */
  private whenStored(step: () => void): void {
    this.inTurn(() => {
      if (!this.tracker.hasChangedDiscardTime()) step();
      // The money of a sale that was paid with the save is no longer due.
      else this.store((payment) => (payment ? this.received() : this.inTurn(step, true)));
    });
  }

  /** Focuses the next step: Enter then records the money, and after that prints. */
  protected nextStep(): void {
    this.lead(() => (this.checkout.offersReceipt ? this.receivePanel : this.printPanel));
  }

  /** Focuses the printouts once money was recorded, also when the customer still owes a part: Enter takes no more. */
  private received(): void {
    this.lead(() => this.printPanel);
  }

  private lead(to: () => { focus(): void } | undefined): void {
    if (!this.mobile) this.inTurn(() => to()?.focus(), true);
  }

  protected switchToAdvancedMode(): void {
    const { invoice, lines, rules } = this.form;
    invoice.items = lines.filled.map((row) => row.createInvoiceItem());
    invoice.sharesDiscount = lines.sharesDiscount;
    const unsaved = this.tracker.hasChangedDiscardTime();
    const priceList = lines.priceList?.title ?? '';
    handOver(this.session.getCurrentCloudUser().value!, this.financialYear, { invoice, rules, priceList, unsaved });
    this.tracker.resetSnapshot();
    this.openPage(`${PageUrl.Sales}?action=quick`);
  }

  /** Takes a step in line with the keys and scans, or ahead of them as the next one of a step that has begun. */
  private inTurn(step: () => void, following = false): void {
    afterSaves(() => void (this.destroyRef.destroyed || step()), { following });
  }

  private afterRender(step: () => void): void {
    afterNextRender(step, { injector: this.injector });
  }
}
