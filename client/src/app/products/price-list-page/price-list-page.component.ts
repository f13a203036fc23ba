/*
 * Fills one form with a price-list page, whether blank, fetched or copied, and sends it to the
 * server. Whichever way a page arrives, it goes through take, which swaps the page and its
 * snapshot and resets the validation group and the grid's selection with them. newPage and
 * editPage would replace what the user has typed, so they wait for requestNew before they touch
 * the page. An id of 0 marks a page that the server doesn't have yet, and becomeNew goes back to
 * that state when a save finds the page gone.
 */
import { afterEveryRender, Component, inject, ViewChild } from '@angular/core';
import { CategoryProductSelectComponent } from '@app/invoices/entry/category-product-select.component';
import { WarehouseSelectComponent } from '@app/warehouse/warehouse/warehouse-select.component';
import { translator } from '@common/localization/translator';
import { PriceListPageService } from '@core/api/price-list-page.service';
import { SettingService } from '@core/api/setting.service';
import type { HttpFailure } from '@core/http-request';
import { HttpService } from '@core/http.service';
import { TranslatePipe } from '@core/localization/pipes';
import { PriceListPage } from '@core/models/price-list-page';
import type { Product } from '@core/models/product';
import { PageUrl } from '@core/page-url';
import { marked } from '@core/random-id';
import { runRequest } from '@core/run-request';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { explainRefusal } from '@core/server-message-translator';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import { SwitchComponent } from '@kit/editors/switch.component';
import { TextAreaComponent } from '@kit/editors/text-area.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { GridSettingsDirective } from '@kit/grid/grid-settings.directive';
import { GridComponent } from '@kit/grid/grid.component';
import { clearErrors, notifyError, notifySuccess, notifyWarning } from '@kit/layers/notify';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import type { Column } from '@kit/types';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { CopyBoxComponent } from '@shared/copy-box.component';
import { LoadingComponent } from '@shared/loading.component';
import { FieldsComponent } from '@shared/records/fields.component';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';
import { tap } from 'rxjs';
import { priceChoices } from '../prices/price-choices';
import { productColumns } from '../product/product-columns';
import { PriceListPagesComponent } from './price-list-pages.component';

/** What a page lacks until it is saved for the first time. */
const asNew = { id: 0, key: '', link: '' };

/** Makes and changes the pages on which outsiders see the business's prices. */
@Component({
  selector: 'app-price-list-page',
  imports: [
    AppHeaderComponent,
    ButtonComponent,
    CategoryProductSelectComponent,
    CopyBoxComponent,
    DateBoxComponent,
    FieldsComponent,
    GridComponent,
    GridSettingsDirective,
    LoadingComponent,
    LocalizeSelectBoxDirective,
    PriceListPagesComponent,
    SelectBoxComponent,
    SwitchComponent,
    TextAreaComponent,
    TextBoxComponent,
    TranslatePipe,
    ValidationGroupDirective,
    WarehouseSelectComponent,
  ],
  templateUrl: './price-list-page.component.html',
  styleUrl: '../../shared/records/entity-form.scss',
  styles: `
    .form {
      padding: 0 var(--lg-pad) var(--lg-pad);
      overflow: auto;
    }
    h2 {
      flex: 1;
      margin: var(--lg-gap) 0 0;
      font-size: var(--lg-text);
      font-weight: 600;
    }
    .heading {
      display: flex;
      align-items: center;
      margin-bottom: 4px;
    }
    .heading,
    lg-grid {
      max-width: 960px;
    }
  `,
})
export class PriceListPageComponent extends UnsavedChangesTracker {
  @ViewChild(ValidationGroupDirective) private readonly group?: ValidationGroupDirective;
  @ViewChild(GridComponent) private readonly grid?: GridComponent<Product>;
  @ViewChild('first') private readonly first?: TextBoxComponent;
  /**
   * Session values are read once, when the component is made, and must be present by then: the
   * fields below build on them without a check.
   */
  protected readonly businessUser = inject(SessionService).getCurrentBusinessUser().value!;
  protected readonly financialYear = inject(SessionService).getCurrentFinancialYear().value!;
  protected readonly backUrl = PageUrl.Dashboard;
  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  protected page!: PriceListPage;
  /**
   * Holds the sales price alone until the product settings arrive, so the select box has a valid
   * choice from the start.
   */
  protected priceList = priceChoices(this.businessUser.business);
  protected initializing = true;
  protected loading = false;
  protected listVisible = false;
  protected productsVisible = false;
  protected readonly nameFields = [
    { value: 'Name', text: 'Name' },
    { value: 'Description', text: 'Note' },
    { value: 'SalesInfo', text: 'Sales-Info' },
  ];
  /**
   * Keeps the field names as literal types, so that they can serve as keys of the page and not
   * just as strings.
   */
  protected readonly switches = [
    { field: 'showImage', label: 'Show-Image' },
    { field: 'showCode', label: 'Show-Code2' },
    { field: 'showProductCode', label: 'Show-Product-Code' },
    { field: 'showCategory', label: 'Show-Category' },
    { field: 'showPrice', label: 'Show-Price' },
    { field: 'showAvailable', label: 'Show-Available' },
    { field: 'showQuantity', label: 'Show-Quantity' },
    { field: 'showDescription', label: 'Show-Description' },
  ] as const;
  protected readonly gridColumns: Column<Product>[];
  private readonly api = inject(PriceListPageService);
  private readonly http = inject(HttpService);
  /**
   * A fixed pair, spread as the first two arguments of the calls to the API; "as const" keeps it a
   * tuple, which the compiler needs for that.
   */
  private readonly books = [this.businessUser.business, this.financialYear] as const;
  private readonly busy = (on: boolean) => (this.loading = on);

  constructor() {
    super();
    inject(SelectDataSourceBuilder).resetCache();
    const { code, category, name, productCode, barcode } = productColumns();
    this.gridColumns = [code, category, name, productCode, barcode];
    // No view exists yet at this point, which is why take reaches the group and the grid through
    // "?.".
    this.take(new PriceListPage());
    const { business } = this.businessUser;
    runRequest(
      inject(SettingService).getProductSetting(business),
      (on) => (this.initializing = on),
      ({ priceList }) => (this.priceList = priceChoices(business, priceList)),
    );
    // Runs after each render until the text box exists, then destroys itself. Without that, every
    // later render would pull the focus back to the first box while the user types elsewhere. On
    // the mobile version the hook ends as well, but nothing is focused.
    const focusing = afterEveryRender(() => {
      if (!this.first) return;
      focusing.destroy();
      if (!this.mobile) this.first.focus();
    });
  }

  protected get link(): string {
    const { link, key } = this.page;
    // A link that came with the page wins; otherwise one is built from the key, and without a key
    // no address is put together.
    return link || (key && `${PageUrl.getPublicAppUrl(PageUrl.PublicPriceList)}/${key}`);
  }

  protected newPage(): void {
    this.requestNew().subscribe(() => this.take(new PriceListPage()));
  }

  protected save(): void {
    // A missing validation group counts as invalid, so nothing is sent before the form is in view.
    // The check of loading keeps a second press from sending the page twice.
    if (this.loading || !this.group?.validate().isValid) return;
    clearErrors();
    // Keeps the array as it is sent, because a refusal names a row by its position. addProduct and
    // removeProducts make new arrays instead of changing this one, so the positions still fit when
    // the answer comes.
    const { products } = this.page;
    // The grid may be sorted, filtered or turned to another page: a name finds the row in each.
    const explain = explainRefusal(this.http, (line) => translator().translate('Named-Row', products[line].name));
    const request = this.api.save(...this.books, this.page.toIdObject()).handleError(explain);
    // A 404 means "deleted" only for a page that had an id; for a new page it stays an ordinary
    // failure.
    const failed = ({ status }: HttpFailure) => status === 404 && this.page.id && this.becomeNew();
    runRequest(this.follow(request.pipe(tap({ error: failed }))), this.busy, (page) => {
      // The server's answer replaces the typed page, so the next save goes to the stored page
      // instead of making another.
      this.take(page);
      notifySuccess('Price-List-Page-Saved', 2000);
    });
  }

  /** Makes a new page of one that somebody else has deleted, so that what was typed can be saved all the same. */
  private becomeNew(): void {
    // Changes the page in place: the typed fields stay, and only what ties it to the deleted
    // record is replaced. take would be wrong here, as its new snapshot would make the unsaved
    // text count as saved.
    marked(Object.assign(this.page, asNew));
    this.lookAgain();
    notifyError('Deleted-Save-As-New', 60_000);
  }

  /** Opens a page, or a copy of it. A copy has everything but the link, which it gets when it is saved. */
  protected editPage(id: number, copy: boolean): void {
    this.requestNew().subscribe(() => {
      this.listVisible = false;
      runRequest(this.api.get(...this.books, id), this.busy, (page) => {
        // The suffix can push a long name over 100 characters, so the result is cut: 98 characters
        // plus " - " plus "Copy" make 105, and the last 5 are dropped.
        const name = `${page.name} - ${translator().translate('Copy')}`.slice(0, 100);
        this.take(copy ? Object.assign(page, asNew, { name }) : page);
      });
    });
  }

  protected deleted(id: number): void {
    // Empties the form if the deleted page is the open one. requestNew isn't asked, since the
    // record is gone already.
    if (id === this.page.id) this.take(new PriceListPage());
  }

  protected addProduct(product: Product): void {
    const { products } = this.page;
    // A product that is in the list already is ignored, so each id is added once. A new array is
    // assigned rather than the old one extended, which save relies on.
    if (!products.some(({ id }) => id === product.id)) this.page.products = [...products, product];
  }

  protected removeProducts(): void {
    const ticked = new Set(this.grid!.selectedKeys());
    if (!ticked.size) return notifyWarning('First-Check-Rows', 2000);
    this.page.products = this.page.products.filter(({ id }) => !ticked.has(id));
    // The ticked keys belong to rows that have just left the list.
    this.grid!.clearSelection();
  }

  private take(page: PriceListPage): void {
    // Page and snapshot have to change together; with the old snapshot a freshly opened page would
    // be compared with the one before it.
    this.page = marked(page);
    this.resetSnapshot(page);
    this.group?.reset();
    this.grid?.clearSelection();
  }
}
