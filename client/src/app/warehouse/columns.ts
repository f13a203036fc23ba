import { inject } from '@angular/core';
import { anyFilter } from '@common/filter';
import type { Product } from '@core/models/product';
import { SessionService } from '@core/session.service';
import { Utils } from '@core/utils';
import type { Column } from '@kit/types';
import type { EditableColumn } from '@shared/editable-grid/editable-column';

export const quantityFormat = '#,##0.####';

export function quantityColumn(dataField: string, caption: Message, more: EditableColumn = {}): EditableColumn {
  return { dataField, caption, dataType: 'number', format: quantityFormat, width: 90, ...more };
}

/** The column of a line's product, which is found by the words of its name or by a part of one of its codes. */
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

/** The columns with which the lists of receipts and counts begin. Called in the page's constructor. */
export function numberAndDateColumns(number: Column = {}): Column[] {
  const session = inject(SessionService);
  const { business } = session.getCurrentBusinessUser().value!;
  return [
    {
      dataField: 'number',
      caption: 'Number',
      dataType: 'number',
      width: 80,
      format: '#0',
      allowHeaderFiltering: false,
      ...number,
    } as Column,
    {
      dataField: 'dateTime',
      caption: 'Date',
      dataType: 'date',
      width: 120,
      headerFilter: Utils.createDateHeaderFilter(business, session.getCurrentFinancialYear().value),
      calculateFilterExpression: Utils.calcDateHeaderFilter('dateTime'),
    },
  ];
}
