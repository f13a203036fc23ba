import type { JournalAccount, JournalLine } from '@common/reports/journal-line';
import { filterByAny } from '@app/treasury/columns';
import type { AccountName, ReportColumn, ReportColumns } from '../frame/report-columns';

/**
 * The parts that the journal of documents and that of aggregated ones share, down to the layout that the user gives the
 * grid.
 */
export const journalGrid = { stateKey: 'grid-journal-v1', serverSide: true };
export const journalRowCountKey = 'journal-print-row-count';

export const journalSource = {
  keyColumn: 'id',
  customSort: [{ selector: 'document.dateTime' }, { selector: 'document.id' }],
};

const accountName = ({ account }: { account: JournalAccount }): AccountName => ({
  name: account.name,
  level: account.level,
  parentName: account.parent?.name,
});

/** The account of a line behind the one above it, found by the words of both. */
export const accountColumn = <R extends { account: JournalAccount }>(column: ReportColumns<R>): ReportColumn<R> =>
  column.account('account.name', accountName, {
    calculateFilterExpression: filterByAny(['account.name', 'account.parent.name']),
  });

export function journalColumns(
  column: ReportColumns<JournalLine>,
  open: (documentId: number, lineId: number) => void,
): ReportColumn<JournalLine>[] {
  return [
    column.date('document.dateTime'),
    column.number('document.number', 'Number', {
      open: (line) => open(line.document.id, line.id),
      opens: (line) => line.document.id > 0,
    }),
    accountColumn(column),
    column.text('detail', 'Sub-Account', { width: 190 }),
    column.text('description', 'Description'),
    ...column.sides(),
  ];
}
