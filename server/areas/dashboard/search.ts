import { Type } from '../../../common/calls/schema';
import type { SearchHit } from '../../../common/dashboard';
import { fieldValue, type Filter } from '../../../common/filter';
import { foldToSeek, wordsOf } from '../../../common/fold';
import { type YearContext, yearQuery } from '../../http/calls';
import { translatorOf } from '../../print/printing';
import { calledBy, holding, inRange, type Matching, matching, rangeOf, recordId } from './search-index';
import type { Row } from '../../records/fields';
import { type Source, sources } from './search-sources';

/** Of each kind the latest so many are listed, first those with the words in their title; all are counted. */
const mostOfAKind = 50;
const mostWords = 10;
const frequent = 5000;
const textLength = 200;

/** A long text from shortly before the first word that stands in it. */
function excerpt(text: string, words: string[]): string {
  if (text.length <= textLength) return text;
  const places = words.map((word) => text.toLowerCase().indexOf(word.toLowerCase())).filter((place) => place >= 0);
  const start = places.length > 0 ? Math.max(0, Math.min(...places) - 40) : 0;
  const end = start + textLength;
  return `${start > 0 ? '…' : ''}${text.slice(start, end)}${end < text.length ? '…' : ''}`;
}

/** The records of a source that hold every word; first those that have one as their number, code or amount. */
function find(context: YearContext, source: Source, filter: Filter | null, words: string[]) {
  const { db, year } = context;
  const { kind } = source;
  const range = rangeOf(source, year.number);
  // Who may see them all is answered by the index alone.
  const all = !filter && !kind.isLimited({ ...context, year: null });
  const limits = all ? { text: '1', values: [] } : kind.where(context, filter);
  const ask = <T>(columns: string, sought: Matching, end = '') => {
    const { from, where } = matching(db, kind, sought);
    return db.all<T>(
      `SELECT ${columns} FROM ${from} ${all ? '' : `CROSS JOIN "${kind.name}" t ON t.id = ${recordId}`}
        WHERE ${where.text} AND ${inRange} AND ${limits.text} ${end}`,
      ...where.values,
      range,
      range,
      ...limits.values,
    );
  };
  const [{ count }] = ask<{ count: number }>('count(*) AS count', holding(words));
  if (count === 0) return { called: [], others: [], count };
  // Backwards the index finds fast what is frequent; of what is rare it had better find all.
  const latest = (sought: Matching, isFrequent: boolean) =>
    ask<{ id: number }>(
      `${recordId} AS id`,
      sought,
      `ORDER BY ${isFrequent ? '' : '+'}searchText.rowid DESC LIMIT ${mostOfAKind}`,
    ).map(({ id }) => id);
  const calling = calledBy(words);
  const called = calling.length > 0 ? latest(calling, false) : [];
  const others = latest(holding(words), count > frequent).filter((id) => !called.includes(id));
  return { called, others: others.slice(0, mostOfAKind - called.length), count };
}

function searchIn(context: YearContext, source: Source, words: string[]) {
  const allowed = source.allowed(context);
  if (!allowed) return { called: [], others: [], count: 0 };
  const objectTitle = translatorOf(context).translate(source.objectTitle);
  // "invoice 1024", "invoices of Rahimi": a word that names the kind needn't stand in the record.
  const naming = foldToSeek(objectTitle).split(' ');
  const names = (word: string) => naming.includes(foldToSeek(word));
  const sought = words.filter((word) => !names(word) && !names(word.replace(/(ها[یي]?|s)$/i, '')));
  const found = find(context, source, allowed === true ? null : allowed, sought);
  const shown = [...source.title, ...source.texts, source.date ?? '', ...(source.needed ?? [])];
  const rows = source.kind.briefs(
    context,
    [...found.called, ...found.others],
    shown.map((field) => field.split('.')[0]),
  ) as Map<number, Row<any>>;
  const hitOf = (id: number): SearchHit => {
    const row = rows.get(id)!;
    const joined = (fields: string[], by: string) =>
      excerpt(fields.flatMap((field) => fieldValue(row, field) || []).join(by), words);
    return {
      ...source.record(row),
      id,
      objectTitle,
      title: joined(source.title, ' - '),
      text: joined(source.texts, ' | '),
      dateTime: source.date && (fieldValue(row, source.date) as string),
    };
  };
  const isNamed = ({ title }: SearchHit) => Number(words.every((word) => foldToSeek(title).includes(foldToSeek(word))));
  return {
    called: found.called.map(hitOf),
    others: found.others.map(hitOf).sort((a, b) => isNamed(b) - isNamed(a)),
    count: found.count,
  };
}

/** What stands right before the digits of a number, as in "No.12" or "#12". */
const numberSign = /(?<!\S)(?:(?:شماره|number|no)[.:]|#)(?=\p{Nd})/giu;
const labels = new Set(['شماره', 'number', 'no'].map(foldToSeek));

/** The words that records are sought by. In "invoice no. 1024", the second one only says what the digits are. */
function soughtIn(terms: string): string[] {
  const plain = terms
    .replaceAll('\0', ' ')
    .replace(/(\u200c[یي]|[\s\u200c]ها[یي]?)(?!\S)/g, '')
    .replace(numberSign, '');
  const words = wordsOf(plain).filter(foldToSeek);
  const lastFigure = words.findLastIndex((word) => /\d/.test(foldToSeek(word)));
  const isLabel = (word: string) => labels.has(foldToSeek(word).replace(/\p{P}+$/u, ''));
  return words.filter((word, place) => place >= lastFigure || !isLabel(word)).slice(0, mostWords);
}

/** The records of the year, and the master data, that hold every word; first those that are called by one. */
yearQuery('search/search', null, Type.Object({ terms: Type.String({ maxLength: 500 }) }), (context, { terms }) => {
  const words = soughtIn(terms);
  const found = words.length > 0 ? sources.map((source) => searchIn(context, source, words)) : [];
  const list = [...found.flatMap(({ called }) => called), ...found.flatMap(({ others }) => others)];
  return { list, count: found.reduce((all, { count }) => all + count, 0) };
});
