/*
 * Checks when the rows of a select come from the device and when the server is asked again. The
 * default load function notes its options in `asked`, so the length of that list counts the server
 * loads; tests with a load function of their own count its calls instead. At ten rows a page, 100
 * rows are kept on the device while 101 are searched on the server, so these two counts mark the
 * border between both ways.
 */
import { TestBed } from '@angular/core/testing';
import type { LoadOptions } from '@common/filter';
import type { DataSource } from '@kit/types';
import { firstValueFrom } from 'rxjs';
import { FinancialYear } from './models/financial-year';
import { SelectDataSourceBuilder } from './select-data-source-builder';
import { SessionService } from './session.service';

interface Row {
  id: number;
  name: string;
}
/**
 * Ids start at 0: a list of 100 ends with "name 99", and id 100 is free for a new row.
 */
const rows = (count: number): Row[] => Array.from({ length: count }, (_, id) => ({ id, name: `name ${id}` }));

let asked: LoadOptions[];
let builder: SelectDataSourceBuilder;
beforeEach(() => {
  asked = [];
  builder = TestBed.inject(SelectDataSourceBuilder);
});

/** Makes a select with ten rows a page, over a server with so many rows. */
function select(count: number, more = {}): Promise<DataSource<Row>> {
  const loadFunction = async (options: LoadOptions) => {
    asked.push(options);
    // Without `take` the whole list is returned. The total stays `count` even for a part, so a
    // reader of 100 rows can still learn that there are 101.
    const { skip = 0, take = count } = options;
    return { data: rows(count).slice(skip, skip + take), totalCount: count };
  };
  const options = {
    cacheKey: 'banks',
    loadFunction,
    searchColumns: ['code', 'name'],
    enablePaging: true,
    pageSize: 10,
  };
  // `more` is spread last and replaces defaults. A test that passes its own `loadFunction`
  // therefore leaves `asked` empty.
  return firstValueFrom(builder.createCacheDataSource<Row>({ ...options, ...more }));
}

it('serves a list that fits from the device, to every select of the key', async () => {
  // Both are opened at the same time, before either has an answer, and still share one load
  // despite the different filter.
  const [first, second] = await Promise.all([select(100), select(100, { customFilter: ['active', '=', true] })]);
  second.searchValue('name 99');
  expect(await second.load()).toEqual([{ id: 99, name: 'name 99' }]);
  builder.addToCachedArrayStore('banks', { id: 100, name: 'new' });
  first.searchValue('new');
  expect(await first.load()).toHaveLength(1);
  expect(asked).toHaveLength(1);
  builder.resetCache();
  await select(100);
  expect(asked).toHaveLength(2);
});

it('shows nothing of another business, and keeps its lists while the same year is only read anew', async () => {
  // Each call makes a new object, so an equal key, not the same object, must keep the lists.
  const open = (key: string) =>
    TestBed.inject(SessionService).setCurrentFinancialYear(Object.assign(new FinancialYear(), { key }));
  const counts = [];
  for (const key of ['ay1', 'ay1', 'by1']) {
    open(key);
    await select(100);
    counts.push(asked.length);
  }
  expect(counts).toEqual([1, 1, 2]);
});

it('asks once more before it says that nothing was found, unless it has just asked', async () => {
  const data = rows(3);
  // The copy keeps a row that is pushed to `data` later from slipping into the cached list without
  // a load.
  const loadFunction = vi.fn(async () => ({ data: [...data], totalCount: data.length }));
  const source = await select(3, { loadFunction });
  data.push({ id: 3, name: 'Sara' });
  source.searchValue('sar');
  expect(await source.load()).toEqual([]);
  // Only `Date` is faked, so promises and timers go on as usual while the last load becomes a
  // minute old.
  vi.useFakeTimers({ now: Date.now() + 60_000, toFake: ['Date'] });
  onTestFinished(() => void vi.useRealTimers());
  expect(await source.load()).toMatchObject([{ name: 'Sara' }]);
  source.searchValue('nobody');
  expect(await source.load()).toEqual([]);
  expect(loadFunction).toHaveBeenCalledTimes(2);
});

it('asks the server for every page of a longer list, and for no row that it has seen', async () => {
  const byKeyFunction = vi.fn(async (id: number) => ({ id, name: 'far' }));
  const source = await select(101, { byKeyFunction, customFilter: ['active', '=', true] });
  source.searchValue('x');
  await source.load();
  // `asked[0]` is the load on opening. The columns form a group of their own, or their "or" would
  // get round the page's filter.
  expect(asked[1].filter).toEqual([
    ['active', '=', true],
    'and',
    [['code', 'contains', 'x'], 'or', ['name', 'contains', 'x']],
  ]);
  // Row 5 came with the first load; row 200 is fetched once and then remembered, which makes one
  // call.
  expect(await source.store().byKey(5)).toMatchObject({ name: 'name 5' });
  await source.store().byKey(200);
  await source.store().byKey(200);
  expect(byKeyFunction).toHaveBeenCalledTimes(1);
});

it('loads a renewed list anew where it lies on the device, and no rows of one that the server searches', async () => {
  const counts = [];
  for (const count of [100, 101]) {
    await select(count);
    builder.renew();
    const source = await select(count);
    counts.push(asked.length);
    source.searchValue('x');
    await source.load();
    counts.push(asked.length);
    // Both rounds use the same key, so the 100 rows must go before 101 are opened.
    builder.resetCache();
  }
  // With 100 rows, opening and renewing load twice and the search adds none. With 101, renewing
  // adds none to the third load, and the search is the fourth.
  expect(counts).toEqual([2, 2, 3, 4]);
});

it('lets a further way to search match beside the columns, never beside the page’s own filter', async () => {
  const source = await select(101, { customFilter: ['active', '=', true], searchColumns: ['code'] });
  source.store().beforeLoad((options) => (options.filter = ['name', 'contains', 'a']));
  source.searchValue('x');
  await source.load();
  expect(asked[1].filter).toEqual([
    ['active', '=', true],
    'and',
    [['name', 'contains', 'a'], 'or', ['code', 'contains', 'x']],
  ]);
});

it('gives a list that could not be loaded as soon as that is there, and tries again whenever it is opened', async () => {
  const loadFunction = vi.fn(async () => ({ data: rows(1), totalCount: 1 }));
  const offline = new Error('offline');
  loadFunction.mockRejectedValueOnce(offline).mockRejectedValueOnce(offline);
  const given: DataSource<Row>[] = [];
  // Subscribes directly, as `select` would stop at the first source and miss the one that follows
  // the successful load.
  builder.createCacheDataSource<Row>({ cacheKey: 'banks', loadFunction }).subscribe((source) => given.push(source));
  await vi.waitFor(() => expect(given).toHaveLength(1));
  await expect(given[0].load()).rejects.toThrow('offline');
  expect(await given[0].load()).toHaveLength(1);
  expect(await given[1].load()).toHaveLength(1);
  // Opening fails, the first `load` fails and the second succeeds; `given[1]` then needs no call.
  expect(loadFunction).toHaveBeenCalledTimes(3);
});
