/*
 * Checks when the dashboard reminds of what is due, and when a year says that it has ended. The
 * first test plays through one day's entries in `localStorage`, so its steps build on one another
 * and their order matters.
 */
import { DateHelper } from './date-helper';
import { Business } from './models/business';
import { FinancialYear } from './models/financial-year';
import { endReminders, remindAgain, remindsToday } from './reminders';

it('reminds of each year until it has nothing due, and until its business closes the day’s reminders or is opened', () => {
  onTestFinished(() => localStorage.clear());
  const places = ['c', 'b'].flatMap((key) =>
    [1, 2].map((year) => [new Business({ key }), new FinancialYear({ key: `${key}y${year}` })] as const),
  );
  // The places are c's two years, then b's two. The gap skips c's second year, so `bazaar` is the
  // business of the third place.
  const [[caravan, firstYear], , [bazaar]] = places;
  const remind = (day: string) => places.map(([business, year]) => remindsToday(business, year, day));
  expect(remind('Mon')).toEqual([true, true, true, true]);
  endReminders(firstYear, 'Mon');
  expect(remind('Mon')).toEqual([false, true, true, true]);
  endReminders(caravan, 'Mon');
  expect(remind('Mon')).toEqual([false, false, true, true]);
  endReminders(bazaar, 'Mon');
  expect([remind('Mon'), remind('Tue')]).toEqual([
    [false, false, false, false],
    [true, true, true, true],
  ]);
  // The list of who is done with Monday stays stored, but counts for nothing while the date entry
  // differs from the day.
  remindAgain();
  expect(remind('Mon')).toEqual([true, true, true, true]);
  // Whatever else wrote the day alone has closed all.
  localStorage.setItem('last-app-notifications-date', 'Mon');
  // With no list to tell who is done, a matching date counts for everyone.
  localStorage.removeItem('last-app-notifications-done');
  expect(remind('Mon')).toEqual([false, false, false, false]);
});

it('says from the morning after its last day that a year has ended, until it is closed', () => {
  const today = DateHelper.today();
  // On the first of a month the day becomes 0, which `Date` takes for the last day of the month
  // before.
  const yesterday = new Date(today.getFullYear(), today.getMonth(), today.getDate() - 1);
  const hint = (endDate: Date, closed = false) =>
    Object.assign(new FinancialYear(), { endDate, closed }).endedHint(true);
  expect([hint(today), hint(yesterday), hint(yesterday, true)]).toEqual([null, 'Financial-Year-Has-Ended', null]);
});
