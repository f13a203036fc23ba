import { TransactionType } from '../../../../common/enums';
import { type Account, readChart } from '../../../kinds/account';
import { seenProjectIds } from '../../../kinds/project';
import { ledgerLines, type ReportScope, stagesOf } from '../../../ledger/reports';
import { foreignAmount, type PrintScope, translatorOf } from '../../../print/printing';
import type { ReadScope } from '../../../records/fields';
import type { YearInfo } from '../../../store/book';
import { closedWages } from '../../payroll/salary';
import { sumClosed } from '../closed-lines';
import { type LedgerRow, ledgerRows } from '../ledger-print';

/** Who reads a card: a member, or an outsider with a link, who has no `member`. */
export type CardReader = ReadScope & PrintScope & { year: YearInfo };

/** The days of a card inside the year, the last one included, and its project: 0 for all, -1 for none. */
export type Period = Pick<ReportScope, 'start' | 'end' | 'projectId'>;

export const wholeYear = ({ year }: CardReader): Period => ({ start: year.startDate, end: year.endDate, projectId: 0 });

/** A closed year still shows what its contacts owed and its banks held: only its last document is left out. */
export const cardScope = (reader: CardReader, { start, end, projectId }: Period): ReportScope => ({
  year: reader.year.number,
  start,
  end,
  projectId,
  projectIds: seenProjectIds(reader),
  stages: stagesOf(true, false, true),
});

export const onWire = (day: string) => `${day}T00:00:00`;

/** The accounts on which something stands for a record in this year, in the order of the chart. */
export function accountsOf(reader: CardReader, detailId: number): Account[] {
  const { db, year } = reader;
  const used = db.all<{ accountId: number }>(
    'SELECT accountId FROM recordBalance WHERE year = ? AND detailId = ? AND (debit <> 0 OR credit <> 0)',
    year.number,
    detailId,
  );
  const ids = new Set(used.map(({ accountId }) => accountId));
  for (const id of closedWages(reader, detailId)) ids.delete(id);
  return readChart(db).filter(({ id }) => ids.has(id));
}

/** A record's lines on one account, or on all if `accountId` is 0, from the year's start to the period's end. */
export function linesOfRecord(reader: CardReader, detailId: number, accountId = 0, period = wholeYear(reader)) {
  const scope = cardScope(reader, { ...period, start: reader.year.startDate });
  const besides = closedWages(reader, detailId);
  const lines = ledgerLines(reader.db, { ...scope, accountId, detailId, besides }, reader.business.currency);
  return sumClosed(reader, lines);
}

interface Line {
  document: { dateTime: string; number: number; description: string };
  description?: string;
  type: TransactionType;
  amount: number;
  currency: string;
  currencyAmount: number;
}

/**
 * The rows of a printed ledger: the lines before `start` are summed in one, and the grid's filters apply. If a currency
 * is given, only its lines are there, in their own amounts.
 */
export function printedLedger(
  reader: CardReader,
  lines: Line[],
  start: string,
  currency: string,
  options: unknown,
): LedgerRow[] {
  const t = translatorOf(reader);
  const rows = lines
    .filter((line) => !currency || line.currency === currency)
    .map(({ document, description, type, amount, currencyAmount, ...more }) => {
      const on = (side: TransactionType) => (type !== side ? 0 : currency ? currencyAmount : amount);
      const [debit, credit] = [on(TransactionType.Debit), on(TransactionType.Credit)];
      const { dateTime: date, number } = document;
      return {
        ...more,
        date,
        number: number || undefined,
        description: description || document.description,
        below: currency ? '' : foreignAmount(t, { ...more, currencyAmount }),
        debit,
        credit,
      };
    });
  const beginning = t.translate('Beginning-Balance');
  return ledgerRows(rows, start, currency || reader.business.currency, beginning, options);
}
