import { anyFilter } from '@common/filter';
import type { Product } from '@core/models/product';
import { Utils } from '@core/utils';
import type { EditableColumn } from '@shared/editable-grid/editable-column';

export const quantityFormat = '#,##0.####';

export function quantityColumn(dataField: string, caption: string, more: EditableColumn = {}): EditableColumn {
  return { dataField, caption, dataType: 'number', format: quantityFormat, width: 90, ...more };
}

/** The product of a line, found by the words of its name or by a part of one of its codes. */
export function productColumn(more: EditableColumn = {}): EditableColumn<{ product: Product | null }> {
  return {
    dataField: 'product',
    caption: 'Product',
    minWidth: 150,
    sortField: 'product.code',
    calculateDisplayValue: ({ product }) => product?.displayName,
    searchColumns: ['product.name', 'product.code', 'product.productCode'],
    calculateFilterExpression: (value) =>
      anyFilter([
        Utils.createMainSearchFilter('product.name', value, 'contains') ?? [],
        ['product.code', 'contains', value],
        ['product.productCode', 'contains', value],
      ]),
    ...more,
  };
}
