/*
 * Connects a FolderTree to the page. The tree holds the folders, mode and selection, while this
 * component turns clicks into calls on it and passes its requests to the server or the host.
 * Loading opens the tree and makes it ready; after that, changes leave through saveRequest as
 * whole trees. Loaded products go out to the host and come back through the shared cache. Besides
 * that, the component looks after what is drawn, scrolled and focused.
 */
import {
  afterNextRender,
  booleanAttribute,
  Component,
  DestroyRef,
  ElementRef,
  EventEmitter,
  inject,
  Injector,
  Input,
  type OnInit,
  Output,
  ViewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormPopupComponent } from '@app/invoices/popups/form-popup.component';
import { ProductListViewComponent } from '@app/products/product/product-list-view.component';
import { productPicture } from '@app/products/product/product-picture';
import { ProductType } from '@common/enums';
import type { SavedFolder } from '@common/product-folders';
import { ProductService } from '@core/api/product.service';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import type { Product } from '@core/models/product';
import { Questions } from '@core/questions';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { IconComponent } from '@kit/icons/icon.component';
import { notifyWarning } from '@kit/layers/notify';
import { StateComponent } from '@kit/layers/state.component';
import type { DataSource } from '@kit/types';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { LoadingComponent } from '@shared/loading.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import type { Observable } from 'rxjs';
import { AdvancedListComponent } from './advanced-list.component';
import { FolderTree, type ProductCache } from './folder-tree';
import { ProductCountComponent } from './product-count.component';
import { activeProducts, productSortColumns, productSource } from './product-source';
import type { FolderData, QuickAccessFolder, QuickAccessItem } from './quick-access-folder';

/** The number of product tiles that are drawn at a time: a category may hold thousands. */
const chunk = 90;

/** Shows a tree of product folders as tiles, to pick from and to arrange. Its host keeps the tree. */
@Component({
  selector: 'app-quick-access-product-select-fragment',
  imports: [
    AdaptiveFragmentContainerComponent,
    AdvancedListComponent,
    AppHeaderComponent,
    ButtonComponent,
    FormPopupComponent,
    IconComponent,
    LoadingComponent,
    LocalDigitsPipe,
    ProductCountComponent,
    ProductListViewComponent,
    StateComponent,
    TextBoxComponent,
    TranslatePipe,
  ],
  templateUrl: './quick-access-product-select-fragment.component.html',
  styleUrl: './quick-access-product-select-fragment.component.scss',
})
export class QuickAccessProductSelectFragmentComponent implements OnInit {
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  /**
   * Subscribed to anew by each load, so a source that reads on subscription can be tried again
   * after a failure.
   */
  @Input({ required: true }) data!: Observable<FolderData>;
  /** The quantity of each product that the invoice holds, by product id. */
  @Input({ required: true }) selectionData!: ReadonlyMap<number, number>;
  /**
   * The tree takes this map once, at the start. The host must therefore empty it rather than
   * replace it, and may share it among several trees so that a product is asked for once.
   */
  @Input({ required: true }) productCache!: ProductCache;
  @Input({ transform: booleanAttribute }) allowCustomize = false;
  @Output() readonly productSelected = new EventEmitter<Product>();
  @Output() readonly productRemoved = new EventEmitter<Product>();
  /** Tells the whole tree, after each change. */
  @Output() readonly saveRequest = new EventEmitter<SavedFolder>();
  /** Tells products that were loaded; the host puts them into the cache at once. */
  @Output() readonly productsLoaded = new EventEmitter<Product[]>();

  @ViewChild(AdvancedListComponent) private readonly chooser?: AdvancedListComponent<Product>;
  protected tree!: FolderTree;
  protected phase: 'loading' | 'ready' | 'failed' = 'loading';
  protected drawn = chunk;
  /** The name that is being asked for: of this folder, or of a new one. */
  protected naming: { folder: QuickAccessFolder | null; name: string } | null = null;
  protected productSelectVisible = false;
  protected dataSource!: DataSource<Product>;
  protected readonly listSortColumns = productSortColumns();
  /** The last search, with which the chooser opens. */
  protected search = '';
  private readonly productService = inject(ProductService);
  private readonly questions = inject(Questions);
  private readonly destroyRef = inject(DestroyRef);
  private readonly injector = inject(Injector);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /**
   * The inputs are set by now, which they are not yet in the constructor.
   */
  ngOnInit(): void {
    const { productService, businessUser, financialYear, productCache } = this;
    this.dataSource = productSource(activeProducts(productService, businessUser, financialYear));
    this.tree = new FolderTree({
      productCache,
      fetch: (idList) => productService.getListWithPriceList(businessUser.business, financialYear, { idList }),
      // emit runs its listeners before it returns. The tree counts on that, for it reads the cache
      // right afterwards.
      loaded: (products) => this.productsLoaded.emit(products),
      save: (tree) => this.saveRequest.emit(tree),
    });
    // Comes last, since the data may answer during the subscription and the tree must exist by
    // then.
    this.load();
  }

  /** Loads the tree. One that could not be read can't be arranged either: saving would wipe the stored one. */
  load(): void {
    this.phase = 'loading';
    // The DestroyRef is passed because a later call to load runs outside an injection context.
    this.data.pipe(takeUntilDestroyed(this.destroyRef)).subscribe({
      next: (data) => {
        this.tree.open(data);
        this.phase = 'ready';
      },
      error: () => (this.phase = 'failed'),
    });
  }

  /** Loads the products anew, for a new sale. */
  renew(): void {
    // A tree that is still loading asks for its products when it opens, and one that failed shows
    // none.
    if (this.phase === 'ready') this.tree.renew();
  }

  protected imageUrl({ product }: QuickAccessItem): string {
    // Until the product has been fetched, its tile is drawn as one of the plain product type.
    return productPicture(product ?? { productType: ProductType.Product }, this.businessUser.business);
  }

  protected showFolder(folder: QuickAccessFolder): void {
    this.tree.showFolder(folder);
    // Back to the first 90 tiles; otherwise a folder opened after a long scroll would draw as many
    // as the last one.
    this.drawn = chunk;
    this.element.querySelector('.tiles')!.scrollTop = 0;
    this.keepFocus();
  }

  protected scrolled({ scrollTop, clientHeight, scrollHeight }: HTMLElement): void {
    // Draws more once less than one visible height remains below. With 600 of 3000 pixels visible,
    // that begins beyond a scrollTop of 1800.
    if (scrollTop + 2 * clientHeight > scrollHeight) this.drawn += chunk;
  }

  protected folderClick(folder: QuickAccessFolder): void {
    // Delete, copy and cut come first, so that a click there chooses the folder instead of opening
    // it.
    if (this.tree.selecting) this.tree.toggle(folder);
    else if (this.tree.mode === 'rename') this.naming = { folder, name: folder.name };
    else this.showFolder(folder);
  }

  protected itemClick(item: QuickAccessItem): void {
    if (this.tree.selecting) this.tree.toggle(item);
    else if (this.tree.mode === 'browse' && item.product) this.productSelected.emit(item.product);
  }

  protected nameEntered(): void {
    // Read before naming is cleared. Without a folder the name is for a new one, which goes into
    // the folder shown.
    const { folder, name } = this.naming!;
    this.naming = null;
    if (folder) this.tree.rename(folder, name);
    else this.tree.addFolder(name);
  }

  protected addProducts(): void {
    const ticked = this.chooser!.list.selectedItems;
    // The chooser stays open, so that rows can still be ticked.
    if (!ticked.length) return notifyWarning('First-Check-Rows', 2000);
    this.productSelectVisible = false;
    // Products that the folder already holds are skipped there, but the tree is saved all the
    // same.
    this.tree.addProducts(ticked);
  }

  protected deleteClick(): void {
    // The names stand in the order in which the tiles were chosen; a product not yet fetched
    // appears as '...'. With nothing chosen, no question is asked.
    const names = [...this.tree.selection].map(({ name }) => name);
    if (names.length) this.questions.askDelete(names, () => this.tree.deleteSelected(), 'Warning');
  }

  /** Focuses the tiles: the button that was pressed has gone with its folder or its bar. */
  protected keepFocus(): void {
    const { element, injector } = this;
    afterNextRender(
      () => document.activeElement === document.body && element.querySelector<HTMLElement>('.tiles')?.focus(),
      { injector },
    );
  }
}
