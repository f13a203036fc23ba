/*
 * Serves the journal in three forms: line by line, summed by days, and aggregated. Each form has a
 * query for the screen and a table for print and export, and both draw on the same source of rows,
 * so that they agree. The line-by-line and aggregated forms share `journalTable`, while the daily
 * one builds its own, as it can be laid out by documents.
 */
import type { Body } from '../../../common/calls/described';
import { DocumentType } from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { type JournalItem, type JournalPeriodRow, ReportChartData } from '../../../common/report-periods';
import { type YearContext, yearQuery } from '../../http/calls';
import { pageOf } from '../../http/page';
import { refuse } from '../../http/refusal';
import { readChart } from '../../kinds/account';
import { onOpenRecords } from '../../ledger/document-lines';
import { journalPage, type JournalRow, nestedAccounts } from '../../ledger/journal';
import { type ReportScope, sumByDay } from '../../ledger/reports';
import { defineTable, gridRows } from '../../print/define-table';
import { foreignAmount, translatorOf } from '../../print/printing';
import { type Columns, table } from '../../print/table';
import { Stage } from '../../store/stage';
import { amountOf } from '../../store/units';
import { aggregatedLines } from './aggregated-lines';
import { unlinkClosed } from './closed-lines';
import { lineScope, narrowedBy, scopeOf } from './report';

/**
 * Both the default and the upper limit of a page: a request for 5000 lines gets 1000, and so does
 * one that names no number.
 */
const longestPage = 1000;
/** So many lines fill some 2,000 pages. */
const mostPrinted = 50_000;

/**
 * What `journalTable` reads of a row, so that journal lines and aggregated lines both fit.
 */
type PrintedLine = Pick<JournalRow, 'account' | 'description' | 'debit' | 'credit'> &
  Partial<Pick<JournalRow, 'detail' | 'currency' | 'currencyAmount'>> & {
    document: { number: number; dateTime: string };
  };

const sideColumns: Columns<{ debit: number; credit: number }> = {
  Debit: { amount: (row) => row.debit, sum: true, blankZero: true },
  Credit: { amount: (row) => row.credit, sum: true, blankZero: true },
};

/**
 * Accounts of rows with a credit are indented, as is usual in a journal.
 */
function journalTable(context: YearContext, body: Body<'export/journal1'>, title: Message, rows: PrintedLine[]) {
  const t = translatorOf(context);
  return table({
    title,
    about: narrowedBy(context, body, body.status),
    rows,
    columns: {
      Date: { date: (row) => row.document.dateTime },
      Number: { code: (row) => row.document.number },
      Account: { text: (row) => row.account.name, indent: (row) => (row.credit ? 2 : 0) },
      'Sub-Account': { text: (row) => row.detail },
      Description: { text: (row) => row.description, below: (row) => foreignAmount(t, row) },
      ...sideColumns,
    },
    carry: true,
  });
}

yearQuery('report/journal1', Permission.Reports_11, (context, body) => {
  const options = body.loadOptions ?? {};
  const take = Math.min(options.take ?? longestPage, longestPage);
  // Ids of closed documents are turned below zero after paging. The printed table needs no such
  // step, for it shows no ids.
  const page = journalPage(context, journalScope(context, body), { ...options, take });
  return { ...page, data: unlinkClosed(context, page.data) };
});

defineTable(['print/journal1', 'export/journal1'], Permission.Reports_11, (context, body) => {
  // `skip` and `take` come after the spread and so replace those of the screen's page: the whole
  // journal is printed, with the remaining options kept. The total is compared rather than the
  // rows read, as these never exceed the limit. Exactly 50,000 lines still print.
  const scope = journalScope(context, body, body.status);
  const { data, totalCount } = journalPage(context, scope, { ...body.loadOptions, skip: 0, take: mostPrinted });
  refuse(totalCount > mostPrinted && 'Too-Much-To-Print');
  return journalTable(context, body, 'Journal', data);
});

/**
 * Status 1 asks for manual documents and any other number but 0 for the rest. Null, 0 or no status
 * leaves `isManual` undefined; `report/journal1` passes none.
 */
const journalScope = (context: YearContext, body: Body<'report/journal1'>, status?: number | null): ReportScope => ({
  ...lineScope(context, body),
  isManual: status ? status === 1 : undefined,
});

/**
 * Any stage that isn't listed falls back to `Closing` in `journalItems`.
 */
const documentTypes = { [Stage.Opening]: DocumentType.Opening, [Stage.Ordinary]: DocumentType.Normal };

/** The lines are summed by days here: no view needs more, and a whole year's lines would be too many to send. */
function journalItems(context: YearContext, body: Body<'report/journal2'>): JournalItem[] {
  const sums = sumByDay(context.db, journalScope(context, body, body.status), onOpenRecords(context));
  // A sum may cover several documents, so it carries the first and last of their numbers.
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

yearQuery('report/journal2', Permission.Reports_11, (context, body) => ({
  items: journalItems(context, body),
}));

defineTable(['print/journal2', 'export/journal2'], Permission.Reports_11, (context, body) => {
  // The query above sends bare items; for paper, the accounts are joined and the rows formed here.
  const journal = new ReportChartData(journalItems(context, body)).setAccounts(readChart(context.db));
  const all = journal.getResults(scopeOf(context, body).end, body.type, body.level, translatorOf(context));
  const lines = gridRows(all, body.gridOptions);
  // Printed as documents, each begins with a row of its number, date and description, which its lines leave out.
  const heads = new Set<JournalPeriodRow>();
  // A head is put in wherever the number differs from that of the line before: 5, 5, 6 become five
  // rows, with heads before the first and third. Lines of one document must therefore stand
  // together, or its head repeats.
  const rows = lines.flatMap((line, place) => {
    if (!body.documentTemplate || line.number === lines[place - 1]?.number) return [line];
    // The head is a copy without amounts, so the totals don't count its line twice. Being an
    // object of its own, it can be told from that line in `heads`.
    const head = { ...line, debit: 0, credit: 0 };
    heads.add(head);
    return [head, line];
  });
  // In the layout by documents, this empties the cells that a head has already told; otherwise
  // each row tells them itself.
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

/** There are few aggregated documents, so they are filtered and paged in memory. */
function aggregatedJournal(
  context: YearContext,
  body: Body<'report/journalAggregation'>,
  options = body.loadOptions ?? {},
) {
  // The account is attached before `pageOf` runs, so that filtering and sorting work on complete
  // rows.
  const accounts = nestedAccounts(readChart(context.db));
  const lines = aggregatedLines(context, scopeOf(context, body));
  const rows = lines.map((line) => ({ ...line, account: accounts.get(line.accountId)!, detail: '' }));
  return pageOf(rows, options);
}

yearQuery('report/journalAggregation', Permission.Reports_17, (context, body) => aggregatedJournal(context, body));

defineTable(['print/journalAggregation', 'export/journalAggregation'], Permission.Reports_17, (context, body) => {
  // `skip` and `take` are left behind, so that all rows that pass the filter are printed, not just
  // the page on the screen.
  const { filter, sort } = body.loadOptions ?? {};
  return journalTable(context, body, 'Journal-Aggregation', aggregatedJournal(context, body, { filter, sort }).data);
});
