/*
 * Sums up the early part of the demo year's journal by month and adds one aggregation document for
 * each sum. It reads what is already booked, so whatever is added after it would be left out of
 * the sums.
 */
import { AggregationPeriod } from '../../common/aggregation-period';
import { TransactionType } from '../../common/enums';
import { documentAggregation } from '../areas/documents/document-aggregation';
import { readChart } from '../kinds/account';
import { aggregate } from '../ledger/aggregation';
import { addDays } from '../ledger/periods';
import { stagesOf } from '../ledger/reports';
import { amountOf } from '../store/units';
import type { Demo } from './demo';

/** The year's first three months, summed up month by month once they are over. */
export function addAggregations(demo: Demo): void {
  const { db, year, business } = demo.books;
  // Counted from the start day itself, this is the 93rd day: 2026-03-21 leads to 2026-06-21.
  const end = addDays(year.startDate, 92);
  // On the end day itself nothing is added yet, as more may be booked on it.
  if (end >= demo.today) return;
  const chart = new Map(readChart(db).map((account) => [account.id, account]));
  const scope = { year: year.number, start: year.startDate, end, projectId: 0, stages: stagesOf(true, false, false) };
  const sums = aggregate(db, scope, [...chart.keys()], AggregationPeriod.Month, business.calendar);
  sums.forEach(({ start, date, first, last, lines }, place) => {
    const description = `اسناد ${first} تا ${last}`;
    const transactions = lines.map(({ accountId, type, units }) => {
      return { id: 0, account: chart.get(accountId)!, type, amount: amountOf(units, business.currency), description };
    });
    // Only debits are added up. The same total serves as the credit below, which holds because the
    // booked documents balance.
    const total = transactions.reduce(
      (sum, { type, amount }) => (type === TransactionType.Debit ? sum + amount : sum),
      0,
    );
    demo.add(documentAggregation, {
      year: year.number,
      number: place + 1,
      reference: place + 1,
      startDate: `${start}T00:00:00`,
      dateTime: `${date}T00:00:00`,
      description,
      debit: total,
      credit: total,
      transactions,
    });
  });
}
