/*
 * Checks the three helpers of the closing without any component: the split of the result, the
 * wording of refusals and the proposal of the next year. The first test runs one ResultSplit
 * through a chain of changes, so each expectation builds on the steps before it. The other two go
 * through tables of cases.
 */
import { calendars } from '@common/localization/calendar';
import '@common/localization/locale';
import type { CalendarName } from '@common/localization/translator';
import { translator } from '@common/localization/translator';
import { Business } from '@core/models/business';
import { FinancialYear } from '@core/models/financial-year';
import { ShareHolder } from '@core/models/share-holder';
import { closingRefusal } from './closing-refusal';
import { ResultSplit } from './result-split';
import { yearAfter } from './year-after';

/**
 * The percents add up to 100, so no part is left for shares outside this list.
 */
const holders = [33.33, 33.33, 33.34].map((sharePercent) => new ShareHolder({ contact: {}, sharePercent }));

it('keeps the divided percent when the tax changes, and each figure within its base', () => {
  const split = new ResultSplit(-1000, holders, 'IRR');
  expect([split.isLoss, split.division, split.shareHoldersData.map(({ amount }) => amount)]).toEqual([
    true,
    1000,
    [333, 334, 333],
  ]);
  // 250 of 1000 makes 25 percent, and it is this percent that later tax changes keep.
  split.divisionChanged(250);
  // 10.25 percent of 1000 is 102.5, rounded to 103. That leaves 897, of which 25 percent is
  // 224.25, rounded to 224.
  split.taxPercentChanged(10.25);
  expect(split).toMatchObject({ tax: 103, profitAfterTax: 897, divisionPercent: 25, division: 224 });
  // Typed as an amount, the tax stays 200 when the result grows to 3000: 2800 remain, and 25
  // percent of them is 700.
  split.taxChanged(200);
  expect(split).toMatchObject({ taxPercent: 20, division: 200 });
  // The result has grown since.
  expect(new ResultSplit(-3000, holders, 'IRR', split)).toMatchObject({ tax: 200, divisionPercent: 25, division: 700 });
  // Held to the profit of 1000, so nothing is left to divide; the 1 typed next becomes 0, and its
  // percent is 0 instead of a division by zero.
  split.taxChanged(5000);
  split.divisionChanged(1);
  expect(split).toMatchObject({ tax: 1000, taxPercent: 100, division: 0, divisionPercent: 0 });
});

it('tells each reason for not closing on a line of its own', () => {
  const say = (key: string, ...values: string[]) => translator().translate(key, ...values);
  // The lines follow the order of the helper's own list, not that of the text, so the bank comes
  // before the cash desk. 125 seconds are rounded up to 3 minutes.
  const cases: [string, string[]][] = [
    ['Petty-Cash-Balance-Is-Credit', [say('Petty-Cash-Balance-Is-Credit')]],
    [
      'Cash-Balance-Is-Credit\nBank-Balance-Is-Credit\nInventory-Differs-From-Stock',
      ['Bank-Balance-Is-Credit', 'Cash-Balance-Is-Credit', 'Inventory-Differs-From-Stock'].map((key) => say(key)),
    ],
    ['Inventory-Differs-From-Stock\nSell first.', [say('Inventory-Differs-From-Stock'), 'Sell first.']],
    ['Execution-Limit-Retry-In-125', [say('Execution-Limit-Retry-In', `${say('3')} ${say('Minutes')}`)]],
    ['Closing-Documents-Exist-7, 8', [say('Closing-Documents-Exist', '7, 8')]],
  ];
  // The first two lines are the headline and an empty line, the same for every case.
  for (const [text, lines] of cases) expect(closingRefusal(text).split('\n').slice(2)).toEqual(lines);
});

it.each<[CalendarName, number[], number[], number[]]>([
  ['Persian', [1405, 12, 29], [1406, 1, 1], [1406, 12, 29]],
  ['Persian', [1407, 12, 29], [1408, 1, 1], [1408, 12, 30]], // a leap year
  ['Gregorian', [2027, 6, 30], [2027, 7, 1], [2028, 6, 30]],
])('proposes a whole year of the %s calendar after %j', (name, last, ...next) => {
  const calendar = calendars[name];
  // The calendar counts months from 0, so the second part is raised by 1 to match the table.
  const read = (date: Date) => Object.values(calendar.read(date)).map((part, place) => part + (place === 1 ? 1 : 0));
  const endDate = calendar.date(last[0], last[1] - 1, last[2]);
  // The end is the day before the same date one year on, which is how the leap year gets its 30th
  // day.
  const { startDate, endDate: end } = yearAfter(new Business({ calendar: name }), new FinancialYear({ endDate }));
  expect([startDate, end].map(read)).toEqual(next);
});
