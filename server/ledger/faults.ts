import { ActionType, DocumentStatus, type DocumentType, TransactionType } from '../../common/enums';
import type { BusinessInfo, YearInfo } from '../store/book';
import { readBusiness, readYears } from '../store/business';
import type { Database, SqlValue } from '../store/database';
import { Stage } from '../store/stage';
import { wrongKeptSums } from '../store/sum-table';
import { unitsOf } from '../store/units';
import './posting';
import { detailKinds } from './rules';
import { wrongSums } from './sums';

/** A business with all its years, the newest first. */
export interface Book {
  db: Database;
  business: BusinessInfo;
  years: YearInfo[];
}

/** A rule that holds after every call. It only reads, and answers one text for each breach. */
type Invariant = (book: Book) => string[];
const invariants: Invariant[] = [];

/** Adds a rule. Areas add what holds for their records, beside their tables. */
export function addInvariant(invariant: Invariant): void {
  invariants.push(invariant);
}

/** All breaches of the rules in a business's books; there are none, unless the program has a fault. */
export function faults(db: Database): string[] {
  const book = { db, business: readBusiness(db, ''), years: readYears(db, '') };
  return invariants.flatMap((invariant) => invariant(book));
}

/** One text for each row that the query finds. */
export function breaches(db: Database, text: string, sql: string, ...values: SqlValue[]): string[] {
  return db.all(sql, ...values).map((row) => `${text}: ${JSON.stringify(row)}`);
}

/** SQL for a line's amount: a debit is above zero and a credit below. */
export const signedAmount = `iif(line.type = ${TransactionType.Debit}, line.amount, -line.amount)`;

/**
 * Adds the rule that the records of a table for which `booked` (SQL) holds have one document of these types, of their
 * own `dateTime`; the others have none, and no such document is left without its record.
 */
export function addBookedRecords(table: string, types: DocumentType[], booked = '1'): void {
  const ofTypes = `document.type IN (${types.join(', ')})`;
  const written = `FROM document WHERE sourceId = record.id AND sourceId > 0 AND ${ofTypes}`;
  addInvariant(({ db }) => [
    ...breaches(
      db,
      `${table} and its document differ`,
      `SELECT id FROM "${table}" AS record WHERE (SELECT count(*) ${written}) <> iif(${booked}, 1, 0)
         OR EXISTS (SELECT 1 ${written} AND document.dateTime <> record.dateTime)`,
    ),
    ...breaches(
      db,
      `document without its ${table}`,
      `SELECT id FROM document WHERE ${ofTypes} AND sourceId NOT IN (SELECT id FROM "${table}")`,
    ),
  ]);
}

addInvariant(function documents({ db, business }) {
  const side = (type: TransactionType) => `ifnull(sum(line.amount) FILTER (WHERE line.type = ${type}), 0)`;
  const counted = db.all<Record<'id' | 'debit' | 'credit' | 'debited' | 'credited' | 'mayDiffer', number>>(
    `SELECT document.id, debit, credit, isManual AND status = ${DocumentStatus.Draft} AS mayDiffer,
       ${side(TransactionType.Debit)} AS debited, ${side(TransactionType.Credit)} AS credited
     FROM document LEFT JOIN journalLine AS line ON line.documentId = document.id GROUP BY document.id`,
  );
  const units = (amount: number) => unitsOf(amount, business.currency);
  return [
    ...counted
      .filter(({ debit, credit, debited, credited }) => units(debit) !== debited || units(credit) !== credited)
      .map(({ id }) => `document ${id} shows other totals than its lines have`),
    ...counted
      .filter(({ debited, credited, mayDiffer }) => debited !== credited && !mayDiffer)
      .map(({ id }) => `document ${id} does not balance`),
    ...breaches(
      db,
      'document outside its year',
      `SELECT id, dateTime FROM document WHERE NOT EXISTS (
         SELECT 1 FROM financialYear WHERE number = document.year AND dateTime BETWEEN startDate AND endDate)`,
    ),
  ];
});

addInvariant(function lines({ db }) {
  const lineWhere = (text: string, condition: string) =>
    breaches(
      db,
      text,
      `SELECT documentId, line.id, accountId, detailId
       FROM journalLine AS line LEFT JOIN account ON account.id = accountId WHERE ${condition}`,
    );
  const named = detailKinds.map(
    ({ detailType, member }) => `WHEN ${detailType} THEN detailId IN (SELECT id FROM ${member})`,
  );
  const holders = ['bank', 'cash', 'pettyCash'].map((table) => `(SELECT currency FROM ${table} WHERE id = detailId)`);
  return [
    ...lineWhere('line below zero or without an account', 'amount < 0 OR account.id IS NULL'),
    ...lineWhere('line with a wrong detail', `NOT CASE detailType ${named.join(' ')} ELSE detailId = 0 END`),
    ...lineWhere('line in another currency than its holder', `currency <> coalesce(${holders.join(', ')})`),
  ];
});

addInvariant(function sums({ db }) {
  const wrong = wrongSums(db);
  return [...(wrong ? [`${wrong} sums differ from the journal`] : []), ...wrongKeptSums(db)];
});

addInvariant(function closedYears({ db, years }) {
  return years.slice(1).flatMap((year, place) => {
    if (!year.closed) return [`year ${year.number} is open, though another follows it`];
    const [opening] = db.all<{ id: number }>(
      'SELECT id FROM document WHERE year = ? AND stage = ?',
      years[place].number,
      Stage.Opening,
    );
    const leftOver = (text: string, documents: string, ...values: SqlValue[]) =>
      breaches(
        db,
        text,
        `SELECT accountId, detailId, sum(${signedAmount}) AS balance FROM journalLine AS line
         WHERE documentId IN (SELECT id FROM document WHERE ${documents}) GROUP BY 1, 2 HAVING balance <> 0`,
        ...values,
      );
    if (!opening) return [];
    const edits = [ActionType.OpeningBalanceSave, ActionType.OpeningBalanceEdit];
    const isEdited = db.get('SELECT 1 FROM actionLog WHERE recordId = ? AND action IN (?, ?)', opening.id, ...edits);
    return [
      ...leftOver(`left in closed year ${year.number}`, 'year = ?', year.number),
      ...(isEdited
        ? []
        : leftOver(
            `not carried from year ${year.number}`,
            'id = ? OR (year = ? AND stage = ?)',
            opening.id,
            year.number,
            Stage.ClosingPermanentAccounts,
          )),
    ];
  });
});
