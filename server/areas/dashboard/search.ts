import type { SearchHit } from '../../../common/dashboard';
import { fieldValue, type Filter, joinFilters } from '../../../common/filter';
import { fold } from '../../../common/fold';
import { type YearContext, yearQuery } from '../../http/calls';
import { Type } from '../../http/schema';
import { translatorOf } from '../../print/printing';
import { oneOf } from '../../records/limits';
import { type Source, sourcesFor } from './search-sources';

/** Of each kind the latest so many are listed, first those with the words in their title; all are counted. */
const mostOfAKind = 50;
const mostWords = 10;
const textLength = 200;

/** The records in which a word stands. */
function holding({ kind, title, texts, figures = [] }: Source, word: string): Filter {
  const digits = /^\d+$/.test(fold(word));
  const isText = (field: string) => kind.fields[field]?.kind !== 'number';
  return oneOf([
    ...[...title, ...texts]
      .filter((field) => isText(field) && !(digits && figures.includes(field)))
      .map((field): Filter => [field, 'contains', word]),
    ...(digits ? figures.map((field): Filter => [field, '=', fold(word)]) : []),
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
  const sought = words.filter((word) => !naming.includes(fold(word))).map((word) => holding(source, word));
  const { text, values } = kind.where(context, joinFilters(typeof among === 'boolean' ? null : among, ...sought));
  const found = context.db.all<{ id: number; count: number }>(
    `SELECT t.id, count(*) OVER () AS count FROM "${kind.name}" t WHERE ${text} ORDER BY t.id DESC LIMIT ${mostOfAKind}`,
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
  return { list: list.sort((a, b) => named(b) - named(a)), count: found[0]?.count ?? 0 };
}

/** The records of the year, and the master data, that hold every word. */
yearQuery('search/search', null, Type.Object({ terms: Type.String({ maxLength: 500 }) }), (context, { terms }) => {
  const words = terms.split(/\s+/).filter(fold).slice(0, mostWords);
  const found = words.length > 0 ? sourcesFor(context).map((source) => searchIn(context, source, words)) : [];
  return { list: found.flatMap(({ list }) => list), count: found.reduce((all, { count }) => all + count, 0) };
});
