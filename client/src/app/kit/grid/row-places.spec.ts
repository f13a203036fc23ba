/*
 * Tests how `rowPlaces` deals out columns. The table of cases writes the outcome as one string, in
 * the order title | figure / second | notes | more | commands, so that a case shows the whole row
 * at a glance. The test after it covers bands, which that string leaves out.
 */
import { madeText } from '@common/localization/message';
import type { Column } from '../types';
import { GridColumn } from './grid-column';
import { rowPlaces } from './row-places';

/**
 * The format tells the kinds of numbers apart: an object makes an amount, a string that starts
 * with `#,##0` a quantity.
 */
const money = { dataType: 'number', format: { type: 'currency' } } as const;
const count = { dataType: 'number', format: '#,##0.##' } as const;
/**
 * The width matters: it makes `code` yield the title to a text without one.
 */
const code: Column = { dataField: 'code', width: 84 };
const name: Column = { dataField: 'name' };
const date: Column = { dataField: 'date', dataType: 'date' };
/**
 * Written without groups, so it is placed as a note and not as a quantity.
 */
const number: Column = { dataField: 'number', dataType: 'number', format: '#' };
const paid: Column = { dataField: 'paid', dataType: 'boolean' };
const amount = (dataField: string, more: Column = {}): Column => ({ dataField, ...money, ...more });
const quantity = (dataField: string, more: Column = {}): Column => ({ dataField, ...count, ...more });
/**
 * Has neither a field nor a calculated value, which makes it a command.
 */
const details: Column = { name: 'details', cellTemplate: 'details' };
const side = [amount('debit', { place: 'figure' }), amount('credit', { place: 'figure' })];
/**
 * `balanceSide` attaches to the column just before it, so these two must stay in this order.
 */
const balance = [amount('balance', { place: 'second' }), { dataField: 'balanceSide', place: 'behind' } as Column];

// In the case of the last total, the amounts are price, worth and cost. Worth becomes the figure
// because it has a total, though cost stands after it; among the quantities left beats least in
// the same way. Numbers of these kinds are never notes, so the others end in `more`, in their own
// order.
it.each<[string, Column[], totals: string[], expected: string]>([
  ['a name leads, not the code before it', [code, name, date], [], 'name | – | code date | –'],
  ['without a free column the widest text leads', [code, { ...name, width: 90 }], [], 'name | – | code | –'],
  [
    'the last total counts more than what stands behind it',
    [name, quantity('opening'), quantity('left'), amount('price'), amount('worth'), amount('cost'), quantity('least')],
    ['left', 'worth'],
    'name | worth / left | – | opening price cost least',
  ],
  ['a list of quantities has one for its figure', [number, name, quantity('count')], [], 'name | count | number | –'],
  [
    'the page may say otherwise',
    [
      { ...name, place: 'more' },
      { ...code, place: 'title' },
      date,
      amount('tax', { place: 'second' }),
      amount('sum'),
      paid,
    ],
    ['tax'],
    'code | sum / tax | date | paid name',
  ],
  [
    'debit and credit stand together, the side with its balance',
    [date, number, name, ...side, ...balance, details],
    ['debit', 'credit'],
    'name | debit credit / balance+balanceSide | date number | – | details',
  ],
])('%s', (_, columns, totals, expected) => {
  const all = columns.map((column) => new GridColumn(column.name ?? column.dataField!, column));
  const places = rowPlaces(all, ({ id }) => totals.includes(id));
  // A column behind another is joined to it by a plus; an empty place is a dash.
  const ids = (placed: GridColumn[]) =>
    placed.map((column) => [column.id, places.behind.get(column)?.id].filter(Boolean).join('+')).join(' ') || '–';
  const second = places.second.length ? ` / ${ids(places.second)}` : '';
  const commands = places.commands.length ? ` | ${ids(places.commands)}` : '';
  const text = `${ids(places.title)} | ${ids(places.figure)}${second} | ${ids(places.notes)} | ${ids(places.more)}`;
  expect(text + commands).toBe(expected);
});

// Bands are taken before marks are looked at, so `place: 'figure'` on these columns has no say
// here.
it('shows the last band as the figure and each other one as a line', () => {
  // The band goes into the id, since both pairs are made from the same two columns.
  const pair = (band: string) =>
    side.map((column) => new GridColumn(`${band} ${column.dataField}`, column, 'data', madeText(band)));
  const places = rowPlaces([new GridColumn('name', name), ...pair('turnover'), ...pair('balance')], () => true);
  expect(places.figure.map(({ id }) => id)).toEqual(['balance debit', 'balance credit']);
  expect(places.bands.map(({ name, columns }) => [name, columns.length])).toEqual([['turnover', 2]]);
});
