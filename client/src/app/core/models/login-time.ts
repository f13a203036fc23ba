import { fill, type Json } from './model';

const time = (hour: number, minute: number) => [hour, minute].map((n) => String(n).padStart(2, '0')).join(':');

/** Hour and minute of a text such as "7:05"; midnight for any other text. */
function readTime(text: string): [hour: number, minute: number] {
  const match = /^([01]?\d|2[0-3]):([0-5]\d)$/.exec(text);
  return match ? [Number(match[1]), Number(match[2])] : [0, 0];
}

/** The times at which a member may sign in to the business. */
export class LoginTime {
  enable = false;
  enableHour = false;
  fromHour = 0;
  fromMinute = 0;
  toHour = 0;
  toMinute = 0;
  enableWeekday = false;
  /** The days by their names, "Sunday" to "Saturday". */
  weekdays: string[] = [];
  enableDateRange = false;
  from = new Date();
  to = new Date();
  /** The minutes for which a record may still be changed after it was saved. */
  editTime = 0;

  constructor(json?: Json) {
    fill(this, json, { dates: ['from', 'to'] });
  }

  get fromHourMinute(): string {
    return time(this.fromHour, this.fromMinute);
  }
  set fromHourMinute(text: string) {
    [this.fromHour, this.fromMinute] = readTime(text);
  }

  get toHourMinute(): string {
    return time(this.toHour, this.toMinute);
  }
  set toHourMinute(text: string) {
    [this.toHour, this.toMinute] = readTime(text);
  }
}
