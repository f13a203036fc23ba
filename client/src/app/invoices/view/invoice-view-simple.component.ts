import { booleanAttribute, Component, EventEmitter, inject, Input, type OnChanges, Output } from '@angular/core';
import { RouterLink } from '@angular/router';
import { BarcodePrintFragmentComponent } from '@app/products/labels/barcode-print-fragment.component';
import { InvoiceType } from '@common/enums';
import { invoiceTotals } from '@common/invoice-arithmetic';
import { invoiceKinds, leftTitle } from '@common/invoice-kinds';
import { currencyPrecision } from '@common/localization/currency-precision';
import { translator } from '@common/localization/translator';
import { isRate, round, sum } from '@common/money';
import { Permission } from '@common/permission';
import { IconComponent } from '@kit/icons/icon.component';
import { CurrencyNamePipe } from '@kit/localization/currency-name.pipe';
import { LocalCurrencyPipe, TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import type { Invoice } from '@core/models/invoice';
import { ProductListItem } from '@core/models/product';
import type { Receipt } from '@core/models/receipt';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { FactComponent } from '@shared/records/fact.component';
import { InvoiceItemRow } from '../lines/invoice-item-row';
import type { LineTotals } from '../lines/invoice-lines';
import { InvoiceTotalsComponent } from '../lines/invoice-totals.component';
import { InvoiceFactsComponent } from './invoice-facts.component';
import { InvoiceReceiptsComponent } from './invoice-receipts.component';
import { InvoiceViewLinesComponent } from './invoice-view-lines.component';

const flag = { transform: booleanAttribute };

/**
 * One invoice, to be read: on its page, in a popup, and by outsiders. It loads nothing, and the code of its popups
 * comes only when they are opened.
 */
@Component({
  selector: 'app-invoice-view-simple',
  imports: [
    BarcodePrintFragmentComponent,
    ButtonComponent,
    CurrencyNamePipe,
    FactComponent,
    IconComponent,
    InvoiceFactsComponent,
    InvoiceReceiptsComponent,
    InvoiceTotalsComponent,
    InvoiceViewLinesComponent,
    LocalCurrencyPipe,
    RouterLink,
    TranslatePipe,
  ],
  host: { '[style.--figures]': 'figures' },
  templateUrl: './invoice-view-simple.component.html',
  styleUrl: './invoice-view-simple.component.scss',
})
export class InvoiceViewSimpleComponent implements OnChanges {
  @Input({ required: true }) invoice!: Invoice;
  @Input({ required: true }) type!: InvoiceType;
  /** The word for the other party: a message key. */
  @Input() contactTitle = '';
  @Input({ required: true }) business!: Business;
  /** The member who reads; null for outsiders. */
  @Input() businessUser: BusinessUser | null = null;
  @Input() financialYear: FinancialYear | null = inject(SessionService).getCurrentFinancialYear().value;
  @Input() receipts: Receipt[] = [];
  /** Whether money is paid for the invoice, as the reader sees it: what the business receives, an outsider pays. */
  @Input(flag) isPayment = false;
  @Input(flag) isPublic = false;
  @Input(flag) enablePayment = false;
  @Input(flag) enableBarcode = false;
  @Input(flag) showContactLink = false;
  @Input(flag) allowWarehouseReceipt = false;
  @Input(flag) showWarehouseReceipt = false;
  @Input(flag) showQuickWarehouseReceipt = false;
  @Input(flag) showProfit = false;
  /** Whether the facts above the lines are folded away. */
  @Input(flag) collapsed = false;
  @Output() readonly addReceipt = new EventEmitter<void>();
  @Output() readonly showReceipt = new EventEmitter<Receipt>();
  @Output() readonly quickWarehouseReceipt = new EventEmitter<void>();

  protected items: InvoiceItemRow[] = [];
  protected totals!: LineTotals;
  /** The length of the longest amount: lines, totals and receipts share one column. */
  protected figures = 0;
  /** The products whose labels are being printed. */
  protected barcodeDataSource: ProductListItem[] | null = null;
  protected readonly pageUrl = PageUrl;
  protected readonly leftTitle = leftTitle;
  private shown?: Invoice;

  ngOnChanges(): void {
    const { invoice } = this;
    if (invoice === this.shown) return;
    this.shown = invoice;
    this.items = (invoice.items ?? []).map((item) => new InvoiceItemRow(this.business, invoice, this.type, item));
    const items = this.items.filter((row) => row.isValid());
    this.totals = {
      ...invoiceTotals({ ...invoice, items }, currencyPrecision(invoice.currency)),
      quantity: sum(
        items.map(({ quantity }) => quantity),
        4,
      ),
    };
    const largest = Math.max(this.totals.amount, this.totals.total, this.inBusinessCurrency(this.totals.total));
    this.figures = translator().formatCurrency(largest, { currency: invoice.currency }).length;
  }

  protected get isWastage(): boolean {
    return !invoiceKinds[this.type].isTraded;
  }

  protected get isForeign(): boolean {
    return this.invoice.currency !== this.business.currency;
  }

  /** Whether the goods come into the warehouse. */
  protected isReceive(): boolean {
    return !invoiceKinds[this.type].goodsLeave;
  }

  protected get profitVisible(): boolean {
    return this.showProfit && this.type === InvoiceType.Sales && !!this.businessUser?.showInvoicePrice(this.type);
  }

  /** The profit in the invoice's currency. */
  protected getProfit(): number {
    const { profit, currencyRate } = this.invoice;
    return this.isForeign && isRate(currencyRate) ? profit / currencyRate : profit;
  }

  protected inBusinessCurrency(amount: number): number {
    return round(amount * this.invoice.currencyRate, currencyPrecision(this.business.currency));
  }

  /**
   * Whether the receipts are shown. Without the right nothing is said of them, or "none yet" would stand below a paid
   * invoice. Outsiders see them.
   */
  protected get seesReceipts(): boolean {
    const right = this.isPayment ? Permission.Payment_View : Permission.Receipt_View;
    return this.businessUser?.hasPermission(right) ?? true;
  }

  protected get warehouseOffered(): boolean {
    return !this.isPublic && !!this.financialYear?.useInventorySystem && this.allowWarehouseReceipt;
  }

  /** The address of a page; empty for outsiders, who reach no page of the business. */
  protected address(page: string): string {
    return !this.isPublic && this.financialYear ? PageUrl.getAppUrl(this.financialYear, page) : '';
  }

  /** Prints labels, one for each main unit of a product. */
  protected startBarcode(): void {
    const products = new Map<number, ProductListItem>();
    for (const { product, mainQuantity } of this.items) {
      if (!product) continue;
      const quantity = (products.get(product.id)?.quantity ?? 0) + mainQuantity;
      products.set(product.id, new ProductListItem({ ...product, quantity }));
    }
    this.barcodeDataSource = [...products.values()];
    for (const row of this.barcodeDataSource) row.quantity = Math.ceil(round(row.quantity, 4));
  }
}
