/*
 * Checks that lists read through SQL agree with the in-memory evaluator of filters. Both sides get
 * the same rows: they are written once to a database in memory, and the tests, which only read,
 * share it. Shared cases give the expected ids, while the broad comparison works them out with
 * `matches`.
 */
import { describe, expect, it } from 'vitest';
import { filterOperations, matches, type Filter } from '../../common/filter';
import { filterCases, filterRows, sortCases, soughtCases } from '../../common/filter-cases';
import { openBook, type BusinessInfo } from '../store/book';
import { day, flag, link, optionalNumber, text } from './fields';
import { RecordKind } from './record-kind';

const rights = { view: null, save: null, delete: null };
const group = new RecordKind('testGroup', { rights, notFound: 'Category-Not-Found', fields: { name: text(50) } });
const thing = new RecordKind('testThing', {
  rights,
  notFound: 'Product-Not-Found',
  fields: {
    name: text(50),
    code: text(10),
    amount: optionalNumber(),
    active: flag(),
    day: day(),
    category: link(group),
    phone: text(50),
  },
});

describe('lists in SQL', () => {
  const db = openBook(':memory:');
  const scope = { db, business: {} as BusinessInfo, member: null };
  for (const row of filterRows) {
    // The category goes in first, so that it is there when the row that links to it is written.
    if (row.category) group.write(db, row.category);
    thing.write(db, row);
  }

  it.each(filterCases)('find the rows of the evaluator: %s', (_, filter, ids) => {
    // Sorting by id fixes the order, since `toEqual` compares the ids place by place.
    expect(thing.all(scope, filter, [{ selector: 'id' }]).map(({ id }) => id)).toEqual(ids);
  });

  it.each(sortCases)('sort as the evaluator: %s', (_, sort, ids) => {
    expect(thing.all(scope, null, sort).map(({ id }) => id)).toEqual(ids);
  });

  it.each(soughtCases)('offer first what is nearest to "%s"', (text, ids) => {
    const sought = { text, codes: ['code'], name: 'name' };
    const { data } = thing.page(scope, { sort: [{ selector: 'id' }], sought });
    expect(data.map(({ id }) => id)).toEqual(ids);
  });

  it('answers what was written', () => {
    // `filterRows` has to stay in ascending order of id for this.
    expect(thing.all(scope, null, [{ selector: 'id' }])).toEqual(filterRows);
  });

  it('agree with the evaluator on every operation, value and kind of field, and on their opposites', () => {
    const fields = ['id', 'name', 'amount', 'active', 'day', 'category.id', 'category.name'];
    // Many values don't suit the field on purpose, such as '150' beside 150. With 7 fields, 12
    // values and the negations, each operation is tried with 168 filters.
    const values = [
      null,
      '',
      0,
      150,
      -20.5,
      '150',
      true,
      'مشتریان',
      'رضا',
      '2026-03-21T00:00:00',
      [null, 150],
      ['', null],
    ];
    // Collects the filters that differ instead of stopping at the first, so a failure shows them
    // all.
    const differing = fields.flatMap((field) =>
      filterOperations.flatMap((operation) =>
        values
          .flatMap((value): Filter[] => [
            [field, operation, value],
            ['!', [field, operation, value]],
          ])
          .filter((filter) => {
            const expected = filterRows.filter((row) => matches(row, filter)).map(({ id }) => id);
            const found = thing.all(scope, filter, [{ selector: 'id' }]).map(({ id }) => id);
            return JSON.stringify(found) !== JSON.stringify(expected);
          }),
      ),
    );
    expect(differing).toEqual([]);
  });

  it('takes a chain of thousands of ids', () => {
    // `flat` opens one level only, so the conditions stay arrays; `slice` drops the last 'or'.
    // That leaves 4000 conditions and 3999 'or'.
    const chain = Array.from({ length: 4000 }, (_, id) => [['id', '=', id], 'or'])
      .flat()
      .slice(0, -1);
    // The number changes with `filterRows`: it counts the rows with ids from 0 to 3999.
    expect(thing.all(scope, chain as never)).toHaveLength(6);
  });
});
