/*
 * Checks the two rules behind the strip of due items: reminders are closed for each business and
 * day, as remembered in local storage, and a financial year is reported as ended only after its
 * last day.
 */
import { DateHelper } from '@core/date-helper';
import { Business } from '@core/models/business';
import { FinancialYear } from '@core/models/financial-year';
import { endReminders, remindsToday } from './due-items.component';

it('reminds each business of the device until it has closed the day’s reminders, and when one is opened', () => {
  onTestFinished(() => localStorage.clear());
  const [caravan, bazaar] = ['c', 'b'].map((key) => new Business({ key }));
  // Answers for caravan first, then bazaar, so `[false, true]` means that only caravan has closed
  // its reminders.
  const remind = (day: string) => [caravan, bazaar].map((business) => remindsToday(business, day));
  expect(remind('Mon')).toEqual([true, true]);
  endReminders(caravan, 'Mon');
  expect(remind('Mon')).toEqual([false, true]);
  endReminders(bazaar, 'Mon');
  expect([remind('Mon'), remind('Tue')]).toEqual([
    [false, false],
    [true, true],
  ]);
  // This is the text `null`, not a missing entry, and must not count as a day.
  localStorage.setItem('last-app-notifications-date', 'null');
  expect(remind('Mon')).toEqual([true, true]);
  // Whatever else wrote the day alone has closed all.
  localStorage.setItem('last-app-notifications-date', 'Mon');
  localStorage.removeItem('last-app-notifications-businesses');
  expect(remind('Mon')).toEqual([false, false]);
});

it('says from the morning after its last day that a year has ended, until it is closed', () => {
  const today = DateHelper.today();
  // Day 0 rolls back into the month before, so this also holds on the first of a month.
  const yesterday = new Date(today.getFullYear(), today.getMonth(), today.getDate() - 1);
  const hint = (endDate: Date, closed = false) =>
    Object.assign(new FinancialYear(), { endDate, closed }).endedHint(true);
  expect([hint(today), hint(yesterday), hint(yesterday, true)]).toEqual([null, 'Financial-Year-Has-Ended', null]);
});
