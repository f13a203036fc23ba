import { Permission } from '../../common/permission';
import { factorMeant } from '../../common/quantities';
import { productRecord } from '../../common/records/product';
import { closedPrices } from '../../common/rights';
import { attachable } from '../records/attachable';
import { defineRecord } from '../records/define-record';
import { link } from '../records/fields';
import { bookTables } from '../store/book';
import { formOf } from '../store/form';
import { category } from './category';
import { closedPriceFault } from './closed-prices';
import { deletedListFault, underTitlesNow } from './former-price-lists';
import { keepFormerUnits, stockQuantity, trackingFault, unitFault } from './tracking';

export const product = defineRecord('product', {
  rights: { view: null, save: Permission.Product_Save, delete: Permission.Product_Delete },
  notFound: 'Product-Not-Found',
  fields: { ...productRecord, category: link(category, productRecord.category.options), quantity: stockQuantity },
  indexes: [
    ['imageKey'],
    ['code', 'name', 'productCode', 'barcode', 'productType', 'active', 'category'],
    ['name', 'code', 'productCode', 'barcode', 'productType', 'active', 'category'],
  ],
  closedTo: closedPrices,
  // A product belongs into a category of products, a service into one of services.
  check: (row, scope, old, closed) => {
    if ((row.category!.type as number) !== row.productType) return 'Category-Not-Found';
    // Only a newly typed factor is read anew: goods may have moved by the one that stood there.
    if (row.conversionFactor !== old?.conversionFactor) row.conversionFactor = factorMeant(row);
    row.priceList = underTitlesNow(scope, row.priceList);
    return (
      deletedListFault(scope, row.priceList, old?.priceList) ??
      closedPriceFault(scope, row, old, closed) ??
      trackingFault(scope.db, row, old) ??
      unitFault(scope.db, row, old)
    );
  },
  saved: (row, { db }, old) => keepFormerUnits(db, row, old),
  calls: { lists: 'paged' },
});

// Older files hold the factors as they were typed. Goods that were moved by such a one go on by it until somebody types it
// anew, or a little would seem to be missing when the last pack is sold.
bookTables((db) => {
  if (formOf(db) >= 9) return;
  const hasMoves = db.get("SELECT 1 FROM sqlite_schema WHERE name = 'stockMove'");
  const unmoved = hasMoves ? 'id NOT IN (SELECT productId FROM stockMove)' : '1';
  const typed = db.all<{ id: number; subUnit: string; conversionFactor: number }>(
    `SELECT id, subUnit, conversionFactor FROM product WHERE conversionFactor < 1 AND ${unmoved}`,
  );
  for (const row of typed) db.run('UPDATE product SET conversionFactor = ? WHERE id = ?', factorMeant(row), row.id);
});

attachable(product, { type: 'Product', noteKey: 'product-', by: 'code' });
