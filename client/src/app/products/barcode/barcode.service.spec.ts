/*
 * Sets out when a run of key presses counts as a scanned code and when it is a person's typing
 * that must stay where it is. What decides is the text, the pace, the place of the keys and of the
 * Enter, and whether a page listens. Each test begins with `open`, which draws a text box, starts
 * a fake clock and subscribes to the codes; `press` and `type` then send keys with gaps measured
 * on that clock. They answer true where the page keeps the key, false where its default was
 * prevented.
 */
import '@common/localization/locale';
import { TestBed } from '@angular/core/testing';
import { HttpFailure, HttpRequest } from '@core/http-request';
import { askByKeys } from '@core/scanned-keys';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { provideKit } from '@kit/provide-kit';
import { of, throwError } from 'rxjs';
import { BarcodeService } from './barcode.service';

/** Opens a text box that holds "old", in a cell of a table, and listens for codes. */
function open(page = () => true) {
  TestBed.configureTestingModule({ providers: [provideKit()] });
  const fixture = TestBed.createComponent(TextBoxComponent);
  const cell = document.body.appendChild(document.createElement('td'));
  cell.append(fixture.nativeElement);
  fixture.componentRef.setInput('value', 'old');
  fixture.detectChanges();
  // The clock must be faked before the first key, for `press` takes the time of each event from
  // it.
  vi.useFakeTimers();
  const input = (fixture.nativeElement as HTMLElement).querySelector('input')!;
  const codes: string[] = [];
  const listening = TestBed.inject(BarcodeService)
    .listenWhile({ isOpen: page })
    .subscribe(({ code }) => codes.push(code));
  // Runs after a failed test too, so that neither the listener nor the fake clock reaches the next
  // one.
  onTestFinished(() => (listening.unsubscribe(), void vi.useRealTimers()));

  // The gap is the time in milliseconds that passes before this key.
  const press = (key: string, gap: number, place: HTMLElement, repeat = false, more: KeyboardEventInit = {}) => {
    vi.advanceTimersByTime(gap);
    const event = new KeyboardEvent('keydown', { key, repeat, bubbles: true, cancelable: true, ...more });
    // A browser sets `timeStamp` by the real clock and makes it read-only; an own property lets it
    // follow the fake one.
    Object.defineProperty(event, 'timeStamp', { value: Date.now() });
    const free = place.dispatchEvent(event);
    // A synthetic keydown types nothing, so the character is added by hand. That comes after the
    // dispatch, as in a browser: listeners still see the text without it.
    if (key !== 'Enter' && place === input && !input.readOnly) input.value += key;
    return free;
  };
  /** Types a code and Enter; answers whether the Enter was left to the page. */
  const type = (text: string, gap: number, place: HTMLElement = input) =>
    [...text, 'Enter'].map((key) => press(key, gap, place)).at(-1);
  return { box: fixture.componentInstance, cell, codes, input, listening, press, type };
}

it('takes scans out of the field and its value, and delivers each in Latin digits', () => {
  const { box, codes, type } = open();
  // The digits are Persian, the code comes in Latin ones. False means that the Enter of a scan
  // doesn't reach the page as a key of its own.
  expect(type('۶۲۶۰۱', 30)).toBe(false);
  type('AB7', 10);
  expect(codes).toEqual(['62601', 'AB7']);
  expect([box.text, box.value]).toEqual(['old', 'old']);
});

it.each([false, true])(
  'finds a code by its keys while the keyboard is set to Persian: typed into its own box %s',
  (own) => {
    const { input, press } = open();
    input.toggleAttribute('data-codes', own);
    // What a Persian layout makes of Shift+T, Shift+E, Shift+A and 5. Only `code` still tells
    // which keys were meant.
    for (const [key, code, shiftKey] of [
      ['،', 'KeyT', true],
      ['ٍ', 'KeyE', true],
      ['َ', 'KeyA', true],
      ['۵', 'Digit5'],
    ] as const)
      press(key, 10, input, false, { code, shiftKey });
    press('Enter', 10, input);
    const asked: string[] = [];
    // Finds nothing for any code and notes what it was asked, so that every attempt shows.
    const none = (code: string) => {
      asked.push(code);
      return new HttpRequest<string>(
        throwError(() => new HttpFailure(404, '')),
        () => of('told'),
      );
    };
    const told: string[] = [];
    askByKeys('،ٍَ5', none).subscribe((answer) => told.push(answer));
    askByKeys('tea5', none).subscribe();
    // The scanned text is first looked up by its keys, as TEA5, then as it was written. The
    // failure is told once, after both. "tea5" was not scanned, so it is asked only as it stands.
    expect([asked, told]).toEqual([['TEA5', '،ٍَ5', 'tea5'], ['told']]);
  },
);

// Each row lacks one condition: the first is too short, the second too slow, and the third has the
// length and pace of a scan but no listener.
it.each([
  ['two characters', '12', 30, true],
  ['the pace of a person', '12345', 200, true],
  ['a scan that nobody listens for', '12345', 30, false],
])('leaves %s to the page', (_, text, gap, listens) => {
  const { box, codes, listening, type } = open();
  if (!listens) listening.unsubscribe();
  expect(type(text, gap)).toBe(true);
  expect([codes, box.value]).toEqual([[], `old${text}`]);
});

it('leaves a field as it was: selected, so that the next key replaces it, or untouched where it is only read', () => {
  const { codes, input, type } = open();
  input.focus();
  // Selects all of "old", so the test can see that the selection comes back along with the text.
  input.setSelectionRange(0, 3);
  type('62601', 20);
  expect([input.value, input.selectionStart, input.selectionEnd]).toEqual(['old', 0, 3]);
  // Listens only from here on, so it counts just the scan into the read-only field, which must
  // cause no input event.
  const heard = vi.fn();
  input.addEventListener('input', heard);
  input.readOnly = true;
  type('62602', 20);
  expect([codes, heard.mock.calls]).toEqual([['62601', '62602'], []]);
});

it('takes a code out of each field that the focus reached within it', () => {
  const { box, codes, input, press } = open();
  // The scan begins outside the fields and ends in one. The code is delivered whole, while the
  // field has only its own share, "01", to lose.
  [...'626'].forEach((key) => press(key, 30, document.body));
  [...'01', 'Enter'].forEach((key) => press(key, 30, input));
  expect([codes, input.value, box.value]).toEqual([['62601'], 'old', 'old']);
});

describe('on an open page, before an Enter outside the fields', () => {
  // Speed alone doesn't make a scan when the Enter falls outside the field: "Black", "Bolt 12" and
  // "2,5" stay even at 10 ms a key.
  it.each([
    ['Mr Black', 40, 300],
    ['Mr Black', 90, 90],
    ['120', 80, 150],
    ['45000', 150, 600],
    ['ring twice', 190, 190],
    ['12500000', 110, 110],
    ['Black', 10, 10],
    ['Bolt 12', 10, 10],
    ['2,5', 10, 10],
    ['1500', 45, 40],
  ])('leaves "%s" in its field, typed with %i ms between the keys', (text, gap, gapOfEnter) => {
    const { box, codes, input, press } = open();
    [...text].forEach((key) => press(key, gap, input));
    expect([press('Enter', gapOfEnter, document.body), codes, box.text]).toEqual([true, [], `old${text}`]);
  });

  it('leaves a quantity in the cell that its first digit has opened', () => {
    const { codes, input, press } = open();
    press('1', 0, document.body);
    // Plays the cell's editor, which opens with the digit that was pressed outside it.
    input.value = '1';
    [...'20'].forEach((key) => press(key, 150, input));
    expect([press('Enter', 400, document.body), codes, input.value]).toEqual([true, [], '120']);
  });

  it('closes a cell that a scan has opened', () => {
    const { cell, codes, input, press } = open();
    const closed = vi.fn();
    cell.addEventListener('keydown', ({ key }) => key === 'Escape' && closed());
    press('6', 20, cell);
    // The editor shows the opening key as a Persian digit though a Latin one was pressed; it must
    // still count as part of the scan.
    input.value = '۶';
    [...'2601', 'Enter'].forEach((key) => press(key, 20, input));
    // The cell hears one Escape, which gives up the edit that the scan had begun.
    expect([codes, closed.mock.calls.length]).toEqual([['62601'], 1]);
  });

  it('empties a field to which its first letter has led', () => {
    const { codes, input, press } = open();
    press('A', 20, document.body);
    input.value = 'A';
    [...'B7', 'Enter'].forEach((key) => press(key, 20, input));
    // The field is left empty, not at "A": that letter belonged to the code too.
    expect([codes, input.value]).toEqual([['AB7'], '']);
  });

  it('leaves zeros in their field that a held key or a key of three has typed', () => {
    const { codes, input, press } = open();
    // After the first zero the rest are repeats of a held key, 30 ms apart, which is quick but no
    // scanner.
    [...'10000000'].forEach((key, place) => press(key, place === 1 ? 150 : 30, input, place > 1));
    expect(press('Enter', 90, document.body)).toBe(true);
    // A pause of 150 ms comes before the 5 and before each group of three zeros; within a group
    // they follow at 10 ms, as from a key that types 000.
    [...'25000000'].forEach((key, place) => press(key, [1, 2, 5].includes(place) ? 150 : 10, input));
    expect([press('Enter', 150, document.body), codes]).toEqual([true, []]);
    // The same key pressed three times in quicker succession, with 95 ms before each group.
    [...'1000000000'].forEach((key, place) => press(key, place % 3 === 1 ? 95 : 10, input));
    expect([press('Enter', 95, document.body), codes]).toEqual([true, []]);
  });

  it('takes what only a scanner types into a field, and begins anew with what follows a text', () => {
    const { codes, input, press, type } = open();
    // Thirteen digits at an even 80 ms are taken out of the field, although the Enter comes
    // outside it.
    [...'6260000000101'].forEach((key) => press(key, 80, input));
    press('Enter', 80, document.body);
    [...'120'].forEach((key) => press(key, 150, input));
    // Outside the fields even 400 ms between the keys make a code. The "120" before it stays in
    // its field and doesn't become its beginning.
    type('AB7', 400, document.body);
    expect([codes, input.value]).toEqual([['6260000000101', 'AB7'], 'old120']);
  });

  it('takes what was typed into a box for codes, unless its Enter came there too', () => {
    const { codes, input, press, type } = open();
    input.setAttribute('data-codes', '');
    // At 400 ms a key this is typing by hand, yet in a box marked with `data-codes` it counts as a
    // code once Enter is pressed elsewhere.
    [...'AB7'].forEach((key) => press(key, 400, input));
    expect([press('Enter', 600, document.body), codes, input.value]).toEqual([false, ['AB7'], 'old']);
    // With the Enter in the box itself, even a quick code is left to that box, which handles it on
    // its own.
    expect([type('+62601', 20), codes, input.value]).toEqual([true, ['AB7'], 'old+62601']);
  });
});

it('lets the open page hear that has begun last, and tells once where none is', () => {
  let free = true;
  const { codes, type } = open(() => free);
  const above: string[] = [];
  // Both begin after the listener of `open`. The second is never open, so the first code passes it
  // by and goes to the one before.
  const pages = [() => free, () => false].map((page) =>
    TestBed.inject(BarcodeService)
      .listenWhile({ isOpen: page })
      .subscribe(({ code }) => above.push(code)),
  );
  type('62601', 20);
  free = false;
  // Now no page is open: nobody gets the code, a notice tells of it, and the Enter is still kept
  // from the page.
  expect(type('62602', 20, document.body)).toBe(false);
  free = true;
  for (const page of pages) page.unsubscribe();
  // With the later listeners gone, the first one is the last that has begun and hears again.
  type('62603', 20);
  expect([above, codes]).toEqual([['62601'], ['62603']]);
  expect(document.querySelectorAll('[role=alert]').length).toBe(1);
});

it('hears on an open page only what no hand types into a field', () => {
  let free = true;
  const { box, cell, codes, input, type } = open(() => free);
  // At 90 ms "150" is an amount typed by hand and stays; at 20 ms "62601" is a scan and leaves the
  // field.
  expect([type('150', 90), type('62601', 20)]).toEqual([true, false]);
  free = false;
  // With no page open, these three quick digits stay in the field.
  type('777', 20);
  expect([codes, box.text]).toEqual([['62601'], 'old150777']);
  // What goes nowhere is told, and is neither a choice nor an amount.
  expect(type('62601', 20, document.body)).toBe(false);
  input.role = 'combobox';
  expect(type('62601', 20)).toBe(false);
  cell.append(document.createElement('lg-number-box'));
  cell.lastElementChild!.append(input);
  expect(type('62601', 20)).toBe(false);
  // None of the three scans since then has reached a listener or changed the field.
  expect([codes, box.text]).toEqual([['62601'], 'old150777']);
  expect(document.querySelector('[role=alert]')?.textContent).toContain('Scan-Not-Taken');
});

// Figures that a person may enter, such as a date or a short amount, stay even at 10 ms a key.
// Leading zeros, letters or eight digits mark a code, which is taken out though nobody listens.
it.each([
  ['62601280', false],
  ['000123', false],
  ['PEN-BLUE', false],
  ['AB 1234 CD', false],
  ['2026/05/01', true],
  ['1500', true],
])('on a page that takes no codes, "%s" stays in a box for figures: %s', (code, stays) => {
  const { box, cell, input, listening, type } = open();
  listening.unsubscribe();
  cell.append(document.createElement('lg-number-box'));
  cell.lastElementChild!.append(input);
  expect([type(code, 10), box.text]).toEqual([stays, stays ? `old${code}` : 'old']);
});

it('takes back what a box for figures has told of the letters and signs of a scanned code', () => {
  const { press } = open();
  const fixture = TestBed.createComponent(NumberBoxComponent);
  // With 0 as the least value the box refuses a minus sign as well as letters.
  fixture.componentRef.setInput('min', 0);
  fixture.detectChanges();
  const box = (fixture.nativeElement as HTMLElement).querySelector('input')!;
  const told = () => Array.from(document.querySelectorAll('.lg-notice'), ({ textContent }) => textContent);
  document.body.appendChild(document.createElement('lg-number-box')).append(fixture.nativeElement);
  // Notices of earlier tests may still stand in the document, so only the difference counts.
  const before = told();
  box.dispatchEvent(new InputEvent('beforeinput')); // The mask is put on by the first event.
  for (const data of 'A-7') {
    press(data, 10, box);
    // `press` sends no beforeinput, but it is by this event that the box judges a character; it
    // must be cancelable for a refusal.
    box.dispatchEvent(new InputEvent('beforeinput', { data, inputType: 'insertText', cancelable: true }));
  }
  // One notice for the "A" and one for the "-"; the 7 is accepted.
  expect(told()).toHaveLength(before.length + 2);
  press('Enter', 10, box);
  // The Enter shows that it was a scan, so both complaints are withdrawn.
  expect(told()).toEqual(before);
});

it('types a code again for a page that has no use for it after all', () => {
  const { input, type } = open();
  const texts: string[] = [];
  // Begins after the listener of `open`, so this one gets the code.
  const asking = TestBed.inject(BarcodeService)
    .listenWhile({ isOpen: () => true })
    .subscribe(({ putBack }) => {
      texts.push(input.value);
      putBack!();
    });
  onTestFinished(() => asking.unsubscribe());
  // Plays the browser's own typing, by which the text is put back into the focused field.
  document.execCommand = (_, __, text) => !!(input.value += text);
  const enter = vi.fn();
  input.addEventListener('keydown', ({ key }) => key === 'Enter' && enter(input.value));
  input.focus();
  type('A12', 10);
  // When the page hears the code, the field already holds "old" again. After `putBack` the text
  // returns, and exactly one Enter reaches the field, with the whole text before it.
  expect([texts, enter.mock.calls]).toEqual([['old'], [['oldA12']]]);
});
