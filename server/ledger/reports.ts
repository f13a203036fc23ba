import { DetailType, type DocumentType, TransactionType } from '../../common/enums';
import { type Account, readChart } from '../kinds/account';
import type { Sql } from '../records/query';
import type { Database, SqlValue } from '../store/database';
import { Stage } from '../store/stage';
import { amountOf } from '../store/units';
import { type Days, addDays, splitRange } from './periods';

/** The span of document numbers that a report takes; 0 at either end means no span. */
export interface DocumentRange {
  start: number;
  end: number;
  numbers: number[];
  exceptStart: number;
  exceptEnd: number;
  exceptNumbers: number[];
}

/** What every report of accounts can be narrowed by. */
export interface ReportScope {
  year: number;
  /** The first and the last day, both included. */
  start: string;
  end: string;
  /** The id of a project; 0 for all, -1 for what stands on no project. */
  projectId: number;
  /** The projects of a member who is kept to some: nothing outside them counts. */
  projectIds?: number[];
  stages: Stage[];
  documentRange?: DocumentRange | null;
  /** True for documents written by hand, false for all others. Only reports that read lines know it. */
  isManual?: boolean;
  /** The condition for the documents that are open to the member; null for all. */
  open?: Sql | null;
}

/** The stages that the three switches of the accounting reports stand for. */
export function stagesOf(opening: boolean, closing: boolean, afterClosingTemporaryAccounts: boolean): Stage[] {
  if (afterClosingTemporaryAccounts) return [Stage.Opening, Stage.Ordinary, Stage.ClosingTemporaryAccounts];
  return [
    ...(opening ? [Stage.Opening] : []),
    Stage.Ordinary,
    ...(closing ? [Stage.ClosingTemporaryAccounts, Stage.ClosingPermanentAccounts] : []),
  ];
}

interface Condition {
  sql: string[];
  values: SqlValue[];
}

const among = (column: string) => `${column} IN (SELECT value FROM json_each(?))`;

function inProjectAndStages({ projectId, projectIds, stages }: ReportScope, project: string, stage: string): Condition {
  const condition: Condition = { sql: [among(stage)], values: [JSON.stringify(stages)] };
  if (projectId !== 0) {
    condition.sql.push(`${project} = ?`);
    condition.values.push(Math.max(projectId, 0));
  }
  if (projectIds) {
    condition.sql.push(among(project));
    condition.values.push(JSON.stringify(projectIds));
  }
  return condition;
}

/** The conditions that a scope puts on documents beside their days. */
function amongDocuments({ documentRange, open }: ReportScope): Condition {
  const { sql, values } = inDocumentRange(documentRange);
  return open ? { sql: [...sql, open.text], values: [...values, ...open.values] } : { sql, values };
}

export function inDocumentRange(range: DocumentRange | null | undefined): Condition {
  const condition: Condition = { sql: [], values: [] };
  if (!range) return condition;
  const { start, end, numbers, exceptStart, exceptEnd, exceptNumbers } = range;
  if (start * end > 0 || numbers.length > 0) {
    condition.sql.push(`(document.number BETWEEN ? AND ? OR ${among('document.number')})`);
    condition.values.push(...(start * end > 0 ? [start, end] : [0, 0]), JSON.stringify(numbers));
  }
  if (exceptStart * exceptEnd > 0) {
    condition.sql.push('document.number NOT BETWEEN ? AND ?');
    condition.values.push(exceptStart, exceptEnd);
  }
  if (exceptNumbers.length > 0) {
    condition.sql.push(`NOT ${among('document.number')}`);
    condition.values.push(JSON.stringify(exceptNumbers));
  }
  return condition;
}

/** The conditions that a scope puts on `line` and its `document`. */
export function inScope(scope: ReportScope): Condition {
  const { year, start, end, isManual } = scope;
  const parts: Condition[] = [
    { sql: ['document.year = ?', 'document.dateTime BETWEEN ? AND ?'], values: [year, start, end] },
    inProjectAndStages(scope, 'line.projectId', 'document.stage'),
    amongDocuments(scope),
    ...(isManual === undefined ? [] : [{ sql: ['document.isManual = ?'], values: [Number(isManual)] }]),
  ];
  return { sql: parts.flatMap(({ sql }) => sql), values: parts.flatMap(({ values }) => values) };
}

/** Whether the scope takes every line of its days. */
export const takesAllLines = ({ projectId, projectIds, stages, documentRange, isManual, open }: ReportScope) =>
  projectId === 0 &&
  !projectIds &&
  stages.length === stagesOf(true, true, false).length &&
  inDocumentRange(documentRange).sql.length === 0 &&
  isManual === undefined &&
  !open;

/** The sums of both sides, in whole units. */
export interface Sides {
  debit: number;
  credit: number;
}
type SumRow = Sides & { accountId: number };

export function addSides(rows: (readonly [accountId: number, Sides])[]): Map<number, Sides> {
  const sums = new Map<number, Sides>();
  for (const [accountId, { debit, credit }] of rows) {
    const sum = sums.get(accountId) ?? { debit: 0, credit: 0 };
    sums.set(accountId, { debit: sum.debit + debit, credit: sum.credit + credit });
  }
  return sums;
}

/**
 * The turnover of every account that has one, without the accounts below it. For several years, give one scope for
 * each.
 */
export const sumAccounts = (db: Database, ...years: ReportScope[]): Map<number, Sides> =>
  addSides(years.flatMap((scope) => sumsOf(db, scope).map((row) => [row.accountId, row] as const)));

function sumsOf(db: Database, scope: ReportScope): SumRow[] {
  if (scope.start > scope.end) return [];
  const some = amongDocuments(scope);
  // The summaries know no documents, so some of them are read from the lines.
  const { periods, edges } =
    some.sql.length > 0
      ? { periods: null, edges: [{ from: scope.start, until: addDays(scope.end, 1) }] }
      : splitRange(scope.start, scope.end);
  return [
    ...(periods ? sumPeriods(db, scope, periods) : []),
    ...edges.flatMap((days) => sumDays(db, scope, days, some)),
  ];
}

function sumPeriods(db: Database, scope: ReportScope, { from, until }: Days): SumRow[] {
  const { sql, values } = inProjectAndStages(scope, 'projectId', 'stage');
  return db.all<SumRow>(
    `SELECT accountId, sum(debit) AS debit, sum(credit) AS credit FROM accountSum
     WHERE year = ? AND period >= ? AND period < ? AND ${sql.join(' AND ')} GROUP BY accountId`,
    scope.year,
    from,
    until,
    ...values,
  );
}

function sumDays(db: Database, scope: ReportScope, { from, until }: Days, some: Condition): SumRow[] {
  const { sql, values } = inProjectAndStages(scope, 'line.projectId', 'document.stage');
  return db.all<SumRow>(
    `SELECT line.accountId, sum(iif(line.type = ${TransactionType.Debit}, line.amount, 0)) AS debit,
       sum(iif(line.type = ${TransactionType.Credit}, line.amount, 0)) AS credit
     FROM document JOIN journalLine AS line ON line.documentId = document.id
     WHERE document.year = ? AND document.dateTime >= ? AND document.dateTime < ?
       AND ${[...sql, ...some.sql].join(' AND ')} GROUP BY line.accountId`,
    scope.year,
    from,
    until,
    ...values,
    ...some.values,
  );
}

interface DaySum {
  stage: Stage;
  day: string;
  accountId: number;
  type: TransactionType;
  units: number;
  /** The lowest and the highest number of the documents. */
  first: number;
  last: number;
}

/** What was booked on each side of each account, by stage and day, in the lines for which `only` holds. */
export function sumByDay(db: Database, scope: ReportScope, only: Sql[] = []): DaySum[] {
  const { sql, values } = inScope(scope);
  return db.all<DaySum>(
    `SELECT document.stage, document.dateTime AS day, line.accountId, line.type, sum(line.amount) AS units,
       min(document.number) AS first, max(document.number) AS last
     FROM document JOIN journalLine AS line ON line.documentId = document.id
     WHERE ${[...sql, ...only.map(({ text }) => text)].join(' AND ')} GROUP BY 1, 2, 3, 4 ORDER BY 1, 2`,
    ...values,
    ...only.flatMap((one) => one.values),
  );
}

/** Debit less credit of a contact, holder or product, by the accounts on which it stands. */
export function sumDetail(db: Database, scope: ReportScope, detailId: number): Map<number, number> {
  const { sql, values } = inScope(scope);
  const rows = db.all<{ accountId: number; units: number }>(
    `SELECT line.accountId, sum(iif(line.type = ${TransactionType.Debit}, line.amount, -line.amount)) AS units
     FROM journalLine AS line CROSS JOIN document ON document.id = line.documentId
     WHERE line.detailId = ? AND ${sql.join(' AND ')} GROUP BY line.accountId`,
    detailId,
    ...values,
  );
  return new Map(rows.map(({ accountId, units }) => [accountId, units]));
}

/** Adds to each account's sums those of all accounts below it. */
export function rollUp(chart: Account[], sums: Map<number, Sides>): Map<number, Sides> {
  const total = new Map(chart.map(({ id }) => [id, { debit: 0, credit: 0, ...sums.get(id) }]));
  // The chart names parents before their children, so backwards every account is complete when its parent takes it.
  for (const { id, parentId } of chart.toReversed()) {
    const [own, parent] = [total.get(id)!, total.get(parentId)];
    if (!parent) continue;
    parent.debit += own.debit;
    parent.credit += own.credit;
  }
  return total;
}

const onItsSide = ({ debit, credit }: Sides): Sides => ({
  debit: Math.max(debit - credit, 0),
  credit: Math.max(credit - debit, 0),
});

/**
 * The trial balance: for every account the turnover between the two days, the balance with which the year was opened
 * and the balance carried from the days before.
 */
export function trialBalance(db: Database, scope: ReportScope, yearStart: string, currency: string) {
  const chart = readChart(db);
  const sum = (part: Partial<ReportScope>) => rollUp(chart, sumAccounts(db, { ...scope, ...part }));
  const turnover = sum({});
  const opening = sum({ start: yearStart, end: scope.end, stages: [Stage.Opening] });
  const before = sum({ start: yearStart, end: addDays(scope.start, -1) });
  const amount = (units: number) => amountOf(units, currency);
  return chart.map((account) => {
    const { debit, credit } = turnover.get(account.id)!;
    const opened = onItsSide(opening.get(account.id)!);
    const carried = onItsSide(before.get(account.id)!);
    return {
      account,
      debit: amount(debit),
      credit: amount(credit),
      openingDebit: amount(opened.debit),
      openingCredit: amount(opened.credit),
      remainingDebit: amount(carried.debit),
      remainingCredit: amount(carried.credit),
    };
  });
}

export const detailNames: Partial<Record<DetailType, { table: string; name: string }>> = {
  [DetailType.Contact]: { table: 'contact', name: 'displayName' },
  [DetailType.Bank]: { table: 'bank', name: 'name' },
  [DetailType.Cash]: { table: 'cash', name: 'name' },
  [DetailType.PettyCash]: { table: 'pettyCash', name: 'name' },
  [DetailType.Product]: { table: 'product', name: 'name' },
};

/** How sub-accounts are called in reports: "000012 - Name". */
export function nameDetails(db: Database, detailType: DetailType, ids: Iterable<number>): Map<number, string> {
  const source = detailNames[detailType];
  if (!source) return new Map();
  const rows = db.all<{ id: number; name: string }>(
    `SELECT id, code || ' - ' || ${source.name} AS name FROM ${source.table} WHERE ${among('id')}`,
    JSON.stringify([...ids]),
  );
  return new Map(rows.map(({ id, name }) => [id, name]));
}

/** The names of sub-accounts of any kind. */
export const nameAllDetails = (db: Database, ids: Iterable<number>): Map<number, string> =>
  new Map(Object.keys(detailNames).flatMap((type) => [...nameDetails(db, Number(type), ids)]));

interface LineRow {
  id: number;
  documentId: number;
  dateTime: string;
  number: number;
  documentDescription: string;
  documentType: DocumentType;
  description: string;
  accountId: number;
  detailId: number;
  quantity: number;
  type: TransactionType;
  amount: number;
  currency: string;
  currencyAmount: number;
  projectId: number;
}

const documentOf = ({ documentId, dateTime, number, documentDescription, documentType }: LineRow) => ({
  id: documentId,
  dateTime: `${dateTime}T00:00:00`,
  number,
  description: documentDescription,
  documentType,
});

/**
 * The journal's lines on an account and all below it, or on the account `alone`, by date and number; 0 for every
 * account, every sub-account. The accounts `besides` don't count.
 * `seen` picks the sub-accounts that are named; the lines on others have null in their place.
 */
export function ledgerLines(
  db: Database,
  scope: ReportScope & { accountId: number; alone?: boolean; detailId: number; besides?: number[] },
  currency: string,
  seen: (detailType: DetailType, ids: number[]) => Set<number> = (_, ids) => new Set(ids),
) {
  const { accountId, alone, detailId, besides = [] } = scope;
  const chart = new Map(readChart(db).map((account) => [account.id, account]));
  const { sql, values } = inScope(scope);
  if (accountId) {
    sql.push(among('line.accountId'));
    const within = () => [...chart.values()].filter((each) => isWithin(chart, each, accountId)).map(({ id }) => id);
    values.push(JSON.stringify(alone ? [accountId] : within()));
  }
  if (detailId) {
    sql.push('line.detailId = ?');
    values.push(detailId);
  }
  if (besides.length > 0) {
    sql.push(`NOT ${among('line.accountId')}`);
    values.push(JSON.stringify(besides));
  }
  // CROSS: an account's lines are found first, not the year's documents.
  const found = db.all<LineRow>(
    `SELECT line.id, line.documentId, document.dateTime, document.number, document.description AS documentDescription,
       document.type AS documentType, line.description, line.accountId, line.detailId, line.quantity, line.type, line.amount, line.currency,
       line.currencyAmount, line.projectId
     FROM journalLine AS line CROSS JOIN document ON document.id = line.documentId
     WHERE ${sql.join(' AND ')} ORDER BY document.dateTime, document.number, line.documentId, line.id`,
    ...values,
  );

  const details = new Map<DetailType, Set<number>>();
  for (const row of found) {
    const { detailType } = chart.get(row.accountId)!;
    if (!details.has(detailType)) details.set(detailType, new Set());
    details.get(detailType)!.add(row.detailId);
  }
  const shown = new Set([...details].flatMap(([detailType, ids]) => [...seen(detailType, [...ids])]));
  const names = new Map([...details].flatMap(([detailType, ids]) => [...nameDetails(db, detailType, ids)]));
  const documents = new Map<number, ReturnType<typeof documentOf>>();
  return found.map((row) => {
    const account = chart.get(row.accountId)!;
    // One for all its lines: answers are packed by it.
    if (!documents.has(row.documentId)) documents.set(row.documentId, documentOf(row));
    return {
      id: row.id,
      document: documents.get(row.documentId)!,
      description: row.description || row.documentDescription,
      detail: shown.has(row.detailId) ? (names.get(row.detailId) ?? '') : null,
      name: account.name,
      parentName: chart.get(account.parentId)?.name ?? '',
      level: account.level,
      quantity: row.quantity,
      type: row.type,
      amount: amountOf(row.amount, currency),
      currency: row.currency,
      currencyAmount: amountOf(row.currencyAmount, row.currency),
      projectId: row.projectId,
    };
  });
}

/** Whether an account is the given one or stands below it. */
export function isWithin(chart: Map<number, Account>, account: Account | undefined, id: number): boolean {
  for (; account; account = chart.get(account.parentId)) if (account.id === id) return true;
  return false;
}
