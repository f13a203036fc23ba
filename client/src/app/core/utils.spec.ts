/*
 * Checks the grid and date helpers by their results. A stub of a grid goes through
 * Utils.getGridLoadOptions and exportFilter, and the shared matches function then picks sample
 * rows, so a filter counts as right when it finds the right rows. The header filters are read as
 * trees of nodes with Persian month names, built from one business and one financial year that the
 * tests share. The remaining tests cover categories, sizes, numbers, address ranges, runs of calls
 * and the counting of days.
 */
import '@common/localization/locale';
import { CategoryType } from '@common/enums';
import { matches } from '@common/filter';
import { exportFilter } from '@common/list-export';
import { registerTexts } from '@common/localization/texts';
import { general } from '@common/texts/general';
import type { Column, ColumnState, HeaderFilterNode } from '@kit/types';
import { lastValueFrom, map, of, throwError, timer, toArray } from 'rxjs';
import { DateHelper } from './date-helper';
import { Business } from './models/business';
import { Category } from './models/category';
import { FinancialYear } from './models/financial-year';
import { Utils } from './utils';

// The size label expected further down is worded in kilobytes and megabytes, so these texts have
// to be there before a test builds it.
beforeEach(() => registerTexts({ Between: general.Between, KB: general.KB, MB: general.MB }));
const business = new Business();
/**
 * These dates are the first and last day of the Persian year 1404, so its months begin around the
 * 21st of the Gregorian ones.
 */
const year = new FinancialYear({ startDate: '2025-03-21T00:00:00', endDate: '2026-03-20T00:00:00' });

/** A grid as far as prints and exports look at it. */
function grid(...columns: (Partial<ColumnState> & { options?: Column })[]) {
  // The column is spread last, so what a test gives wins over the defaults. The id comes from
  // dataField; a column without one would have no id to be found by.
  const named = columns.map((column) => ({ id: column.dataField!, visible: true, visibleIndex: 0, ...column }));
  return {
    state: () => ({ columns: named, pageSize: 10, pageIndex: 0 }),
    filter: () => null,
    // A column counts as filtered once it has a value or a list of values; the empty array drops
    // the others from the result.
    filteredBy: () => named.flatMap(({ id, filterValue, filterValues }) => (filterValue || filterValues ? [id] : [])),
    columnOption: (id: string, option: string) => (named.find((column) => column.id === id)?.options as any)?.[option],
  };
}

describe('what prints and exports of a grid are told', () => {
  it('is nothing where nothing is filtered or sorted', () => {
    // Without filters the column part is an empty list, while the grid's own filter is null.
    const options = Utils.getGridLoadOptions(grid({ dataField: 'name' }));
    expect(options).toEqual({ filter: [], gridFilter: null, filteredBy: [], sort: [] });
  });

  it('is the filter by which the grid finds its rows, whatever a column looks for', () => {
    const filter = Utils.createMainSearchFilter(['code', 'name'], '0001 - Shop', 'contains');
    // The very same object has to come through, hence toBe. The column itself has no filter value
    // here, so the filter can come from nowhere but the grid.
    expect(Utils.getGridLoadOptions({ ...grid({ dataField: 'name' }), filter: () => filter }).gridFilter).toBe(filter);
  });

  it('is the order of the sorted columns', () => {
    const options = Utils.getGridLoadOptions(
      grid(
        { dataField: 'name', sortIndex: 1, sortOrder: 'asc' },
        { dataField: 'date', sortIndex: 0, sortOrder: 'desc' },
      ),
    );
    // sortIndex decides the order, not the place in the grid: date has 0 and comes before name
    // with 1, though name is the first column.
    expect(options.sort).toEqual([
      { selector: 'date', desc: true },
      { selector: 'name', desc: false },
    ]);
  });

  it('seeks each word of "code - name" in both fields', () => {
    const within = (word: string) => [['code', 'contains', word], 'or', ['name', 'contains', word]];
    // The lone dash is stripped to nothing and dropped, and "(Shop)" loses its brackets. Two words
    // are left, each sought in either field and both required.
    const filter = Utils.createMainSearchFilter(['code', 'name'], '0001 - (Shop)', 'contains');
    expect(filter).toEqual([within('0001'), 'and', within('Shop')]);
  });

  const months = { dataField: 'date', options: { calculateFilterExpression: Utils.calcDateHeaderFilter('date') } };
  // The first node is the year 1404 and its items are months: 21 March to 20 April 2025, then 21
  // April to 21 May.
  const [first, second] = (Utils.createDateHeaderFilter(business, year).dataSource as HeaderFilterNode[])[0].items!;
  const marked: Column = { ...months.options, headerFilter: Utils.createDateHeaderFilter(business, year) };
  // A column with its own expression, which joins two fields by "or". The empty operation is
  // turned into null, so that createMainSearchFilter searches word by word.
  const byWords: Column = {
    calculateFilterExpression: (value, operation, target) => [
      Utils.createMainSearchFilter('name', value, operation || null, target),
      'or',
      ['code', 'contains', value],
    ],
  };
  // The dates probe the edges: the first has a time of day, the second is the last day of the
  // second Persian month, the third lies after both. The codes are texts, though one case compares
  // them with numbers.
  const rows = [
    { name: 'Nima', code: '1', date: new Date(2025, 2, 25, 14, 0) },
    { name: 'Sara', code: '2', date: new Date(2025, 4, 21) },
    { name: 'Nima', code: '3', date: new Date(2025, 6, 1) },
  ];

  // Each case has a title, the column's filter state and the codes of the rows it should find. A
  // null end leaves a range open, so [null, 1 June] takes in 25 March and 21 May. "<>" with two
  // ends means outside of them: 1 and 3 pass for 1.5 to 2.5.
  it.each<[string, Parameters<typeof grid>[0], string[]]>([
    ['a text', { dataField: 'name', filterValue: 'nim' }, ['1', '3']],
    ['a text in several fields', { dataField: 'name', filterValue: 'nim', options: byWords }, ['1', '3']],
    ['a day, whatever the time', { dataField: 'date', filterValue: new Date(2025, 2, 25, 9) }, ['1']],
    [
      'two ends',
      { dataField: 'date', filterValue: [null, new Date(2025, 5, 1)], selectedFilterOperation: 'between' },
      ['1', '2'],
    ],
    [
      'what lies outside of a range',
      { dataField: 'code', filterValue: [1.5, 2.5], selectedFilterOperation: '<>' },
      ['1', '3'],
    ],
    ['values', { dataField: 'code', filterValues: ['1', '2'], filterType: 'include' }, ['1', '2']],
    ['all but some values', { dataField: 'code', filterValues: ['1', '2'], filterType: 'exclude' }, ['3']],
    ['months', { dataField: 'date', filterValues: [first.value, second.value], options: marked }, ['1', '2']],
    [
      'all but one month',
      { dataField: 'date', filterValues: [first.value], filterType: 'exclude', options: marked },
      ['2', '3'],
    ],
  ])('finds the rows filtered by %s', (_, column, codes) => {
    // The filter takes the way of an export before it is applied, so the cases hold for its final
    // form and not just for what the grid hands over.
    const filter = exportFilter(Utils.getGridLoadOptions(grid(column)).filter);
    expect(rows.filter((row) => matches(row, filter)).map(({ code }) => code)).toEqual(codes);
  });
});

describe('date header filters', () => {
  // Turns nodes into nested lists: one with items becomes its text followed by theirs, a leaf just
  // its text.
  const texts = (nodes: HeaderFilterNode[] | undefined): unknown[] =>
    (nodes ?? []).map(({ text, items }) => (items ? [text, ...texts(items)] : text));

  it('have the months and quarters that a short year meets', () => {
    // From the first day of the sixth Persian month through the last of the seventh. These lie in
    // different quarters, the second and the third.
    const short = new FinancialYear({ startDate: '2025-08-23T00:00:00', endDate: '2025-10-22T00:00:00' });
    const nodes = Utils.createDateHeaderFilter(business, short).dataSource as HeaderFilterNode[];
    expect(texts(nodes)).toEqual([['۱۴۰۴', 'شهریور', 'مهر']]);
    // The year's node still spans all of 1404, although just two of its months are offered.
    expect(nodes[0].value).toEqual({ s: new Date(2025, 2, 21), e: new Date(2026, 2, 20) });
    expect(texts(Utils.createDateHeaderFilter3(business, short).dataSource as HeaderFilterNode[])).toEqual([
      ['۱۴۰۴', ['سه‌ماههٔ دوم', 'شهریور'], ['سه‌ماههٔ سوم', 'مهر']],
    ]);
  });

  it('reach beyond the year for what is due', () => {
    const nodes = Utils.createDueDateHeaderFilter(business, year).dataSource as HeaderFilterNode[];
    // One year before the financial year and five after it, with all twelve months in each.
    expect(nodes.map(({ text, items }) => [text, items!.length])).toEqual(
      ['۱۴۰۳', '۱۴۰۴', '۱۴۰۵', '۱۴۰۶', '۱۴۰۷', '۱۴۰۸', '۱۴۰۹'].map((text) => [text, 12]),
    );
  });

  it('span the given dates and leave out those that stand for none', () => {
    // 20 March 2025 is the last day of 1403 and 22 March the second of 1404, so two days apart
    // give two years. The year 1000 must not stretch the span.
    const dates = [new Date(2025, 2, 22), new Date(1000, 0, 1), new Date(2025, 2, 20)];
    expect(texts(Utils.createDateHeaderFilter2(business, dates).dataSource as HeaderFilterNode[])).toEqual([
      ['۱۴۰۳', 'اسفند'],
      ['۱۴۰۴', 'فروردین'],
    ]);
    expect(Utils.createDateHeaderFilter2(business, [new Date(1900, 5, 1)]).dataSource).toEqual([]);
  });
});

it('filters by a category and all below it, in whatever order they come', async () => {
  // The list below names children before their parents: 3 is under 2, 2 under 1, while 1 and 4 are
  // at the top. A tree built in one pass that expects parents first would lose some.
  const category = (id: number, parentId: number) => new Category({ id, parentId, name: `C${id}` });
  let calls = 0;
  const service = { list: () => (calls++, of([category(3, 2), category(2, 1), category(1, 0), category(4, 0)])) };
  const { headerFilter, calcFilterExpression } = Utils.categoryHeaderFilter(
    [CategoryType.Contact],
    'category.id',
    service,
    business,
    year,
  );
  const source = headerFilter.dataSource as { load(): Promise<HeaderFilterNode[]> };
  expect((await source.load()).map(({ value }) => value)).toEqual([1, 4]);
  await source.load();
  // The second load is answered from the first one's result.
  expect(calls).toBe(1);

  const options = { headerFilter, calculateFilterExpression: calcFilterExpression };
  const column = { dataField: 'category.id', filterValues: [2, 4], filterType: 'include' as const, options };
  // Choosing 2 brings in 3 from below it, but not its parent 1; 4 has nothing below and stays
  // alone.
  expect(Utils.getGridLoadOptions(grid(column)).filter).toEqual([
    { field: 'category.id', operation: 'include', value: [2, 3, 4] },
  ]);
  const filter = calcFilterExpression(2, '=', 'headerFilter') as any;
  expect([1, 2, 3].map((id) => matches({ category: { id } }, filter))).toEqual([false, true, true]);
});

it('offers sizes without gaps', () => {
  const nodes = Utils.createSizeHeaderFilter().dataSource as HeaderFilterNode[];
  // Each range ends one byte before the next begins, as in 102399 and 102400, so no size falls
  // between two or into both.
  expect(nodes.map(({ value }) => value)).toEqual([
    { s: 0, e: 102399 },
    { s: 102400, e: 511999 },
    { s: 512000, e: 1048575 },
    { s: 1048576, e: 5242879 },
    { s: 5242880, e: 1048576000 },
  ]);
  // The label rounds the end: 1048575 bytes are shown as 1 megabyte.
  expect(nodes[2].text).toBe('۵۰۰ کیلوبایت تا ۱ مگابایت');
});

// NaN is of type number and still has to give the default, as do empty input and a text that is a
// number just at its start.
it.each([
  ['۱٬۲۰۰٫۵', 1200.5],
  [7, 7],
  ['', -1],
  [null, -1],
  [NaN, -1],
  ['12a', -1],
])('reads the number in %j', (value, number) => expect(Utils.toNumber(value, -1)).toBe(number));

it('reads the two ends of a date range in an address', () => {
  const otherwise = new Date(0);
  expect(Utils.parseEndDateRange('1742502600000-1774038600000', otherwise).getTime()).toBe(1774038600000);
  // toBe asks for the given default itself, not for an equal date. Nothing, a single number and
  // letters all fail the pattern of two numbers.
  for (const range of [null, '30', 'a-b']) expect(Utils.parseStartDateRange(range, otherwise)).toBe(otherwise);
});

describe('a run of calls', () => {
  let steps: string[] = [];
  // The start is noted at once and the end a millisecond later, so the order of the steps shows
  // which calls overlap.
  const call = (item: number) => {
    steps.push(`start ${item}`);
    return timer(1).pipe(map(() => (steps.push(`end ${item}`), item)));
  };
  beforeEach(() => (steps = []));

  it('goes batch by batch', async () => {
    // With batches of two, 3 has to wait until both 1 and 2 have ended.
    await lastValueFrom(Utils.runAsync(call, [1, 2, 3], 2));
    expect(steps).toEqual(['start 1', 'start 2', 'end 1', 'end 2', 'start 3', 'end 3']);
  });

  it('ends where a call gives nothing, and with a failure', async () => {
    const stopped = Utils.runAsync((n: number) => (n === 2 ? null : call(n)), [1, 2, 3]);
    expect(await lastValueFrom(stopped.pipe(toArray()))).toEqual([1]);
    const failed = Utils.runAsync((n: number) => (n === 2 ? throwError(() => 'lost') : call(n)), [1, 2, 3]);
    await expect(lastValueFrom(failed)).rejects.toBe('lost');
    // Both runs leave the same trace: item 1 is called and ends, item 2 stops the run, and item 3
    // is not begun.
    expect(steps).toEqual(['start 1', 'end 1', 'start 1', 'end 1']);
  });
});

it('counts days without their times', () => {
  // Twelve hours apart, yet on neighbouring days: the difference is 1, where dividing the hours
  // would give a half.
  const [morning, eveningBefore] = [new Date(2025, 2, 22, 8), new Date(2025, 2, 21, 20)];
  expect(DateHelper.daysDifference(morning, eveningBefore)).toBe(1);
  expect(DateHelper.compare(eveningBefore, morning)).toBe(-1);
  expect(DateHelper.compare(morning, new Date(2025, 2, 22))).toBe(0);
});
