/*
 * Maps the addresses of the product area to their pages and the rights they name. Each component
 * is imported in a function, so its code is fetched only when it is asked for.
 */
import { Permission } from '@common/permission';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';
import { editorPages } from '@shared/unsaved-changes/editor-pages';

/**
 * Shared by the product and the service addresses, which open the same component.
 */
const editor = () => import('./product/product-fragment.component').then((file) => file.ProductFragmentComponent);
/**
 * Names a permission for saving only; viewing has null.
 */
const editorRights = { view: null, save: [Permission.Product_Save] };

/**
 * The editor pages are spread because `editorPages` gives several routes for one address, while
 * `page` gives one.
 */
export const productsRoutes = [
  page(PageUrl.Products, null, () =>
    import('./product/products-list.component').then((file) => file.ProductsListComponent),
  ),
  ...editorPages(PageUrl.Product, editorRights, editor),
  ...editorPages(PageUrl.Service, editorRights, editor),
  page(PageUrl.UpdatePrice, [Permission.Product_Update_Price], () =>
    import('./prices/update-price.component').then((file) => file.UpdatePriceComponent),
  ),
  page(PageUrl.PriceLists, [Permission.Product_Save], () =>
    import('./price-list-page/price-list-page.component').then((file) => file.PriceListPageComponent),
  ),
  page(PageUrl.BarcodeLabels, null, () =>
    import('./labels/barcode-print-page.component').then((file) => file.BarcodePrintPageComponent),
  ),
  page(PageUrl.QuantityBarcodeLabels, null, () =>
    import('./labels/quantity-barcode-print.component').then((file) => file.QuantityBarcodePrintComponent),
  ),
];
