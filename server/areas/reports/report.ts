import type { Body } from '../../../common/calls/described';
import { ActionType, DetailType } from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { packRows, unpackRows } from '../../../common/reports/packed-rows';
import { lacksEarlierYears, ledgerReports } from '../../../common/rights';
import { readDay } from '../../../common/wire-date';
import { type BusinessContext, type YearContext, businessAction, businessRead, yearQuery } from '../../http/calls';
import { PackedAnswer } from '../../http/file-answer';
import { Refusal, notAllowed } from '../../http/refusal';
import { seenProjectIds, project } from '../../kinds/project';
import { seenDetails } from '../../ledger/document-lines';
import { type ReportScope, ledgerLines, stagesOf, trialBalance } from '../../ledger/reports';
import { periodOf } from '../../print/define-table';
import { given } from '../../print/pieces';
import { translatorOf } from '../../print/printing';
import type { Value } from '../../print/values';
import { bookTables, type YearInfo } from '../../store/book';
import { readYears } from '../../store/business';
import { openInRange, openInReports } from '../documents/document';
import { closedWages } from '../payroll/salary';
import { sumClosed, sumClosedInLedger } from './closed-lines';

type AskedPeriod = Pick<ReportScope, 'start' | 'end' | 'projectId'>;
type Asked = Partial<Body<'report/getTrialBalance'>> & AskedPeriod;

/**
 * The days that a request asks for, in whatever years they lie, and its project, which the member must be allowed to
 * see.
 */
export function askedPeriod(context: YearContext, { start: from, end: to, projectId }: AskedPeriod): AskedPeriod {
  if (projectId > 0) project.get(context, projectId);
  const [start, end] = [readDay(from), readDay(to)];
  if (!start || !end) throw new Refusal('Invalid-Data');
  return { start, end, projectId };
}

/**
 * The documents that a report counts: those of the days inside the year and of projects that the member may see.
 * Opening and closing documents count too, unless the body says otherwise.
 */
export function scopeOf(context: YearContext, body: Asked): ReportScope {
  const { year } = context;
  const { includeOpeningDocument = true, includeClosingDocument = true, afterClosingTemporaryAccounts = false } = body;
  const { start, end, projectId } = askedPeriod(context, body);
  return {
    year: year.number,
    start: start < year.startDate ? year.startDate : start,
    end: end > year.endDate ? year.endDate : end,
    projectId,
    projectIds: seenProjectIds(context),
    stages: stagesOf(includeOpeningDocument, includeClosingDocument, afterClosingTemporaryAccounts),
    documentRange: body.documentRange,
    open: openInRange(context, body.documentRange),
  };
}

/**
 * The scope of a report that shows lines: those of documents that are closed to the member stay out. For the lines on one
 * record see `sumClosed`.
 */
export const lineScope = (context: YearContext, body: Asked): ReportScope => ({
  ...scopeOf(context, body),
  open: openInReports(context),
});

/** The line below the title of a report that tells balances. */
export const balancePeriodOf = (
  context: Parameters<typeof periodOf>[0] & { year: YearInfo },
  period: Parameters<typeof periodOf>[1],
): Value[] =>
  given([
    ...periodOf(context, period),
    lacksEarlierYears(context.member, context.year, period.projectId ?? 0) && { message: 'Without-Earlier-Years' },
  ]);

/** Up to this many documents are named by their numbers. */
const mostNamed = 4;

/**
 * What stands below the title of a printed report: its period, its project, and the documents to which it is narrowed.
 * `status` is the journal's choice.
 */
export function narrowedBy(context: YearContext, body: Asked, status?: number | null): Value[] {
  const t = translatorOf(context);
  const numbers = (key: string, start = 0, end = 0, others: number[] = []) => {
    const named = given([
      start * end > 0 && t.translate('Period-x-To-y', start, end),
      ...others.slice(0, mostNamed),
      others.length > mostNamed && '…',
    ]);
    return named.length > 0 && t.translate(key, named.join(context.language === 'fa' ? '، ' : ', '));
  };
  const range = body.documentRange;
  const { includeOpeningDocument: opening = true, includeClosingDocument: closing = true } = body;
  const stages = body.afterClosingTemporaryAccounts
    ? 'After-Closing-Temporary-Accounts'
    : opening
      ? !closing && 'Exclude-Closing-Documents'
      : closing
        ? 'Exclude-Opening-Documents'
        : 'Exclude-Opening-Closing-Documents';
  return [
    ...balancePeriodOf(context, scopeOf(context, body)),
    ...given<Value>([
      numbers('Documents-x', range?.start, range?.end, range?.numbers),
      numbers('Without-Documents-x', range?.exceptStart, range?.exceptEnd, range?.exceptNumbers),
      status && { message: status === 1 ? 'Manual-Documents' : 'Automatic-Documents' },
      stages && { message: stages },
    ]),
  ];
}

/**
 * The books of each year that the asked days touch, the oldest first, each with its scope; for figures that add up over
 * years.
 */
export function scopesByYear(context: YearContext, body: Asked): [YearContext, ReportScope][] {
  const { start, end } = askedPeriod(context, body);
  const touched = readYears(context.db, context.business.key).filter(
    (year) => year.startDate <= end && year.endDate >= start,
  );
  return (touched.length > 0 ? touched.reverse() : [context.year]).map((year) => {
    const books = { ...context, year };
    return [books, scopeOf(books, body)];
  });
}

/** The right to the report that shows the lines of one record, by the type of that record. */
const cards: Partial<Record<DetailType, Permission>> = {
  [DetailType.Contact]: Permission.Reports_22,
  [DetailType.Product]: Permission.Reports_42,
  [DetailType.Bank]: Permission.Reports_51,
  [DetailType.Cash]: Permission.Reports_52,
  [DetailType.PettyCash]: Permission.Reports_53,
};

/** The lines on an account, or on one record there, that the member may see. */
export function transactionsOf(
  context: YearContext,
  { accountId, alone, detailId, ...body }: Asked & { accountId: number; alone?: boolean; detailId: number },
) {
  const { db, business, can } = context;
  const readsLedger = ledgerReports.some((right) => can(right));
  const readsCards = detailId > 0 && Object.values(cards).some((right) => can(right));
  if (!readsLedger && !readsCards) throw notAllowed();
  const seen = (detailType: DetailType, ids: number[]) => {
    const card = cards[detailType];
    return readsLedger || (card && can(card)) ? seenDetails(context, detailType, ids) : new Set<number>();
  };
  const besides = detailId ? closedWages(context, detailId) : [];
  const scope = { ...scopeOf(context, body), accountId, alone, detailId, besides };
  const lines = ledgerLines(db, scope, business.currency, seen);
  if (detailId === 0) return sumClosedInLedger(context, lines);
  const named = lines.flatMap(({ detail, ...line }) => (detail === null ? [] : { ...line, detail }));
  return sumClosed(context, named);
}

yearQuery(
  'report/getTransactions',
  null,
  (context, body) => new PackedAnswer(packRows(transactionsOf(context, body)), unpackRows),
  { before: (context, { isDownload }) => isDownload && context.log(ActionType.ExportAll, 0, context.year.name) },
);

yearQuery('report/getTrialBalance', null, (context, body) => {
  if (!context.can(Permission.Reports_13) && !context.can(Permission.Reports_14)) throw notAllowed();
  return trialBalance(context.db, scopeOf(context, body), context.year.startDate, context.business.currency);
});

/** The reports that a member keeps at hand, in the order in which he or she put them. */
bookTables('CREATE TABLE IF NOT EXISTS favoriteReports (userId INTEGER PRIMARY KEY, reports TEXT NOT NULL) STRICT');

const favoritesOf = ({ db, user }: BusinessContext) =>
  db.get<{ reports: string }>('SELECT reports FROM favoriteReports WHERE userId = ?', user.id)?.reports ?? '[]';

businessRead('report/getFavorite', null, (context) => JSON.parse(favoritesOf(context)) as number[]);
businessAction(
  'report/setFavorite',
  null,
  (context, reports) => {
    const { db, user, query } = context;
    const stored = JSON.parse(favoritesOf(context)) as number[];
    // The list from which the page began; the member may have changed the stored one on another page or device since.
    const before = query['before']?.split(',').map(Number) ?? stored;
    const isAdded = (id: number) => !before.includes(id);
    const merged = [
      ...reports.filter((id) => !isAdded(id) && stored.includes(id)),
      ...stored.filter((id) => isAdded(id) && !reports.includes(id)),
      ...reports.filter(isAdded),
    ];
    db.run('INSERT OR REPLACE INTO favoriteReports VALUES (?, ?)', user.id, JSON.stringify(merged));
  },
  // Reports are no records, though they have numbers.
  { inClosedYear: true, loggedAs: () => [] },
);
