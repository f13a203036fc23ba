/*
 * Runs GridSelection against a real GridSource that shows five rows in pages of two, so that ticks
 * often concern rows that aren't on the page. The helper open builds both and hands out functions
 * that load, follow the filter and wait as one step. Ticks on other pages are settled only after a
 * second load, so the tests await that before they read the keys.
 */
import type { Filter } from '@common/filter';
import { dataSource } from '../data/data-source';
import { arrayStore, customStore } from '../data/stores';
import { GridSelection } from './grid-selection';
import { GridSource } from './grid-source';

/**
 * The server case builds its store anew from the same array at each load, so a test that changes
 * rows or sets server.down affects the next load.
 */
async function open(where: 'device' | 'server') {
  const rows = [1, 2, 3, 4, 5].map((id) => ({ id }));
  const server = { down: false };
  const store = customStore<{ id: number }>({
    load: (options) => (server.down ? Promise.reject(new Error('offline')) : arrayStore(rows).load(options)),
  });
  // With serverSide set, the source doesn't wrap the store to hold all rows at once, so the server
  // case really has pages that aren't there yet.
  const options = { keyField: 'id', serverSide: true, paginate: true, pageSize: 2, filter: null, sort: null };
  const source = new GridSource(where === 'device' ? rows : dataSource({ store }), options, () => {});
  const picked = new GridSelection<{ id: number }>(
    ({ id }) => id,
    () => {},
  );
  // The load comes first, because followFilter reads the filter's sign and the page's rows from
  // the source.
  const filter = async (filter: Filter | null) => {
    await source.load([], filter);
    await picked.followFilter(source);
  };
  const toggleAll = async () => {
    picked.toggleAll(source, source.data.items());
    await picked.settled;
    return picked.keys().sort();
  };
  await filter(null);
  return { picked, filter, toggleAll, server, source, rows };
}

describe("a grid's selection", () => {
  it.each(['device', 'server'] as const)(
    'on the %s, takes all rows that the filter of the moment finds',
    async (where) => {
      const { picked, rows, filter, toggleAll } = await open(where);
      await filter(['id', '>', 1]);
      expect(await toggleAll()).toEqual([2, 3, 4, 5]);
      // Four rows are ticked: among all five rows four ticks are found, so none lies beyond; row 5
      // alone accounts for one of the four.
      expect([rows, rows.slice(4)].map((shown) => picked.reachesBeyond(shown))).toEqual([false, true]);
      await filter(['id', '>', 2]);
      expect(picked.keys()).toEqual([3, 4, 5]);
      expect(await toggleAll()).toEqual([]);
    },
  );

  it('gathers ticks over several searches where records are picked', async () => {
    const { picked, rows, filter, toggleAll } = await open('server');
    // Set before the filter, or followFilter would drop row 1, which the search for ids above 3
    // hides.
    picked.gathers = true;
    picked.toggle(rows.slice(0, 1));
    await filter(['id', '>', 3]);
    expect(await toggleAll()).toEqual([1, 4, 5]);
    expect(await toggleAll()).toEqual([1]);
  });

  it('keeps the ticks of rows that a new filter finds on other pages, unless others are ticked meanwhile', async () => {
    const { picked, filter, rows } = await open('server');
    picked.set(rows.slice(1));
    await filter(['id', '>', 2]);
    expect(picked.keys()).toEqual([3, 4, 5]);
    // The first page now holds rows 1 and 2, so no tick stays at once; 3, 4 and 5 return when all
    // pages are read.
    const filtered = filter(['id', '<', 6]);
    await new Promise((done) => setTimeout(done));
    await filtered;
    expect(picked.keys()).toEqual([3, 4, 5]);
  });

  it('takes the fresh records, also those of other pages', async () => {
    const { picked, toggleAll, source, rows } = await open('server');
    await toggleAll();
    for (const row of [...rows]) rows[rows.indexOf(row)] = { ...row };
    await source.load([], null);
    await picked.renew(source);
    // indexOf compares by identity, so a tick that still held an old record would give -1.
    expect(picked.rows().map((row) => rows.indexOf(row))).toEqual([0, 1, 2, 3, 4]);
  });

  it('keeps the ticks of other pages when it is read anew, but for rows that have gone', async () => {
    const { picked, source, rows } = await open('server');
    picked.set([...rows]);
    rows.splice(3, 1);
    await source.load([], null);
    await picked.renew(source);
    expect(picked.keys()).toEqual([1, 2, 3, 5]);
  });

  it('takes the ticks back when the other pages fail to come', async () => {
    const { toggleAll, server } = await open('server');
    // The first page has loaded by now, so rows 1 and 2 are ticked at once and lose their ticks
    // when the rest fails.
    server.down = true;
    expect(await toggleAll()).toEqual([]);
  });
});
