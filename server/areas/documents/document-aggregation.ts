import { loadOptions } from '../../../common/calls/parts';
import { Type } from '../../../common/calls/schema';
import { TransactionType } from '../../../common/enums';
import type { Filter } from '../../../common/filter';
import { toLatinDigits } from '../../../common/localization/digits';
import { Permission } from '../../../common/permission';
import { summedDocuments } from '../../../common/report-periods';
import { fromWireDate, readDay } from '../../../common/wire-date';
import { type YearContext, yearAction, yearQuery, yearRead } from '../../http/calls';
import { notAllowed, Refusal, refuse, rowFault } from '../../http/refusal';
import { account, readChart } from '../../kinds/account';
import { project } from '../../kinds/project';
import { aggregate } from '../../ledger/aggregation';
import { addDays } from '../../ledger/periods';
import { stagesOf, sumByDay } from '../../ledger/reports';
import { translatorOf } from '../../print/printing';
import { attachable } from '../../records/attachable';
import { anyRecord, inClosedYear } from '../../records/define-record';
import { askFirst, textOf } from '../../records/faults';
import { type Row, choice, day, lines, link, number, text } from '../../records/fields';
import { nextNumber, recordNumber } from '../../records/numbers';
import { RecordKind } from '../../records/record-kind';
import type { SaveScope } from '../../records/saving';
import { yearMoved } from '../../records/year-events';
import { historyOf } from '../../store/action-log';
import { amountOf, unitsOf } from '../../store/units';
import { translators } from '../../texts';
import { openInRange, refuseSortingUnseen } from './document';

const [view, save, remove] = [
  Permission.Document_Aggregation_View,
  Permission.Document_Aggregation_Save,
  Permission.Document_Aggregation_Delete,
];

const fields = {
  year: number(0, { own: true }),
  number: recordNumber(),
  reference: number(0, { own: true }),
  /** The first of the days that are summed up; the date is the last. Those of older versions don't know it. */
  startDate: day({ own: true }),
  dateTime: day({ required: true, label: 'Date' }),
  description: text(4000),
  debit: number(0, { own: true }),
  credit: number(0, { own: true }),
  project: link(project),
  transactions: lines({
    account: link(account),
    type: choice(TransactionType, TransactionType.Debit),
    amount: number(),
    description: text(4000),
  }),
};
type Aggregation = Row<typeof fields>;

/** Sums of journal documents, for the books that are handed in on paper. They book nothing themselves. */
export const documentAggregation = new RecordKind('documentAggregation', {
  rights: { view, save, delete: remove },
  notFound: 'Document-Not-Found',
  yearly: true,
  fields,
  indexes: [['year', 'number']],
  check: (row, scope, old) => faultOf(row, scope) ?? complete(row, scope, old),
});
attachable(documentAggregation, {
  type: 'DocumentAggregation',
  noteKey: 'document-aggregation-',
  by: 'id',
});

// The opening has moved with the year's start, and its sum follows. Neither is there anything to sum up after the end.
yearMoved.listen(({ db, year: { number, startDate, endDate } }) => {
  const moved = ['startDate', 'dateTime'].map((day) => `${day} = min(max(${day}, ?2), ?3)`);
  db.run(`UPDATE documentAggregation SET ${moved} WHERE year = ?1`, number, startDate, endDate);
});

/** The sides may differ: it may stand for a part of the accounts. */
function faultOf({ id, number, dateTime, transactions }: Aggregation, { db, year }: SaveScope): Message | null {
  const date = dateTime!.slice(0, 10);
  if (date < year!.startDate || date > year!.endDate) return 'Date-Outside-Fiscal-Year';
  for (const [row, line] of transactions.entries()) {
    if (!line.account) return rowFault('Transaction--Invalid-Account', row);
    if (line.amount < 0) return rowFault('Transaction--Amount-Must-Be-Greater-Than-0', row);
  }
  const sql = 'SELECT 1 FROM documentAggregation WHERE year = ? AND number = ? AND id <> ?';
  return db.get(sql, year!.number, number, id) ? 'Document-Number-Is-Taken' : null;
}

/** Fills in what the server sets: numbers, rounded amounts and totals. Answers a fault of these. */
function complete(row: Aggregation, { db, year, business }: SaveScope, old: Aggregation | null): Message | null {
  const last = db.get<{ reference: number }>(
    'SELECT ifnull(max(reference), 0) AS reference FROM documentAggregation WHERE year = ?',
    year!.number,
  )!;
  row.number ||= old?.number ?? nextNumber(db, 'documentAggregation', 'year = ?', year!.number);
  row.reference ||= last.reference + 1;
  // One that somebody writes stands for its own day, whatever day that becomes.
  if (old ? old.startDate === old.dateTime : !row.startDate) row.startDate = row.dateTime;
  const totals = { [TransactionType.Debit]: 0, [TransactionType.Credit]: 0 };
  for (const line of row.transactions) {
    const units = unitsOf(line.amount, business.currency);
    line.amount = amountOf(units, business.currency);
    totals[line.type] += units;
  }
  row.debit = amountOf(totals[TransactionType.Debit], business.currency);
  row.credit = amountOf(totals[TransactionType.Credit], business.currency);
  return Object.values(totals).every(Number.isSafeInteger) ? null : 'Amounts-Too-Large';
}

const find = (context: YearContext) => documentAggregation.get(context, Number(context.params['id']));

yearRead('documentAggregation/get/:id', view, find);
yearRead('documentAggregation/history/:id', view, (context) => historyOf(context.db, find(context).id));
yearQuery('documentAggregation/list', view, loadOptions, (context, body) => documentAggregation.page(context, body));
// They book nothing, and the closing documents can be summed up only once the year is closed.
yearAction(
  'documentAggregation/save',
  save,
  anyRecord,
  (context, body) => documentAggregation.save(context, body),
  inClosedYear,
);
yearAction(
  'documentAggregation/delete',
  remove,
  Type.Array(Type.Integer(), { maxItems: 200 }),
  (context, ids) => documentAggregation.remove(context, ids),
  inClosedYear,
);
const allIds = (context: YearContext) => documentAggregation.all(context).map(({ id }) => id);
yearAction('documentAggregation/deleteAll', remove, (context) => documentAggregation.remove(context, allIds(context)), {
  ...inClosedYear,
  loggedAs: allIds,
});

/** Those of one day keep their order. */
yearAction(
  'documentAggregation/sortDocuments',
  save,
  (context) => {
    refuseSortingUnseen(context);
    const { db, year } = context;
    db.run(
      `UPDATE documentAggregation SET number = place FROM (
       SELECT id AS sorted, row_number() OVER (ORDER BY dateTime, number, id) AS place
       FROM documentAggregation WHERE year = ?
     ) WHERE id = sorted AND number <> place`,
      year.number,
    );
  },
  inClosedYear,
);

yearRead('documentAggregation/getAccounts', save, ({ db, year }) => {
  const counted = db.all<{ accountId: number; count: number }>(
    `SELECT accountId, count(DISTINCT documentId) AS count FROM journalLine
     WHERE documentId IN (SELECT id FROM document WHERE year = ?) GROUP BY accountId`,
    year.number,
  );
  const counts = new Map(counted.map(({ accountId, count }) => [accountId, count]));
  return readChart(db).map(({ id, level, name, parentId }) => ({
    id,
    level,
    name,
    parentId,
    docCount: counts.get(id) ?? 0,
  }));
});

/** What is summed up anew: some days, the accounts that are chosen for it, and those on which something is booked then. */
interface Choice {
  days: [start: string, end: string];
  accountIds: number[];
  bookedIds: Set<number>;
}

/**
 * The sums that hold some of this, or only what isn't booked any more, for the projects that are asked for: their days, what
 * else they hold, the accounts on which they hold the chosen money, and those on which they hold it together with other.
 */
function findSums(context: YearContext, { days, accountIds, bookedIds }: Choice, projects: Filter) {
  const chart = readChart(context.db);
  const chosen = new Set(accountIds);
  // The chart names parents before their children, which count for them.
  for (const { id, parentId } of chart) if (chosen.has(parentId)) chosen.add(id);
  let unsummed = context.year.startDate;
  return documentAggregation
    .all(context, projects, [{ selector: 'dateTime' }])
    .flatMap(({ id, startDate, dateTime }) => {
      const end = dateTime!.slice(0, 10);
      // One that doesn't know its first day goes on from the sum before.
      const [start] = [startDate?.slice(0, 10) ?? unsummed, end].sort();
      unsummed = addDays(end, 1);
      if (start > days[1] || end < days[0]) return [];
      const sum = documentAggregation.get(context, id);
      const summed = new Set(sum.transactions.map(({ account }) => account!.id));
      // What is booked on an account was summed on it, or on the nearest one above it.
      const places = new Map<number, number | undefined>();
      for (const { id, parentId } of chart) places.set(id, summed.has(id) ? id : places.get(parentId));
      const placesOf = (areChosen: boolean) =>
        new Set([...bookedIds].filter((id) => chosen.has(id) === areChosen).map((id) => places.get(id)));
      const [found, kept] = [placesOf(true), placesOf(false)];
      // What these days no longer book goes, but a sum may hold it for others.
      const isWhole = start >= days[0] && end <= days[1];
      const isOthers = (id: number) => !chosen.has(id) && !found.has(id) && (kept.has(id) || !isWhole);
      const others = sum.transactions.filter(({ account }) => isOthers(account!.id));
      const holding = sum.transactions.flatMap(({ account }) => (found.has(account!.id) ? [account!] : []));
      const shared = holding.filter(({ id }) => kept.has(id));
      return others.length < sum.transactions.length
        ? [{ start, end, holding, shared, sum: { ...sum, transactions: others } }]
        : [];
    });
}

/** Refuses days or accounts of which some are summed up with others: these would be counted twice, or lost with the old sum. */
function refusePartOfSums(context: YearContext, { days }: Choice, found: ReturnType<typeof findSums>) {
  const [account] = found.flatMap(({ shared }) => shared);
  if (account) throw new Refusal(textOf(context.language, 'Account-Summed-Up-With-Others', account.name));
  const all = [...days, ...found.flatMap(({ start, end }) => [start, end])].sort();
  const whole = [all[0], all.at(-1)!];
  if (whole.every((day, place) => day === days[place])) return;
  const words = translatorOf(context);
  const shown = whole.map((day) => words.formatDate(fromWireDate(day)));
  throw new Refusal(textOf(context.language, 'Days-Summed-Up-With-Others', ...shown));
}

yearAction(
  'documentAggregation/create',
  save,
  (context, body) => {
    const { db, year, business, language } = context;
    const { projectId, documentRange } = body;
    const [start, end] = [readDay(body.startDate), readDay(body.endDate)];
    if (!start || !end) throw new Refusal('Invalid-Data');
    refuse((start < year.startDate || end > year.endDate) && 'Date-Outside-Fiscal-Year');
    const ofProject = projectId ? project.get(context, projectId) : null;

    const open = openInRange(context, documentRange);
    const scope = {
      year: year.number,
      start,
      end,
      projectId,
      stages: stagesOf(true, true, false),
      documentRange,
      open,
    };
    const sums = aggregate(db, scope, body.accountIds, body.aggregationPeriod, business.calendar);
    refuse(sums.length === 0 && 'Nothing-To-Aggregate');
    const booked = sumByDay(db, { ...scope, documentRange: null, open: null });
    const bookedIds = new Set(booked.map(({ accountId }) => accountId));
    const choice: Choice = { days: [start, end], accountIds: body.accountIds, bookedIds };
    const sumsOf = (projects: Filter) => findSums(context, choice, projects);
    const found = sumsOf(['project.id', '=', projectId || null]);
    if (body.replaces) refusePartOfSums(context, choice, found);
    const earlier = found.map(({ sum }) => sum);
    askFirst(body, () => {
      if (earlier.length) return textOf(language, 'Days-Summed-Up-Already');
      // A sum of all projects holds that of a single one.
      const others = sumsOf(['project.id', projectId ? '=' : '<>', null]);
      return others.flatMap(({ holding }) => holding).length && textOf(language, 'Project-Summed-Up-Twice');
    });
    return db.transaction(() => {
      if (body.replaces && earlier.length) {
        if (!context.can(remove)) throw notAllowed();
        const [left, gone] = [true, false].map((some) => earlier.filter((sum) => sum.transactions.length > 0 === some));
        documentAggregation.remove(
          context,
          gone.map(({ id }) => id),
        );
        for (const sum of left) documentAggregation.save(context, sum);
      }
      return sums.map(({ start, date, first, last, lines }) => {
        const description = toLatinDigits(summedDocuments(translators[language], first, last));
        const transactions = lines.map(({ accountId, type, units }) => {
          return { account: { id: accountId }, type, amount: amountOf(units, business.currency), description };
        });
        const request = { dateTime: `${date}T00:00:00`, description, project: ofProject, transactions };
        return documentAggregation.save(context, request, { startDate: `${start}T00:00:00` });
      })[0];
    });
  },
  inClosedYear,
);
