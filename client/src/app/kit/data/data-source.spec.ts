/*
 * Drives data sources over two kinds of store and checks which rows they show and what they ask.
 * The numbered server holds its answers back until a test releases them, so a test decides the
 * order in which loads finish. Because a load only leaves in a microtask, tests that look at
 * questions or release answers wait a turn after calling it. List stores and the held source
 * answer on the device, so those tests compare rows, counts and the number of loads instead.
 */
import type { LoadOptions } from '@common/filter';
import { dataSource, heldDataSource } from './data-source';
import { arrayStore, customStore } from './stores';

/**
 * Each call makes new row objects, because tests edit them in place. Ids run from 1 to 5 and codes
 * from 100 to 104.
 */
const people = () =>
  ['Ali Rezaei', 'Reza Ali', 'Sara', 'Mina', 'Alireza'].map((name, i) => ({ id: i + 1, name, code: `${100 + i}` }));

/** A "server" of numbered rows that keeps what it was asked and answers when told to. */
function server(total: number) {
  const asked: LoadOptions[] = [];
  const answers: (() => void)[] = [];
  const rows = Array.from({ length: total }, (_, i) => ({ id: i + 1 }));
  const store = customStore<{ id: number }>({
    load: (options) => {
      // A snapshot, since stores and hooks may write into the options after this.
      asked.push(structuredClone(options));
      const { skip = 0, take = total } = options;
      // The page is cut when the question arrives, not when it is answered, so rows removed in
      // between would still be in it.
      const page = { data: rows.slice(skip, skip + take), totalCount: rows.length };
      return new Promise((resolve) => answers.push(() => resolve(page)));
    },
  });
  // Without a place, the newest question at the moment of the call is answered. The timer then
  // lets the source take in the page, and ask again if it must, before the test goes on.
  const answer = async (place = answers.length - 1) => {
    answers[place]();
    await new Promise((resolve) => setTimeout(resolve));
  };
  return { store, asked, answer, rows };
}
const turn = () => new Promise((resolve) => setTimeout(resolve));
const ids = (rows: { id: number }[]) => rows.map(({ id }) => id);

describe('data source', () => {
  it('asks once when several parts of a screen load in one turn, with what was set last', async () => {
    const { store, asked, answer } = server(25);
    const source = dataSource({ store, pageSize: 10, requireTotalCount: true });
    const first = source.load();
    // Set after load was called but before it has left: the options are read when it runs, hence
    // skip 1 * 10.
    source.pageIndex(1);
    source.sort([{ selector: 'name', desc: true }]);
    const second = source.load();
    await turn();
    await answer();
    expect(asked).toEqual([{ skip: 10, take: 10, requireTotalCount: true, sort: [{ selector: 'name', desc: true }] }]);
    expect(await first).toBe(await second);
    expect(source.totalCount()).toBe(25);
    // The answer has to wait a turn, as the second question does not exist until then.
    await Promise.all([source.load(), turn().then(() => answer())]);
    expect(asked.length).toBe(2); // A later load is a new question.
  });

  it('shows the answer to the last question, even when an earlier one comes later or fails', async () => {
    const { store, answer } = server(30);
    const source = dataSource({ store, pageSize: 10 });
    const first = source.load();
    await turn();
    source.pageIndex(2);
    source.load();
    await turn();
    // The newer question is answered first. The older run then finds that it was overtaken and
    // returns the latest promise, so both callers get the page that begins at 2 * 10 + 1 = 21.
    await answer(1);
    await answer(0);
    expect(ids(source.items())[0]).toBe(21);
    expect(await first).toBe(source.items());
  });

  it('strings pages together, keeps them when loaded again and drops a deleted row without a request', async () => {
    const { store, asked, answer, rows } = server(25);
    const source = dataSource({ store, pageSize: 10, requireTotalCount: true });
    const steps = [() => source.load(), () => source.loadMore(), () => source.loadMore(), () => source.loadMore()];
    for (const step of steps) {
      step();
      await turn();
      // The fourth step asks nothing, as 25 of 25 rows are there. This then resolves the third
      // promise again, which has no effect.
      await answer();
    }
    expect(asked.map(({ skip }) => skip)).toEqual([0, 10, 20]);
    expect(ids(source.items())).toEqual(ids(rows));
    rows.splice(4, 1);
    source.drop(5);
    expect([source.items().length, source.totalCount(), asked.length]).toEqual([24, 24, 3]);
    source.load();
    await turn();
    // Three pages were strung together, so a reload takes 3 * 10 rows from the start.
    expect(asked.at(-1)).toMatchObject({ skip: 0, take: 30 });
  });

  it('goes to the last page when the rows of its own have gone', async () => {
    const { store, answer, rows } = server(21);
    const source = dataSource({ store, pageSize: 10, requireTotalCount: true });
    source.pageIndex(2);
    rows.pop();
    const loaded = source.load();
    await turn();
    // The first answer is empty with a total of 20, which moves the index to 20 / 10 - 1 = 1 and
    // asks again. The second answer serves that question.
    await answer();
    await answer();
    expect([ids(await loaded).at(-1), source.pageIndex()]).toEqual([20, 1]);
  });

  it('tells of a failed load and recovers with the next', async () => {
    // Functions, so that the rejection comes into being only when the store is asked.
    const answers = [() => Promise.reject(new Error('offline')), () => Promise.resolve([{ id: 1 }])];
    const source = dataSource({ store: customStore({ load: () => answers.shift()!() }) });
    await expect(source.load()).rejects.toThrow('offline');
    expect([source.error(), source.isLoading()]).toEqual([new Error('offline'), false]);
    expect(await source.load()).toEqual([{ id: 1 }]);
    expect(source.error()).toBeNull();
  });

  it('hands the search text to a custom store and keeps its own filter from the store that changes it', async () => {
    const asked: LoadOptions[] = [];
    const load = async (options: LoadOptions) => {
      asked.push(structuredClone(options));
      // Writes into the nested list it was handed. The second question shows the filter unchanged,
      // because the source copies it for each load.
      (options.filter as unknown[]).push('or', ['code', 'contains', 'x']);
      return [];
    };
    const source = dataSource({ store: customStore({ load }), filter: [['active', '=', true]] });
    source.searchValue(' x ');
    await source.load();
    await source.load();
    expect(asked[1]).toEqual({ skip: 0, take: 20, filter: [['active', '=', true]], searchValue: 'x' });
  });
});

describe('data source over a list', () => {
  it('searches in any field; a hook may widen the search, but never beyond the own filter', async () => {
    const source = dataSource({ store: arrayStore(people()), searchExpr: ['name', 'code'], filter: ['id', '<', 5] });
    source.searchValue('ali reza');
    expect(ids(await source.load())).toEqual([1]);
    const words = ['ali', 'reza'].map((word) => ['name', 'contains', word]);
    const stop = source.store().beforeLoad((options) => (options.filter as unknown[]).push('or', words));
    // Alireza holds both words too, but its id 5 fails the own filter, which the store applies
    // apart from the one the hook can reach.
    expect(ids(await source.load())).toEqual([1, 2]);
    stop();
    expect(ids(await source.load())).toEqual([1]);
  });

  it('passes over no rows when some of the page before were edited and fit the filter no more', async () => {
    const rows = people();
    const source = dataSource({ store: arrayStore(rows), pageSize: 2 });
    source.narrow(['code', '<', '900']);
    for (const row of await source.load()) row.code = '900';
    source.pageIndex(1);
    // Turning the page goes on in the five rows found before, so places 2 and 3 are ids 3 and 4.
    // Loading the same page again searches anew: three rows still fit, and only id 5 lies on the
    // second page.
    expect([ids(await source.load()), source.totalCount()]).toEqual([[3, 4], 5]);
    expect([ids(await source.load()), source.totalCount()]).toEqual([[5], 3]);
  });

  it('shows at once what another store puts into the same list', async () => {
    const rows = people();
    const source = dataSource({ store: arrayStore(rows), pageSize: 10 });
    // A source follows changes to its list only once it has been loaded.
    await source.load();
    arrayStore(rows).push([
      { type: 'insert', data: { id: 9, name: 'Nima', code: '109' } },
      { type: 'remove', key: 1 },
      { type: 'update', key: 2, data: { id: 2, name: 'Reza', code: '101' } },
    ]);
    await turn();
    expect(source.items().map(({ name }) => name)).toEqual(['Reza', 'Sara', 'Mina', 'Alireza', 'Nima']);
    expect(await source.store().byKey(9)).toBe(rows.at(-1));
  });

  it('holds the rows of a paged source when all is done on the device, until it is told to forget them', async () => {
    let loads = 0;
    const load = async (options: LoadOptions) => {
      loads++;
      // The held source asks for all rows, so the page size of 2 must not reach this store.
      expect(options.take).toBeUndefined();
      return people();
    };
    const source = heldDataSource(dataSource({ store: customStore({ load }), pageSize: 2 }));
    source.sort([{ selector: 'name', desc: true }]);
    expect(ids(await source.load())).toEqual([3, 2]);
    source.pageIndex(1);
    expect([ids(await source.load()), source.totalCount(), loads]).toEqual([[4, 5], 5, 1]);
    source.forget();
    await source.load();
    expect(loads).toBe(2);
  });
});
