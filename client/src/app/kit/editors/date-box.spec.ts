/*
 * Drives a date box in a small form through real DOM events, then checks the input's text, the
 * bound date and the group's validation. A test calls show first, which sets the calendar and
 * fills the shared fixture that the other helpers read. The width is shared as well and outlives a
 * test, while the fixture is destroyed after each one.
 */
import { toLatinDigits } from '@common/localization/digits';
import '@common/localization/locale';
import { Component } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { type CalendarName, Translator, useTranslator } from '@common/localization/translator';
import * as drawings from '@kit/icons/drawings';
import { addIcons } from '@kit/icons/icon.component';
import * as startDrawings from '@kit/icons/start-drawings';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { DateBoxComponent } from './date-box.component';
import { SelectDatePickerTypeDirective } from './select-date-picker-type.directive';

@Component({
  imports: [DateBoxComponent, SelectDatePickerTypeDirective, ValidationGroupDirective],
  template: `
    <form lgValidationGroup #group="lgValidationGroup">
      <lg-date-box appSelectDatePickerType label="Date" [keepUnread]="keepUnread" [min]="min" [(value)]="date" />
    </form>
  `,
})
class HostComponent {
  date: Date | null = null;
  min: Date | null = null;
  keepUnread = false;
}

let fixture: ComponentFixture<HostComponent>;
/**
 * Stands in for the box's measured width. The test for "Today" changes it, and its last row leaves
 * 156 again for the tests below.
 */
let width = 156;
const input = (): HTMLInputElement => fixture.nativeElement.querySelector('input');
/**
 * Searches the whole document, not just the fixture, so that it also finds buttons in layers drawn
 * elsewhere.
 */
const button = (name: string) => document.querySelector<HTMLElement>(`[aria-label="${name}"]`);

/**
 * The translator has to be set before the component is created, because the box builds its mask in
 * the constructor phase. Width and settings follow before the first change detection, so that the
 * first rendering already sees them.
 */
function show(settings: Partial<HostComponent> = {}, calendar: CalendarName = 'Persian') {
  useTranslator(new Translator(calendar === 'Persian' ? 'fa' : 'en', calendar));
  addIcons({ ...drawings, ...startDrawings });
  fixture = TestBed.createComponent(HostComponent);
  Object.defineProperty(fixture.nativeElement.querySelector('lg-date-box'), 'offsetWidth', { value: width });
  Object.assign(fixture.componentInstance, settings);
  fixture.detectChanges();
}

/** Types each sign as a key press brings it, then Enter. */
function type(text: string) {
  input().value = '';
  for (const data of text) {
    const value = input().value;
    input().setSelectionRange(value.length, value.length);
    // False means that a listener, here the mask, has cancelled the event and dealt with the sign
    // itself. Otherwise the test must do what a browser would: insert the sign and report it.
    if (!input().dispatchEvent(new InputEvent('beforeinput', { data, inputType: 'insertText', cancelable: true })))
      continue;
    input().value = value + data;
    input().dispatchEvent(new InputEvent('input', { data, inputType: 'insertText', bubbles: true }));
  }
  input().dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }));
  fixture.detectChanges();
}

afterEach(() => fixture.destroy());

// The rows cover bare digits, other signs, short parts, the year at the end and month names. In
// "1404-8-1" the 8 becomes 08 at once, as no month begins with 8, and the last part gets its zero
// when the day is shown anew. "12/26/2026" is clear because 26 can be no month.
it.each<[CalendarName, string, string, Date]>([
  ['Persian', '14040812', '۱۴۰۴/۰۸/۱۲', new Date(2025, 10, 3)],
  ['Persian', '۱۴۰۳/۱۲/۳۰', '۱۴۰۳/۱۲/۳۰', new Date(2025, 2, 20)],
  ['Persian', '1404-8-1', '۱۴۰۴/۰۸/۰۱', new Date(2025, 9, 23)],
  ['Persian', '1405-10-5', '۱۴۰۵/۱۰/۰۵', new Date(2026, 11, 26)],
  ['Persian', '6/11/1405', '۱۴۰۵/۱۱/۰۶', new Date(2027, 0, 26)],
  ['Gregorian', '20240229', '2024-02-29', new Date(2024, 1, 29)],
  ['Gregorian', '2026/12/5', '2026-12-05', new Date(2026, 11, 5)],
  ['Gregorian', '12/26/2026', '2026-12-26', new Date(2026, 11, 26)],
  ['Gregorian', '26.12.2026', '2026-12-26', new Date(2026, 11, 26)],
  ['Gregorian', '6 Dec 2026', '2026-12-06', new Date(2026, 11, 6)],
  ['Gregorian', 'Dec 6, 2026', '2026-12-06', new Date(2026, 11, 6)],
  ['Persian', '6 بهمن 1405', '۱۴۰۵/۱۱/۰۶', new Date(2027, 0, 26)],
])('counts in the %s calendar: "%s" shows "%s"', (calendar, typed, shown, date) => {
  show({}, calendar);
  type(typed);
  expect(input().value).toBe(shown);
  expect(fixture.componentInstance.date).toEqual(date);
});

it('takes a short date that is pasted together with the cell beside it', () => {
  show();
  input().dispatchEvent(new InputEvent('beforeinput')); // The mask is put on by the first event.
  const data = '1405/9/3\t5000';
  const event = (type: string) => new InputEvent(type, { data, inputType: 'insertFromPaste', cancelable: true });
  input().dispatchEvent(event('beforeinput'));
  // The raw text is put in by hand, so the clean date expected below can only come from what
  // handles the input event after it.
  input().value = data;
  input().dispatchEvent(event('input'));
  expect(input().value).toBe('۱۴۰۵/۰۹/۰۳');
});

// 5/6/2026 could be May or June, 5/6/26 has no full year, and 13/13/2026 has no possible month.
// The others name a year that lies outside 1800 to 2199 once it is counted in the current
// calendar.
it.each<[CalendarName, string]>([
  ['Gregorian', '5/6/2026'],
  ['Gregorian', '5/6/26'],
  ['Gregorian', '13/13/2026'],
  ['Gregorian', '1405-10-05'],
  ['Persian', '12/26/2026'],
  ['Persian', '2026/12/26'],
])('does not guess what in the %s calendar "%s" means', (calendar, typed) => {
  show({ date: new Date(2025, 10, 3) }, calendar);
  type(typed);
  expect(toLatinDigits(input().value)).toBe(typed);
  expect(fixture.componentInstance.date).toBe(null);
  const group = fixture.debugElement.children[0].references['group'] as ValidationGroupDirective;
  expect(group.validate().isValid).toBe(false);
});

it('keeps a text that is no day in sight, and never the day before in the record', () => {
  show({ date: new Date(2025, 10, 3) });
  type('14041230'); // The last month of this year has 29 days.
  const group = fixture.debugElement.children[0].references['group'] as ValidationGroupDirective;
  expect(input().value).toBe('۱۴۰۴/۱۲/۳۰');
  expect(fixture.componentInstance.date).toBe(null);
  expect(group.validate().brokenRules[0].message).toBe('Validation-Day-Beyond-Month');

  // A readable day must lift the error that the text before it has left.
  type('14041229');
  expect(group.validate().isValid).toBe(true);
});

// 10/03/2025 is no day here, as either number could be the month. The second box is made without
// keepUnread and gets nothing but the value, so the text it shows must have travelled inside that
// value.
it('hands on a text that is no day for a cell, whose next editor shows it again', () => {
  show({ keepUnread: true }, 'Gregorian');
  type('10/03/2025');
  const { date } = fixture.componentInstance;
  fixture.destroy();
  TestBed.resetTestingModule();
  show({ date }, 'Gregorian');
  expect(input().value).toBe('10/03/2025');
  const group = fixture.debugElement.children[0].references['group'] as ValidationGroupDirective;
  expect(group.validate().isValid).toBe(false);
});

it('shows nothing for the year 1000, and reports days out of bounds', () => {
  show({ date: new Date(1000, 0, 1), min: new Date(2025, 10, 3) });
  expect(input().value).toBe('');
  // 11 Aban 1404 is 2 November 2025, one day before the lower bound.
  type('14040811');
  expect(input().getAttribute('aria-invalid')).toBe('true');
});

// The second row fails for its width alone, the third for its bound alone, as today lies before
// 2100.
it.each([
  [156, null, true],
  [120, null, false],
  [156, new Date(2100, 0, 1), false],
])('offers "Today" in a box of %d pixels, for days from %s on: %s', async (pixels, min, offered) => {
  width = pixels;
  show({ min });
  await fixture.whenStable();
  // A second pass, since the button hangs on a plain field that may be set only after the first
  // one.
  fixture.detectChanges();
  const today = [...document.querySelectorAll('button')].filter((one) => one.textContent!.includes('Today'));
  expect(today.length > 0).toBe(offered);
});

it.each([
  [null, false],
  [new Date(2100, 0, 1), true],
])('locks "Today" on a phone’s rollers for days from %s on: %s', (min, locked) => {
  // Must be set before show: the box asks only once, when it is created, whether it is on a phone.
  document.body.classList.add('app-mobile');
  show({ min });
  button('Calendar')!.click();
  fixture.detectChanges();
  document.body.classList.remove('app-mobile');
  const today = [...document.querySelectorAll('lg-date-rollers button')].find((one) =>
    one.textContent!.includes('Today'),
  );
  expect((today as HTMLButtonElement).disabled).toBe(locked);
});

// 3 November 2025 is 12 Aban 1404. The page must therefore hold 1 Aban, which is 23 October and
// would be missing from a page for November.
it('picks a day from the month in which the value lies', () => {
  show({ date: new Date(2025, 10, 3) });
  button('Calendar')!.click();
  fixture.detectChanges();
  button('پنجشنبه ۱ آبان ۱۴۰۴')!.click();
  fixture.detectChanges();
  expect(fixture.componentInstance.date).toEqual(new Date(2025, 9, 23));
  expect(input().value).toBe('۱۴۰۴/۰۸/۰۱');
});
