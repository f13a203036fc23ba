import type { Static } from '../../common/calls/schema';
import type { loginTime } from '../../common/calls/businesses';
import { dayOf, toDay } from '../../common/wire-date';

export type LoginTime = Static<typeof loginTime>;

const weekdays = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];

/** Whether a limit is switched on without the hours or the weekdays that it lets the member in. */
export const lacksTimes = (time: LoginTime): boolean =>
  (time.enableWeekday && !time.weekdays.length) ||
  (time.enableHour && time.fromHour === time.toHour && time.fromMinute === time.toMinute);

export function mayEnter(time: Partial<LoginTime>, now: Date): boolean {
  const minute = now.getHours() * 60 + now.getMinutes();
  const from = time.fromHour! * 60 + time.fromMinute!;
  const to = time.toHour! * 60 + time.toMinute!;
  // From 22:00 to 6:00 is a night. What is left of it after midnight belongs to the day on which it began.
  const isNight = !!time.enableHour && from > to;
  const day = new Date(now);
  if (isNight && minute <= to) day.setDate(day.getDate() - 1);
  // Each switch holds by itself: a client that leaves `enable` off must not lift them all.
  if (time.enableWeekday && !time.weekdays!.includes(weekdays[day.getDay()])) return false;
  if (time.enableDateRange && (toDay(day) < dayOf(time.from)! || toDay(day) > dayOf(time.to)!)) return false;
  if (!time.enableHour) return true;
  return isNight ? minute >= from || minute <= to : minute >= from && minute <= to;
}
