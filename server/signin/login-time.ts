import type { Static } from '../../common/calls/schema';
import type { loginTime } from '../../common/calls/businesses';
import { isolated } from '../../common/localization/grouped-figures';
import type { Translator } from '../../common/localization/translator';
import { dayOf, fromWireDate, toDay } from '../../common/wire-date';

export type LoginTime = Static<typeof loginTime>;

const weekdays = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];

/** Whether a limit is switched on without the hours or the weekdays that it lets the member in. */
export const lacksTimes = (time: LoginTime): boolean =>
  (time.enableWeekday && !time.weekdays.length) ||
  (time.enableHour && time.fromHour === time.toHour && time.fromMinute === time.toMinute);

const minutesOf = (time: Partial<LoginTime>) => [
  time.fromHour! * 60 + time.fromMinute!,
  time.toHour! * 60 + time.toMinute!,
];

/** Whether a member may enter at times at which the limits `before` kept him or her out. */
export function opensTimes(after: LoginTime, before: Partial<LoginTime>): boolean {
  const [[from, to], [begin, end]] = [minutesOf(before), minutesOf(after)];
  // The end may lie after midnight.
  const length = (start: number, stop: number) => (stop - start + 24 * 60) % (24 * 60);
  const isWithinHours = () => after.enableHour && length(from, begin) + length(begin, end) <= length(from, to);
  const isOnDays = () => after.enableWeekday && after.weekdays.every((day) => before.weekdays!.includes(day));
  const isInRange = () =>
    after.enableDateRange && dayOf(after.from)! >= dayOf(before.from)! && dayOf(after.to)! <= dayOf(before.to)!;
  return (
    (!!before.enableHour && !isWithinHours()) ||
    (!!before.enableWeekday && !isOnDays()) ||
    (!!before.enableDateRange && !isInRange())
  );
}

export function mayEnter(time: Partial<LoginTime>, now: Date): boolean {
  const minute = now.getHours() * 60 + now.getMinutes();
  const [from, to] = minutesOf(time);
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

/** Tells a member who is kept out when he or she may enter. */
export function entryTimes(time: Partial<LoginTime>, t: Translator): string {
  const between = (from: string, to: string) => t.translate('From-Till', isolated(from), isolated(to));
  const hour = (minutes: number) => t.formatDate(new Date(2026, 0, 1, 0, minutes), 'HH:mm');
  // 3 January 2026 was a Saturday, with which the week begins in Iran.
  const first = t.calendar === 'Persian' ? 3 : 4;
  const week = weekdays.map((_, place) => new Date(2026, 0, first + place));
  const allowed = week.filter((day) => time.weekdays?.includes(weekdays[day.getDay()]));
  const [from, to] = minutesOf(time);
  const limits = [
    time.enableHour && between(hour(from), hour(to)),
    time.enableWeekday && t.listed(allowed.map((day) => t.formatDate(day, 'EEEE'))),
    time.enableDateRange && between(t.formatDate(fromWireDate(time.from!)), t.formatDate(fromWireDate(time.to!))),
  ];
  return t.translate('Login-Times', limits.filter((limit) => limit).join(t.language === 'fa' ? '؛ ' : '; '));
}
