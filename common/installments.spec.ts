/*
 * Pins the arithmetic of instalment schedules, the due dates and the states with worked figures.
 * Schedule cases override a common set of terms and take from it whatever they don't name. For the
 * states, each row passes through `installmentStatus` first, and `agreementLines` then counts by
 * that result.
 */
import { expect, it } from 'vitest';
import { InstallmentAgreementStatus, InstallmentStatus } from './enums';
import { agreementLines, dueDate, InstallmentCalculator, installmentStatus, usualRounding } from './installments';
import { calendars } from './localization/calendar';

const { InProgress, Canceled, Settled } = InstallmentAgreementStatus;

/**
 * 24 percent over 360 days makes a rate of 0.02 for a period of 30 days, so the first interest is
 * 20,000 before the rounding is shared out.
 */
const terms = {
  formula: 1,
  loan: 1_000_000,
  annualInterestRate: 24,
  installmentCount: 10,
  installmentPeriod: 30,
  currency: 'IRR',
};
const free = { annualInterestRate: 0, installmentCount: 3 };

it.each([
  [{}, 2, 111_400, 114_000, [20080, 18252, 16387, 14486, 12546, 10567, 8549, 6490, 4390, 2253]],
  [{ formula: 2 }, 2, 120_000, 200_000, Array(10).fill(20_000)],
])('works out %j with rounding %i', (more, rounding, installmentAmount, interest, interestArray) => {
  const schedule = InstallmentCalculator.calculate({ ...terms, ...more }, rounding);
  expect(schedule).toMatchObject({ installmentAmount, interest, interestArray });
  // Schedules are compared, not roundings: the 120,000 of formula 2 already fits -1, the first
  // rounding tried, though it was made with 2.
  expect(InstallmentCalculator.recalculate({ ...terms, ...more, installmentAmount })).toEqual(schedule);
});

// 333,333 times 3 falls 1 short of the loan, so the instalment is raised to 333,334 and the last
// takes what is left, 333,332.
it.each([
  ['IRR', 1_000_000, 2, [333_400, 333_400, 333_200]],
  ['IRR', 1_000_000, -1, [333_334, 333_334, 333_332]],
  ['IRR', 1000, 5, [333, 334, 333]], // so coarse that the first would pay it all
  ['USD', 1000.55, usualRounding('USD'), [333.52, 333.52, 333.51]],
  ['USD', 100, -1, [33.34, 33.34, 33.32]],
])('lends %s %d without interest, rounded by %i', (currency, loan, rounding, amounts) => {
  const schedule = InstallmentCalculator.calculate({ ...terms, ...free, currency, loan }, rounding);
  expect(schedule).toMatchObject({ amounts, interest: 0, total: loan, interestArray: [0, 0, 0] });
});

it('shares out exactly the interest at the highest rate too', () => {
  // The rate is 1.5 a period, and 2.5 ** 119 is far beyond the integers that a number holds
  // exactly.
  const steep = { ...terms, annualInterestRate: 300, installmentCount: 120, installmentPeriod: 180 };
  const { interest, interestArray } = InstallmentCalculator.calculate({ ...steep, loan: 1_000_001 }, 5);
  expect(interestArray.reduce((a, b) => a + b)).toBe(interest);
  expect(Math.min(...interestArray)).toBeGreaterThanOrEqual(0);
});

// Months count from 0. 45 days are no whole months and are added as days: 10 + 45 runs past the 31
// days of the first month to day 24 of the second.
it.each([
  ['Persian', [1405, 5, 31], 1, 30, [1405, 6, 30]], // a shorter month is not skipped
  ['Persian', [1405, 5, 31], 7, 30, [1406, 0, 31]],
  ['Persian', [1405, 0, 10], 2, 90, [1405, 6, 10]],
  ['Persian', [1405, 0, 10], 1, 45, [1405, 1, 24]],
  ['Gregorian', [2027, 0, 31], 1, 30, [2027, 1, 28]],
] as const)('counts in the %s calendar from %j: %i periods of %i days', (name, [y, m, d], periods, days, due) => {
  const calendar = calendars[name];
  const { year, month, day } = calendar.read(dueDate(calendar, calendar.date(y, m, d), periods, days));
  expect([year, month, day]).toEqual(due);
});

it('tells late from punctual, and counts both for each agreement', () => {
  const [a, b] = [1, 2].map((id) => ({ id, currency: 'IRR' }));
  const row = (
    agreement: typeof a,
    date: string,
    payDate: string | null,
    asked: number,
    agreementStatus = InProgress,
    expected = true,
  ) => ({
    agreement,
    installment: {
      asked,
      status: installmentStatus({ paid: !!payDate, asked, expected, agreementStatus, date, payDate }, '05-10'),
    },
  });
  // Each `asked` is 0 or a different power of two, so a sum shows which rows went into it. The
  // first row is due today and hence not late.
  const rows = [
    row(b, '05-10', null, 1),
    row(a, '05-09', null, 2),
    row(a, '05-09', null, 0),
    row(a, '05-01', '05-02', 4),
    row(a, '05-01', '05-01', 8),
    row(a, '05-09', null, 16, Canceled, false),
    row(a, '05-09', null, 32, Settled),
  ];
  expect(rows.map(({ installment }) => InstallmentStatus[installment.status])).toEqual([
    'Unpaid',
    'Overdue',
    'Settled',
    'DelayedPaid',
    'Paid',
    'Unpaid',
    'Settled',
  ]);
  // `b` comes first because its instalment does, though its id is 2, and it keeps a line of zeros.
  expect(agreementLines(rows)).toEqual([
    { agreement: b, overdueCount: 0, overdueAmount: 0, delayedCount: 0, delayedAmount: 0 },
    { agreement: a, overdueCount: 1, overdueAmount: 2, delayedCount: 1, delayedAmount: 4 },
  ]);
});
