import { translator } from '@common/localization/translator';
import { ShareHolder } from '@core/models/share-holder';
import { closingRefusal } from './closing-refusal';
import { ResultSplit } from './result-split';

const holders = [33.33, 33.33, 33.34].map((sharePercent) => new ShareHolder({ contact: {}, sharePercent }));

it('keeps the divided percent when the tax changes, and each figure within its base', () => {
  const split = new ResultSplit(-1000, holders, 'IRR');
  expect([split.isLoss, split.division, split.shareHoldersData.map(({ amount }) => amount)]).toEqual([
    true,
    1000,
    [333, 333, 333],
  ]);
  split.divisionChanged(250);
  split.taxPercentChanged(10.25);
  expect(split).toMatchObject({ tax: 103, profitAfterTax: 897, divisionPercent: 25, division: 224 });
  split.taxChanged(5000);
  split.divisionChanged(1);
  expect(split).toMatchObject({ tax: 1000, taxPercent: 100, division: 0, divisionPercent: 0 });
});

it('tells each reason for not closing on a line of its own', () => {
  const say = (key: string, ...values: string[]) => translator().translate(key, ...values);
  const cases: [string, string[]][] = [
    ['Petty-Cash-Balance-Is-Credit', [say('Petty-Cash-Balance-Is-Credit')]],
    [
      'Cash-Balance-Is-Credit\nBank-Balance-Is-Credit\nInventory-Differs-From-Stock',
      ['Bank-Balance-Is-Credit', 'Cash-Balance-Is-Credit', 'Inventory-Differs-From-Stock'].map((key) => say(key)),
    ],
    ['Execution-Limit-Retry-In-125', [say('Execution-Limit-Retry-In', `${say('3')} ${say('Minutes')}`)]],
    ['Closing-Documents-Exist-7, 8', [say('Closing-Documents-Exist', '7, 8')]],
  ];
  for (const [text, lines] of cases) expect(closingRefusal(text).split('\n').slice(2)).toEqual(lines);
});
