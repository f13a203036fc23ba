import { ProductType } from '../../common/enums';
import { exact } from '../../common/quantities';
import { figure } from '../records/fields';
import { yearDeleting } from '../records/year-events';
import { bookColumn, bookTables } from '../store/book';
import type { Database } from '../store/database';
import { shownYear } from './balances';
import { theBooks } from './warehouse';

interface Tracked {
  productType: ProductType;
  trackQuantity: boolean | number;
}

interface Units {
  mainUnit: string;
  subUnit: string;
  conversionFactor: number;
}

/** Whether a product's stock is kept. A service has none. */
export const isTracked = ({ productType, trackQuantity }: Tracked) =>
  productType === ProductType.Product && Boolean(trackQuantity);

/** A product's stock in the books. */
export const stockQuantity = figure({
  sql: (id) =>
    `ifnull((SELECT quantity FROM stockSum WHERE year = ? AND warehouseId = ${theBooks} AND productId = ${id}), 0)`,
  values: (scope) => [shownYear(scope)],
  convert: exact,
});

/** Says whether records of the year rely on the product's stock being kept, or on its not being kept. */
type Reliance = (db: Database, year: number, productId: number) => unknown;
const reliances: Reliance[] = [
  (db, year, productId) => db.get('SELECT 1 FROM stockMove WHERE productId = ? AND year = ?', productId, year),
];

/** Adds a reason against beginning to keep a product's stock: records that would have moved it, had it been kept. */
export function addTrackingReliance(reliance: Reliance): void {
  reliances.push(reliance);
}

/** The first reason against changing a product's switch "track quantity" in a save. */
export function trackingFault(db: Database, product: Tracked & { id: number }, old: Tracked | null): MessageKey | null {
  if (!old || isTracked(old) === isTracked(product)) return null;
  const open = db.all<{ number: number }>('SELECT number FROM financialYear WHERE closed = 0');
  const isFixed = open.some(({ number }) => reliances.some((relies) => relies(db, number, product.id)));
  return isFixed ? 'Track-Quantity-Is-Fixed' : null;
}

/** Says whether records have counted a product in a unit while that was its main one, or while it wasn't. */
type UnitUse = (db: Database, productId: number, unit: string, asMain: boolean) => unknown;
const unitUses: UnitUse[] = [
  (db, productId, unit, asMain) =>
    db.get('SELECT 1 FROM formerUnit WHERE productId = ? AND unit = ? AND asMain = ?', productId, unit, Number(asMain)),
];

/** Adds records that tell what a product's units once were. */
export function addUnitUse(use: UnitUse): void {
  unitUses.push(use);
}

/** The tables whose lines keep in `subFactor` how many sub units made a main unit when they were written. */
export const linesWithUnits: string[] = [];

/** Another unit that takes the place of the sub unit has a size of its own: what the lines say is true of the old one. */
function forgetSubFactors(db: Database, product: Units & { id: number }, old: Units): void {
  if (product.subUnit === old.subUnit || product.conversionFactor === old.conversionFactor) return;
  for (const table of linesWithUnits) db.run(`UPDATE "${table}" SET subFactor = 0 WHERE productId = ?`, product.id);
}

const hasMoved = (db: Database, productId: number) => db.get('SELECT 1 FROM stockMove WHERE productId = ?', productId);

// Not every record that moves goods names their unit: an opening balance only says how many there are.
bookTables(`
  CREATE TABLE IF NOT EXISTS formerUnit (
    productId INTEGER NOT NULL, unit TEXT NOT NULL, asMain INTEGER NOT NULL, PRIMARY KEY (productId, unit, asMain)
  ) STRICT, WITHOUT ROWID;
`);
// The product's latest move when the unit lost that name.
bookColumn('formerUnit', 'lastMoveId', 'INTEGER NOT NULL DEFAULT 0');

const lastMoveOfProduct = '(SELECT max(id) FROM stockMove WHERE productId = ?1)';

/** Whether the main unit gets its former name back, and nothing has moved under the one that it had meanwhile. */
const takesSlipBack = (db: Database, { id, mainUnit }: Units & { id: number }) =>
  db.get(
    `SELECT 1 FROM formerUnit WHERE productId = ?1 AND unit = ?2 AND asMain AND lastMoveId >= ${lastMoveOfProduct}`,
    id,
    mainUnit,
  );

/** Keeps the names that the units of a moved product had. Those of one without moves say nothing, and neither do slips. */
export function keepFormerUnits(db: Database, product: Units & { id: number }, old: Units | null): void {
  if (!old || (product.mainUnit === old.mainUnit && product.subUnit === old.subUnit)) return;
  forgetSubFactors(db, product, old);
  if (!hasMoved(db, product.id)) return void db.run('DELETE FROM formerUnit WHERE productId = ?', product.id);
  const keep = `INSERT OR REPLACE INTO formerUnit (productId, unit, asMain, lastMoveId) VALUES (?1, ?2, ?3, ${lastMoveOfProduct})`;
  if (!takesSlipBack(db, product)) db.run(keep, product.id, old.mainUnit, 1);
  db.run(keep, product.id, old.subUnit, 0);
}

/**
 * The reason against a product's units. One name can't stand for two sizes, for a line tells its unit by the name; what is
 * stored so may stay. Units that have moved goods can't change places, for the stock is kept in the main unit: 13 packs
 * would become 13 pieces. A unit may get another name, but not one by which lines know the unit of the other place.
 */
export function unitFault(db: Database, product: Units & { id: number }, old: Units | null): MessageKey | null {
  const isOne = ({ mainUnit, subUnit, conversionFactor }: Units) =>
    mainUnit !== '' && mainUnit === subUnit && conversionFactor !== 1;
  if (isOne(product) && !(old && isOne(old))) return 'Units-Have-One-Name';
  if (!old) return null;
  const former = takesSlipBack(db, product) ? { ...old, mainUnit: product.mainUnit } : old;
  const changesPlace = (place: 'mainUnit' | 'subUnit', other: 'mainUnit' | 'subUnit') => {
    const unit = product[place];
    if (!unit || unit === former[place]) return false;
    return unit === former[other] || unitUses.some((isUsed) => isUsed(db, product.id, unit, other === 'mainUnit'));
  };
  if (!changesPlace('mainUnit', 'subUnit') && !changesPlace('subUnit', 'mainUnit')) return null;
  return hasMoved(db, product.id) ? 'Units-Are-Fixed' : null;
}

// When a year is deleted, switches that were changed in it go back: the records of the year before rely on them.
yearDeleting.listen(({ db, year }) => {
  const before = db.get<{ number: number }>(
    'SELECT number FROM financialYear WHERE startDate < ? ORDER BY startDate DESC LIMIT 1',
    year.startDate,
  )!.number;
  const moved = 'id IN (SELECT productId FROM stockMove WHERE year = ?)';
  db.run(`UPDATE product SET trackQuantity = 1 WHERE NOT trackQuantity AND ${moved}`, before);
  const unmoved = db.all<{ id: number }>(`SELECT id FROM product WHERE trackQuantity AND NOT ${moved}`, before);
  for (const { id } of unmoved) {
    if (reliances.some((relies) => relies(db, before, id))) {
      db.run('UPDATE product SET trackQuantity = 0 WHERE id = ?', id);
    }
  }
});
