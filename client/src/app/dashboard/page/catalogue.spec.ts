/*
 * Checks which tiles the catalogue offers for given rights, on a phone and elsewhere.
 */
import '@common/localization/all-texts';
import { Translator, useTranslator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { BusinessUser } from '@core/models/business-user';
import { widgetCatalogue } from './catalogue';

it.each([
  [[], false, 'Quick-Access Reports Exchange-Rate Note'],
  [[Permission.Reports_52], true, 'Quick-Access Banking Exchange-Rate Note'],
  [
    [Permission.Reports_13],
    true,
    'Quick-Access Revenues Expenses Revenue-Chart Expense-Chart Exchange-Rate Note Account-Balance',
  ],
])('offers what the rights %j allow, on a phone: %s', (permissions, mobile, titles) => {
  // Has to come first: building the offers already translates the note's title.
  useTranslator(new Translator('en'));
  const offered = widgetCatalogue(new BusinessUser({ permissions, business: {} }), mobile);
  // Joined into one string, the titles are checked for their order too, and a surplus tile fails
  // the test.
  expect(offered.map(({ title }) => title).join(' ')).toBe(titles);
});
