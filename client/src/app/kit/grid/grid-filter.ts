import type { Filter, FilterCondition, FilterOperation } from '@common/filter';
import { anyFilter, isCondition, joinFilters } from '@common/filter';
import { translator } from '@common/localization/translator';
import { UnreadDay } from '../editors/unread-day';
import type { FilterTarget } from '../types';
import type { GridColumn } from './grid-column';

/** The settings of the user in one column's filter cell and header filter. */
export interface ColumnFilter {
  value?: unknown;
  operation?: FilterOperation;
  /** The values that are chosen in the header filter, and their names there. */
  values?: unknown[];
  names?: string[];
  type?: 'include' | 'exclude';
}

/** The sign and the name of each operation. */
export const operations: Record<FilterOperation, [sign: string, name: MessageKey]> = {
  '=': ['=', 'Operation-Equals'],
  '<>': ['≠', 'Operation-Not-Equal'],
  '<': ['<', 'Operation-Less'],
  '<=': ['≤', 'Operation-Less-Equal'],
  '>': ['>', 'Operation-Greater'],
  '>=': ['≥', 'Operation-Greater-Equal'],
  between: ['↔', 'Operation-Between'],
  contains: ['', 'Contains'],
  notcontains: ['≠…', 'Operation-Not-Contains'],
  startswith: ['a…', 'Operation-Starts-With'],
  endswith: ['…a', 'Operation-Ends-With'],
};

const textOperations: FilterOperation[] = ['contains', 'notcontains', 'startswith', 'endswith', '=', '<>'];
const orderOperations: FilterOperation[] = ['=', '<>', '<', '>', '<=', '>=', 'between'];

/** The operations that a column's filter cell offers, the usual one first. */
export function operationsOf({ type, options }: GridColumn): FilterOperation[] {
  if (options.filterOperations) return options.filterOperations;
  if (options.lookup || type === 'boolean') return ['=', '<>'];
  return type === 'string' ? textOperations : orderOperations;
}

/** How far the value of a cell may lie from the figure that its format shows: 0.0833 stands for a twelfth, too. */
function roundingOf({ options: { format, calculateFilterExpression } }: GridColumn): number {
  const decimals = typeof format === 'string' && !calculateFilterExpression && /\.(#+)$/.exec(format)?.[1].length;
  return decimals ? 0.5 / 10 ** decimals : 0;
}

/**
 * What a filter cell searches for: a text without the blank after its last word, a figure by what the column's cells show.
 * A range with "not equal" stands for all that lies outside.
 */
export function searched(column: GridColumn, { value: held, operation = operationsOf(column)[0] }: ColumnFilter) {
  const value = readable(held);
  if (typeof value === 'string') return { value: value.trim(), operation };
  const rounding = roundingOf(column);
  const [from, to] = [value].flat().length === 2 ? (value as unknown[]) : [value, value];
  if (!rounding || ![from, to].some((end) => typeof end === 'number')) return { value, operation };
  const [least, most] = [shifted(from, -rounding), shifted(to, rounding)];
  if (operation === '>=' || operation === '<') return { value: least, operation };
  if (operation === '<=' || operation === '>') return { value: most, operation };
  return { value: [least, most], operation: operation === '=' ? ('between' as const) : operation };
}

/** Whether a day in a column's filter can't be read. */
export const isUnread = (filter?: ColumnFilter) => [filter?.value].flat().some((part) => part instanceof UnreadDay);

/** A cell's value without a day that can't be read: that waits in the cell until somebody mends it. */
const readable = (value: unknown): unknown =>
  Array.isArray(value) ? value.map(readable) : value instanceof UnreadDay ? null : value;

const shifted = (end: unknown, by: number) => (typeof end === 'number' ? end + by : end);

const isSet = (value: unknown) =>
  value !== undefined && value !== null && value !== '' && !(Array.isArray(value) && !value.some(isSet));

/** Whether a column's filter keeps any row back. */
export const isActive = (filter?: ColumnFilter) => isSet(readable(filter?.value)) || !!filter?.values?.length;

/** The value of a filter cell, or both ends of its range, as the column's cells would show it. */
export function valueInWords(column: GridColumn, value: unknown): string {
  const parts = [value].flat().map((part) => column.inWords(part));
  return parts.some(Boolean) ? parts.join(' – ') : '';
}

/** What a column's filter says to somebody who doesn't see the grid: "Amount (greater than): 100". */
export function filterInWords(column: GridColumn, filter: ColumnFilter): string[] {
  const { operation = operationsOf(column)[0], values = [], type } = filter;
  const names = filter.names ?? values.map((value) => column.inWords(value));
  const of = (how: MessageKey | null, what: string) =>
    what && `${column.fullCaption}${how ? ` (${translator().translate(how)})` : ''}: ${what}`;
  const plain = ['=', 'contains', 'between'].includes(operation);
  return [
    of(plain ? null : operations[operation][1], valueInWords(column, readable(filter.value))),
    of(type === 'exclude' ? 'Except' : null, names.join(' / ')),
  ].filter(Boolean);
}

/** The filter of the whole grid; null when all rows pass. */
export function gridFilter(columns: GridColumn[], filters: Partial<Record<string, ColumnFilter>>): Filter | null {
  return joinFilters(
    ...columns.flatMap((column) => {
      const filter = filters[column.id];
      return filter ? [rowCondition(column, filter), headerCondition(column, filter)] : [];
    }),
  );
}

function rowCondition(column: GridColumn, filter: ColumnFilter): Filter | null {
  const { value, operation } = searched(column, filter);
  if (!isSet(value)) return null;
  const own = ownCondition(column, value, operation, 'filterRow');
  if (own !== undefined) return own;
  const field = column.options.dataField;
  if (!field) return null;
  if (!Array.isArray(value)) return [field, operation, value];
  const [from, to] = value;
  const ends: FilterCondition[] = [];
  if (isSet(from)) ends.push([field, '>=', from]);
  if (isSet(to)) ends.push([field, '<=', to]);
  const within = joinFilters(...ends);
  return within && operation === '<>' ? ['!', within] : within;
}

function headerCondition(column: GridColumn, { values, type }: ColumnFilter): Filter | null {
  if (!values?.length) return null;
  const { dataField } = column.options;
  const plain = (value: unknown): Filter | null => (dataField ? [dataField, '=', value] : null);
  const parts = values
    .map((value) => {
      const own = ownCondition(column, value, '=', 'headerFilter');
      return own === undefined ? plain(value) : own;
    })
    .filter((part) => part !== null);
  const any = anyFilter(parts);
  return any && type === 'exclude' ? ['!', any] : any;
}

/** The condition that the column's own function makes of the value; undefined when it leaves that to the grid. */
function ownCondition(column: GridColumn, value: unknown, operation: FilterOperation, target: FilterTarget) {
  const result = column.options.calculateFilterExpression?.(value, operation, target);
  if (result === undefined) return undefined;
  return isCondition(result) || (Array.isArray(result) && result.length) ? (result as Filter) : null;
}
