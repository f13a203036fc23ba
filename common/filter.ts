import { fold, foldToSeek, wordsOf } from './fold';
import { comparedIn } from './phone';
import { dayOf } from './wire-date';

export type FilterOperation =
  '=' | '<>' | '<' | '<=' | '>' | '>=' | 'contains' | 'notcontains' | 'startswith' | 'endswith' | 'between';

/** One condition: field (dotted for a linked record's), operation, value. */
export type FilterCondition = [field: string, operation: FilterOperation, value: unknown];
/** Conditions joined by "and" and "or"; side by side they are joined by "and". An empty list lets all rows pass. */
export type Filter = FilterCondition | ['!', Filter] | (Filter | 'and' | 'or')[];

export interface SortItem {
  selector: string;
  desc?: boolean;
}

/** What a list is asked for: the body of every paged "list" call and the argument of every store's load. */
export interface LoadOptions {
  skip?: number;
  take?: number;
  requireTotalCount?: boolean;
  sort?: SortItem[] | null;
  filter?: Filter | null;
  searchValue?: string;
  /** What a search means first: the rows nearest to it come first, and only among them the sort counts. */
  sought?: Sought | null;
  /** What the user has filtered by, in the words of the screen. Prints name it. */
  filteredBy?: string[];
}

/** A text that somebody types to find one record. */
export interface Sought {
  text: string;
  /** The fields that name a record by a code, the surest first. One may hold several codes, parted by ";". */
  codes: string[];
  /** The field with the record's name. */
  name?: string | null;
}

/** A page of rows, as every paged "list" call answers it. */
export interface Page<T> {
  data: T[];
  totalCount?: number;
  /** What the rows of all pages come to, in the fields of a row, where the server adds them up. */
  sums?: object;
}

/** The filter as a tree, the one form that the evaluator and the server's SQL work from. */
export type FilterNode =
  | { kind: 'and' | 'or'; nodes: FilterNode[] }
  | { kind: 'not'; node: FilterNode }
  | { kind: 'condition'; field: string; operation: FilterOperation; value: unknown };

export const filterOperations: readonly FilterOperation[] = [
  '=',
  '<>',
  '<',
  '<=',
  '>',
  '>=',
  'contains',
  'notcontains',
  'startswith',
  'endswith',
  'between',
];

/** Raised for a filter that does not follow the grammar. */
export class FilterError extends Error {}

export function isCondition(filter: unknown): filter is FilterCondition {
  return (
    Array.isArray(filter) &&
    filter.length === 3 &&
    typeof filter[0] === 'string' &&
    filterOperations.includes(filter[1] as FilterOperation)
  );
}

/** Deeper than any screen nests; without a bound, a request could exhaust the server's stack. */
const maxDepth = 30;

/** Reads a filter into its tree; null when it lets every row pass. "and" binds tighter than "or". */
export function parseFilter(filter: unknown, depth = 0): FilterNode | null {
  if (filter === null || filter === undefined) return null;
  if (depth > maxDepth) throw new FilterError('The filter is too deep');
  if (!Array.isArray(filter)) throw new FilterError('A filter must be a list');
  if (filter.length === 0) return null;
  if (isCondition(filter)) {
    if (![filter[2]].flat().every(isPlain)) throw new FilterError('A value must be a text, number, flag or date');
    const [field, operation, value] = filter;
    return { kind: 'condition', field, operation, value: valueIn(field, value) };
  }
  if (filter[0] === '!') {
    if (filter.length !== 2) throw new FilterError('"!" takes one filter');
    const node = parseFilter(filter[1], depth + 1);
    return node && { kind: 'not', node };
  }

  const alternatives: FilterNode[][] = [[]];
  for (const part of filter) {
    if (part === 'or') {
      alternatives.push([]);
    } else if (part !== 'and') {
      const node = parseFilter(part, depth + 1);
      if (node) alternatives.at(-1)!.push(node);
    }
  }
  return join(
    'or',
    alternatives.map((nodes) => join('and', nodes)).filter((node) => node !== null),
  );
}

const valueIn = (field: string, value: unknown) => (typeof value === 'string' ? comparedIn(field, value) : value);

const isPlain = (value: unknown) => typeof value !== 'object' || value === null || value instanceof Date;

function join(kind: 'and' | 'or', nodes: FilterNode[]): FilterNode | null {
  return nodes.length > 1 ? { kind, nodes } : (nodes[0] ?? null);
}

/** Joins filters by "and"; empty ones are left out, a bare condition stays one. */
export function joinFilters(...filters: (Filter | null | undefined)[]): Filter | null {
  const used = filters.filter((filter): filter is Filter => !!filter && filter.length > 0);
  if (used.length < 2) return used[0] ?? null;
  return used.flatMap((filter, place) => (place === 0 ? [filter] : ['and' as const, filter]));
}

/** Joins filters by "or"; null, which lets every row pass, for none. */
export function anyFilter(filters: Filter[]): Filter | null {
  if (filters.length < 2) return filters[0] ?? null;
  return filters.flatMap((filter, place) => (place === 0 ? [filter] : ['or' as const, filter]));
}

/** One condition on what stands in any of several fields; what is excluded must be in none of them. */
export function anyField(fields: string[], operation: FilterOperation, value: unknown): Filter {
  const conditions = fields.map((field): Filter => [field, operation, value]);
  return (operation === 'notcontains' || operation === '<>' ? joinFilters(...conditions) : anyFilter(conditions))!;
}

/** The same filter with other names for its fields. What is no filter stays as it is, for `parseFilter` to refuse. */
export function renameFields(filter: Filter, rename: (field: string) => string, depth = 0): Filter {
  if (isCondition(filter)) return [rename(filter[0]), filter[1], filter[2]];
  if (depth > maxDepth) return filter;
  return filter.map((part) => (Array.isArray(part) ? renameFields(part, rename, depth + 1) : part)) as Filter;
}

/** Reads "category.name" of a row; field names are matched exactly first, then without regard to case. */
export function fieldValue(row: unknown, path: string): unknown {
  let value = row;
  for (const name of path.split('.')) {
    if (value === null || value === undefined) return undefined;
    const record = value as Record<string, unknown>;
    const key = name in Object(value) ? name : Object.keys(record).find((k) => k.toLowerCase() === name.toLowerCase());
    value = key === undefined ? undefined : record[key];
  }
  return value;
}

/** Whether a row passes a filter; the same rows as the server's SQL finds. */
export function matches(row: unknown, filter: Filter | null | undefined): boolean {
  const node = parseFilter(filter);
  return !node || test(row, node);
}

/** The test of a filter, read once and used for many rows. */
export function filterTest(filter: Filter | null | undefined): (row: unknown) => boolean {
  const node = parseFilter(filter);
  return node ? (row) => test(row, node) : () => true;
}

function test(row: unknown, node: FilterNode): boolean {
  switch (node.kind) {
    case 'and':
      return node.nodes.every((part) => test(row, part));
    case 'or':
      return node.nodes.some((part) => test(row, part));
    case 'not':
      return !test(row, node.node);
    case 'condition':
      return testValue(valueIn(node.field, fieldValue(row, node.field)), node.operation, node.value);
  }
}

function testValue(value: unknown, operation: FilterOperation, target: unknown): boolean {
  switch (operation) {
    case 'contains':
      return holds(value, target);
    case 'notcontains':
      return !holds(value, target);
    case 'startswith':
      return searchText(value).startsWith(searchText(target));
    case 'endswith':
      return searchText(value).endsWith(searchText(target));
    case 'between': {
      const [from, to] = Array.isArray(target) ? target : [null, null];
      return (isEmpty(from) || order(value, from) >= 0) && (isEmpty(to) || order(value, to) <= 0);
    }
    case '=':
      return equal(value, target);
    case '<>':
      return !equal(value, target);
    case '<':
      return order(value, target) < 0;
    case '<=':
      return order(value, target) <= 0;
    case '>':
      return order(value, target) > 0;
    case '>=':
      return order(value, target) >= 0;
  }
}

const isEmpty = (value: unknown) => value === null || value === undefined;

function searchText(value: unknown): string {
  return isEmpty(value) ? '' : foldToSeek(String(comparable(value)));
}

/**
 * The figure that a word is, as numbers are compared, also where it is written, or half written, as the screens write it; else
 * nothing.
 */
export function figureIn(word: string): string {
  const [, whole, fraction = ''] = /^(\d+|\d{1,3}(?:[,٬،]\d{3})*[,٬،]\d{0,3})([.٫]\d*)?$/.exec(word) ?? [];
  return whole ? whole.replace(/\D/g, '') + fraction.replace('٫', '.').replace(/\.?0*$/, '') : '';
}

/** The words of a part that is sought in texts or in numbers, as they are compared. */
export function soughtPart(value: unknown, inNumbers = false): string[] {
  const words = isEmpty(value) ? [''] : wordsOf(String(comparable(value))).map(foldToSeek);
  return inNumbers ? words.map((word) => figureIn(word) || word) : words;
}

/** Whether a value holds the words one behind the other, parted by spaces, half-spaces or nothing. */
function holds(value: unknown, part: unknown): boolean {
  const [text, words] = [searchText(value), soughtPart(part, typeof value === 'number')];
  return words.every((word) => text.includes(word)) && text.replaceAll(' ', '').includes(words.join(''));
}

function equal(value: unknown, target: unknown): boolean {
  if (isEmpty(value) || isEmpty(target)) return isEmpty(value) && isEmpty(target);
  return order(value, target) === 0;
}

/** Negative, zero or positive as value stands before, at or behind target; NaN when they can't be compared. */
function order(value: unknown, target: unknown): number {
  if (isEmpty(value) || isEmpty(target)) return NaN;
  const [a, b] = [comparable(value), comparable(target)];
  if (typeof a === 'number' || typeof b === 'number') {
    return (a === '' ? NaN : Number(a)) - (b === '' ? NaN : Number(b));
  }
  const [x, y] = [fold(a), fold(b)];
  return x < y ? -1 : x > y ? 1 : 0;
}

/** Dates count by their day, flags as 0 and 1. */
export function comparable(value: unknown): string | number {
  if (typeof value === 'number') return value;
  if (typeof value === 'boolean') return value ? 1 : 0;
  return dayOf(value) ?? String(value);
}

/** Sorts rows as the server does: missing values first, texts by the alphabet, equal rows in their old order. */
export function sortRows<T>(rows: T[], sort: SortItem[] | null | undefined): T[] {
  if (!sort?.length) return rows;
  const keyed = rows.map((row) => ({ row, keys: sort.map(({ selector }) => sortKey(fieldValue(row, selector))) }));
  keyed.sort((a, b) => {
    for (let i = 0; i < sort.length; i++) {
      const [x, y] = [a.keys[i], b.keys[i]];
      if (x === y) continue;
      const before = x === null || (y !== null && x < y);
      return before === !sort[i].desc ? -1 : 1;
    }
    return 0;
  });
  return keyed.map(({ row }) => row);
}

function sortKey(value: unknown): string | number | null {
  if (isEmpty(value)) return null;
  const key = comparable(value);
  return typeof key === 'string' ? fold(key) : key;
}
