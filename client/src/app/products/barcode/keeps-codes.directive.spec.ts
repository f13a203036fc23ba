/*
 * Plays synthetic keystrokes into a real text box that carries the directive, at a pace and with a
 * selection that each case picks. The `type` helper builds the host, prepares the input, sends the
 * keys up to Enter and returns the bound `code`, which both tables compare with the text they
 * expect. The box starts with an earlier code, so the cases also show what becomes of that.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { provideKit } from '@kit/provide-kit';
import { KeepsCodesDirective } from './keeps-codes.directive';

@Component({
  imports: [KeepsCodesDirective, TextBoxComponent],
  template: '<lg-text-box [appKeepsCodes]="join" [(value)]="code" />',
})
class HostComponent {
  code = '12;';
  join: KeepsCodesDirective['appKeepsCodes'] = '';
}

beforeEach(() => void TestBed.configureTestingModule({ providers: [provideKit()] }));

type Join = (before: string, code: string) => string;
const join: Join = (before, code) => `${before} + ${code}`;

/** Types a code whose keys write "tea5" in Latin letters into the box; answers what the record has then. */
function type(gap: number, joined: Join | '' = '', prepare = (_: HTMLInputElement) => {}): string {
  const fixture = TestBed.createComponent(HostComponent);
  fixture.componentInstance.join = joined;
  fixture.detectChanges();
  const input = (fixture.nativeElement as HTMLElement).querySelector('input')!;
  prepare(input);
  let time = 0;
  for (const [key, code] of ['فKeyT', 'ثKeyE', 'شKeyA', '5Digit5', 'Enter'].map((one) =>
    one === 'Enter' ? [one, one] : [one[0], one.slice(1)],
  )) {
    const event = new KeyboardEvent('keydown', { key, code, bubbles: true, cancelable: true });
    // An event's own time stamp can't be set on creation, so it is shadowed here. Four gaps of 10
    // ms add up to 40, under the 140 allowed for a scan; four of 150 make 600, yet each stays
    // below the pause of 200 that would split the code.
    Object.defineProperty(event, 'timeStamp', { value: (time += gap) });
    input.dispatchEvent(event);
    if (key !== 'Enter') {
      // A synthetic keydown writes nothing, so the character is added by hand, after the directive
      // has noted the text before it.
      input.setRangeText(key, input.value.length, input.value.length, 'end');
      input.dispatchEvent(new Event('input'));
    }
  }
  return fixture.componentInstance.code;
}

it.each([
  ['scanned', 10, '12;tea5', ''],
  ['typed by hand', 150, '12;فثش5', ''],
  ['scanned into a text that takes further codes', 10, '12; + tea5', join],
] as const)('keeps a code that was %s while the keyboard is set to Persian', (_, gap, kept, joined) => {
  expect(type(gap, joined)).toBe(kept);
});

const key = (init: KeyboardEventInit) => (input: HTMLInputElement) =>
  input.dispatchEvent(new KeyboardEvent('keydown', init));

it.each<[string, string, (input: HTMLInputElement) => unknown]>([
  ['keeps the codes that Tab has selected', '12; + tea5', () => {}],
  ['replaces those selected by Ctrl+A', ' + tea5', key({ key: 'a', code: 'KeyA', ctrlKey: true })],
  ['replaces those selected by Shift+Home', ' + tea5', key({ key: 'Home', shiftKey: true })],
  [
    'replaces those selected by the mouse',
    ' + tea5',
    (input) => (input.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true })), input.focus()),
  ],
  ['replaces the selected part of them', '1; + tea5', (input) => input.setSelectionRange(1, 2)],
])('%s', (_, kept, choose) => {
  const prepare = (input: HTMLInputElement) => {
    // Selects all as Tab would, which alone doesn't count as the user's choice. Selecting 1 to 2
    // of "12;" afterwards leaves "1;".
    input.select();
    choose(input);
  };
  expect(type(10, join, prepare)).toBe(kept);
});
