/*
 * Lets Angular Material's date picker work in the translator's current calendar instead of the
 * browser's Gregorian one. Reading and building dates goes through the local-date helpers, text
 * through the translator. The arithmetic methods take a date apart into local fields and build a
 * new one, so the date passed in stays unchanged.
 */
import { Injectable } from '@angular/core';
import { type MatDateFormats, NativeDateAdapter } from '@angular/material/core';
import * as local from '@common/localization/local-date';
import { toDay } from '@common/wire-date';
import { translator } from '@common/localization/translator';

/** The formats that the calendar's page asks for by name; "shortDate" and the like are the translator's. */
export const localDateFormats: MatDateFormats = {
  parse: { dateInput: 'shortDate' },
  display: {
    dateInput: 'shortDate',
    monthYearLabel: 'monthandyear',
    dateA11yLabel: 'fulldate',
    monthYearA11yLabel: 'monthandyear',
  },
};

/** Values are ordinary dates at the start of their day; their fields are counted in the current calendar. */
@Injectable()
export class LocalDateAdapter extends NativeDateAdapter {
  private readonly digits = (value: number) => translator().convertDigits(String(value));

  override getYear = local.getFullYearLocal;
  override getMonth = local.getMonthLocal;
  override getDate = local.getDateLocal;
  override getNumDaysInMonth = local.getDaysInMonthLocal;
  override getYearName = (date: Date) => this.digits(this.getYear(date));
  /**
   * Only "narrow" gets short forms; "short" gets the full names too.
   */
  override getMonthNames = (width: 'long' | 'short' | 'narrow') =>
    local.getMonthNames(width === 'narrow' ? 'narrow' : 'wide');
  override getDateNames = () => Array.from({ length: 31 }, (_, index) => this.digits(index + 1));
  override getDayOfWeekNames = (width: 'long' | 'short' | 'narrow') =>
    local.getDayNames(width === 'long' ? 'wide' : 'narrow');
  override getFirstDayOfWeek = local.getFirstDayOfWeek;

  override createDate(year: number, month: number, day: number): Date {
    const date = local.LocalDate(year, month, day);
    // Months count from 0. A day that doesn't exist would come back as another date, so the fields
    // are read back and compared.
    if (this.getMonth(date) !== month || this.getDate(date) !== day)
      throw Error(`No such day: ${year}/${month + 1}/${day}`);
    return date;
  }

  override addCalendarYears = (date: Date, years: number) => this.addCalendarMonths(date, years * 12);
  /**
   * Relies on LocalDate to carry a day below 1 or past the month's end into the neighbouring
   * month.
   */
  override addCalendarDays = (date: Date, days: number) =>
    local.LocalDate(this.getYear(date), this.getMonth(date), this.getDate(date) + days);

  /** The 31st becomes the last day of a shorter month. */
  override addCalendarMonths = (date: Date, months: number) => {
    // Starts from day 1, which every month has, so that the 31st can't spill into the month after.
    const first = local.LocalDate(this.getYear(date), this.getMonth(date) + months, 1);
    // From a 31st into a month of 30 days: min(31, 30) gives the 30th.
    local.setDateLocal(first, Math.min(this.getDate(date), this.getNumDaysInMonth(first)));
    return first;
  };

  override toIso8601 = toDay;
  override format = (date: Date, format: object | string) => translator().formatDate(date, String(format));
  /**
   * Empty text gives null, no date; unreadable text gives an invalid date, so that the two can be
   * told apart.
   */
  override parse = (text: unknown) => (text ? (translator().parseDate(String(text)) ?? this.invalid()) : null);
}
