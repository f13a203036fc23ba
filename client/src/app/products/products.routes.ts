import { Permission } from '@common/permission';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';
import { editorPages } from '@shared/unsaved-changes/editor-pages';
import { UnsavedChangesGuard } from '@shared/unsaved-changes/unsaved-changes.guard';

const editor = () => import('./product/product-page.component').then((file) => file.ProductPageComponent);
const editorRights = { view: null, save: [Permission.Product_Save] };
const guarded = { canDeactivate: [UnsavedChangesGuard] };

export const productsRoutes = [
  page(PageUrl.Products, null, () =>
    import('./product/products-list.component').then((file) => file.ProductsListComponent),
  ),
  ...editorPages(PageUrl.Product, editorRights, editor),
  ...editorPages(PageUrl.Service, editorRights, editor),
  page(
    PageUrl.UpdatePrice,
    [Permission.Product_Update_Price],
    () => import('./prices/update-price.component').then((file) => file.UpdatePriceComponent),
    guarded,
  ),
  page(
    PageUrl.PriceLists,
    [Permission.Product_Save],
    () => import('./price-list-page/price-list-page.component').then((file) => file.PriceListPageComponent),
    guarded,
  ),
  page(PageUrl.BarcodeLabels, null, () =>
    import('./labels/barcode-print-page.component').then((file) => file.BarcodePrintPageComponent),
  ),
  page(PageUrl.QuantityBarcodeLabels, null, () =>
    import('./labels/quantity-barcode-print.component').then((file) => file.QuantityBarcodePrintComponent),
  ),
];
