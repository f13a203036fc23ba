import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  ChangeDetectorRef,
  Component,
  DestroyRef,
  ElementRef,
  EventEmitter,
  inject,
  Injector,
  Input,
  type OnInit,
  Output,
  type QueryList,
  ViewChild,
  ViewChildren,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { BarcodeEntryComponent } from '@app/invoices/entry/barcode-entry.component';
import { BarcodeLookup, type Scan } from '@app/invoices/entry/barcode-lookup';
import { BarcodeService } from '@app/products/barcode/barcode.service';
import { ProductListViewComponent } from '@app/products/product/product-list-view.component';
import { CategoryType } from '@common/enums';
import { type Filter, joinFilters } from '@common/filter';
import type { SavedFolder } from '@common/product-folders';
import type { SettingKey } from '@common/setting-keys';
import { CategoryService } from '@core/api/category.service';
import { ProductService } from '@core/api/product.service';
import { isReachable } from '@core/closable-window';
import { isFresh } from '@core/fresh';
import type { BusinessUser } from '@core/models/business-user';
import type { Category } from '@core/models/category';
import type { FinancialYear } from '@core/models/financial-year';
import type { Product } from '@core/models/product';
import { afterSaves } from '@core/saving';
import { UiHelperService } from '@core/ui-helper.service';
import { enterField } from '@kit/editors/type-on';
import { TabDirective, TabPanelComponent } from '@kit/layers/tab-panel.component';
import type { DataSource } from '@kit/types';
import { defer, forkJoin, map, type Observable, of, tap } from 'rxjs';
import { AdvancedListComponent } from './advanced-list.component';
import { FolderStore } from './folder-store';
import type { ProductCache } from './folder-tree';
import { ProductCountComponent } from './product-count.component';
import { activeProducts, type LoadProducts, productSortColumns, productSource } from './product-source';
import type { FolderData } from './quick-access-folder';
import { QuickAccessProductSelectFragmentComponent } from './quick-access-product-select-fragment.component';

const searchTab = 2;
const barcodeTab = 4;
/** The milliseconds within which a code that was scanned has ended. */
const scanTime = 1000;

/** Puts products on an invoice without typing: from folders, categories, a search or a scanner. The host has the lines. */
@Component({
  selector: 'app-quick-product-select-fragment',
  imports: [
    AdvancedListComponent,
    BarcodeEntryComponent,
    NgTemplateOutlet,
    ProductCountComponent,
    ProductListViewComponent,
    QuickAccessProductSelectFragmentComponent,
    TabDirective,
    TabPanelComponent,
  ],
  host: { tabindex: '-1', 'data-while-saving': '', '(click)': 'tapped($event)', '(keydown)': 'typed($event)' },
  templateUrl: './quick-product-select-fragment.component.html',
  styles: `
    :host,
    lg-tab-panel,
    :host ::ng-deep [role='tabpanel'],
    :host ::ng-deep [role='tabpanel'] > :not([hidden]) {
      display: flex;
      flex: 1;
      flex-direction: column;
      min-width: 0;
      min-height: 0;
    }
    :host {
      outline: none;
      background: var(--lg-page);
    }
    // The ring lies above what scrolls in here.
    :host(:focus-visible)::after {
      position: absolute;
      z-index: 1;
      inset: 0;
      border: 2px solid var(--lg-accent);
      pointer-events: none;
      content: '';
    }
    :host ::ng-deep lg-tabs {
      flex: none;
      background: var(--lg-surface);
    }
    .found {
      display: flex;
      gap: var(--lg-gap);
      align-items: center;
    }
    // Room for its count: the rows below must not move under a finger.
    .found > :only-child {
      margin-inline-end: calc(64px + var(--lg-gap));
    }
    app-product-list-view {
      flex: 1;
      min-width: 0;
    }
    app-barcode-entry {
      align-self: center;
      width: min(320px, 100% - 32px);
      margin-top: 24px;
    }
  `,
})
export class QuickProductSelectFragmentComponent implements OnInit {
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  /** The quantity of each product that the invoice holds, by product id. */
  @Input({ required: true }) selection!: ReadonlyMap<number, number>;
  /** The filter for what the categories and the search offer. */
  @Input() productFilter: Filter | null = null;
  @Input() hasSpecialCharactersInBarcodes = false;
  @Input() set barcodeTemplates(templates: string[]) {
    this.lookup.templates = templates;
  }
  /** Whether scans are heard while the picker can't be reached. */
  @Input() hearsScans = () => false;
  /** Tells a product of which the invoice gets one more. */
  @Output() readonly productSelected = new EventEmitter<Product>();
  /** Tells a scan, with what its barcode carried besides. */
  @Output() readonly quantityProductSelected = new EventEmitter<Scan>();
  /** Tells that a scan has found nothing; the user has been told. */
  @Output() readonly productMissed = new EventEmitter<void>();
  @Output() readonly productRemoved = new EventEmitter<Product>();
  /** Tells the quantity of a product that the invoice is to hold. */
  @Output() readonly selectionChange = new EventEmitter<{ product: Product; quantity: number }>();

  @ViewChildren(QuickAccessProductSelectFragmentComponent)
  private readonly trees!: QueryList<QuickAccessProductSelectFragmentComponent>;
  @ViewChild(AdvancedListComponent) private readonly search?: AdvancedListComponent<Product>;
  @ViewChild(BarcodeEntryComponent) private readonly barcodeEntry?: BarcodeEntryComponent;
  private readonly uiHelperService = inject(UiHelperService);
  protected readonly mobile = this.uiHelperService.isMobileVersion();
  protected readonly mobileBrowser = this.uiHelperService.isMobileBrowser();
  protected tab = 0;
  /** The tab that a letter has left for the search, and when. */
  private left = { tab: 0, time: -Infinity };
  protected readonly productCache: ProductCache = new Map();
  /** When the products were read. */
  private readAt = Date.now();
  private readonly folderStore = inject(FolderStore);
  protected readonly quickAccessData = defer(() => this.folderStore.read(this.businessUser.business, 'quickAccess'));
  protected readonly customizeData = defer(() =>
    this.folderStore.read(this.businessUser.business, 'quickAccessCustom'),
  );
  protected readonly categoryData = defer(() => this.categoryTree());
  protected dataSource!: DataSource<Product>;
  protected readonly listSortColumns = productSortColumns();
  /** The product that the latest scan has found. */
  protected barcodeProduct: Product | null = null;
  private loadProducts!: LoadProducts;
  private readonly productService = inject(ProductService);
  protected readonly lookup = new BarcodeLookup(
    (barcode) => this.productService.findByBarCode(this.businessUser.business, this.financialYear, { barcode }),
    (code) => this.productService.findByCode(this.businessUser.business, this.financialYear, code),
  );
  private readonly categoryService = inject(CategoryService);
  private readonly barcodeService = inject(BarcodeService);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly view = inject(ChangeDetectorRef);
  private readonly injector = inject(Injector);
  private readonly destroyRef = inject(DestroyRef);

  ngOnInit(): void {
    this.loadProducts = activeProducts(this.productService, this.businessUser, this.financialYear);
    this.dataSource = productSource(this.loadProducts, this.productFilter);
    this.hearScanner();
  }

  /** Whether a click has left no box or button in focus, on which a key would act. */
  get isLeft(): boolean {
    return [this.element, document.body].includes(document.activeElement as HTMLElement);
  }

  /**
   * Focuses the place where the next scan or name is typed. A search that has found an article is left alone: an Enter
   * that follows would take that once more.
   */
  focus(): void {
    if (this.tab === barcodeTab) this.barcodeEntry?.focus();
    else if (this.tab === searchTab && this.search?.isFresh) this.search.focus();
    else this.element.focus({ preventScroll: true });
  }

  /** Takes the focus out of the picker's boxes, so that no further key acts there. */
  leaveBox(): void {
    if (this.element.contains(document.activeElement)) this.element.focus({ preventScroll: true });
  }

  /** Begins anew, for a new sale. */
  renew(): void {
    this.barcodeProduct = null;
    this.search?.clear();
    this.dataSource.pageIndex(0);
    this.readAgain();
  }

  /** Reads prices and stock anew. Whoever picks meanwhile finds each article in its place. */
  readAgain(): void {
    this.readAt = Date.now();
    this.lookup.forget();
    this.productCache.clear();
    for (const tree of this.trees) tree.renew();
    const scanned = this.barcodeProduct;
    const show = (read: Product) => {
      if (this.barcodeProduct === scanned) this.barcodeProduct = read;
    };
    if (scanned) this.soldNow(scanned).subscribe(show);
    if (this.dataSource.totalCount() >= 0) void this.dataSource.load().catch(() => {});
  }

  /** Hands on an article that was picked, in its turn. */
  protected pick(product: Product): void {
    afterSaves(() =>
      this.soldNow(product).pipe(
        takeUntilDestroyed(this.destroyRef),
        tap((sold) => this.productSelected.emit(sold)),
      ),
    );
  }

  /**
   * An article as it is sold now. What its tile shows may be hours old, for a counter waits for its next customer. It is
   * sold all the same while the line is down.
   */
  private soldNow(product: Product): Observable<Product> {
    if (!isFresh(this.readAt)) this.readAgain();
    const known = this.productCache.get(product.id);
    if (known && known !== true) return of(known);
    return this.productService
      .getListWithPriceList(this.businessUser.business, this.financialYear, { idList: [product.id] })
      .handleError(() => of([]))
      .pipe(
        tap((read) => this.createCache(read)),
        map(([read]) => read ?? product),
      );
  }

  protected readonly scanned = (scan: Scan): void => {
    this.barcodeProduct = scan.product;
    this.quantityProductSelected.emit(scan);
  };

  protected createCache(products: Product[]): void {
    for (const product of products) this.productCache.set(product.id, product);
  }

  /**
   * Focuses the box of the search or the scanner after a tap; arrow keys go on through the tabs. An article that was
   * tapped lets the focus go, for an Enter that follows doesn't mean it once more.
   */
  protected tapped({ target, detail }: MouseEvent): void {
    const isIn = (place: string) => !!(target as Element).closest(place);
    if (!detail || this.mobile || isIn('input')) return;
    if (isIn('.tile:not(.folder), lg-list')) return this.leaveBox();
    if (!isIn('[role=tab]') && this.tab !== barcodeTab) return;
    const enter = () => {
      const box = this.element.querySelector<HTMLElement>('[role=tabpanel] > :not([hidden]) input');
      if (box) enterField(box);
    };
    afterNextRender(enter, { injector: this.injector });
  }

  /** Leads a name that is typed outside the boxes into the search. Figures are a code, as a scanner types it. */
  protected typed({ target, key, ctrlKey, altKey, metaKey, timeStamp }: KeyboardEvent): void {
    if (target !== this.element || !/^\p{L}$/u.test(key) || ctrlKey || altKey || metaKey) return;
    this.left = { tab: this.tab, time: timeStamp };
    this.tab = searchTab;
    this.view.detectChanges();
    this.search!.focus(); // The letter goes to where the focus is by then.
  }

  /** Turns back from the search if it was the first letter of a scanned code that has led there. */
  private turnBack(): void {
    if (performance.now() - this.left.time > scanTime) return;
    this.tab = this.left.tab;
    this.leaveBox();
  }

  /**
   * Hears the scanner in every tab and everywhere else on the page, also while a field has the focus. What was scanned into
   * one of the sale's texts stays there unless it is the barcode of a product.
   */
  private hearScanner(): void {
    this.barcodeService
      .listenWhile({ isOpen: () => isReachable(this.element) || this.hearsScans() })
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe(({ code, putBack }) => {
        const leave = this.element.contains(document.activeElement) ? null : putBack;
        this.turnBack();
        const error = leave ?? (() => this.productMissed.emit());
        this.lookup.find(code, !!leave).subscribe({ next: this.scanned, error });
      });
  }

  // ------------------------------------------------------------------------------------ Trees

  protected save(key: SettingKey, tree: SavedFolder): void {
    this.folderStore.save(this.businessUser.business, key, tree);
  }

  private categoryTree(): Observable<FolderData> {
    const lists = [CategoryType.Product, CategoryType.Service].map((type) =>
      this.categoryService.list(this.businessUser.business, this.financialYear, type),
    );
    const below = (all: Category[], parentId: number): FolderData[] =>
      all
        .filter((category) => category.parentId === parentId)
        .map(({ id, name }) => ({ name, folders: below(all, id), remoteItems: defer(() => this.productsOf(id)) }));
    return forkJoin(lists).pipe(map((trees) => ({ folders: below(trees.flat(), 0) })));
  }

  private async productsOf(categoryId: number): Promise<Product[]> {
    const filter = joinFilters(['category.id', '=', categoryId], this.productFilter);
    return (await this.loadProducts({ filter, sort: [{ selector: 'code', desc: false }] })).data;
  }
}
