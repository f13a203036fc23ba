import { ActionType, DocumentType } from '../../../common/enums';
import { readYearDay, toDay } from '../../../common/wire-date';
import { businessRead, yearAction, type BusinessContext, type OpenContext, type YearContext } from '../../http/calls';
import { Refusal } from '../../http/refusal';
import { takeStockIn } from '../../kinds/warehouse';
import { addDays } from '../../ledger/periods';
import { rebook, unpost } from '../../ledger/posting';
import { dateOf, translatorOf } from '../../print/printing';
import { inClosedYear } from '../../records/define-record';
import { askFirst, fieldFault, textOf } from '../../records/faults';
import { keptWhole } from '../../records/kept-whole';
import { yearDeleting, yearMoved } from '../../records/year-events';
import { MoveKind } from '../../stock/moves';
import { logged } from '../../store/action-log';
import { readYears, updateYear, yearAnswer } from '../../store/business';
import { clock } from '../../store/clock';
import type { Database } from '../../store/database';
import { listed } from '../../texts';
import { outliveYear } from '../public/payment-orders';

const yearsOf = ({ db, business }: BusinessContext) => readYears(db, business.key);

const keptYear = keptWhole(
  (context: BusinessContext, year: number) => {
    const { startDate, endDate, name, allowEditOpeningBalance } = yearsOf(context).find(
      ({ number }) => number === year,
    )!;
    return [startDate, endDate, name, allowEditOpeningBalance];
  },
  () => logged.year,
);

/** The years with the marks of their states. */
export const markedYears = (context: BusinessContext) =>
  yearsOf(context).map((year) => ({ ...yearAnswer(year), stateMark: keptYear.mark(context, year.number) }));

businessRead('financialYear/list', null, markedYears);
businessRead('financialYear/getCurrent', null, (context) => yearAnswer(yearsOf(context)[0]));

/** The first and the last day on which something was booked or moved. The opening follows the year's start. */
const documentDays = (db: Database, year: number) =>
  db.get<{ min: string | null; max: string | null }>(
    `SELECT min(date) AS min, max(date) AS max FROM (
       SELECT dateTime AS date FROM document WHERE year = ?1 AND type <> ${DocumentType.Opening}
       UNION ALL SELECT date FROM stockMove WHERE year = ?1 AND warehouseId > 0 AND kind <> ${MoveKind.Opening})`,
    year,
  )!;

businessRead('financialYear/getDocumentsDateRange', null, (context) => {
  const year = context.year ?? yearsOf(context)[0];
  const { min, max } = documentDays(context.db, year.number);
  const { allowEditOpeningBalance } = year;
  return { min: min && `${min}T00:00:00`, max: max && `${max}T00:00:00`, allowEditOpeningBalance };
});

/** The first and the last day that a request gives a year. */
export function readYearDays(
  { language }: Pick<OpenContext, 'language'>,
  dates: Record<'startDate' | 'endDate', string>,
) {
  const [startDate, endDate] = [readYearDay(dates.startDate), readYearDay(dates.endDate)];
  if (!startDate) throw fieldFault(language, 'Validation-Date', 'Start-Date');
  if (!endDate || endDate <= startDate) throw fieldFault(language, 'Validation-Date', 'End-Date');
  return { startDate, endDate };
}

yearAction(
  'financialYear/updateSetting',
  'admin',
  (context, { name, allowEditOpeningBalance, stateMark, ...dates }) => {
    const { db, year, language, log } = context;
    const { startDate, endDate } = readYearDays(context, dates);

    // No document may fall out of its year, and no day may belong to two years.
    const { min, max } = documentDays(db, year.number);
    const years = yearsOf(context);
    const place = years.findIndex(({ number }) => number === year.number);
    const [after, before] = [years[place - 1], years[place + 1]];
    const text = (day: string) => translatorOf(context).formatDate(dateOf(day));
    const checkDay = (label: MessageKey, day: string, first?: string | null, last?: string | null) => {
      if (first && day < first) throw fieldFault(language, 'Validation-Range-Min', label, text(first));
      if (last && day > last) throw fieldFault(language, 'Validation-Range-Max', label, '', text(last));
    };
    checkDay('Start-Date', startDate, before && addDays(before.endDate, 1), min);
    checkDay('End-Date', endDate, max, after && addDays(after.startDate, -1));

    const save = () => {
      updateYear(db, year.number, { startDate, endDate, name, allowEditOpeningBalance });
      const moved = { ...context, year: { ...year, startDate, endDate } };
      if (startDate !== year.startDate) moveOpening(moved);
      yearMoved.tell(moved);
      log(ActionType.FinancialSetting, logged.year, name);
    };
    return keptYear.save(context, stateMark, save, year.number);
  },
  inClosedYear,
);

/** Moves the opening to the year's new first day. Nothing else lies before it, so no cost changes. */
function moveOpening({ db, year }: YearContext): void {
  const sql = 'SELECT id FROM document WHERE year = ? AND type = ?';
  for (const { id } of db.all<{ id: number }>(sql, year.number, DocumentType.Opening)) {
    rebook(db, id, () => db.run('UPDATE document SET dateTime = ? WHERE id = ?', year.startDate, id));
  }
  db.run('UPDATE stockMove SET date = ? WHERE year = ? AND kind = ?', year.startDate, year.number, MoveKind.Opening);
}

/** Deletes the newest year with all that was recorded in it, and opens the one before again. */
yearAction('financialYear/deleteYear', 'owner', (context) => {
  const { db, year, log } = context;
  const [newest, before] = yearsOf(context);
  if (year.firstYear || year.number !== newest.number || !before) throw new Refusal('Unable-To-Delete');
  askFirst(context.query, () => {
    const others = recordersToday(context);
    return others.length && textOf(context.language, 'Year-In-Use-Today', listed(context.language, others));
  });
  db.transaction(() => {
    const bookPaymentsAgain = outliveYear(context);
    yearDeleting.tell(context);
    // Records and their documents refer to each other, so the references are checked only when all of them are deleted.
    db.exec('PRAGMA defer_foreign_keys = ON');
    db.run('DELETE FROM journalLine WHERE documentId IN (SELECT id FROM document WHERE year = ?)', year.number);
    for (const table of tablesByYear(db)) db.run(`DELETE FROM "${table}" WHERE year = ?`, year.number);
    db.run('DELETE FROM financialYear WHERE number = ?', year.number);

    const closing = db.all<{ id: number }>(
      'UPDATE document SET locked = 0 WHERE year = ? AND type = ? RETURNING id',
      before.number,
      DocumentType.Closing,
    );
    closing.forEach(({ id }) => unpost(db, id));
    updateYear(db, before.number, { closed: false });
    bookPaymentsAgain();
    takeStockIn(context, closing[0]?.id);
    log(ActionType.DeleteFinancialYear, 0, year.name);
  });
  return { key: before.key };
});

/**
 * The names of the others who have saved something in the year today, for the owner may not know of it yet. Online
 * payments come from nobody's hand, and outlive the year.
 */
function recordersToday({ db, year, user }: YearContext): string[] {
  const withId = new Set(tablesWith(db, 'id'));
  const isOfYear = tablesByYear(db)
    .filter((table) => withId.has(table))
    .map((table) => `EXISTS (SELECT 1 FROM "${table}" AS own WHERE own.id = recordId AND own.year = ?1)`);
  return db
    .all<{ user: string }>(
      `SELECT DISTINCT user FROM actionLog WHERE userId NOT IN (?2, 0) AND dateTime >= ?3 AND (${isOfYear.join(' OR ')})`,
      year.number,
      user.id,
      toDay(clock.now()),
    )
    .map((entry) => entry.user);
}

/** The tables whose rows belong to a year: they have a column of that name. */
const tablesByYear = (db: Database) => tablesWith(db, 'year');

const tablesWith = (db: Database, column: string): string[] =>
  db
    .all<{ name: string }>(
      `SELECT tables.name FROM sqlite_schema AS tables JOIN pragma_table_info(tables.name) AS columns
        WHERE tables.type = 'table' AND columns.name = ?`,
      column,
    )
    .map(({ name }) => name);
