import { DateHelper } from '@core/date-helper';
import { Business } from '@core/models/business';
import { FinancialYear } from '@core/models/financial-year';
import { asksToday } from './due-items.component';

it('asks once a day for each business of the device, and again when one is opened', () => {
  onTestFinished(() => localStorage.clear());
  const [caravan, bazaar] = ['c', 'b'].map((key) => new Business({ key }));
  const asked = (business: Business, day: string) => asksToday(business, day);
  expect([asked(caravan, 'Mon'), asked(caravan, 'Mon'), asked(bazaar, 'Mon'), asked(bazaar, 'Mon')]).toEqual([
    ...[true, false, true, false],
  ]);
  localStorage.setItem('last-app-notifications-date', 'null');
  expect([asked(caravan, 'Mon'), asked(bazaar, 'Mon'), asked(bazaar, 'Tue')]).toEqual([true, false, true]);
  // Whatever else wrote the day alone has asked for all.
  localStorage.removeItem('last-app-notifications-businesses');
  expect(asked(caravan, 'Tue')).toBe(false);
});

it('says from the morning after its last day that a year has ended, until it is closed', () => {
  const today = DateHelper.today();
  const yesterday = new Date(today.getFullYear(), today.getMonth(), today.getDate() - 1);
  const hint = (endDate: Date, closed = false) =>
    Object.assign(new FinancialYear(), { endDate, closed }).endedHint(true);
  expect([hint(today), hint(yesterday), hint(yesterday, true)]).toEqual([null, 'Financial-Year-Has-Ended', null]);
});
