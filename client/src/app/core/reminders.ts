import { DateHelper } from './date-helper';
import type { Business } from './models/business';
import type { FinancialYear } from './models/financial-year';

const askedOn = 'last-app-notifications-date';
/** The businesses and years that are done with a day, for the entry above is one for the whole device. */
const askedBy = 'last-app-notifications-done';

const theDay = () => DateHelper.today().toDateString();

/** Whether a business's year reminds today: until either is done with the day, and again when a business is opened. */
export function remindsToday(business: Business, year: FinancialYear, today = theDay()): boolean {
  const stored = readStored();
  const isDone = ({ key }: Business | FinancialYear) => stored?.day !== today || stored.done.includes(key);
  return localStorage.getItem(askedOn) !== today || !(isDone(business) || isDone(year));
}

/** Ends the reminders of a business for the day, or those of a year that has none, for the next one may have some. */
export function endReminders({ key }: Business | FinancialYear, today = theDay()): void {
  const stored = readStored();
  const others = stored?.day === today ? stored.done : [];
  localStorage.setItem(askedOn, today);
  localStorage.setItem(askedBy, JSON.stringify({ day: today, done: [...new Set([...others, key])] }));
}

/** Lets the dashboard ask again what is due today: a business is opened, or counts something else as due. */
export function remindAgain(): void {
  localStorage.setItem(askedOn, 'null'); // The text is no date.
}

function readStored(): { day: string; done: string[] } | null {
  try {
    return JSON.parse(localStorage.getItem(askedBy) ?? 'null');
  } catch {
    return null; // The stored text is no JSON.
  }
}
