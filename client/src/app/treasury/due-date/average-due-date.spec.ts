/*
 * Checks the weighted average, its rounding and the currency filter of averageDueDate.
 */
import { averageDueDate } from './average-due-date';

const start = new Date(2026, 2, 1, 15);
const due = (amount: number, days: number, currency = 'USD') => ({
  amount,
  currency,
  date: new Date(2026, 2, 1 + days),
});

it.each([
  ['rounds up', [due(100, 10), due(300, 20)], 400, 18],
  ['counts what is overdue as due now', [due(100, 10), due(300, 20), due(200, -5)], 600, 12],
  ['leaves other currencies out', [due(100, 10), due(900, 90, 'IRR')], 100, 10],
  ['adds no day for the noise of fractions', [due(0.1, 30), due(0.2, 30), due(0.7, 30)], 1, 30],
  ['stays at the start without amounts', [], 0, 0],
])('the average due date %s', (_, entries, amount, days) => {
  // For 'rounds up', (100 × 10 + 300 × 20) / 400 is 17.5, hence 18. The expected date is at
  // midnight although start is at 15:00.
  expect(averageDueDate(entries, 'USD', start)).toMatchObject({ amount, days, date: new Date(2026, 2, 1 + days) });
});
