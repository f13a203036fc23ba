import { figureIn } from '../../../common/filter';
import { foldToSeek, toSeekSql } from '../../../common/fold';
import { comparedIn } from '../../../common/phone';
import type { Field, Fields } from '../../records/fields';
import { searchColumn } from '../../records/field-table';
import { type Sql, useTextIndex } from '../../records/query';
import type { RecordKind } from '../../records/record-kind';
import { bookSteps, bookTables } from '../../store/book';
import type { Database } from '../../store/database';
import { bookTriggers, updateOf } from '../../store/triggers';
import { type Source, sources } from './search-sources';

/**
 * The words of all records that the search finds, by any three letters that follow each other. Triggers keep them, so
 * whatever changes a record changes its words in the same transaction. A row's id holds the place of the record's source,
 * its year and its own id, in this order: so each source is a range, and is counted without reading its records.
 */
const table = `CREATE VIRTUAL TABLE searchText
  USING fts5 (words, figures, content='', contentless_delete=1, tokenize='trigram case_sensitive 1')`;
const idBits = 37;
const yearBits = 20;

/** SQL: the record's id in a row's. */
export const recordId = `(searchText.rowid & ${2 ** idBits - 1})`;
/** SQL: the rows whose `?` is `rangeOf` a source. */
export const inRange = `searchText.rowid BETWEEN ? << ${idBits} AND (? + 1 << ${idBits}) - 1`;

const isYearly = ({ kind, inEveryYear }: Source) => 'year' in kind.fields && !inEveryYear;

/** The range of a source's records, in a year if they belong to one. */
export const rangeOf = (source: Source, year: number): number =>
  sources.indexOf(source) * 2 ** yearBits + (isYearly(source) ? year : 0);

/** Stands twice before each word and each figure, and after the last: a short word is found by its beginning. */
const mark = '\ue0f0';
const begun = (text: string) => mark + mark + text;
/** Before the first word it stands three times. */
const everything = mark.repeat(3);

/** Texts of which one must stand in a record: in its words, its figures or either. */
type Sought = [column: 'words' | 'figures' | null, text: string][];
/** What a record must hold: all of one row. */
export type Matching = Sought[][];

/** Codes are kept without their leading zeros. */
const figure = (text: string): Sought =>
  [...new Set([text, text.replace(/^0+(?=.)/, '')])].map((one) => ['figures', mark + one + mark]);

/** The records that hold each of the words, or the phone number that they are together. */
export function holding(words: string[]): Matching {
  const phone = comparedIn('phone', words.join(' '));
  return [
    words.length > 0 ? words.map(standing) : [[[null, everything]]],
    ...(/^\d{7,}$/.test(phone) ? [[[['words', phone]] satisfies Sought]] : []),
  ];
}

function standing(word: string): Sought {
  const sought = foldToSeek(word);
  const digits = figureIn(sought);
  const texts = [...new Set([sought, digits || sought])].map((one) => ([...one].length < 3 ? begun(one) : one));
  return digits ? [...texts.map((one): Sought[0] => ['words', one]), ...figure(digits)] : [[null, texts[0]]];
}

/** Those that have one of the words as their number, code or amount; nothing without a digit. */
export const calledBy = (words: string[]): Matching =>
  words
    .filter((word) => /\d/.test(foldToSeek(word)))
    .map((word) => [
      figure(figureIn(foldToSeek(word)) || foldToSeek(word)),
      ...words.filter((one) => one !== word).map(standing),
    ]);

/** SQL: what a field of the record `row`, or of one linked to it, is searched by. */
function valueSql(kind: RecordKind, row: string, path: string): string {
  const [name, rest] = path.split('.');
  const field = kind.fields[name];
  const column = `${row}."${searchColumn(name, field)}"`;
  if (field.kind === 'number') return `format('%.15g', ${column})`;
  if (!rest) return toSeekSql(column);
  const linked = field.target as RecordKind;
  return `(SELECT ${valueSql(linked, 'linked', rest)} FROM "${linked.name}" AS linked WHERE linked.id = ${column})`;
}

/** What the index holds of a kind of record, and the triggers that keep it. */
function entriesOf(kind: RecordKind) {
  const own = sources.filter((source) => source.kind === kind);
  const isNumber = (path: string) => (kind.fields[path] as Field | undefined)?.kind === 'number';
  const shown = [...new Set(own.flatMap(({ title, texts }) => [...title, ...texts]))];
  const figures = [...new Set(own.flatMap((source) => source.figures ?? []))];
  const words = shown.filter((path) => !isNumber(path) && !figures.includes(path));
  const called = [...figures, ...words.filter((path) => path === 'code' || path === 'number')];

  const [{ only }] = own;
  const cases = own.map((source) => `WHEN ${source.only?.[1]} THEN ${sources.indexOf(source)}`);
  const entry = (row: string) => {
    const place = only ? `CASE ${row}.${only[0]} ${cases.join(' ')} END` : sources.indexOf(own[0]);
    const year = isYearly(own[0]) ? `CAST(${row}.year AS INTEGER)` : 0;
    const joined = (by: string, paths: string[], value = (path: string) => valueSql(kind, row, path)) =>
      `concat_ws('${by}', ${paths.map((path) => `nullif(${value(path)}, '')`).join(', ') || "''"})`;
    const figureSql = (path: string) =>
      path === 'code' ? `ltrim(${valueSql(kind, row, path)}, '0')` : valueSql(kind, row, path);
    return {
      id: `(${place} << ${yearBits} | ${year}) << ${idBits} | ${row}.id`,
      words: `'${everything}' || replace(replace(${joined(' ', words)}, char(10), ' '), ' ', '${begun('')}')`,
      figures: `'${begun('')}' || ${joined(begun(''), called, figureSql)} || '${begun('')}'`,
    };
  };
  const values = (row: string) => {
    const { id, words, figures } = entry(row);
    return `SELECT ${id} AS rowid, ${words} AS words, ${figures} AS figures`;
  };
  const insert = (row: string) => `INSERT INTO searchText (rowid, words, figures) ${values(row)}`;
  const remove = (row: string) => `DELETE FROM searchText WHERE rowid = ${entry(row).id}`;

  const columnsOf = ({ fields }: { fields: Fields }, paths: string[]) =>
    paths.map((path) => path.split('.')[0]).map((name) => searchColumn(name, fields[name]));
  const linked = words.filter((path) => path.includes('.'));
  // A draft that is written anew in another year is found there.
  const places = [...(isYearly(own[0]) ? ['year'] : []), ...(only ? [only[0]] : [])];
  const works: [event: string, statements: string][] = [
    [`INSERT ON "${kind.name}"`, insert('new')],
    [`DELETE ON "${kind.name}"`, remove('old')],
    [
      updateOf(kind.name, columnsOf(kind, [...new Set([...words, ...called, ...places])])),
      `${remove('old')}; ${insert('new')}`,
    ],
    // Another name of what is linked.
    ...linked.map((path): [string, string] => {
      const [name, rest] = path.split('.');
      const target = kind.fields[name].target as RecordKind;
      const those = `FROM "${kind.name}" AS t WHERE t.${columnsOf(kind, [name])} = new.id`;
      return [
        updateOf(target.name, columnsOf(target, [rest])),
        `DELETE FROM searchText WHERE rowid IN (SELECT ${entry('t').id} ${those}); ${insert('t')} ${those}`,
      ];
    }),
  ];
  return { kind, words, works, all: `${values('t')} FROM "${kind.name}" AS t` };
}

const entries = [...new Set(sources.map(({ kind }) => kind))].map(entriesOf);

/** The records that are not in the index yet: for each kind those after an id. */
bookTables('CREATE TABLE IF NOT EXISTS searchMissing (kind TEXT PRIMARY KEY, afterId INTEGER NOT NULL) STRICT');

/** So many records go into the index while others wait: 20 ms or so. */
const fewRecords = 500;

/** Puts the next records into the index that it lacks; answers whether there were any. */
function addMissing(db: Database): boolean {
  const missing = db.get<{ kind: string; afterId: number }>('SELECT * FROM searchMissing LIMIT 1');
  if (!missing) return false;
  const { kind, afterId } = missing;
  const { lastId } = db.get<{ lastId: number | null }>(
    `SELECT max(id) AS lastId FROM (SELECT id FROM "${kind}" WHERE id > ? ORDER BY id LIMIT ${fewRecords})`,
    afterId,
  )!;
  if (lastId === null) return db.run('DELETE FROM searchMissing WHERE kind = ?', kind) > 0;
  // What was saved meanwhile is there already. The index takes rows faster in their order.
  db.run(
    `INSERT OR REPLACE INTO searchText (rowid, words, figures)
      ${entries.find((one) => one.kind.name === kind)!.all} WHERE t.id > ? AND t.id <= ? ORDER BY 1`,
    afterId,
    lastId,
  );
  return db.run('UPDATE searchMissing SET afterId = ? WHERE kind = ?', lastId, kind) > 0;
}

/** Makes the index anew; it is filled while others work. */
export function emptySearch(db: Database): void {
  db.exec(`DROP TABLE IF EXISTS searchText; ${table}; DELETE FROM searchMissing`);
  // Its pieces are joined seldom, so that a save waits half as long for it; a search hardly notices.
  db.exec("INSERT INTO searchText (searchText, rank) VALUES ('automerge', 16), ('crisismerge', 64)");
  entries.forEach(({ kind }) => db.run('INSERT INTO searchMissing VALUES (?, 0)', kind.name));
}

/** Fills the index anew; it was right before, unless the program has a fault. */
export function fillSearch(db: Database): void {
  emptySearch(db);
  while (addMissing(db));
}

bookTriggers(
  'search',
  entries.flatMap(({ works }) => works),
  emptySearch,
);
bookSteps(addMissing);

const isLacking = (db: Database, { name }: RecordKind) => !!db.get('SELECT 1 FROM searchMissing WHERE kind = ?', name);

/** SQL of the entries `searchText` that match: in the index or, while it lacks some of the kind, in the records. */
export function matching(db: Database, kind: RecordKind, sought: Matching): { from: string; where: Sql } {
  const joined = (one: (text: Sought[0]) => string) =>
    sought.map((all) => `(${all.map((texts) => `(${texts.map(one).join(' OR ')})`).join(' AND ')})`).join(' OR ');
  if (!isLacking(db, kind)) {
    const query = joined(([column, text]) => `${column ? `${column} : ` : ''}"${text.replaceAll('"', '""')}"`);
    return { from: 'searchText', where: { text: 'searchText MATCH ?', values: [query] } };
  }
  const found = joined(([column]) => `instr(${column ?? 'words || figures'}, ?)`);
  return {
    from: `(${entries.find((one) => one.kind === kind)!.all}) AS searchText`,
    where: { text: `(${found})`, values: sought.flat(2).map(([, text]) => text) },
  };
}

/** So many records are found sooner by their ids than by reading all. */
const fewFound = 2000;

// A list that is filtered by a text reads only those that hold its words somewhere.
useTextIndex((db, name, field, text) => {
  const words = text.split(/\s/).filter((word) => [...word].length >= 3);
  const known = entries.find(({ kind, words }) => kind.name === name && words.includes(field));
  if (words.length === 0 || !known || isLacking(db, known.kind)) return null;
  const places = sources.flatMap(({ kind }, place) => (kind === known.kind ? [place] : []));
  const { from, where } = matching(db, known.kind, [words.map((word) => [['words', word]])]);
  const found = db.all<{ id: number }>(
    `SELECT ${recordId} AS id FROM ${from} WHERE ${where.text} AND ${inRange} LIMIT ${fewFound + 1}`,
    ...where.values,
    places[0] * 2 ** yearBits,
    (places.at(-1)! + 1) * 2 ** yearBits - 1,
  );
  return found.length > fewFound ? null : found.map(({ id }) => id);
});
