import { DocumentType } from '../../../common/enums';
import type { LoadOptions } from '../../../common/filter';
import { Permission } from '../../../common/permission';
import { type JournalItem, type JournalPeriodRow, ReportChartData } from '../../../common/report-periods';
import { type YearContext, yearQuery } from '../../http/calls';
import { pageOf } from '../../http/page';
import { refuse } from '../../http/refusal';
import { Type } from '../../http/schema';
import { readChart } from '../../ledger/accounts';
import { journalPage, type JournalRow, nestedAccounts } from '../../ledger/journal';
import { type ReportScope, sumByDay } from '../../ledger/reports';
import { Stage } from '../../ledger/sums';
import { amountOf } from '../../ledger/units';
import { type BodyOf, defineTable, gridOptions, gridRows, optional } from '../../print/define-table';
import { translatorOf } from '../../print/printing';
import { type Columns, table } from '../../print/table';
import { loadOptions } from '../../records/define-record';
import { aggregatedLines } from './aggregated-lines';
import { narrowedBy, rangeBody, scopeOf } from './report';

/** 0 all documents, 1 those written by hand, 2 the others. */
const status = Type.Integer({ minimum: 0, maximum: 2 });
const linesBody = { ...rangeBody, loadOptions: optional(loadOptions) };
const printedLines = { ...linesBody, status: optional(status) };
const optionsOf = (body: BodyOf<typeof linesBody>) => (body.loadOptions ?? {}) as LoadOptions;

const longestPage = 1000;
/** Some 2,000 pages. */
const mostPrinted = 50_000;

type PrintedLine = Pick<JournalRow, 'account' | 'description' | 'debit' | 'credit'> & {
  document: { number: number; dateTime: string };
  detail?: string;
};

const sideColumns: Columns<{ debit: number; credit: number }> = {
  Debit: { amount: (row) => row.debit, sum: true, blankZero: true },
  Credit: { amount: (row) => row.credit, sum: true, blankZero: true },
};

const journalTable = (context: YearContext, body: BodyOf<typeof printedLines>, title: string, rows: PrintedLine[]) =>
  table({
    title,
    about: narrowedBy(context, body, body.status),
    rows,
    columns: {
      Date: { date: (row) => row.document.dateTime },
      Number: { code: (row) => row.document.number },
      Account: { text: (row) => row.account.name, indent: (row) => (row.credit ? 2 : 0) },
      'Sub-Account': { text: (row) => row.detail },
      Description: { text: (row) => row.description },
      ...sideColumns,
    },
    carry: true,
  });

yearQuery('report/journal1', Permission.Reports_11, Type.Object(linesBody), (context, body) => {
  const options = optionsOf(body);
  const take = Math.min(options.take ?? longestPage, longestPage);
  return journalPage(context, journalScope(context, body), { ...options, take });
});

defineTable('journal1', { right: Permission.Reports_11, body: printedLines }, (context, body) => {
  const scope = journalScope(context, body, body.status);
  const { data, totalCount } = journalPage(context, scope, { ...optionsOf(body), skip: 0, take: mostPrinted });
  refuse(totalCount > mostPrinted && 'Too-Much-To-Print');
  return journalTable(context, body, 'Journal', data);
});

/** The journal lists documents, so it has none but the member's own where the list of documents has no others. */
function journalScope(context: YearContext, body: BodyOf<typeof rangeBody>, status?: number | null): ReportScope {
  const { owner, permissions, userId } = context.member;
  return {
    ...scopeOf(context, body),
    isManual: status ? status === 1 : undefined,
    createdBy: !owner && permissions.has(Permission.Document_Limit) ? userId : undefined,
  };
}

const documentTypes = { [Stage.Opening]: DocumentType.Opening, [Stage.Ordinary]: DocumentType.Normal };
const periodsBody = { ...rangeBody, status };

/** Summed by days here: no view needs more, and a year's lines would be too many to send. */
function journalItems(context: YearContext, body: BodyOf<typeof periodsBody>): JournalItem[] {
  const sums = sumByDay(context.db, journalScope(context, body, body.status));
  return sums.map(({ day, stage, accountId, type, units, first, last }) => ({
    date: `${day}T00:00:00`,
    documentType: documentTypes[stage as Stage.Opening] ?? DocumentType.Closing,
    accountId,
    amount: amountOf(units, context.business.currency),
    type,
    number: first,
    lastNumber: last,
  }));
}

yearQuery('report/journal2', Permission.Reports_11, Type.Object(periodsBody), (context, body) => ({
  items: journalItems(context, body),
}));

const printedPeriods = {
  ...periodsBody,
  type: Type.Integer(),
  level: Type.Integer(),
  gridOptions,
  documentTemplate: optional(Type.Boolean()),
};

defineTable('journal2', { right: Permission.Reports_11, body: printedPeriods }, (context, body) => {
  const journal = new ReportChartData(journalItems(context, body)).setAccounts(readChart(context.db));
  const all = journal.getResults(scopeOf(context, body).end, body.type, body.level, translatorOf(context));
  const lines = gridRows(all, body.gridOptions);
  // As documents: each begins with a row of its number, date and description, which its lines leave out.
  const heads = new Set<JournalPeriodRow>();
  const rows = lines.flatMap((line, place) => {
    if (!body.documentTemplate || line.number === lines[place - 1]?.number) return [line];
    const head = { ...line, debit: 0, credit: 0 };
    heads.add(head);
    return [head, line];
  });
  const named = (row: JournalPeriodRow) => (!body.documentTemplate || heads.has(row) ? row : null);
  return table({
    title: 'Journal',
    about: narrowedBy(context, body, body.status),
    rows,
    columns: {
      Number: { code: (row) => named(row)?.number },
      Date: { date: (row) => named(row)?.date },
      Account: { text: (row) => (heads.has(row) ? '' : row.account.name), indent: (row) => (row.credit ? 2 : 0) },
      Description: { text: (row) => named(row)?.description },
      ...sideColumns,
    },
    emphasis: (row) => heads.has(row) && 'top',
    between: (row) => heads.has(row),
    carry: true,
  });
});

/** They are few beside the journal's own, so they are filtered and paged in memory. */
function aggregatedJournal(context: YearContext, body: BodyOf<typeof linesBody>, options: LoadOptions) {
  const accounts = nestedAccounts(readChart(context.db));
  const lines = aggregatedLines(context, scopeOf(context, body));
  const rows = lines.map((line) => ({ ...line, account: accounts.get(line.accountId)!, detail: '' }));
  return pageOf(rows, options);
}

yearQuery('report/journalAggregation', Permission.Reports_17, Type.Object(linesBody), (context, body) =>
  aggregatedJournal(context, body, optionsOf(body)),
);

defineTable('journalAggregation', { right: Permission.Reports_17, body: linesBody }, (context, body) => {
  const { filter, sort } = optionsOf(body);
  return journalTable(context, body, 'Journal-Aggregation', aggregatedJournal(context, body, { filter, sort }).data);
});
