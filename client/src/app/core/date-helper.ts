/** Reckons with business dates. They have no time of day: everything here counts calendar days. */
export class DateHelper {
  static today(): Date {
    return this.cutDate(new Date());
  }

  /** Compares two days, whatever their times of day: -1, 0 or 1. */
  static compare(a: Date, b: Date): number {
    return Math.sign(this.cutDate(a).getTime() - this.cutDate(b).getTime());
  }

  /** The start of the same day, as a new date. */
  static cutDate(date: Date): Date {
    const day = new Date(date);
    day.setHours(0, 0, 0, 0);
    return day;
  }

  /** The whole days from b to a. They are rounded, for the days on which clocks change have 23 or 25 hours. */
  static daysDifference(a: Date, b: Date): number {
    return Math.round((this.cutDate(a).getTime() - this.cutDate(b).getTime()) / 86_400_000);
  }
}
