/*
 * Drives a text box and a number box through a host component, from the raw input events to the
 * value that the host holds. A test calls show() first, which makes the fixture that type() and
 * paste() work on, and then compares what the input shows with what was handed on. The language is
 * Persian, so the two differ in their digits: the box shows local ones, while a held text has
 * Latin ones.
 */
import '@common/localization/locale';
import { Component } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { type NumberFormat, Translator, useTranslator } from '@common/localization/translator';
import { NumberBoxComponent } from './number-box.component';
import { TextBoxComponent } from './text-box.component';

/**
 * The two-way bindings let a test give a value beforehand and read back what a box hands on. The
 * helpers find each input by its title, which arrives there as the aria-label.
 */
@Component({
  imports: [TextBoxComponent, NumberBoxComponent],
  template: `
    <lg-text-box
      title="Text"
      [(value)]="text"
      [mode]="mode"
      [mask]="mask"
      [numeric]="numeric"
      [code]="code"
      [maxLength]="maxLength"
      [mobile]="mobile"
      [time]="time"
    />
    <lg-number-box title="Number" [(value)]="number" [format]="format" [min]="min" [max]="max" />
  `,
})
class HostComponent {
  text = '';
  mode: TextBoxComponent['mode'] = 'text';
  mask = '';
  numeric = false;
  code = false;
  mobile = false;
  time = false;
  maxLength = 0;
  number: number | null = null;
  format: NumberFormat = '#,##0.##';
  min: number | null = null;
  max: number | null = null;
}

/**
 * Shared by the helpers and replaced by each show(), so it always means the host that was made
 * last.
 */
let fixture: ComponentFixture<HostComponent>;
function show(settings: Partial<HostComponent>) {
  useTranslator(new Translator('fa'));
  fixture = TestBed.createComponent(HostComponent);
  // The settings are in place before the first change detection, so the boxes start with them
  // instead of seeing them change.
  Object.assign(fixture.componentInstance, settings);
  fixture.detectChanges();
}

/** Types a text into a box, as far as the box takes it, and leaves by a key. Answers what the box then shows. */
function type(box: 'Text' | 'Number', text: string, key = 'Enter'): string {
  const input: HTMLInputElement = fixture.nativeElement.querySelector(`[aria-label="${box}"]`);
  input.value = text;
  input.dispatchEvent(new InputEvent('input', { bubbles: true }));
  // The key decides whether the text is handed on: Enter and F8 do so, a letter such as "h" does
  // not.
  input.dispatchEvent(new KeyboardEvent('keydown', { key }));
  // The value that was handed on flows back into the box here, so the answer is the text as it is
  // shown after formatting.
  fixture.detectChanges();
  return input.value;
}

/** Pastes a text into an empty box, and leaves it. */
function paste(box: 'Text' | 'Number', data: string): void {
  const input: HTMLInputElement = fixture.nativeElement.querySelector(`[aria-label="${box}"]`);
  const event = (type: string) => new InputEvent(type, { data, inputType: 'insertFromPaste', cancelable: true });
  input.dispatchEvent(new InputEvent('beforeinput')); // The mask is put on by the first event.
  input.dispatchEvent(event('beforeinput'));
  // A dispatched event inserts no text by itself, so it is written by hand between the two events,
  // in the order that a browser keeps.
  input.value = data;
  input.dispatchEvent(event('input'));
  input.dispatchEvent(new Event('blur'));
}

// dispatchEvent answers false once a listener has prevented the default. True means here that
// enter() did nothing, since the box is not one that seeks.
it('leaves a press into a box for words to the browser, which places the caret', () => {
  show({});
  const press = new MouseEvent('mousedown', { bubbles: true, cancelable: true });
  expect(fixture.nativeElement.querySelector('[aria-label="Text"]').dispatchEvent(press)).toBe(true);
});

it('keeps the focus when somebody presses beside what is typed', () => {
  show({});
  document.body.append(fixture.nativeElement);
  const input: HTMLElement = fixture.nativeElement.querySelector('[aria-label="Number"]');
  // The press lands on the frame around the input. Left to the browser it would take the focus
  // away, so it is prevented, but only while the input has the focus.
  const press = () =>
    input.closest('lg-box')!.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }));
  expect(press()).toBe(true);
  input.focus();
  expect(press()).toBe(false);
});

// The limits count what the mask lets in: "123 456 7" loses its blanks first and is then cut to
// six digits. In "12:60" the 6 can't begin the minutes, so "12:0" is left, and it is held although
// it is no time. The row that starts with "17:00" ends with the value it began with, so no new
// value would redraw the box: change() has to write the text itself.
it.each([
  [{}, 'فاکتور ۱۲', 'فاکتور ۱۲', 'فاکتور 12'],
  [{}, 'کد 7 A4', 'کد ۷ A4', 'کد 7 A4'],
  [{ numeric: true }, '۱۲a3', '۱۲۳', '123'],
  [{ numeric: true, maxLength: 6 }, '123 456 7', '۱۲۳۴۵۶', '123456'],
  [{ code: true, maxLength: 9 }, 'IR25 0170 00', 'IR2501700', 'IR2501700'],
  [{ mask: '0000-0000' }, '60379911', '۶۰۳۷-۹۹۱۱', '6037-9911'],
  [{ mode: 'email' as const }, ' a@b.com ', 'a@b.com', 'a@b.com'],
  [{ mobile: true }, '+98 912 333 4466', '۰۹۱۲۳۳۳۴۴۶۶', '09123334466'],
  [{ time: true }, '8:30', '۰۸:۳۰', '08:30'],
  [{ time: true }, '1630', '۱۶:۳۰', '16:30'],
  [{ time: true }, '8', '۰۸:۰۰', '08:00'],
  [{ time: true, text: '17:00' }, '17', '۱۷:۰۰', '17:00'],
  [{ time: true }, '12:60', '۱۲:۰', '12:0'],
  [{ time: true }, '12:', '۱۲:', '12:'],
])('a text box %j, given "%s", shows "%s" and holds "%s"', (settings, typed, shown, value) => {
  show(settings);
  expect(type('Text', typed)).toBe(shown);
  expect(fixture.componentInstance.text).toBe(value);
});

it('places the caret behind a text that was refused, and selects a hidden one', () => {
  for (const [mode, start] of [
    ['text', 4],
    ['password', 0],
  ] as const) {
    show({ mode, text: '0912' });
    document.body.append(fixture.nativeElement);
    const box: TextBoxComponent = fixture.debugElement.children[0].componentInstance;
    // "0912" has four characters, so a minimum of five refuses it. The caret then stands at 4 in a
    // plain box, while a password is selected from 0.
    box.rules = [{ type: 'stringLength', min: 5 }];
    box.validator.validate()!.focus();
    expect(fixture.nativeElement.querySelector('input').selectionStart).toBe(start);
    fixture.destroy();
  }
});

// A line break or a tab between cells becomes one blank, and the line break at the end leaves
// none.
it('puts several cells that are pasted into one line side by side', () => {
  show({});
  paste('Text', 'First\r\nSecond\tThird\r\n');
  expect(fixture.componentInstance.text).toBe('First Second Third');
});

it('keeps the groups of a card number in their order within a Persian text, and hands on what was typed', () => {
  const text = 'کارت 6037 9911 2233 4455 به نام ما';
  show({ text });
  // The underscores mark the no-break spaces, which nobody could tell from plain blanks here.
  const shown = 'کارت ۶۰۳۷_۹۹۱۱_۲۲۳۳_۴۴۵۵ به نام ما'.replaceAll('_', '\u00a0');
  expect(fixture.nativeElement.querySelector('input').value).toBe(shown);
  expect(type('Text', `${shown}!`)).toBe(`${shown}!`);
  // The value gets plain blanks and Latin digits back, although the box was given the text in its
  // shown form.
  expect(fixture.componentInstance.text).toBe(`${text}!`);
});

// An input of one line can't hold the line break, so its text differs from the value from the
// start. Handing it on at blur would lose the break without anybody having typed.
it('leaves a text of several lines as it is when somebody only passes through its box', () => {
  show({ text: 'First\nsecond' });
  const input: HTMLInputElement = fixture.nativeElement.querySelector('[aria-label="Text"]');
  expect(input.value).toBe('First second');
  for (const type of ['focus', 'blur']) input.dispatchEvent(new Event(type));
  expect(fixture.componentInstance.text).toBe('First\nsecond');
});

it('hands on the typed text before a function key acts on the page, and not with every letter', () => {
  show({});
  type('Text', 'half', 'h');
  expect(fixture.componentInstance.text).toBe('');
  type('Text', 'whole', 'F8');
  expect(fixture.componentInstance.text).toBe('whole');
});

// Decimals beyond the format are cut, not rounded: 12.345 gives 12.34, and 1,234.56 gives 1234 in
// a currency shown without them. A percentage is held as a fraction and its bounds apply to that:
// 250 means 2.5, which is above the maximum of 1, so the box shows 100.
it.each<[Partial<HostComponent>, string, string, number | null]>([
  [{}, '1234567.5', '۱٬۲۳۴٬۵۶۷٫۵', 1234567.5],
  [{}, '۱۲/345', '۱۲٫۳۴', 12.34],
  [{}, '-1,234', '-۱٬۲۳۴', -1234],
  [{ format: { currency: 'USD' } }, '570.5', '۵۷۰٫۵۰', 570.5],
  [{ format: { currency: 'IRR' } }, '1,234.56', '۱٬۲۳۴', 1234],
  [{ format: '0#.## %', max: 1 }, '7', '۷', 0.07],
  [{ format: '0#.## %', max: 1 }, '250', '۱۰۰', 1],
  [{ min: 5 }, '3', '۵', 5],
  [{ number: 8 }, '', '', null],
])('a number box %j, given "%s", shows "%s" and holds %d', (settings, typed, shown, value) => {
  show(settings);
  expect(type('Number', typed)).toBe(shown);
  expect(fixture.componentInstance.number).toBe(value);
});

it('says why it sets a figure to its bounds', () => {
  show({ min: 1, max: 120 });
  type('Number', '144');
  const notices = [...document.querySelectorAll('.lg-notice.warning span')];
  // Notices of earlier tests may still stand in the page, so the last one is read.
  expect(notices.at(-1)!.textContent).toBe('Validation-Range-Max');
});

// The format settles what a lone sign means: "250.000" is 250 where two decimals are allowed, but
// 250000 where there are none. Of several cells the first counts.
it.each<[string, number, NumberFormat?]>([
  ['1.250.000', 1_250_000],
  ['1.250.000,75', 1_250_000.75],
  ['1250000\t300', 1_250_000],
  ['۱٬۲۵۰٬۰۰۰\r\n', 1_250_000],
  ['1.25', 1.25],
  ['250.000', 250],
  ['250.000', 250_000, '#,##0'],
  ['1250,00', 1250, '#,##0'],
  ['1250,50', 1250.5],
  ['1.250,50', 1250.5],
  ['1,250', 1250],
  ['0,125', 0.125, '#,##0.###'],
  ['12.500.000 ریال', 12_500_000],
  ['12 میلی‌متر', 12],
  ['12 m', 12],
  ['12 T-shirts', 12],
  ['-$12.5', -12.5, { type: 'currency', currency: 'USD' }],
  ['IRR 12 500 000', 12_500_000],
  ['(5,000.5)', -5000.5],
  ['−300', -300],
])('reads a pasted %j as %d', (data, value, format = '#,##0.##') => {
  show({ format });
  paste('Number', data);
  expect(fixture.componentInstance.number).toBe(value);
});

// The minimum of 0 rules out "-3000" and "(5,000)", which are read as negative figures elsewhere.
// Beside money a "T" or an "M" changes the amount, so "1250 T" is refused, while "12 m" passes in
// a plain number box.
it.each([
  '1.25E+06',
  '2 1/2',
  '1405/10/07',
  '-3000',
  '(5,000)',
  '125 هزار',
  '۱۲ ميليون ریال',
  '1.5 million',
  '125k',
  '1,250,000 تومان',
  '1,250,000 تومن',
  '$12',
  '1.2M',
  '1250 T',
  '1250000 300',
  '1,250,000 300',
  '300 125,000',
  '12,5',
])('keeps its figure when %j is pasted', (data) => {
  show({ number: 8, min: 0, format: { type: 'currency' } });
  const input: HTMLInputElement = fixture.nativeElement.querySelector('[aria-label="Number"]');
  const paste = new InputEvent('beforeinput', { data, inputType: 'insertFromPaste', cancelable: true });
  input.dispatchEvent(new InputEvent('beforeinput')); // The mask is put on by the first event.
  // False means that the mask has cancelled the event, so a browser would insert nothing and the 8
  // would stay.
  expect(input.dispatchEvent(paste)).toBe(false);
});

it('selects a figure at the first press, also in a box that a key has entered, and places the caret at the next', () => {
  show({ number: 25 });
  document.body.append(fixture.nativeElement);
  const input: HTMLInputElement = fixture.nativeElement.querySelector('[aria-label="Number"]');
  const placesCaret = () => input.dispatchEvent(new MouseEvent('mousedown', { cancelable: true }));
  expect([placesCaret(), placesCaret()]).toEqual([false, true]);
  // Leaving the box makes it forget the press. The select() below then puts it in the state that
  // Tab leaves behind.
  input.blur();
  input.focus();
  input.select();
  expect([placesCaret(), placesCaret()]).toEqual([false, true]);
  input.blur();
  input.focus();
  // With a caret inside the figure the text is no longer selected as a whole, so even the first
  // press is left to the browser.
  input.setSelectionRange(1, 1);
  expect(placesCaret()).toBe(true);
  type('Number', '0');
  // A lone 0 is selected anew at every press, so neither of the two places a caret.
  expect([placesCaret(), placesCaret()]).toEqual([false, false]);
  // A figure that was typed and handed on is typed anew, like the one that the next scan brings.
  type('Number', '25', 'Enter');
  expect([placesCaret(), placesCaret()]).toEqual([false, true]);
});

it('keeps a figure selected that a key has handed on, the program has written or the cursor has come to', () => {
  show({ number: 25 });
  document.body.append(fixture.nativeElement);
  const input: HTMLInputElement = fixture.nativeElement.querySelector('[aria-label="Number"]');
  const selected = () => input.value.slice(input.selectionStart!, input.selectionEnd!);
  input.focus();
  expect(selected()).toBe('۲۵');
  type('Number', '650', 'F8');
  expect(selected()).toBe('۶۵۰');
  // The caret is put behind the text first, so the selection checked below can only come from the
  // value that the program writes.
  input.setSelectionRange(3, 3);
  fixture.componentInstance.number = 13.2;
  // A plain field doesn't tell Angular that it has changed, so the view is marked before it is
  // checked.
  fixture.changeDetectorRef.markForCheck();
  fixture.detectChanges();
  expect(selected()).toBe('۱۳٫۲');
});
