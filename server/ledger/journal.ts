import { TransactionType } from '../../common/enums';
import { type Filter, isCondition, type LoadOptions, type SortItem } from '../../common/filter';
import { currencyPrecision } from '../../common/localization/currency-precision';
import { type Account, readChart } from '../kinds/account';
import { day, flag, number, type ReadScope, text } from '../records/fields';
import { filterSql, type Queried, sortSql, type Sql } from '../records/query';
import { keyOf, whileUnchanged } from '../records/unchanged';
import { amountOf } from '../store/units';
import { onOpenRecords } from './document-lines';
import { detailNames, inScope, nameAllDetails, type ReportScope, takesAllLines } from './reports';

/** The fields of a journal's row, by the names that they have in the query. */
const fieldNames: Record<string, string> = {
  'document.id': 'documentId',
  'document.number': 'number',
  'document.dateTime': 'dateTime',
  'document.isManual': 'isManual',
  'account.name': 'account',
  'account.parent.name': 'heading',
};

const queried: Queried = {
  name: 'journal',
  fields: {
    documentId: number(),
    number: number(),
    dateTime: day({ required: true }),
    isManual: flag(),
    account: text(200),
    heading: text(200),
    detail: text(200),
    description: text(4000),
    debit: number(),
    credit: number(),
  },
};

const renamed = (field: string) => (Object.hasOwn(fieldNames, field) ? fieldNames[field] : field);

/**
 * Puts the query's names into a filter, and adds them to `named`. What is no filter stays as it is, and is refused
 * later.
 */
function rename(filter: unknown, named: Set<string>, depth = 0): unknown {
  if (!Array.isArray(filter) || depth > 100) return filter;
  if (!isCondition(filter)) return filter.map((part) => rename(part, named, depth + 1));
  named.add(renamed(filter[0]));
  return [renamed(filter[0]), filter[1], filter[2]];
}

const detailName = Object.values(detailNames)
  .map(({ table, name }) => `(SELECT codeFolded || ' - ' || ${name}Folded FROM ${table} WHERE id = line.detailId)`)
  .join(', ');

/**
 * Selects the journal's lines. A column that neither filter nor sort names is never worked out. With `part`, they are those
 * of a few documents, whose ids begin there.
 */
function linesIn(context: ReadScope, scope: ReportScope, part?: number): Sql {
  const { sql, values } = inScope(scope);
  const open = onOpenRecords(context);
  if (part !== undefined) open.push({ text: 'document.id BETWEEN ? AND ?', values: [part, part + partSize - 1] });
  const unit = 10 ** currencyPrecision(context.business.currency);
  const side = (type: TransactionType) => `iif(line.type = ${type}, line.amount / ${unit}.0, 0)`;
  return {
    text: `(SELECT line.id, line.documentId, document.number, document.dateTime, document.isManual, line.accountId,
        line.detailId, line.type, line.amount, line.currency, line.currencyAmount,
        iif(line.description = '', document.description, line.description) AS description,
        iif(line.description = '', document.descriptionFolded, fold(line.description)) AS descriptionFolded,
        (SELECT nameFolded FROM account WHERE id = line.accountId) AS accountFolded,
        (SELECT heading.nameFolded FROM account JOIN account AS heading ON heading.id = account.parentId
          WHERE account.id = line.accountId) AS headingFolded,
        iif(line.detailId = 0, '', coalesce(${detailName})) AS detailFolded,
        ${side(TransactionType.Debit)} AS debit, ${side(TransactionType.Credit)} AS credit
      FROM document ${part === undefined ? '' : 'NOT INDEXED'} CROSS JOIN journalLine AS line ON line.documentId = document.id
      WHERE ${[...sql, ...open.map(({ text }) => text)].join(' AND ')}) t`,
    values: [...values, ...open.flatMap((one) => one.values)],
  };
}

interface StoredLine {
  id: number;
  documentId: number;
  number: number;
  dateTime: string;
  isManual: number;
  accountId: number;
  detailId: number;
  type: TransactionType;
  amount: number;
  currency: string;
  currencyAmount: number;
  description: string;
}

/** Counts the lines of each day, for filters that ask only for the day and the kind of document. */
function linesByDay({ db }: ReadScope, { year, start, end }: ReportScope, filter: Sql) {
  return db.all<{ dateTime: string; lines: number }>(
    `SELECT dateTime, sum(lines) AS lines FROM journalDay t
     WHERE year = ? AND dateTime BETWEEN ? AND ? AND ${filter.text} GROUP BY dateTime ORDER BY dateTime`,
    year,
    start,
    end,
    ...filter.values,
  );
}

/**
 * One page of the journal's lines, by date and document unless another order comes first. Without further filters, a
 * page is counted and found by the days' sums, however deep it lies.
 */
export function journalPage(context: ReadScope, scope: ReportScope, options: LoadOptions) {
  const { db } = context;
  const named = new Set<string>();
  const filter = filterSql(queried, 't', rename(options.filter, named) as Filter, context);
  const asked = (options.sort ?? []).map((item): SortItem => ({ ...item, selector: renamed(item.selector) }));
  const usual = ['dateTime', 'documentId'];
  const sort: SortItem[] = [...asked, ...usual.map((selector) => ({ selector }))].filter(
    (item, place, all) => all.findIndex(({ selector }) => selector === item.selector) === place,
  );
  const order = sortSql(queried, 't', sort, context);

  const byDocument = [...named].every((field) => field === 'dateTime' || field === 'isManual');
  const whole = takesAllLines(scope) && onOpenRecords(context).length === 0;
  const days = whole && byDocument ? linesByDay(context, scope, filter) : null;
  let [start, skip] = [scope.start, options.skip ?? 0];
  if (days && sort[0].selector === 'dateTime' && !sort[0].desc) {
    for (const { dateTime, lines } of days) {
      start = dateTime;
      if (skip < lines || dateTime === days.at(-1)!.dateTime) break;
      skip -= lines;
    }
  }

  const from = linesIn(context, { ...scope, start });
  const lines = db.all<StoredLine>(
    `SELECT id, documentId, number, dateTime, isManual, accountId, detailId, type, amount, currency, currencyAmount,
       description FROM ${from.text} WHERE ${filter.text} ORDER BY ${order.text} LIMIT ? OFFSET ?`,
    ...from.values,
    ...filter.values,
    ...order.values,
    options.take ?? -1,
    skip,
  );
  const count = () => {
    if (days) return days.reduce((sum, { lines }) => sum + lines, 0);
    if (skip === 0 && lines.length < (options.take ?? Infinity)) return lines.length;
    return countLines(context, scope, filter, byDocument);
  };
  return { data: rowsOf(context, lines), totalCount: count() };
}

/** So many ids follow one another in a part, which is counted anew when one of its documents has changed. */
const partSize = 4096;

/** Counts the lines that pass a filter; part by part where that asks only for what stands on their documents. */
function countLines(context: ReadScope, scope: ReportScope, filter: Sql, byDocument: boolean): number {
  const count = (part?: number) => {
    const from = linesIn(context, scope, part);
    const columns = `documentId / ${partSize} AS part, count(*) AS lines`;
    return context.db.all<{ part: number; lines: number }>(
      `SELECT ${columns} FROM ${from.text} WHERE ${filter.text} GROUP BY part`,
      ...from.values,
      ...filter.values,
    );
  };
  const all = () => new Map(count().map(({ part, lines }) => [part, lines]));
  const renew = (counts: Map<number, number>, changed: number[]) => {
    for (const part of new Set(changed.map((id) => Math.floor(id / partSize)))) {
      counts.set(part, count(part * partSize)[0]?.lines ?? 0);
    }
    return counts;
  };
  const { text, values } = linesIn(context, scope);
  const key = keyOf(text + filter.text, [...values, ...filter.values]);
  const counts = whileUnchanged(context.db, key, all, byDocument ? renew : all);
  return [...counts.values()].reduce((sum, lines) => sum + lines, 0);
}

export type NestedAccount = Pick<Account, 'id' | 'name' | 'level'> & { parent: NestedAccount | null };

/** Every account by its id, with the accounts above it. */
export function nestedAccounts(chart: Account[]): Map<number, NestedAccount> {
  const nested = new Map<number, NestedAccount>();
  for (const { id, name, level, parentId } of chart)
    nested.set(id, { id, name, level, parent: nested.get(parentId) ?? null });
  return nested;
}

function rowsOf({ db, business }: ReadScope, lines: StoredLine[]) {
  const accounts = nestedAccounts(readChart(db));
  const names = nameAllDetails(db, new Set(lines.map(({ detailId }) => detailId)));
  return lines.map(({ id, documentId, number, dateTime, isManual, type, currency, description, ...line }) => {
    const amount = amountOf(line.amount, business.currency);
    return {
      id,
      document: { id: documentId, number, dateTime: `${dateTime}T00:00:00`, isManual: !!isManual },
      account: accounts.get(line.accountId)!,
      detail: names.get(line.detailId) ?? '',
      description,
      type,
      debit: type === TransactionType.Debit ? amount : 0,
      credit: type === TransactionType.Credit ? amount : 0,
      currency,
      currencyAmount: amountOf(line.currencyAmount, currency),
    };
  });
}

export type JournalRow = ReturnType<typeof rowsOf>[number];
