/*
 * Checks the marks that the scale chooses for a given room, and how the two sliders answer keys.
 * The first test calls the scale function directly for both calendars, the second drives the drawn
 * component through a host that keeps the range. Both set the global translator first, for the
 * code under test reads calendar and language from it.
 */
import '@common/localization/locale';
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { type CalendarName, Translator, useTranslator } from '@common/localization/translator';
import { toDay } from '@common/wire-date';
import { dateScale } from './date-scale';
import { type DateRange, RangeSelectorComponent } from './range-selector.component';

const [start, end] = [new Date(2025, 2, 21), new Date(2026, 2, 20)]; // These are the ends of the Persian year 1404.

// Each mark reads as day offset, text and period, the period only where it changes. In the second
// row 366 days / 91.5 just fits 4 names, so the step is three months; the mark on day 365 has 1
// day left, less than 366 / 4 / 4, and is dropped.
it.each<[CalendarName, Date, Date, number, string]>([
  ['Persian', start, end, 12, '0 فروردین ۱۴۰۴, 31 اردیبهشت, 62 خرداد, 93 تیر, …12'],
  ['Persian', start, new Date(2026, 2, 21), 4, '0 فروردین ۱۴۰۴, 93 تیر, 186 مهر, 276 دی'], // Another Farvardin has no room.
  ['Persian', start, end, 6, '0 فروردین ۱۴۰۴, 93 تیر, 186 مهر, 276 دی'],
  ['Gregorian', start, end, 6, '11 April 2025, 102 July, 194 October, 286 January 2026'],
  ['Persian', new Date(2025, 8, 13), new Date(2025, 8, 27), 4, '0 ۲۲ شهریور, 5 ۲۷, 10 ۱ مهر'],
  ['Gregorian', new Date(2020, 6, 1), end, 8, '184 2021, 549 2022, 914 2023, 1279 2024, …6'],
])('in the %s calendar, from %s to %s with room for %d names', (calendar, from, to, room, expected) => {
  useTranslator(new Translator(calendar === 'Persian' ? 'fa' : 'en', calendar));
  const marks = dateScale(from, to, room).map(({ day, text, period }) => [day, text, period].join(' ').trim());
  expect(marks.length > 4 ? `${marks.slice(0, 4).join(', ')}, …${marks.length}` : marks.join(', ')).toBe(expected);
});

/**
 * The arrows follow the computed direction, hence the style. The two-way binding brings each new
 * range back to the host.
 */
@Component({
  imports: [RangeSelectorComponent],
  template: `<lg-range-selector dir="rtl" style="direction: rtl" [min]="start" [max]="end" [(value)]="range" />`,
})
class HostComponent {
  start = start;
  end = end;
  range: DateRange = { start, end: new Date(2025, 9, 22) }; // The range ends on 30 Mehr.
}

// The presses build on one another, so their order matters.
it('moves its ends by the keyboard, within the scale and past each other', () => {
  useTranslator(new Translator('fa'));
  const fixture = TestBed.createComponent(HostComponent);
  fixture.detectChanges();
  const sliders = [...fixture.nativeElement.querySelectorAll('[role=slider]')] as HTMLElement[];
  const press = (slider: number, key: string) => {
    // The event needn't bubble, since each slider button listens itself.
    sliders[slider].dispatchEvent(new KeyboardEvent('keydown', { key, cancelable: true }));
    fixture.detectChanges();
    const { range } = fixture.componentInstance;
    return `${toDay(range.start)} ${toDay(range.end)}`;
  };
  expect(press(0, 'ArrowRight')).toBe('2025-03-21 2025-10-22'); // To the right lies the past, and here nothing.
  expect(press(0, 'ArrowLeft')).toBe('2025-03-22 2025-10-22');
  expect(press(1, 'PageUp')).toBe('2025-03-22 2025-11-21'); // The range now ends on 30 Aban.
  expect(sliders[1].ariaValueText).toContain('۳۰ آبان ۱۴۰۴');
  // The start overtakes the end and takes it along to the last day; Home then does the reverse.
  expect(press(0, 'End')).toBe('2026-03-20 2026-03-20');
  expect(press(1, 'Home')).toBe('2025-03-21 2025-03-21');
});
