/*
 * Plays keys into a number box and a date box inside a small host component, and checks both the
 * text on the screen and the value that the host receives. A test enters the box first, then
 * types, and reads the screen before it leaves, because leaving hands the value on and may rewrite
 * the text. Keys are sent as the pair of events that a browser fires, so the masks behind the
 * boxes work as they do for a user. The host's fields are shared by the tests: some replace its
 * template, which must happen before the box is entered.
 */
import '@common/localization/locale';
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { type NumberFormat, Translator, useTranslator } from '@common/localization/translator';
import * as drawings from '@kit/icons/drawings';
import { addIcons } from '@kit/icons/icon.component';
import { DateBoxComponent } from './date-box.component';
import { NumberBoxComponent } from './number-box.component';

@Component({
  imports: [DateBoxComponent, NumberBoxComponent],
  template: `<lg-number-box [(value)]="number" [format]="format" />`,
})
class HostComponent {
  number: number | null = null;
  format: NumberFormat = '';
}

/**
 * The cases below expect a different number of decimals from these three: rials hand on 12.5 as
 * 12, euros cut 1234.567 to 1234.56, and dinars keep 1250.125.
 */
const rials = { currency: 'IRR' };
const euros = { currency: 'EUR' };
const dinars = { currency: 'KWD' };
const quantity = '#,##0.####';
/**
 * Twenty optional decimals leave room for a figure such as 1,0825, whose four digits after the
 * comma make it 1.0825.
 */
const rate = `#,##0.${'#'.repeat(20)}`;

/** Enters a box, as Tab does. */
function enter(format: NumberFormat, number: number | null) {
  const fixture = TestBed.createComponent(HostComponent);
  // Both are set before the first check, so the box starts out with them.
  Object.assign(fixture.componentInstance, { format, number });
  fixture.detectChanges();
  document.body.append(fixture.nativeElement);
  const input: HTMLInputElement = fixture.nativeElement.querySelector('input');
  // Focus selects a figure that is there, so the first key replaces it. Cases that change a stored
  // figure therefore begin with an arrow, which drops the selection.
  input.focus();
  return { input, held: () => fixture.componentInstance.number, check: () => fixture.detectChanges() };
}

/**
 * Types as the browser does: ⌫ and ⌦ take something out, ← and → go one place back and on, ⇤ and ⇥ lead to the ends, and [3]
 * selects the three letters before the caret.
 */
function type(input: HTMLInputElement, keys: string) {
  // The bracketed number is tried first and counts as one key; anything else is taken letter by
  // letter.
  for (const [key, selected] of keys.matchAll(/\[(\d)\]|./g)) {
    // Read anew for each key, since a mask may have moved the caret after the last one.
    const [from, to] = [input.selectionStart!, input.selectionEnd!];
    // With the caret at 6 in "12,500", [3] selects 3 to 6, so a 4 typed next replaces the 500.
    if (selected) input.setSelectionRange(to - Number(selected), to);
    else if (key === '←') input.setSelectionRange(to - 1, to - 1);
    else if (key === '→') input.setSelectionRange(to + 1, to + 1);
    else if (key === '⇤') input.setSelectionRange(0, 0);
    else if (key === '⇥') input.setSelectionRange(input.value.length, input.value.length);
    else {
      const [back, forward] = [key === '⌫', key === '⌦'];
      const inputType = back ? 'deleteContentBackward' : forward ? 'deleteContentForward' : 'insertText';
      const data = back || forward ? null : key;
      // A mask that handles the key itself prevents this event, and the browser's own change must
      // then be left out, or the letter would be put in twice. Without cancelable, preventing it
      // would have no effect.
      if (!input.dispatchEvent(new InputEvent('beforeinput', { data, inputType, cancelable: true }))) continue;
      const isEmpty = from === to;
      // With nothing selected, ⌫ at 5 takes out 4 to 5 and ⌦ takes out 5 to 6. A selection goes as
      // it is, without a neighbour.
      input.setRangeText(data ?? '', from - Number(back && isEmpty), to + Number(forward && isEmpty), 'end');
      input.dispatchEvent(new InputEvent('input', { data, inputType }));
    }
  }
}

beforeEach(() => useTranslator(new Translator('fa')));

// Each row holds the format, the stored number, the keys, the text before leaving and the value
// after it. The low comma ‚ stands for a typed sign whose meaning is still open: in euros 1250,40
// means 1250.4, while 1,26⌫50 ends as 1,250 and means 1250.
it.each<[NumberFormat, number | null, string, string, number]>([
  // Digits and one point are grouped with each key.
  [rials, null, '(1 250 000', '-۱٬۲۵۰٬۰۰۰', -1_250_000],
  [euros, null, '۱۲۳۴٫۵۶۷', '۱٬۲۳۴٫۵۶۷', 1234.56],
  [euros, 1250.5, '⇥⌫⌫/۷۵', '۱٬۲۵۰٫۷۵', 1250.75],
  [quantity, 8, '.1255', '٫۱۲۵۵', 0.1255],
  ['0#.## %', 0.25, '12.5', '۱۲٫۵', 0.125],
  [rials, -500, '⇤1', '-۱٬۵۰۰', -1500],
  [rials, 1_250_400, '⇤⌦⌦⌦⌦', '۴۰۰', 400],
  [rials, 1_250_400, '⇤→⌦3', '۱٬۳۵۰٬۴۰۰', 1_350_400],
  [rials, 1_250_400, '⇤→⌦⌦⌦⌦', '۱۰۰', 100],
  [rials, 1_250_400, '⇤→→⌫3', '۳٬۲۵۰٬۴۰۰', 3_250_400],
  // Typed signs stand as they are typed, and mean what the digits after them tell.
  [euros, 1250, '1250,40', '۱۲۵۰‚۴۰', 1250.4],
  [rials, null, '1250,40', '۱۲۵۰‚۴۰', 1250],
  [rials, null, '12.5', '۱۲‚۵', 12],
  [rials, null, '3.000.000', '۳‚۰۰۰‚۰۰۰', 3_000_000],
  [euros, null, '1.250.', '۱٫۲۵۰٫', 1.25],
  [euros, null, '-۱٫۲۵۰٫۰۰۰،۷۵', '-۱٫۲۵۰٫۰۰۰‚۷۵', -1_250_000.75],
  [rate, null, '1,0825', '۱‚۰۸۲۵', 1.0825],
  [quantity, null, '1,1255', '۱‚۱۲۵۵', 1.1255],
  [quantity, null, '0,125', '۰‚۱۲۵', 0.125],
  [dinars, null, '1250,125', '۱۲۵۰‚۱۲۵', 1250.125],
  // A zero is added to a figure whose thousands are parted already.
  [rials, null, '8٬0000', '۸‚۰۰۰۰', 80_000],
  [euros, null, '8,0000', '۸‚۰۰۰۰', 80_000],
  [quantity, null, '8,0000', '۸‚۰۰۰۰', 80_000],
  // A figure that is never grouped has no thousands to part.
  ['0#', null, '8.875', '۸‚۸۷۵', 8],
  ['0#', null, '8,875', '۸‚۸۷۵', 8],
  // Digits are taken out or replaced behind such a sign.
  [rials, null, '12,500⌫', '۱٬۲۵۰', 1250],
  [euros, null, '12,500⌫', '۱٬۲۵۰', 1250],
  [euros, null, '12,500[3]4', '۱۲۴', 124],
  [euros, null, '1,26⌫50', '۱‚۲۵۰', 1250],
  [euros, null, '1250,40⌫⌫75', '۱۲۵۰‚۷۵', 1250.75],
  [rate, null, '1,0825⌫⌫31', '۱٫۰۸۳۱', 1.0831],
  [rate, null, '1,083⌫25', '۱‚۰۸۲۵', 1.0825],
  // A comma is typed into a figure that is grouped already.
  [rials, 250_000, '⇤1,', '۱٬۲۵۰٬۰۰۰', 1_250_000],
  [euros, 250_000, '⇤12,', '۱۲٬۲۵۰٬۰۰۰٫۰۰', 12_250_000],
  [rate, 250_000, '⇤,1,', '۱٬۲۵۰٬۰۰۰', 1_250_000],
  [quantity, 125_040, '⇥←←,', '۱۲۵۰‚۴۰', 1250.4],
  // What can't stand there leaves the figure as it is.
  [euros, null, '12..5,3a', '۱۲٫۵۳', 12.53],
])('%j holding %s, given "%s", shows "%s" and means %d', (format, stored, keys, shown, value) => {
  const { input, held } = enter(format, stored);
  type(input, keys);
  expect(input.value).toBe(shown);
  input.blur();
  expect(held()).toBe(value);
  // The open sign may stand only during typing; leaving must settle it.
  expect(input.value).not.toContain('‚');
});

it.each([rials, euros, dinars, quantity, rate])(
  'reads a figure in %j in all the ways in which people write it',
  (format) => {
    // Puts the sign wherever groups of three digits remain up to the end, but not in front:
    // 1234567 becomes 1,234,567.
    const parted = (whole: number, sign: string) => String(whole).replace(/\B(?=(\d{3})+$)/g, sign);
    const { input, held } = enter(format, null);
    for (let digits = 1; digits < 10; digits++) {
      // Gives exactly as many digits as asked, without a leading zero: three digits lie between
      // 100 and 999.
      const whole = Math.floor(10 ** digits * (0.1 + Math.random() * 0.9));
      const part = 10 + Math.floor(Math.random() * 90);
      // Parsed from text, so that it is the very number that the same writing stands for, without
      // an error from adding.
      const exact = format === rials ? whole : Number(`${whole}.${part}`);
      const writings: [string, number][] = [
        [`${whole}`, whole],
        [`${whole}.${part}`, exact],
        [`${whole},${part}`, exact],
        [parted(whole, ','), whole],
        [`${parted(whole, ',')}.${part}`, exact],
        [`${parted(whole, '.')},${part}`, exact],
      ];
      // From seven digits on there are two points, as in 1.234.567, which no decimal has. A single
      // one, as in 1.234, could be a decimal point.
      if (digits > 6) writings.push([parted(whole, '.'), whole]);
      for (const [writing, meant] of writings) {
        input.focus(); // The figure before is selected now.
        type(input, writing);
        input.blur();
        // The figures are random, so the message names the writing that failed.
        expect(held(), writing).toBe(meant);
      }
    }
  },
);

it('keeps what is typed right after Enter, before the screen has been checked', () => {
  const { input, held, check } = enter(euros, null);
  type(input, '26');
  input.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }));
  type(input, '1');
  // Now the 26 comes back through the binding while 1 stands in the box. It must be passed over as
  // the box's own, or the 1 would be lost.
  check();
  type(input, '2.75');
  input.blur();
  expect(held()).toBe(12.75);
});

it('leaves a box empty that is emptied while one types, though its value is one by then', () => {
  TestBed.overrideTemplate(HostComponent, '<lg-number-box [(value)]="number" [emptyValue]="1" live />');
  // This template binds no format, so the one given here stays unused.
  const { input, held, check } = enter(quantity, 12);
  type(input, '[2]⌫');
  check();
  // The host already holds 1, yet the check must not write it into the box under the user's hands.
  expect([input.value, held()]).toEqual(['', 1]);
  type(input, '24');
  expect(held()).toBe(24);
  type(input, '⌫⌫');
  input.dispatchEvent(new FocusEvent('blur'));
  check();
  expect([input.value, held()]).toEqual(['۱', 1]);
});

it.each([
  // One digit, or all of a part, is taken out and typed anew.
  ['1405/08/21', '⇤→→→→→→→⌫9', '۱۴۰۵/۰۹/۲۱'],
  ['1405/09/12', '⇤→→→→→→⌦8', '۱۴۰۵/۰۸/۱۲'],
  ['1405/10/15', '⇥←⌫2', '۱۴۰۵/۱۰/۲۵'],
  ['1405/10/15', '⇤→→→→→⌦⌦09', '۱۴۰۵/۰۹/۱۵'],
  ['1405/10/15', '⇥←←⌫⌫⌫09', '۱۴۰۵/۰۹/۱۵'],
  ['1405/10/15', '⇤→→→→⌫4', '۱۴۰۴/۱۰/۱۵'],
  ['1405/10/15', '⇤⌦⌦⌦⌦1399', '۱۳۹۹/۱۰/۱۵'],
  // A part is selected and typed over.
  ['1405/10/15', '⇤→→→→→→→[2]09', '۱۴۰۵/۰۹/۱۵'],
  ['1405/10/15', '⇤→→→→→→→[2]9/21', '۱۴۰۵/۹/۲۱'],
  ['1405/10/15', '⇤→→→→[4]1404/09', '۱۴۰۴/۰۹/۱۵'],
  ['1405/10/15', '⇤→→→→→→→/21', '۱۴۰۵/۱۰/۲۱'],
  ['1405/10/5', '⇤→→→→→09', '۱۴۰۵/۰۹/۵'],
  // What is left out or wrong is seen.
  ['1405/10/15', '⇤→→→→→⌦⌦', '۱۴۰۵//۱۵'],
  ['1405/10/15', '⇤→→→→→⌦⌦89', '۱۴۰۵/۸۹/۱۵'],
  ['1405/11/', '⇥40', '۱۴۰۵/۱۱/۴۰'],
])('changes nothing else in the date "%s", given "%s": "%s"', (stored, keys, shown) => {
  addIcons(drawings);
  TestBed.overrideTemplate(HostComponent, '<lg-date-box />');
  const { input } = enter('', null);
  // The date is typed as well, not stored. In the first row ⇤ and seven → lead behind the 8 of 08,
  // where ⌫9 makes it 09.
  type(input, stored + keys);
  expect(input.value).toBe(shown);
});
