/*
 * Builds the table of products and services for two calls, one that prints and one that exports.
 * Both share the rows and columns, so a change to a column shows in both, while each call has a
 * right of its own.
 */
import { ActionType, ProductType } from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { inOrder } from '../../../common/records/fields';
import { maySeeCosts } from '../../../common/rights';
import { product } from '../../kinds/product';
import { defineTable, listRows } from '../../print/define-table';
import { listColumns } from '../../print/described';
import { table } from '../../print/table';
import { allBarcodes } from './product-fields';

const rights = { print: Permission.Product_Print, export: Permission.Product_Excel_Export };

// Cells are blanked where a value would mislead: the conversion factor without a sub unit, the
// quantity of a service. A tax that is switched off shows as 0 whatever rate is stored. The column
// of purchase costs disappears for members who may not see costs.
defineTable(
  ['print/products', 'export/products'],
  rights,
  (context, body) =>
    table({
      title: 'Products-And-Services',
      paperSize: 'A4-Landscape',
      rows: listRows(product, context, body),
      columns: inOrder(
        listColumns(product, {
          Category: { text: (row) => row.category?.path },
          Barcode: { code: allBarcodes },
          'Conversion-Factor': { number: (row) => (row.subUnit ? row.conversionFactor : null) },
          'Sales-Price': { amount: (row) => row.salesPrice },
          'Purchase-Cost': maySeeCosts(context.member) && { amount: (row) => row.purchaseCost },
          Quantity: { number: (row) => (row.productType === ProductType.Product ? row.quantity : null) },
          'Sales-Tax': { number: (row) => (row.salesTaxable ? row.salesTax : 0) },
          'Purchase-Tax': { number: (row) => (row.purchaseTaxable ? row.purchaseTax : 0) },
          'Reorder-Point': { number: (row) => row.reorderPoint, blankZero: true },
          'Product-Type': { message: (row) => (row.productType === ProductType.Product ? 'Product' : 'Service') },
        }),
        'Code Quantity Reorder-Point',
      ),
    }),
  ActionType.ExportProduct,
);
