/*
 * Builds the grid columns of products and services under fixed keys, so that a grid can pick the
 * ones it needs. The money format, the availability of costs and the names of the product types
 * are worked out once per call, from the session's business user and the translator. The currency
 * format stands apart because the price list editor needs one for each currency, not only for the
 * business's own.
 */
import { inject } from '@angular/core';
import { categoryColumn } from '@app/masterdata/category/category-column';
import { CategoryType, ProductType } from '@common/enums';
import { currencyPrecision } from '@common/localization/currency-precision';
import { type NumberFormat, translator } from '@common/localization/translator';
import { SessionService } from '@core/session.service';
import { Utils } from '@core/utils';
import type { Column } from '@kit/types';
import { stockText } from './stock-text';

export function currencyFormat(currency: string): NumberFormat {
  return { type: 'currency', currency, precision: currencyPrecision(currency) };
}

/** The columns from which the grids of products choose. It is called in the page's constructor. */
export function productColumns() {
  // Needs an injection context and a current business user: destructuring throws when the value is
  // null. Columns that are already built don't follow a later change of the user or the business.
  const { business, allowCosts } = inject(SessionService).getCurrentBusinessUser().value!;
  const format = Utils.getGridCurrencyFormat(business);
  // Indexing the enum by its number gives the member's name, which is the key for the translation.
  const types = [ProductType.Product, ProductType.Service].map((id) => ({
    id,
    name: translator().translate(ProductType[id]),
  }));
  // `satisfies` checks each entry against Column but keeps the exact keys, so a misspelt column
  // name fails to compile where it is used.
  return {
    code: { dataField: 'code', caption: 'Code', width: 100, allowHeaderFiltering: false },
    category: categoryColumn([CategoryType.Product, CategoryType.Service]),
    name: { dataField: 'name', caption: 'Name', minWidth: 200 },
    productCode: { dataField: 'productCode', caption: 'Product-Code', width: 100 },
    barcode: { dataField: 'barcode', caption: 'Barcode', width: 130 },
    salesPrice: { dataField: 'salesPrice', caption: 'Sales-Price', dataType: 'number', format, width: 120 },
    purchaseCost: {
      dataField: 'purchaseCost',
      caption: 'Purchase-Cost',
      dataType: 'number',
      format,
      width: 120,
      available: allowCosts,
    },
    quantity: {
      dataField: 'quantity',
      caption: 'Quantity',
      dataType: 'number',
      format: Utils.getGridNumberFormat(),
      width: 100,
      customizeText: ({ value }) => stockText(value),
    },
    productType: {
      dataField: 'productType',
      caption: 'Product-Type',
      dataType: 'number',
      alignment: 'start',
      width: 100,
      lookup: { dataSource: types, valueExpr: 'id', displayExpr: 'name' },
      allowHeaderFiltering: false,
    },
    active: { dataField: 'active', caption: 'Active', dataType: 'boolean', width: 80, allowHeaderFiltering: false },
  } satisfies Record<string, Column>;
}
