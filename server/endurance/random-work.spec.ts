import { expect, it } from 'vitest';
import { AccountingMethod, InventoryMethod } from '../../common/enums';
import { fillSearch } from '../areas/dashboard/search-index';
import { updateBusiness, updateYear } from '../store/business';
import type { Database } from '../store/database';
import { testServer } from '../testing';
import { RandomWork } from './random-work';
import { found, tasks } from './tasks';

const { Periodic, Perpetual } = AccountingMethod;
const { FIFO, LIFO, Average } = InventoryMethod;

/** More of both finds rarer faults: SEEDS=1-50 STEPS=5000 npm test -- server/endurance */
const [first, last = first] = (process.env['SEEDS'] ?? '1').split('-').map(Number);
const steps = Number(process.env['STEPS'] ?? 300);
const seeds = Array.from({ length: last - first + 1 }, (_, place) => first + place);

const businesses = [
  { currency: 'IRR', otherCurrencies: 'USD,EUR', accountingMethod: Periodic, inventoryMethod: FIFO },
  { currency: 'USD', otherCurrencies: 'IRR,EUR', accountingMethod: Perpetual, inventoryMethod: LIFO },
  { currency: 'IRR', otherCurrencies: 'USD', accountingMethod: Perpetual, inventoryMethod: Average },
];

/** What the search's index knows of each record. */
function wordsIn(db: Database) {
  db.exec("CREATE VIRTUAL TABLE IF NOT EXISTS temp.searchWord USING fts5vocab('main', 'searchText', 'instance')");
  return db.all('SELECT term, cast(doc AS TEXT) AS doc, col, "offset" FROM searchWord ORDER BY 1, 2, 3, 4');
}

it.each(seeds.flatMap((seed) => businesses.map((business) => [seed, business] as const)))(
  'no order of saves, edits and deletes breaks the books (seed %i, %o)',
  async (seed, { inventoryMethod, ...business }) => {
    const server = await testServer();
    updateBusiness(server.db, { ...business, supportMultiCurrency: true });
    updateYear(server.db, 1, { inventoryMethod });
    const work = new RandomWork(server, tasks, seed);
    try {
      await found(work);
      for (let step = 0; step < steps; step++) await work.step();
      const words = wordsIn(work.db);
      fillSearch(work.db);
      expect(words).toEqual(wordsIn(work.db));
    } catch (fault) {
      throw new Error(`${String(fault)}\nThe last calls:\n${work.told.slice(-40).join('\n')}`, { cause: fault });
    }
    expect(work.years.length).toBeGreaterThan(0);
    await server.close();
  },
);
