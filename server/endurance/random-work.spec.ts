/*
 * Does random work on a fresh test server for each pairing of a seed with one of the business
 * setups, and checks the books as it goes. RandomWork makes the calls; at every tenth step the
 * open lists, the stock's worth and the journal's counts are checked, partly as members with
 * limited rights see them. Contacts then change category, so that what those members may see keeps
 * shifting. At the end the search index that grew with the work must equal one filled anew.
 */
import { expect, it } from 'vitest';
import { AccountingMethod, AccessLimitationType as Limit, InventoryMethod } from '../../common/enums';
import { Permission } from '../../common/permission';
import { fillSearch } from '../areas/dashboard/search-index';
import { openInReports } from '../areas/documents/document';
import { findMember } from '../http/context';
import { journalPage } from '../ledger/journal';
import { stagesOf } from '../ledger/reports';
import type { ReadScope } from '../records/fields';
import { readBusiness, updateBusiness, updateYear } from '../store/business';
import type { Database } from '../store/database';
import { type TestServer, testServer } from '../testing';
import { wronglyListed } from './open-lists';
import { RandomWork } from './random-work';
import { wrongWorths } from './second-book';
import { found, tasks } from './tasks';

const { Periodic, Perpetual } = AccountingMethod;
const { FIFO, LIFO, Average } = InventoryMethod;

/** More of both finds rarer faults: SEEDS=1-50 STEPS=5000 npm test -- server/endurance */
const [first, last = first] = (process.env['SEEDS'] ?? '1').split('-').map(Number);
/**
 * Steps 0, 10, 20 and so on are checked, so 300 steps give thirty checks.
 */
const steps = Number(process.env['STEPS'] ?? 300);
/**
 * SEEDS=3-5 gives 3, 4 and 5; a single number is both first and last, so it gives one seed.
 */
const seeds = Array.from({ length: last - first + 1 }, (_, place) => first + place);

const businesses = [
  { currency: 'IRR', otherCurrencies: 'USD,EUR', accountingMethod: Periodic, inventoryMethod: FIFO },
  { currency: 'USD', otherCurrencies: 'IRR,EUR', accountingMethod: Perpetual, inventoryMethod: LIFO },
  { currency: 'IRR', otherCurrencies: 'USD', accountingMethod: Perpetual, inventoryMethod: Average },
];

const wholeYear = {
  year: 1,
  start: '2026-03-21',
  end: '2027-03-20',
  projectId: 0,
  stages: stagesOf(true, true, false),
};

/** What the search's index knows of each record. */
function wordsIn(db: Database) {
  // An instance table has a row for each occurrence of a term and reads the live index, so the
  // second call sees what fillSearch has written.
  db.exec("CREATE VIRTUAL TABLE IF NOT EXISTS temp.searchWord USING fts5vocab('main', 'searchText', 'instance')");
  return db.all('SELECT term, cast(doc AS TEXT) AS doc, col, "offset" FROM searchWord ORDER BY 1, 2, 3, 4');
}

/** Members who see a part of the contacts, of the desks or of the projects: a part that the work goes on changing. */
async function limitedReaders({ db, services, owner, member, limit }: TestServer): Promise<ReadScope[]> {
  const { id, path } = db.get<{ id: number; path: string }>('SELECT id, path FROM category WHERE type = 3')!;
  await owner.post('category/save/3', { id: 0, name: 'Others', parentId: id });
  // Throws on an empty table, so a desk and a project must exist before the limits are made.
  const first = (column: string, table: string) =>
    db.get<{ name: string }>(`SELECT "${column}" AS name FROM "${table}" ORDER BY id`)!.name;
  const limits: [RegExp, Limit, string][] = [
    [/^Contact_Category_Limit$/, Limit.Category, `${path} : Others`],
    [/^(Bank|Cash|PettyCash)_Limit$/, Limit.Bank, first('code', 'bank')],
    [/^Project(_Documents)?_Limit$/, Limit.Project, first('title', 'project')],
  ];
  return limits.map(([names, type, name]) => {
    // A numeric enum's values include its names; only the numbers are rights.
    const rights = Object.values(Permission).filter((right) => typeof right === 'number');
    const client = member(...rights.filter((right) => names.test(Permission[right])));
    limit(client, { [type]: [name] });
    const limited = findMember(services.accounts, client.userId, client.business);
    return { db, business: readBusiness(db, owner.business), member: limited };
  });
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
      const readers = await limitedReaders(server);
      for (let step = 0; step < steps; step++) {
        await work.step();
        if (step % 10 > 0) continue;
        expect(readers.flatMap(wronglyListed), 'wrongly listed as open or closed').toEqual([]);
        expect(wrongWorths(work.db, work.years[0])).toEqual([]);
        for (const reader of readers) {
          const scope = { ...wholeYear, open: openInReports(reader) };
          const { length } = journalPage(reader, scope, {}).data;
          // The count comes with a page of one line, yet has to be that of all lines.
          expect(journalPage(reader, scope, { take: 1 }).totalCount, 'lines in the journal').toBe(length);
        }
        // Contacts whose id plus step / 10 divides by three get the category with the highest id,
        // the others the one with the lowest: 3 and 6 move up at step 0, 2 and 5 at step 10.
        work.db.run(
          'UPDATE contact SET categoryId = (SELECT iif((contact.id + ?) % 3, min(id), max(id)) FROM category WHERE type = 3)',
          step / 10,
        );
      }
      const words = wordsIn(work.db);
      fillSearch(work.db);
      expect(words).toEqual(wordsIn(work.db));
    } catch (fault) {
      // Each call leaves two lines, the request and its answer, so forty lines show about twenty
      // calls.
      throw new Error(`${String(fault)}\nThe last calls:\n${work.told.slice(-40).join('\n')}`, { cause: fault });
    }
    expect(work.years.length).toBeGreaterThan(0);
    await server.close();
  },
);
