/*
 * Checks how the settings of a column's filter become conditions for a search and words for a
 * reader. The table of cases sends one column and one filter at a time through gridFilter, and the
 * small functions above it play the columns' own calculateFilterExpression. Further tests cover
 * filterInWords, the joining of several columns, and the state that GridFilters hands out. The
 * filters are plain data keyed by column id, so no grid is drawn.
 */
import '@common/localization/locale';
import type { Filter } from '@common/filter';
import { registerTexts } from '@common/localization/texts';
import { kit } from '@common/texts/kit';
import type { Column, FilterExpression } from '../types';
import { UnreadDay } from '../editors/unread-day';
import { GridColumn } from './grid-column';
import { type ColumnFilter, filterInWords, gridFilter } from './grid-filter';
import { GridFilters } from './grid-filters';

/**
 * Answers for the filter row alone. The operation comes in already settled: a text column without
 * a chosen one gets "contains", so "a" searches name and code with that.
 */
const nameOrCode: FilterExpression = (value, operation, target) =>
  target === 'filterRow' ? [['name', operation, value], 'or', ['code', operation, value]] : undefined;
/**
 * Answers for the header filter alone: 3 becomes category 3 or 30. For the filter row it gives
 * undefined, and the grid then builds its plain condition from the field.
 */
const subtree: FilterExpression = (value, _, target) =>
  target === 'headerFilter' ? [['category', '=', value], 'or', ['category', '=', value * 10]] : undefined;
/**
 * Null is an answer, unlike undefined: the column adds no condition, and the grid doesn't fall
 * back to its own.
 */
const nothing: FilterExpression = () => null;

const today = new Date(2026, 0, 1);
/**
 * The format "#,##0.####" shows up to four decimals, so a cell may lie 0.5 / 10^4 = 0.00005 from
 * its figure, and 0.5 covers 0.49995 to 0.50005. ">=" and "<" take the lower bound, "<=" and ">"
 * the upper. Without such a format the value stays exact. Zero and false count as set values,
 * while a null end of a range adds no condition.
 */
const cases: [title: string, column: Column, filter: ColumnFilter, expected: Filter | null][] = [
  ['text: contained, without outer blanks', { dataField: 'name' }, { value: ' ali ' }, ['name', 'contains', 'ali']],
  ['number: equal', { dataField: 'sum', dataType: 'number' }, { value: 0 }, ['sum', '=', 0]],
  ...(
    [
      ['=', 0.5, [['sum', '>=', 0.49995], 'and', ['sum', '<=', 0.50005]]],
      ['<>', 0.5, ['!', [['sum', '>=', 0.49995], 'and', ['sum', '<=', 0.50005]]]],
      ['>=', 0.5, ['sum', '>=', 0.49995]],
      ['>', 0.5, ['sum', '>', 0.50005]],
      ['<=', 0.5, ['sum', '<=', 0.50005]],
      ['<', 0.5, ['sum', '<', 0.49995]],
      ['between', [0.5, null], ['sum', '>=', 0.49995]],
    ] as const
  ).map(([operation, value, expected]): (typeof cases)[number] => [
    `a quantity as it is shown: ${operation}`,
    { dataField: 'sum', dataType: 'number', format: '#,##0.####' },
    { value, operation },
    expected as unknown as Filter,
  ]),
  ['no as a value', { dataField: 'paid', dataType: 'boolean' }, { value: false }, ['paid', '=', false]],
  ['the chosen operation', { dataField: 'sum' }, { value: 5, operation: '>=' }, ['sum', '>=', 5]],
  [
    'a range as two conditions',
    { dataField: 'sum' },
    { value: [1, 9], operation: 'between' },
    [['sum', '>=', 1], 'and', ['sum', '<=', 9]],
  ],
  ['a range open at its end', { dataField: 'sum' }, { value: [1, null], operation: 'between' }, ['sum', '>=', 1]],
  ['an emptied range', { dataField: 'sum' }, { value: [null, null], operation: 'between' }, null],
  [
    'a range whose end can’t be read',
    { dataField: 'date', dataType: 'date' },
    { value: [today, new UnreadDay('2026-1')], operation: 'between' },
    ['date', '>=', today],
  ],
  [
    'the column’s own function',
    { dataField: 'name', calculateFilterExpression: nameOrCode },
    { value: 'a' },
    [['name', 'contains', 'a'], 'or', ['code', 'contains', 'a']],
  ],
  [
    '… which leaves it to the grid',
    { dataField: 'a', calculateFilterExpression: subtree },
    { value: 1, operation: '=' },
    ['a', '=', 1],
  ],
  ['… which wants no condition', { dataField: 'a', calculateFilterExpression: nothing }, { value: 1 }, null],
  ['one value of the header filter', { dataField: 'a' }, { values: [null] }, ['a', '=', null]],
  [
    'all but some values',
    { dataField: 'a' },
    { values: [1, 2], type: 'exclude' },
    ['!', [['a', '=', 1], 'or', ['a', '=', 2]]],
  ],
  [
    'a tree’s value with what lies below it',
    { dataField: 'category', calculateFilterExpression: subtree },
    { values: [3] },
    [['category', '=', 3], 'or', ['category', '=', 30]],
  ],
];

describe('filter of a grid', () => {
  // filterInWords translates the names of operations, so the texts have to be registered before it
  // runs.
  beforeEach(() => registerTexts(kit));

  it.each(cases)('%s', (_, options, filter, expected) => {
    // The id "x" must be the key of the filter too, for gridFilter looks filters up by column id.
    expect(gridFilter([new GridColumn('x', options)], { x: filter })).toEqual(expected);
  });

  // "contains", "=" and "between" go unnamed, other operations stand in brackets. Given names
  // replace the raw values, so 4 reads "Melli". An operation without a value says nothing.
  it.each<[Column, ColumnFilter, string[]]>([
    [{ dataField: 'a', caption: 'Note' }, { value: 'Ali' }, ['Note: Ali']],
    [{ dataField: 'a', caption: 'Debit', dataType: 'number' }, { value: 5, operation: '>' }, ['Debit (بزرگ‌تر): ۵']],
    [
      { dataField: 'a', caption: 'Debit', dataType: 'number' },
      { value: [1, 9], operation: 'between' },
      ['Debit: ۱ – ۹'],
    ],
    [{ dataField: 'a', caption: 'Bank' }, { values: [4], names: ['Melli'], type: 'exclude' }, ['Bank (به‌جز): Melli']],
    [{ dataField: 'a', caption: 'Bank' }, { operation: '<>' }, []],
  ])('%j under %j reads %j', (options, filter, words) => {
    expect(filterInWords(new GridColumn('x', options), filter)).toEqual(words);
  });

  it('joins the columns by "and"', () => {
    const columns = ['a', 'b'].map((dataField) => new GridColumn(dataField, { dataField }));
    const filters = { a: { value: 'x' }, b: { values: [1, 2] } };
    // The values of one column stay together as a single part of the "and"; flattened, the "or"
    // would let rows past the other column's filter.
    const either = [['b', '=', 1], 'or', ['b', '=', 2]];
    expect(gridFilter(columns, filters)).toEqual([['a', 'contains', 'x'], 'and', either]);
  });

  it('tells prints and exports what the list itself searches for', () => {
    const name = new GridColumn('name', { dataField: 'name' });
    const sum = new GridColumn('sum', { dataField: 'sum', dataType: 'number', format: '#,##0.####' });
    const filters = new GridFilters(
      () => [name, sum],
      () => {},
    );
    // Neither filter names an operation, so each gets the first that its column offers: "contains"
    // for the text, "=" for the number. With rounding, that "=" turns into "between".
    filters.set(name, { value: 'ali ' });
    filters.set(sum, { value: 0.5 });
    expect([name, sum].map((column) => filters.stateOf(column))).toEqual([
      { filterValue: 'ali', selectedFilterOperation: 'contains' },
      { filterValue: [0.49995, 0.50005], selectedFilterOperation: 'between' },
    ]);
  });
});
