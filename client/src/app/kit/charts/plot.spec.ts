/*
 * Checks how rows are gathered into places on an axis, how those places are labelled and how large
 * figures are scaled. Month and day boundaries come from the current translator's calendar, so the
 * tests with dates set a translator before they plot.
 */
import '@common/localization/locale';
import { madeText } from '@common/localization/message';
import { registerTexts } from '@common/localization/texts';
import { Translator, useTranslator } from '@common/localization/translator';
import { kit } from '@common/texts/kit';
import { axisLabel, type ChartSeries, plot, scaleFor } from './plot';

/**
 * All three read the same field, so a place's values come out as [sum, min, max].
 */
const series = (['sum', 'min', 'max'] as const).map((aggregate): ChartSeries => ({
  name: madeText(aggregate),
  valueField: 'value',
  aggregate,
}));
const none = [null, null, null];
// The days are the last of Esfand, the first of Farvardin and two in Khordad; they don't stand in their order.
const rows = [
  { at: '2025-05-25T00:00:00', value: 0.1 },
  { at: new Date(2025, 2, 20, 15), value: 5 },
  { at: '2025-03-21T00:00:00', value: -2 },
  { at: '2025-05-22T00:00:00', value: 0.2 },
];

describe('the places of a chart', () => {
  // March sums 5 and -2 to 3. Khordad's 0.1 + 0.2 equals 0.3 exactly only because sums are rounded
  // to eight places. Farvardin shows its year because it is the first month and not at the axis's
  // first place.
  it.each([
    ['Persian', { Esfand: [5, 5, 5], 'Farvardin 1404': [-2, -2, -2], Ordibehesht: none, Khordad: [0.3, 0.1, 0.2] }],
    ['Gregorian', { March: [3, -2, 5], April: none, May: [0.3, 0.1, 0.2] }],
  ] as const)('are the months of the %s calendar, without gaps', (calendar, expected) => {
    useTranslator(new Translator('en', calendar));
    const places = plot(rows, 'at', series, 'month');
    const labels = places.map(({ argument, values }, place) => [axisLabel(argument, place), values]);
    expect(Object.fromEntries(labels)).toEqual(expected);
  });

  it('are days, of which the first of a year or month is named after it', () => {
    useTranslator(new Translator('en', 'Persian'));
    const labels = plot(rows, 'at', series, 'day').map(({ argument }, place) => axisLabel(argument, place));
    // 20 March to 25 May, both included, is 12 + 30 + 25 = 67 days. Farvardin has 31 days from
    // index 1, so index 32 is the first of Ordibehesht.
    expect([labels.length, ...labels.slice(0, 3), labels[32]]).toEqual([
      67,
      '30 Esfand',
      'Farvardin 1404',
      '2 Farvardin',
      'Ordibehesht',
    ]);
  });

  it('are texts in the order in which they come', () => {
    const texts = ['b', 'a', 'b'].map((at) => ({ at, value: 1 }));
    expect(plot(texts, 'at', series, null).map(({ argument, values }) => [argument, values[0]])).toEqual([
      ['b', 2],
      ['a', 1],
    ]);
  });
});

// Scaling starts at 10,000, not at 1,000: 9,999 stays whole, while 10,000 takes the largest step
// that fits, 1e3.
it.each([
  [9_999, 1, 'kg'],
  [10_000, 1e3, 'thousand kg'],
  [5.2e9, 1e9, 'billion kg'],
])('an axis up to %d counts in %d: "%s"', (greatest, divisor, words) => {
  registerTexts(kit);
  useTranslator(new Translator('en'));
  expect(scaleFor(greatest, 'kg')).toEqual({ divisor, words });
});
