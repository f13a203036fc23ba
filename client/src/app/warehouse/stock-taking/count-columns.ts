/*
 * Builds the grid's column list from the user's rights, the category column and whether the count
 * may be edited. The four count columns are generated from `counts`, so the key order of that
 * object is their order on the screen.
 */
import { translator } from '@common/localization/translator';
import type { BusinessUser } from '@core/models/business-user';
import type { StockTakingItem } from '@core/models/stock-taking';
import { Utils } from '@core/utils';
import type { Column } from '@kit/types';
import type { EditableColumn } from '@shared/editable-grid/editable-column';
import { productColumn, quantityColumn, quantityFormat } from '../columns';
import { counts } from './count-lines';

/**
 * The columns of a count's lines. The host gives two cells: the product as `cellTemplate1`, the difference as
 * `cellTemplate2`.
 */
export function countColumns({ allowPricingAtCost, business }: BusinessUser, category: Column, allowEditing: boolean) {
  // Takes one entry of `counts`, the field name with its caption, so a count field added there
  // gets its column here without another change.
  const count = ([field, caption]: [string, Message]) =>
    quantityColumn(field, caption, {
      width: 116,
      allowEditing,
      allowHeaderFiltering: true,
      // An uncounted field holds a negative marker and shows as an empty cell, while a counted 0
      // must stay visible: -1 gives '', 0 is formatted as a number.
      format: (quantity: number) => (quantity < 0 ? '' : translator().formatNumber(quantity, quantityFormat)),
    });
  // The category column is spread before its width and header filter, so these win over its own
  // values and the object that was passed in stays unchanged.
  return [
    productColumn({
      minWidth: 190,
      fixed: true,
      cellTemplate: 'cellTemplate1',
      searchColumns: ['product.name', 'product.code', 'product.productCode', 'product.barcode'],
    }),
    { ...category, width: 126, allowHeaderFiltering: true },
    // A search for the product also finds these two; on a laptop the product's name needs their room.
    { dataField: 'product.barcode', caption: 'Barcode', width: 104, visible: false },
    { dataField: 'product.productCode', caption: 'Product-Code', width: 64, visible: false },
    { dataField: 'product.mainUnit', caption: 'Unit', width: 70, allowHeaderFiltering: true },
    quantityColumn('initialQuantity', 'Initial-Quantity', { width: 110, allowEditing }),
    quantityColumn('unitPrice', 'Unit-Price', {
      width: 96,
      format: Utils.getGridCurrencyFormat(business),
      available: allowPricingAtCost,
      allowEditing,
    }),
    ...Object.entries(counts).map(count),
    quantityColumn('difference', 'Difference', {
      width: 100,
      cellTemplate: 'cellTemplate2',
      allowHeaderFiltering: true,
    }),
  ] as EditableColumn<StockTakingItem>[];
}
