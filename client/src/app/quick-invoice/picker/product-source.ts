/*
 * Builds what product lists read from. activeProducts settles the server call, business and year,
 * and leaves a function that needs just the load options. productSource wraps such a function in a
 * paged source that can be searched; a caller may also use the function directly, as the category
 * folders do.
 */
import type { Filter, LoadOptions, Page } from '@common/filter';
import { Permission } from '@common/permission';
import type { ProductService } from '@core/api/product.service';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import type { Product } from '@core/models/product';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import type { DataSource } from '@kit/types';
import type { SortColumn } from '@shared/object-list/object-list-config';

export type LoadProducts = (options: LoadOptions) => Promise<Page<Product>>;

/** Reads products in use; with their price lists for those who may see them. */
export function activeProducts(api: ProductService, businessUser: BusinessUser, year: FinancialYear): LoadProducts {
  // The permission is looked up once, when the function is made; a function already handed out
  // keeps its choice.
  const list = businessUser.hasPermission(Permission.SaleInvoice_Show_Price_List)
    ? 'activeListWithPriceList'
    : 'activeList';
  return (options) => api[list](businessUser.business, year, options);
}

/**
 * The filter is fixed for the life of the source; null adds no restriction.
 */
export function productSource(loadFunction: LoadProducts, customFilter: Filter | null = null): DataSource<Product> {
  return SelectDataSourceBuilder.createCustomDataSource({
    keyColumn: 'id',
    loadFunction,
    customFilter,
    customSort: [{ selector: 'code', desc: false }],
    searchColumns: ['code', 'name', 'category.name', 'productCode', 'barcode'],
    enablePaging: true,
    pageSize: 10,
  });
}

/** The orders for products. They are made for each list, which writes its directions into them. */
export const productSortColumns = (): SortColumn[] => [
  { caption: 'Code', dataField: 'code' },
  { caption: 'Name', dataField: 'name' },
  { caption: 'Product-Code', dataField: 'productCode' },
  { caption: 'Barcode', dataField: 'barcode' },
  { caption: 'Category', dataField: 'category.name' },
];
