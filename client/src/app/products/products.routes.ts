import { Permission } from '@common/permission';
import { page } from '@core/page';
import { PageUrl } from '@core/page-url';
import { editorPages } from '@shared/unsaved-changes/editor-pages';

const editor = () => import('./product/product-page.component').then((file) => file.ProductPageComponent);
const editorRights = { view: null, save: [Permission.Product_Save] };

export const productsRoutes = [
  page(PageUrl.Products, null, () =>
    import('./product/products-list.component').then((file) => file.ProductsListComponent),
  ),
  ...editorPages(PageUrl.Product, editorRights, editor),
  ...editorPages(PageUrl.Service, editorRights, editor),
];
