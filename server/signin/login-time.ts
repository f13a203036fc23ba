import { Type, type Static } from '../../common/calls/schema';
import { dayOf, toDay } from '../../common/wire-date';

const Day = Type.String({ pattern: '^\\d{4}-\\d\\d-\\d\\dT', maxLength: 30 });

/** The hours, weekdays and dates in which a member may enter the business. */
export const LoginTime = Type.Object({
  enable: Type.Boolean(),
  enableHour: Type.Boolean(),
  fromHour: Type.Integer({ minimum: 0, maximum: 23 }),
  fromMinute: Type.Integer({ minimum: 0, maximum: 59 }),
  toHour: Type.Integer({ minimum: 0, maximum: 23 }),
  toMinute: Type.Integer({ minimum: 0, maximum: 59 }),
  enableWeekday: Type.Boolean(),
  weekdays: Type.Array(Type.String(), { maxItems: 7 }),
  enableDateRange: Type.Boolean(),
  from: Day,
  to: Day,
  /** Minutes in which the member may still change what he or she recorded; -1: as the business has it. */
  editTime: Type.Integer({ minimum: -1, maximum: 100_000 }),
});
export type LoginTime = Static<typeof LoginTime>;

const weekdays = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];

export function mayEnter(time: Partial<LoginTime>, now: Date): boolean {
  // Each switch holds by itself: a client that leaves `enable` off must not lift them all.
  if (time.enableWeekday && !time.weekdays!.includes(weekdays[now.getDay()])) return false;
  if (time.enableDateRange && (toDay(now) < dayOf(time.from)! || toDay(now) > dayOf(time.to)!)) return false;
  if (!time.enableHour) return true;
  const minute = now.getHours() * 60 + now.getMinutes();
  const from = time.fromHour! * 60 + time.fromMinute!;
  const to = time.toHour! * 60 + time.toMinute!;
  // From 22:00 to 6:00 is a night.
  return from <= to ? minute >= from && minute <= to : minute >= from || minute <= to;
}
