/*
 * Loads the price list of a business and derives from it in memory what the screen shows. The
 * constructor keeps the numbered products in `all`; each change of search, category, availability
 * or order is merged into the shared `wishes` and rebuilds `products` from `all`. The getter
 * `cards` then cuts the current page out of `products`, or hands out the whole of it for printing.
 */
import { ChangeDetectorRef, Component, inject } from '@angular/core';
import { currencyName } from '@common/localization/currency-name';
import { persianLetter } from '@common/localization/grouped-figures';
import { translator } from '@common/localization/translator';
import type { PublicPriceListData, PublicPriceListProduct } from '@core/api/public.service';
import { HttpService } from '@core/http.service';
import { Category } from '@core/models/category';
import { ButtonComponent } from '@kit/buttons/button.component';
import { SwitchComponent } from '@kit/editors/switch.component';
import { IconComponent } from '@kit/icons/icon.component';
import { PopoverDirective } from '@kit/layers/popover.directive';
import { StateComponent } from '@kit/layers/state.component';
import { LocalCurrencyPipe, LocalDigitsPipe, LocalNumberPipe, TranslatePipe } from '@kit/localization/pipes';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { TextSearchComponent } from '@shared/text-search/text-search.component';
import { CategoryFragmentComponent } from '@app/masterdata/category/category-fragment.component';
import { CenterPageBackgroundComponent } from './center-page-background.component';
import { PaginationComponent } from './pagination.component';
import { type SortKey, type Wishes, sortAndFilter } from './price-list-view';
import { PublicPage } from './public-page';

/**
 * The id is the place in the list as it was delivered, counted from 1. It is given once on
 * loading, so a product keeps it however the list is sorted or filtered.
 */
type Card = PublicPriceListProduct & { id: number };

/** Shows products of a business to everybody who has the link. Searching, sorting and paging need no server. */
@Component({
  selector: 'app-public-price-list-page',
  imports: [
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    ButtonComponent,
    CategoryFragmentComponent,
    CenterPageBackgroundComponent,
    IconComponent,
    LocalCurrencyPipe,
    LocalDigitsPipe,
    LocalNumberPipe,
    PaginationComponent,
    PopoverDirective,
    StateComponent,
    SwitchComponent,
    TextSearchComponent,
    TranslatePipe,
  ],
  host: { '(window:beforeprint)': 'setPrinting(true)', '(window:afterprint)': 'setPrinting(false)' },
  templateUrl: './public-price-list-page.component.html',
  styleUrls: ['./public.scss', './public-price-list-page.component.scss'],
})
export class PublicPriceListPageComponent extends PublicPage<PublicPriceListData> {
  protected readonly mobile = this.uiHelperService.isMobileVersion();
  protected readonly pageSize = 12;
  protected pageIndex = 0;
  /** Whether the browser is printing: on paper all products stand one after another. */
  protected printing = false;
  protected products: Card[] = [];
  protected categories: Category[] = [];
  protected sortFields: { title: Message; key: SortKey }[] = [];
  /**
   * One object for the life of the page, changed in place: a wish that a change doesn't name keeps
   * its value. A null sort means that no field has been picked yet.
   */
  protected readonly wishes: Wishes = { search: '', category: '', availableOnly: false, sort: null, sortAsc: false };
  protected filterVisible = false;
  /** The category that is picked in the filter panel; it counts when the panel is left. */
  protected selectedCategory: Category | null = null;
  /**
   * Inside the arrow the bare name means the imported function, as a field is reached only through
   * `this`. So this doesn't call itself.
   */
  protected readonly currencyName = (currency: string) => currencyName(translator(), currency);
  private all: Card[] = [];
  private readonly changes = inject(ChangeDetectorRef);

  constructor() {
    super();
    this.follow(
      (key) => this.publicService.priceList({ key }),
      ({ page }) => {
        // Who has chosen no language here reads the page in its own.
        if (!this.uiHelperService.hasLanguage())
          this.uiHelperService.speak(persianLetter.test(page.title) ? 'fa' : 'en');
        this.all = page.products.map((product, place) => ({ ...product, id: place + 1 }));
        this.categories = (page.categories ?? []).map((json) => new Category(json));
        // The name can be sorted by on every list, the code and the price only where the page
        // shows them.
        this.sortFields = [{ title: 'Product-Name', key: 'name' }];
        if (page.showCode) this.sortFields.push({ title: 'Accounting-Code', key: 'code' });
        if (page.showPrice) this.sortFields.push({ title: 'Sales-Price', key: 'price' });
        this.applySortAndFilter();
      },
    );
  }

  /** The cards of a page. Empty ones fill the last, so that the page bar keeps its place. */
  protected get cards(): (Card | undefined)[] {
    // On paper there are neither pages nor fillers, so the filtered products go out as they are.
    if (this.printing) return this.products;
    // With pageIndex 2 the page starts at place 24. Of 30 products it takes places 24 to 29, and
    // the six places after them read as undefined. Without products there are no fillers either,
    // but an empty array.
    const first = this.pageIndex * this.pageSize;
    return this.products.length
      ? Array.from({ length: this.pageSize }, (_, place) => this.products[first + place])
      : [];
  }

  protected applySortAndFilter(changes: Partial<Wishes> = {}): void {
    // Object.assign writes into `wishes` and returns it, so the merged wishes are what is applied.
    // The work starts from `all` and not from the last result; otherwise a loosened filter could
    // not bring products back.
    this.products = sortAndFilter(this.all, Object.assign(this.wishes, changes));
  }

  protected orderBy(sort: SortKey): void {
    // A new field starts ascending, and the same one again turns round: from no order, 'name'
    // gives true, a second 'name' false, and then 'price' true. Both comparisons read the old
    // wishes, because the argument is built before the merge.
    this.applySortAndFilter({ sort, sortAsc: sort !== this.wishes.sort || !this.wishes.sortAsc });
  }

  protected categorySelected(category: Category | null): void {
    this.selectedCategory = category;
    // No category becomes the empty path, the same value with which `wishes` starts.
    this.applySortAndFilter({ category: category?.path ?? '' });
    this.filterVisible = false;
  }

  protected clearFilters(): void {
    // Set directly, because categorySelected applies all wishes right after it and one calculation
    // is enough. The search text and the order stay.
    this.wishes.availableOnly = false;
    this.categorySelected(null);
  }

  /** The browser takes the page as it is right after the event. */
  protected setPrinting(on: boolean): void {
    this.printing = on;
    // Renders before the handler returns, so that `cards` is read again with the new flag. Waiting
    // for a later pass would be too late for the printout.
    this.changes.detectChanges();
  }

  protected imageUrl({ imageKey }: Card): string {
    // A product without an image key gets a common picture. The other path needs the key of the
    // business, which is there once the page has loaded, as the cards themselves are.
    return `${HttpService.apiUrl}bdata/${imageKey ? `${this.data!.business.key}/product/${imageKey}` : 'other/product.jpg'}`;
  }
}
