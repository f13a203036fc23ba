import {
  comparable,
  FilterError,
  matches,
  parseFilter,
  soughtPart,
  type Filter,
  type FilterNode,
  type FilterOperation,
  type SortItem,
  type Sought,
} from '../../common/filter';
import { fold, foldToSeek, toSeekSql } from '../../common/fold';
import { soughtWords } from '../../common/nearness';
import { readingFilter } from '../http/page';
import type { Database, SqlValue } from '../store/database';
import type { Field, Fields, LinkedKind, ReadScope } from './fields';
import { isTold } from './told';

/** A piece of SQL with the values of its question marks. Its text is made from descriptions alone. */
export interface Sql {
  text: string;
  values: SqlValue[];
  /** True when the condition names the ids of few rows: no index leads to them sooner, though SQLite expects it to. */
  byId?: boolean;
}

type Condition = Extract<FilterNode, { kind: 'condition' }>;

/** The part of a kind of record by which its fields can be found by name. */
export type Queried = Pick<LinkedKind<Fields>, 'name' | 'fields'> & {
  description?: { indexes?: string[][]; shownValues?: ShownValues };
};

/**
 * By a field's name as lists send it, the value that rows show in its place: SQL for the record whose id the expression
 * `id` gives.
 */
export type ShownValues = Record<string, { type: Column['type']; sql: (id: string) => string }>;

/**
 * Finds the ids of the records whose field may hold a folded text, and some others among them; null when there are too
 * many.
 */
type IdsWith = (db: Database, kind: string, field: string, text: string) => number[] | null;
let idsWith: IdsWith = () => null;

/** Gives the lists an index of texts. Without one, each row is looked at for a part of a word. */
export function useTextIndex(index: IdsWith): void {
  idsWith = index;
}

/** The most conditions in a filter: SQLite takes 32,766 values in a statement. */
const maxConditions = 5000;

/** The filter as a condition on the table `alias`; finds the same rows as the evaluator in common/filter.ts. */
export function filterSql(kind: Queried, alias: string, filter: Filter | null | undefined, scope: ReadScope): Sql {
  return readingFilter(() => {
    const node = parseFilter(filter);
    if (node && countConditions(node) > maxConditions) throw new FilterError('The filter is too long');
    return node ? nodeSql(kind, alias, node, scope) : { text: '1', values: [] };
  });
}

/** Each word that is sought is one. */
function countConditions(node: FilterNode): number {
  if (node.kind === 'condition') return node.operation.endsWith('contains') ? soughtPart(node.value).length : 1;
  if (node.kind === 'not') return countConditions(node.node);
  return node.nodes.reduce((sum, part) => sum + countConditions(part), 0);
}

function nodeSql(kind: Queried, alias: string, node: FilterNode, scope: ReadScope): Sql {
  switch (node.kind) {
    case 'condition': {
      const { text, values } = testSql(kind, alias, node.field, testOf(node), scope);
      const ids =
        node.operation === 'contains' && idsWith(scope.db, kind.name, node.field, soughtPart(node.value).join(' '));
      if (!ids) return { text, values };
      return {
        text: `(${alias}.id IN (SELECT value FROM json_each(?)) AND ${text})`,
        values: [JSON.stringify(ids), ...values],
        byId: true,
      };
    }
    case 'not': {
      // A condition on a missing value is neither true nor false for SQL; here it is false, and "not" makes it true.
      const { text, values } = nodeSql(kind, alias, node.node, scope);
      return { text: `NOT ifnull(${text}, 0)`, values };
    }
    default: {
      const [chains, others] = gather(node);
      return joinSql(
        [
          ...chains.map((chain) => testSql(kind, alias, chain[0].field, testOfChain(chain, node.kind), scope)),
          ...others.map((other) => nodeSql(kind, alias, other, scope)),
        ],
        node.kind,
      );
    }
  }
}

/** Parts "a = 1 or a = 2 …", and likewise "a <> 1 and a <> 2 …", from the rest: each becomes one list. */
function gather({ kind, nodes }: { kind: 'and' | 'or'; nodes: FilterNode[] }): [Condition[][], FilterNode[]] {
  const operation = kind === 'or' ? '=' : '<>';
  const chains = new Map<string, Condition[]>();
  const others: FilterNode[] = [];
  for (const node of nodes) {
    if (node.kind === 'condition' && node.operation === operation && !isMissing(node.value)) {
      const field = node.field.toLowerCase();
      chains.set(field, chains.get(field) ?? []);
      chains.get(field)!.push(node);
    } else {
      others.push(node);
    }
  }
  return [[...chains.values()], others];
}

/** Joins the parts in halves, for the depth of an expression is limited. */
function joinSql(parts: Sql[], word: 'and' | 'or'): Sql {
  if (parts.length === 1) return parts[0];
  const middle = parts.length >> 1;
  const [first, second] = [joinSql(parts.slice(0, middle), word), joinSql(parts.slice(middle), word)];
  return {
    text: `(${first.text} ${word.toUpperCase()} ${second.text})`,
    values: [...first.values, ...second.values],
    byId: word === 'and' && (first.byId || second.byId),
  };
}

/** A condition that holds when all of the parts do; there is at least one. */
export const allOf = (parts: Sql[]): Sql => joinSql(parts, 'and');
export const anyOf = (parts: Sql[]): Sql => joinSql(parts, 'or');

/** What a name of a filter or sort stands for: a value of the record itself, or a field of a linked one. */
type Found = { column: Column } | { linked: Queried; column: Column; rest: string; among: Sql | null };

interface Column extends Sql {
  type: 'text' | 'number' | 'day';
  nullable: boolean;
}

/** The columns that every record has besides its described fields. */
const ownColumns = ['id', 'createdBy'];

/** Finds the column that a name means. Upper and lower case are the same; a name that isn't described is refused. */
function find(kind: Queried, alias: string, path: string, scope: ReadScope): Found {
  const shown = kind.description?.shownValues?.[path];
  if (shown) return { column: { text: shown.sql(`${alias}.id`), values: [], type: shown.type, nullable: false } };
  const [first, ...others] = path.split('.');
  const rest = others.join('.');
  const name = Object.keys(kind.fields).find((one) => one.toLowerCase() === first.toLowerCase());
  if (!name) {
    const own = ownColumns.find((one) => one.toLowerCase() === path.toLowerCase());
    if (own) return { column: { text: `${alias}.${own}`, values: [], type: 'number', nullable: false } };
    throw new FilterError(`No field ${path}`);
  }
  const field = kind.fields[name];
  const column = columnOf(field, name, alias, scope);
  // A long table's own index holds the link and is in the right order; "+" keeps SQLite from taking the link's.
  if (field.kind === 'link' && kind.description?.indexes?.some((index) => index.includes(name))) {
    column.text = `+${column.text}`;
  }
  if (!rest) return { column };
  if (field.kind !== 'link') throw new FilterError(`No field ${path}`);
  // The linked record's id stands in the row itself.
  if (rest.toLowerCase() === 'id') return { column };
  const linked = field.target as LinkedKind;
  // What an answer doesn't tell of a linked record can't be found out by filters and sorts either.
  return { linked, column, rest, among: isTold(others[0], field.options) ? null : linked.readableIds(scope) };
}

const isAmong = (id: string, { among }: { among: Sql | null }): Sql =>
  among ? { text: `AND ${id} IN (${among.text})`, values: among.values } : { text: '', values: [] };

function columnOf({ kind, nullable, figure }: Field, name: string, alias: string, scope: ReadScope): Column {
  const at = (column: string, type: Column['type']): Column => ({
    text: `${alias}."${column}"`,
    values: [],
    type,
    nullable,
  });
  switch (kind) {
    case 'text':
      return at(`${name}Folded`, 'text');
    case 'day':
      return at(name, 'day');
    case 'number':
    case 'flag':
      return at(name, 'number');
    case 'link':
      return at(`${name}Id`, 'number');
    case 'reference':
      return { text: `ifnull(${alias}."${name}", 0)`, values: [], type: 'number', nullable: false };
    case 'figure':
      return { text: figure!.sql(`${alias}.id`), values: figure!.values(scope), type: 'number', nullable: false };
    default:
      throw new FilterError(`${name} can't be searched`);
  }
}

/** A condition on one field, wherever that field lives. */
interface Test {
  /** Whether a row without the value passes, for example one without the linked record. */
  missingPasses: boolean;
  sql: (column: Column) => Sql;
}

const testOf = ({ field, operation, value }: Condition): Test => ({
  missingPasses: matches({}, [field, operation, value]),
  sql: (column) => valueSql(column, operation, value),
});

/** Thousands of values go into one parameter: as a chain of words they would be too deep for SQLite. */
const testOfChain = (chain: Condition[], word: 'and' | 'or'): Test => ({
  missingPasses: word === 'and',
  sql: (column) => {
    const plain = (value: unknown) => column.type === 'number' || typeof comparable(value) === 'string';
    if (chain.length === 1 || !chain.every(({ value }) => plain(value))) {
      const parts = chain.map(({ operation, value }) => valueSql(column, operation, value));
      return joinSql(parts, word);
    }
    const list = JSON.stringify(chain.map(({ value }) => targetOf(column, value)).filter((target) => target !== null));
    const operator = word === 'or' ? 'IN' : 'NOT IN';
    return { text: `${column.text} ${operator} (SELECT value FROM json_each(?))`, values: [...column.values, list] };
  },
});

function testSql(kind: Queried, alias: string, path: string, test: Test, scope: ReadScope): Sql {
  const found = find(kind, alias, path, scope);
  const { text, nullable } = found.column;
  let sql: Sql;
  if ('linked' in found) {
    // The linked records are found as a list of ids, which is worked out once and not for each row.
    const inner = `${alias}_`;
    const linked = testSql(found.linked, inner, found.rest, test, scope);
    const among = isAmong(`${inner}.id`, found);
    sql = {
      text: `${text} IN (SELECT ${inner}.id FROM "${found.linked.name}" ${inner} WHERE ${linked.text} ${among.text})`,
      values: [...linked.values, ...among.values],
    };
  } else {
    sql = test.sql(found.column);
  }
  if (!nullable) return sql;
  return {
    ...sql,
    text: test.missingPasses ? `(${text} IS NULL OR ${sql.text})` : `(${text} IS NOT NULL AND ${sql.text})`,
  };
}

/** The value of a condition in the form of the column; null when nothing can equal it. */
function targetOf({ type }: Column, value: unknown): string | number | null {
  const target = comparable(value);
  if (type !== 'number') return fold(String(target));
  return target === '' || Number.isNaN(Number(target)) ? null : Number(target);
}

const isMissing = (value: unknown) => value === null || value === undefined;

/** The text that is sought. */
const partOf = (value: unknown) => (isMissing(value) ? '' : foldToSeek(String(comparable(value))));

const always = (passes: boolean): Sql => ({ text: passes ? '1' : '0', values: [] });

/** SQL: the text in which a part is sought. Numbers are searched as they are written: 1500, not 1500.0. */
const soughtSql = ({ type, text }: Column) => (type === 'number' ? `format('%.15g', ${text})` : toSeekSql(text));

/** One condition on a value that is not missing. */
function valueSql(column: Column, operation: FilterOperation, value: unknown): Sql {
  const sql = (text: string, ...values: SqlValue[]): Sql => ({ text, values: [...column.values, ...values] });
  switch (operation) {
    case 'contains': {
      const text = soughtSql(column);
      const words = soughtPart(value, column.type === 'number');
      if (!words[0]) return always(true);
      const each = words.map((word) => sql(`instr(${text}, ?) > 0`, word));
      return words.length > 1
        ? allOf([...each, sql(`instr(replace(${text}, ' ', ''), ?) > 0`, words.join(''))])
        : each[0];
    }
    case 'notcontains': {
      const { text, values } = valueSql(column, 'contains', value);
      return { text: `NOT ${text}`, values };
    }
    case 'startswith':
    case 'endswith': {
      const part = partOf(value);
      if (part === '') return always(true);
      const text = soughtSql(column);
      if (operation === 'endswith') return sql(`substr(${text}, ?) = ?`, -[...part].length, part);
      return sql(`substr(${text}, 1, ?) = ?`, [...part].length, part);
    }
    case 'between': {
      const [from, to] = Array.isArray(value) ? value : [null, null];
      const ends = [
        ...(isMissing(from) ? [] : [valueSql(column, '>=', from)]),
        ...(isMissing(to) ? [] : [valueSql(column, '<=', to)]),
      ];
      return ends.length > 0 ? joinSql(ends, 'and') : always(true);
    }
    default: {
      if (column.type !== 'number' && !isMissing(value) && typeof comparable(value) === 'number') {
        // A text that is no number differs from every number.
        const asNumber = `CASE WHEN ${column.text} GLOB '[0-9]*' AND ${column.text} NOT GLOB '*[^0-9]*'
          THEN CAST(${column.text} AS REAL) END`;
        return sql(`ifnull(${asNumber} ${operation} ?, ${operation === '<>' ? 1 : 0})`, comparable(value));
      }
      const target = isMissing(value) ? null : targetOf(column, value);
      return target === null ? always(operation === '<>') : sql(`${column.text} ${operation} ?`, target);
    }
  }
}

/**
 * The order of a list: missing values come first, texts go by the alphabet, and ids come last, so that pages never
 * overlap.
 */
export function sortSql(
  kind: Queried,
  alias: string,
  sort: SortItem[] | null | undefined,
  scope: ReadScope,
  sought?: Sought | null,
): Sql {
  const parts = readingFilter(() => [
    ...(sought?.text.trim() ? [nearnessSql(kind, alias, sought, scope)] : []),
    ...(sort ?? []).map(({ selector, desc }) => {
      const { text, values } = sortKeySql(kind, alias, selector, scope);
      return { text: desc ? `${text} DESC` : text, values };
    }),
  ]);
  const falling = sort?.at(-1)?.desc ? ' DESC' : '';
  return {
    text: [...parts.map(({ text }) => text), `${alias}.id${falling}`].join(', '),
    values: parts.flatMap(({ values }) => values),
  };
}

/** The distance of a row from what was typed, as `nearness` in common/nearness.ts reckons it. */
function nearnessSql(kind: Queried, alias: string, { text, codes, name }: Sought, scope: ReadScope): Sql {
  const { code, whole, words } = soughtWords(text);
  const test = (field: string, sql: (column: string) => string, value: string): Sql => {
    const column = sortKeySql(kind, alias, field, scope);
    return { text: sql(toSeekSql(column.text)), values: [...column.values, value] };
  };
  const begins = (column: string) => `instr(' ' || ${column}, ' ' || ?)`;
  const steps = codes.map((field) =>
    anyOf([
      test(field, (column) => `ltrim(${column}, '0') = ?`, code),
      test(field, (column) => `instr(';' || replace(${column}, ' ', '') || ';', ';' || ? || ';')`, whole),
    ]),
  );
  if (name) {
    steps.push(
      test(name, (column) => `trim(${column}) = ?`, whole),
      test(name, (column) => `${begins(column)} = 1`, whole),
      allOf(words.map((word) => test(name, (column) => `${begins(column)} > 0`, word))),
    );
  }
  if (!steps.length) return { text: 'NULL', values: [] };
  return {
    text: `CASE ${steps.map((step, place) => `WHEN ${step.text} THEN ${place}`).join(' ')} ELSE ${steps.length} END`,
    values: steps.flatMap(({ values }) => values),
  };
}

function sortKeySql(kind: Queried, alias: string, selector: string, scope: ReadScope): Sql {
  const named = Object.keys(kind.fields).find((name) => name.toLowerCase() === selector.toLowerCase());
  const found = find(kind, alias, (named && kind.fields[named].options.sortedBy) || selector, scope);
  if (!('linked' in found)) return found.column;
  const inner = `${alias}_`;
  const { text, values } = sortKeySql(found.linked, inner, found.rest, scope);
  const among = isAmong(`${inner}.id`, found);
  return {
    text: `(SELECT ${text} FROM "${found.linked.name}" ${inner} WHERE ${inner}.id = ${found.column.text} ${among.text})`,
    values: [...values, ...among.values],
  };
}
