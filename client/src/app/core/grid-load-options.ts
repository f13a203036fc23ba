/*
 * Turns the state of a grid's columns into the conditions and the sort order that prints and
 * exports take. Every column gives the conditions of its header filter first, then those of its
 * filter row, and all of them end up in one flat list. Both helpers read from the state what was
 * chosen, and ask the column's options what the choice means.
 */
import { isCondition } from '@common/filter';
import type { ExportCondition, ExportOptions } from '@common/list-export';
import type { Column, ColumnState, FilterExpression, GridApi } from '@kit/types';
import { DateHelper } from './date-helper';

type Told = Pick<GridApi, 'state' | 'columnOption' | 'filter' | 'filteredBy'>;

/** The grid's filters and order, as prints and exports are told of them. */
export function getGridLoadOptions(grid: Told): ExportOptions {
  const { columns } = grid.state();
  // Index 0 is the first sort column, hence the test against undefined. The filter gives a new
  // array, so sorting it below leaves the grid's own columns in place.
  const sorted = columns.filter((state) => state.sortIndex !== undefined && state.dataField);
  return {
    filter: columns.flatMap((state) => {
      const option = (name: keyof Column) => grid.columnOption(state.id, name);
      return [...headerConditions(state, option), ...rowConditions(state, option)];
    }),
    gridFilter: grid.filter(),
    filteredBy: grid.filteredBy(),
    sort: sorted
      .sort((a, b) => a.sortIndex! - b.sortIndex!)
      .map(({ dataField, sortOrder }) => ({ selector: dataField!, desc: sortOrder === 'desc' })),
  };
}

type Option = (name: keyof Column) => any;

function headerConditions({ dataField, filterValues, filterType }: ColumnState, option: Option): ExportCondition[] {
  const expression: FilterExpression | undefined = option('calculateFilterExpression');
  if (!filterValues) return [];
  // Without a groupInterval the entries are plain values and the whole list is one condition:
  // ['a', 'b'] on field x gives value ['a', 'b'] with '=', unless a filterType is set.
  if (!filterValues.length || !expression || !option('headerFilter')?.groupInterval) {
    return [{ field: dataField ?? '', operation: filterType ?? '=', value: filterValues }];
  }
  const merged: ExportCondition[] = [];
  for (const value of filterValues) {
    const result = expression(value, '', 'customLoadOptions') as any;
    const condition: ExportCondition = result.ids
      ? { field: result.col, operation: 'include', value: [...result.ids] }
      : result;
    // The first condition takes in the rest: ids [1, 2] and then [5] become a single 'include' of
    // [1, 2, 5], and two ranges become one 'between' with two entries in ValueArray.
    if (!merged.length) merged.push(condition);
    else if (condition.ValueArray) merged[0].ValueArray!.push(...condition.ValueArray);
    else (merged[0].value as unknown[]).push(...(condition.value as unknown[]));
  }
  if (filterType === 'exclude') merged[0].operation = 'exclude';
  return merged;
}

function rowConditions(state: ColumnState, option: Option): ExportCondition[] {
  const { dataField: field = '', filterValue: value, selectedFilterOperation: operation = '' } = state;
  // Only these three mean "no filter"; 0 and false are values to search for.
  if (value === undefined || value === null || value === '') return [];
  if (value instanceof Date) return [{ field, operation, value: DateHelper.cutDate(value) }];
  if (operation === 'between') return [{ field, operation, value }];
  // Must come after 'between', whose value may be an array too. Under another operation the pair
  // is a range to leave out: [5, 9] gives { s: 5, e: 9 }.
  if (Array.isArray(value)) return [{ field, operation: 'exclude', ValueArray: [{ s: value[0], e: value[1] }] }];
  const result = option('calculateFilterExpression')?.(value, operation, '');
  // A column that searches several fields names the one that prints and exports search.
  if (result?.custom) return result.filter;
  if (isCondition(result)) return [{ field: result[0], operation: operation || result[1], value: result[2] }];
  return [{ field, operation, value }];
}
