/*
 * Runs the shared tables through the evaluator and compares ids in order, then tries refusals,
 * joining and half-spaces on inputs of its own. Cases can share the rows because filtering and
 * sorting build new arrays.
 */
import { describe, expect, it } from 'vitest';
import { FilterError, joinFilters, matches, parseFilter, sortRows } from './filter';
import { filterCases, filterRows, sortCases, soughtCases } from './filter-cases';
import { holding, nearestFirst } from './nearness';

describe('filter', () => {
  it.each(filterCases)('finds rows: %s', (_, filter, ids) => {
    expect(filterRows.filter((row) => matches(row, filter)).map(({ id }) => id)).toEqual(ids);
  });

  it.each(soughtCases)('offers first what is nearest to "%s"', (text, ids) => {
    const found = nearestFirst(filterRows, { text, codes: ['code'], name: 'name' });
    expect(found.map(({ id }) => id)).toEqual(ids);
  });

  it.each(sortCases)('sorts rows: %s', (_, sort, ids) => {
    expect(sortRows(filterRows, sort).map(({ id }) => id)).toEqual(ids);
  });

  // The 50,000 nested lists are refused once the depth passes 30, long before the recursion could
  // exhaust the stack.
  it.each([
    ['a bare text', 'text'],
    ['an unknown operation', ['id', 'like', 3]],
    ['"not" before two', ['!', ['id', '=', 1], ['id', '=', 2]]],
    ['lists without end', JSON.parse('['.repeat(50_000) + ']'.repeat(50_000))],
  ])('refuses %s', (_, filter) => {
    expect(() => parseFilter(filter)).toThrow(FilterError);
  });

  it('joins a bare condition without breaking it', () => {
    // The `or` list must stay nested: spread out beside the first condition, it would also let the
    // inactive row 5 pass.
    const joined = joinFilters(['active', '=', true], [], [['id', '=', 1], 'or', ['id', '=', 5]]);
    expect(filterRows.filter((row) => matches(row, joined)).map(({ id }) => id)).toEqual([1]);
  });
});

it('finds a name however the half-space in it is typed', () => {
  const ways = ['علی رضا', 'علی\u200cرضا', 'علیرضا'];
  // One word misses the spelling with a real space, as folding drops only the half-space.
  expect(ways.map((typed) => ways.filter(holding(typed)).length)).toEqual([3, 3, 2]);
});
