/*
 * Reads the card of one product and shows it on tabs that ProductCardTabs builds. The product
 * comes from the address or through choose, which also takes the result of a barcode scan. An
 * answered card goes to showCard, which resets the unit, the warehouse and the account and
 * rebuilds the tabs. Lines of another account are read separately by otherAccountChange and kept
 * in otherData. The number of the open tab also selects table ids, prints and sheets, so it has to
 * match the order of the tabs.
 */
import { Component, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Router, RouterLink } from '@angular/router';
import { BarcodeService } from '@app/products/barcode/barcode.service';
import { ProductSelectComponent } from '@app/products/product/product-select.component';
import { WarehouseSelectComponent } from '@app/warehouse/warehouse/warehouse-select.component';
import { Permission } from '@common/permission';
import { ProductCardPrint } from '@common/reports/product-card';
import type { Grid } from '@core/api/file-api';
import { ProductService } from '@core/api/product.service';
import { environment } from '@core/environment';
import { LocalDigitsPipe } from '@core/localization/pipes';
import { beforeClosing } from '@core/models/document-range';
import { LedgerTransaction } from '@core/models/ledger-transaction';
import { Product } from '@core/models/product';
import { ProductCard } from '@core/models/product-card';
import type { Warehouse } from '@core/models/warehouse';
import { PageUrl } from '@core/page-url';
import { ButtonComponent } from '@kit/buttons/button.component';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { TabsComponent } from '@kit/layers/tabs.component';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { RecordLinkComponent } from '@shared/records/record-link.component';
import { map, of, Subject, switchMap, takeUntil } from 'rxjs';
import { CardPage } from '../cards/card-page';
import type { CardTab } from '../cards/card-tab';
import { InvoicesPopupComponent, type LineOfInvoice } from '../cards/invoices-popup.component';
import { ReportGridComponent } from '../frame/report-grid.component';
import type { ReportConfig } from '../frame/report-page';
import { ReportComponent } from '../frame/report.component';
import { ProductCardTab, ProductCardTabs } from './product-card-tabs';
import { ProductSummaryComponent } from './product-summary.component';

/** Shows all that moved of one product or service. Prints have the open tab. */
@Component({
  selector: 'app-product-card-report',
  imports: [
    ButtonComponent,
    CellTemplateDirective,
    InvoicesPopupComponent,
    LocalDigitsPipe,
    ProductSelectComponent,
    ProductSummaryComponent,
    RecordLinkComponent,
    ReportComponent,
    ReportGridComponent,
    RouterLink,
    SelectBoxComponent,
    TabsComponent,
    WarehouseSelectComponent,
  ],
  templateUrl: './product-card-report.component.html',
  styleUrl: '../cards/card-tabs.scss',
  styles: `
    .product {
      --width: 340px;
      display: flex;
      align-items: end;
      app-product-select {
        flex: 1;
        min-width: 0;
      }
    }
  `,
})
export class ProductCardReportComponent extends CardPage<ProductCard> {
  /** The product. One from the address has only its id until the card has come. */
  protected product: Product | null = null;
  /**
   * An empty card stands here until one is read, so the tabs can be built without a check for
   * null.
   */
  protected card = new ProductCard();
  protected tabs: CardTab[] = [];
  /**
   * Changes how quantities are shown and printed; the card itself stays in main units.
   */
  protected inSubUnit = false;
  protected selectedWarehouse: Warehouse | null = null;
  /** The warehouses in the order of their select: a print names one by its place. */
  protected warehouses: Warehouse[] = [];
  /**
   * 0 means that no account is chosen.
   */
  protected selectedAccount = 0;
  protected invoices: LineOfInvoice[] | null = null;
  protected readonly Tab = ProductCardTab;
  protected readonly phoneShell = environment.phoneShell;
  protected readonly mayEdit = this.businessUser.hasPermission(Permission.Product_Save);
  protected readonly stockTakingUrl = this.address(PageUrl.StockTaking);
  protected readonly mayOpenCounts = this.businessUser.hasPermission(Permission.StockTaking_View);

  /**
   * Null while no account is chosen; an empty list while its lines are being read or when it has
   * none.
   */
  private otherData: LedgerTransaction[] | null = null;
  /** Ends what is still being read for an account that is no longer chosen, and a scan that came to nothing. */
  private readonly accountLeft = new Subject<void>();
  private readonly scanLeft = new Subject<void>();
  private readonly productService = inject(ProductService);
  private readonly barcodeService = inject(BarcodeService);
  private readonly router = inject(Router);

  protected describe(): ReportConfig<object, ProductCard> {
    // Needs a product, so it may be called only after the key or the user's action has made sure
    // of one.
    const asked = () => ({ ...this.period, productId: this.product!.id });
    return {
      title: 'Product-Card',
      filters: ['dates', 'own', 'project'],
      own: ['recordId', 'tab'],
      // Empties the card before anything is read, so figures of the previous product do not stay
      // beside the new one.
      prepare: () => {
        this.product = this.recordId ? new Product({ id: this.recordId }) : null;
        this.showCard(new ProductCard());
        return of(null);
      },
      // Without a product this is null. The project and both dates belong to it because the card
      // differs with them.
      key: () => this.product && [this.product.id, this.start, this.end, this.projectId],
      read: () => this.cards.getProductCard(...this.books, asked()),
      answered: (card) => {
        this.product = card.product;
        this.showCard(card);
      },
      // The code is missing while the product is known by id alone, so there is no record, and no
      // note key with an undefined code, until the card has come.
      record: () =>
        this.product?.code
          ? { archiveType: 'Product', id: this.product.id, noteKey: `product-${this.product.code}` }
          : null,
      // Only the PDF of the other accounts is named 'ledger'; a sheet made from that same tab has
      // the product's name.
      file: (ending) => (ending === 'pdf' && this.tab === ProductCardTab.Other ? 'ledger' : this.product!.displayName),
      // Picked by the place of the open tab: Other is 4 and gives 'ledger', Serials is 5 and gives
      // 'productCard6'. A tab that is moved or added needs its entry moved too.
      tableId: () =>
        ['productCard0', 'productCard1', 'productCard2', 'productCard3', 'ledger', 'productCard6'][this.tab],
      // The tab of the other accounts is printed as a ledger, because its lines are not part of
      // the card. The other tabs share the print of the card and tell it which tab and unit to
      // use.
      print: (tableSetting, gridOptions) =>
        this.tab === ProductCardTab.Other
          ? this.printService.ledger(...this.books, {
              ...this.ledger(),
              suppressBeginningBalance: false,
              gridOptions,
              tableSetting,
            })
          : this.printService.productCard(...this.books, {
              ...asked(),
              tab: this.printedTab,
              showSubUnit: this.inSubUnit,
              gridOptions,
              tableSetting,
            }),
      excel: (gridOptions) =>
        this.exportService.productCard(...this.books, {
          ...asked(),
          showSubUnit: this.inSubUnit,
          tab: this.printedTab,
          // The lines of the other accounts are in no sheet.
          gridOptions: this.tab === ProductCardTab.Other || this.isUnchosen ? null : gridOptions,
        }),
    };
  }

  /**
   * Does nothing while the open tab still waits for a warehouse or an account, as there would be
   * no chosen list to print.
   */
  override print(pdf: boolean, gridOptions: Grid): void {
    if (!this.isUnchosen) super.print(pdf, gridOptions);
  }

  /**
   * Builds all tabs anew from the card, the unit, the warehouse and the account's lines. They are
   * not updated by themselves, so this has to run after any of those has changed. The order must
   * be that of ProductCardTab.
   */
  protected createTabs(): void {
    const { businessUser, financialYear: year, views } = this;
    const host = { businessUser, year, views, showInvoices: (lines: LineOfInvoice[]) => (this.invoices = lines) };
    const made = new ProductCardTabs(host, this.card, this.inSubUnit);
    this.tabs = [
      made.transactions(),
      made.contacts(),
      made.drafts(),
      made.warehouse(this.selectedWarehouse),
      made.other(this.otherData),
      made.serials(),
    ];
  }

  protected otherAccountChange(accountId: number): void {
    // Has to come before the new reading is started: a late answer for the account left behind
    // would otherwise replace the lines of the new one.
    this.accountLeft.next();
    this.selectedAccount = accountId;
    const show = (lines: LedgerTransaction[] | null) => {
      this.otherData = lines;
      this.createTabs();
    };
    // An empty list takes away the request to choose an account while the lines are read; null
    // brings it back when the account is cleared.
    show(accountId ? [] : null);
    if (!accountId) return;
    const { financialYear: year, start } = this;
    // Reads from the first day of the year, with `start` set after the spread so that it replaces
    // the one of the period. The answer is then cut by `since` at the start chosen when the
    // reading began.
    const lines = this.reportService
      .getTransactions(...this.books, { ...this.ledger(), start: year.startDate })
      .pipe(map((all) => LedgerTransaction.since(all, start)));
    this.run(lines.pipe(takeUntil(this.accountLeft)), show);
  }

  protected scanBarcode(): void {
    // Ends a scan that is still waiting, so two scans never wait at the same time.
    this.scanLeft.next();
    this.barcodeService
      .scanOnce()
      .pipe(
        takeUntil(this.scanLeft),
        takeUntilDestroyed(this.destroyRef),
        switchMap((barcode) => this.productService.findByBarCode(...this.books, { barcode })),
      )
      // The user has been told of a code without a product.
      .subscribe((product) => this.choose(product));
  }

  /**
   * Null clears the choice: the record id becomes 0, which `prepare` reads as no product. Both
   * fields are set before the report is updated, for it works from them.
   */
  protected choose(product: Product | null): void {
    this.product = product;
    this.recordId = product?.id ?? 0;
    this.updateReport();
  }

  protected edit(): void {
    const { id, isService } = this.product!;
    void this.router.navigate([this.address(isService ? PageUrl.Service : PageUrl.Product), id]);
  }

  /** Whether the open tab waits for a warehouse or an account. */
  private get isUnchosen(): boolean {
    if (this.tab === ProductCardTab.Warehouse) return !this.selectedWarehouse;
    return this.tab === ProductCardTab.Other && !this.selectedAccount;
  }

  /**
   * A warehouse tab is told by its place in the select: 3 for the tab plus 2 for the third
   * warehouse gives 5. That is also the place of Serials in the enum, so serials have a print
   * number of their own.
   */
  private get printedTab(): number {
    if (this.tab === ProductCardTab.Serials) return ProductCardPrint.Serials;
    const place = this.warehouses.findIndex(({ id }) => id === this.selectedWarehouse?.id);
    return this.tab + (this.tab === ProductCardTab.Warehouse ? place : 0);
  }

  /** The product's lines on the chosen account. */
  private ledger() {
    // Both the print and the reading on screen start from these filters and override what they
    // need after the spread.
    return { ...this.period, ...beforeClosing, accountId: this.selectedAccount, detailId: this.product!.id };
  }

  /**
   * Starts a card afresh in the main unit. The account is cleared last because that call also
   * rebuilds the tabs, which must already see the new card and the cleared unit and warehouse.
   */
  private showCard(card: ProductCard): void {
    this.card = card;
    this.inSubUnit = false;
    this.selectedWarehouse = null;
    this.otherAccountChange(0);
  }
}
