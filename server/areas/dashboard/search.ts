import type { SearchHit } from '../../../common/dashboard';
import { fieldValue, type Filter, joinFilters } from '../../../common/filter';
import { fold } from '../../../common/fold';
import { type YearContext, yearQuery } from '../../http/calls';
import { Type } from '../../http/schema';
import { translatorOf } from '../../print/printing';
import { oneOf } from '../../records/limits';
import { filterSql } from '../../records/query';
import { type Source, sourcesFor } from './search-sources';

/** Of each kind the latest so many are listed, first those with the words in their title; all are counted. */
const mostOfAKind = 50;
const mostWords = 10;
const textLength = 200;

const isText = ({ kind }: Source, field: string) => kind.fields[field]?.kind !== 'number';

/** The digits of a word that is a whole number, also of an amount as the screens write it; else nothing. */
function digitsOf(word: string): string {
  const text = fold(word);
  return /^(\d+|\d{1,3}([,٬،]\d{3})+)$/.test(text) ? text.replace(/\D/g, '') : '';
}

/** The records in which a word stands. */
function holding(source: Source, word: string): Filter {
  const { title, texts, figures = [] } = source;
  const digits = digitsOf(word);
  return oneOf([
    ...[...title, ...texts]
      .filter((field) => isText(source, field) && !(digits && figures.includes(field)))
      .flatMap((field) => [...new Set([word, digits || word])].map((one): Filter => [field, 'contains', one])),
    ...(digits ? figures.map((field): Filter => [field, '=', digits]) : []),
  ]);
}

/** The records that have a word as their number, code or amount. */
function calledBy(source: Source, word: string): Filter {
  const { kind, title, figures = [] } = source;
  const digits = digitsOf(word);
  const numbers = [...title.filter((field) => field === 'number'), ...figures];
  const code = digits ? digits.padStart(kind.fields['code']?.codeWidth ?? 0, '0') : word;
  return oneOf([
    ...numbers.filter((field) => digits || isText(source, field)).map((field): Filter => [field, '=', digits || word]),
    ...(title.includes('code') ? [['code', '=', code] as Filter] : []),
  ]);
}

/** A long text from shortly before the first word that stands in it. */
function excerpt(text: string, words: string[]): string {
  if (text.length <= textLength) return text;
  const places = words.map((word) => text.toLowerCase().indexOf(word.toLowerCase())).filter((place) => place >= 0);
  const start = places.length > 0 ? Math.max(0, Math.min(...places) - 40) : 0;
  const end = start + textLength;
  return `${start > 0 ? '…' : ''}${text.slice(start, end)}${end < text.length ? '…' : ''}`;
}

function searchIn(context: YearContext, source: Source, words: string[]) {
  const { kind, among } = source;
  const objectTitle = translatorOf(context).translate(source.objectTitle);
  // "invoice 1024": a word that names the kind needn't stand in the record.
  const naming = fold(objectTitle).split(' ');
  const sought = words.filter((word) => !naming.includes(fold(word)));
  const { text, values } = kind.where(
    context,
    joinFilters(typeof among === 'boolean' ? null : among, ...sought.map((word) => holding(source, word))),
  );
  const called = filterSql(kind, 't', oneOf(sought.map((word) => calledBy(source, word))), context);
  const found = context.db.all<{ id: number; called: number; count: number }>(
    `SELECT t.id, ifnull(${called.text}, 0) AS called, count(*) OVER () AS count
     FROM "${kind.name}" t WHERE ${text} ORDER BY called DESC, t.id DESC LIMIT ${mostOfAKind}`,
    ...called.values,
    ...values,
  );
  const ids = found.map(({ id }) => id);
  const rows = kind.rows(context, ids);
  const list = ids.map((id): SearchHit => {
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
  });
  const named = ({ title }: SearchHit) => Number(words.every((word) => fold(title).includes(fold(word))));
  return {
    called: list.filter((_, place) => found[place].called),
    others: list.filter((_, place) => !found[place].called).sort((a, b) => named(b) - named(a)),
    count: found[0]?.count ?? 0,
  };
}

/** The records of the year, and the master data, that hold every word; first those that are called by one. */
yearQuery('search/search', null, Type.Object({ terms: Type.String({ maxLength: 500 }) }), (context, { terms }) => {
  const words = terms.split(/\s+/).filter(fold).slice(0, mostWords);
  const found = words.length > 0 ? sourcesFor(context).map((source) => searchIn(context, source, words)) : [];
  const list = [...found.flatMap(({ called }) => called), ...found.flatMap(({ others }) => others)];
  return { list, count: found.reduce((all, { count }) => all + count, 0) };
});
