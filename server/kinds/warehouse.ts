import { AccessLimitationType } from '../../common/enums';
import { Permission } from '../../common/permission';
import { warehouseRecord } from '../../common/records/warehouse';
import { attachable } from '../records/attachable';
import { defineRecord } from '../records/define-record';
import { askFirst, textOf } from '../records/faults';
import { limitedTo, namedBy } from '../records/limits';
import type { SaveScope } from '../records/saving';
import type { YearInfo } from '../store/book';
import { readYears } from '../store/business';

/** Listeners that are called when a business gets its first warehouse, in the transaction that saves it. */
export const onFirstWarehouse: ((books: SaveScope & { year: YearInfo }, warehouse: { id: number }) => void)[] = [];

/** The "warehouse" whose moves are the stock of the books. It alone is costed. */
export const theBooks = 0;

export const warehouse = defineRecord('warehouse', {
  rights: { view: Permission.Warehouse_View, save: Permission.Warehouse_Save, delete: Permission.Warehouse_Delete },
  notFound: 'Warehouse-Not-Found',
  fields: warehouseRecord,
  defaultAmong: [],
  limit: limitedTo(Permission.Warehouse_Limit, 'code'),
  named: namedBy('code', AccessLimitationType.Warehouse, AccessLimitationType.DefaultWarehouse),
  closes: 'all',
  check: (_, { year }) => (year && !year.useInventorySystem ? 'Warehouses-Are-Off' : null),
  saved: (row, scope, old) => {
    if (!old && !scope.db.get('SELECT 1 FROM warehouse WHERE id <> ?', row.id)) takeStockIn(scope);
    if (old?.active && !row.active) askFirst(scope.query ?? {}, () => findLeftStock(scope, row));
  },
  calls: { lists: 'whole' },
});

/** The question about goods that nobody can count or move any more, for only warehouses in use are offered for that. */
function findLeftStock({ db, business, language }: SaveScope, { id, name }: { id: number; name: string }) {
  const [year] = readYears(db, business.key);
  const sql = 'SELECT 1 FROM stockSum WHERE year = ? AND warehouseId = ? AND round(quantity, 4) <> 0';
  const isLeft = year.useInventorySystem && !!db.get(sql, year.number, id);
  return isLeft ? textOf(language, 'Inactive-Warehouse-Has-Stock', name) : undefined;
}

/**
 * Lets the goods of the newest year, which is the open one, lie in the first warehouse while none lies in any. The page on
 * which that was made may be an older year's. With the id of a record, only a warehouse counts that was made after it.
 */
export function takeStockIn(scope: SaveScope, after = 0): void {
  const { db, business } = scope;
  const [year] = readYears(db, business.key);
  const first = db.get<{ id: number }>('SELECT id FROM warehouse ORDER BY id LIMIT 1');
  if (!year.useInventorySystem || !first || first.id < after) return;
  if (db.get('SELECT 1 FROM stockMove WHERE year = ? AND warehouseId <> ?', year.number, theBooks)) return;
  onFirstWarehouse.forEach((listener) => listener({ ...scope, year }, first));
}

attachable(warehouse, { type: 'Warehouse', noteKey: 'warehouse-', by: 'code' });
