/*
 * Checks how keys, clicks and commands wait for one another while something is being saved,
 * fetched or opened. The tests press keys by synthetic events and see from the result whether the
 * page held them back. Answers are subjects that a test completes by hand, and the fake timers
 * then run the turns that were waiting. What has been held shows up later in the input's value, in
 * a list of what was done, or in clicks.
 */
import { pressAfter } from '@kit/editors/early-keys';
import { Subject } from 'rxjs';
import { afterSaves, beforeSaves, drawBy, followSave, forgetTyping, hearReader, typeAhead } from './saving';

let input: HTMLInputElement;
beforeEach(() => {
  vi.useFakeTimers();
  document.body.innerHTML = '<form><app-app-header><button>Save</button></app-app-header><input /></form>';
  // Nothing is laid out in tests, so the elements are given a place.
  vi.spyOn(Element.prototype, 'getClientRects').mockReturnValue([1] as unknown as DOMRectList);
  input = document.querySelector('input')!;
  // Puts text at the end of the input, wherever the focus is. Synthetic keys write nothing by
  // themselves, so text that appears in the input has come through here or was set by a test.
  document.execCommand = (_, __, text) => !!(input.value += text);
});
afterEach(() => void vi.useRealTimers());

/**
 * Presses a key as if so many milliseconds later, without waiting. The result is false when a
 * listener has prevented the event, that is, when the key was held back.
 */
const isTakenAfter = (milliseconds: number, key: string) => {
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
  // An event's own `timeStamp` can't be assigned, so a property on the event itself covers it.
  Object.defineProperty(event, 'timeStamp', { value: event.timeStamp + milliseconds });
  return input.dispatchEvent(event);
};
const isTaken = (key: string) => isTakenAfter(0, key);

it('takes no input until the answer is there, and does in turn what was asked for meanwhile', () => {
  const done: string[] = [];
  const answers = [new Subject<void>(), new Subject<void>()];
  const save = (place: number) => followSave(answers[place]).subscribe({ complete: () => done.push(`saved ${place}`) });

  save(0);
  afterSaves(() => void done.push('new'));
  afterSaves(() => {
    done.push('save');
    save(1);
    // Asked for last, this still runs before "close", because `following` ties it to the command
    // that is running.
    afterSaves(() => void done.push('its next step'), { following: true });
  });
  afterSaves(() => void done.push('close'));
  expect([isTaken('7'), isTaken('Escape'), done]).toEqual([false, true, []]);

  answers[0].complete();
  vi.runAllTimers();
  // The second save has begun within its turn, so "close" goes on waiting and the keys are held
  // again.
  expect([isTaken('7'), done]).toEqual([false, ['saved 0', 'new', 'save']]);
  answers[1].complete();
  vi.runAllTimers();
  expect([isTaken('7'), done.slice(3)]).toEqual([true, ['saved 1', 'its next step', 'close']]);
  // With nothing left to wait for, the command runs within the call itself.
  afterSaves(() => void done.push('at once'));
  expect(done.at(-1)).toBe('at once');
});

it('leads what is typed after a command to the screen to which that leads', () => {
  const [answer, saved] = [new Subject<void>(), [] as string[]];
  followSave(answer).subscribe();
  input.focus();
  input.value = 'Ali';
  const begin = () => {
    saved.push(input.value);
    input.value = '';
  };
  afterSaves(begin);
  // The first `begin` will save "Ali" and empty the input. "Reza" is then typed into the empty
  // input, and the second `begin` saves that in its turn.
  expect([...'Reza'].map(isTaken)).toEqual(Array(4).fill(false));
  afterSaves(begin);
  answer.complete();
  expect(isTaken('!')).toBe(false); // The record that was saved is still there.
  vi.runAllTimers();
  expect([saved, input.value, isTaken('7')]).toEqual([['Ali', 'Reza'], '!', true]);
});

it('keeps what is typed on for a screen that never opens away from the one that stays', () => {
  const answer = new Subject<void>();
  followSave(answer).subscribe();
  afterSaves(forgetTyping);
  isTaken('4');
  answer.complete();
  vi.runAllTimers();
  // The second key comes 900 ms after the first and the third 900 ms after the second: both still
  // count as typed on. The last follows after a pause of 1200 ms and is taken.
  expect([isTakenAfter(900, '2'), isTakenAfter(1800, '3'), isTakenAfter(3000, '7')]).toEqual([false, false, true]);
});

it('presses a command of a page to read by its own key, not by a text that is typed on for another screen', () => {
  const button = document.querySelector('button')!;
  const clicked = vi.fn();
  button.onclick = clicked;
  button.addEventListener('keydown', hearReader);
  button.focus();
  // The count of clicks runs on over the rounds, so 0, 0, 1 means that only the Enter pressed
  // alone has clicked. The rounds lie 3000 ms apart, so that none continues the typing of the one
  // before.
  const presses = [['4', 'Enter'], ['F4', 'ArrowDown', 'Enter'], ['Enter']].map((keys, place) => {
    const page = new Subject<boolean>();
    typeAhead(page);
    for (const key of keys) isTakenAfter(3000 * place, key);
    page.next(true);
    vi.runAllTimers();
    return clicked.mock.calls.length;
  });
  expect(presses).toEqual([0, 0, 1]);
});

it('presses what is typed while a counter saves on what then has the focus', () => {
  const button = document.querySelector('button')!;
  const clicked = vi.fn();
  button.onclick = clicked;
  input.toggleAttribute('data-while-saving');
  const answer = new Subject<void>();
  // The focus moves with the answer, before the request completes, so the Enter held from the
  // input lands on the button.
  followSave(answer).subscribe(() => button.focus());
  input.focus();
  expect(isTaken('Enter')).toBe(false);
  answer.next();
  answer.complete();
  vi.runAllTimers();
  expect(clicked).toHaveBeenCalledOnce();
});

it('lets the next code be typed while the product of a scan is on its way, and an Enter wait for a command', () => {
  const products = [new Subject<void>(), new Subject<void>()];
  // `leadsOn: false` says that the command opens no other screen, so typing goes on in the present
  // one.
  for (const product of products) afterSaves(() => product, { leadsOn: false });
  expect(isTaken('6')).toBe(true);
  afterSaves(() => {});
  expect(isTaken('Enter')).toBe(false);
  // The second product is waited for only once the first is done, so the timers must run between
  // the two.
  for (const product of products) {
    product.complete();
    vi.runAllTimers();
  }
  expect(isTaken('Enter')).toBe(true);
});

it('types what a keyboard on the screen has written too early in its turn, word by word or sign by sign', () => {
  const found = new Subject<void>();
  input.focus();
  input.value = 'Tea';
  const compose = (type: string, data = '') => input.dispatchEvent(new CompositionEvent(type, { data, bubbles: true }));
  const write = (data: string) => {
    // Such a keyboard names no key in its keydown; the text comes only with the `beforeinput` that
    // follows.
    isTaken('Unidentified');
    return input.dispatchEvent(new InputEvent('beforeinput', { data, bubbles: true, cancelable: true }));
  };
  expect(write('!')).toBe(true);
  afterSaves(() => found);
  compose('compositionstart');
  input.value = 'Sugar';
  compose('compositionend', 'Sugar');
  // The composed word was already in the input when its turn was still to come, so it is taken out
  // again and "Tea" is left. "Sugar", "?" and the later "!" are typed in that order at the end.
  expect([input.value, write('?'), isTaken('Enter')]).toEqual(['Tea', false, false]);
  compose('compositionstart');
  found.complete();
  vi.runAllTimers();
  expect(input.value).toBe('Tea'); // Another word is being composed there.
  compose('compositionend', '!');
  vi.runAllTimers();
  expect(input.value).toBe('TeaSugar?!');
});

it('lets a save wait for what it needs, but neither typing nor who leaves', () => {
  const rate = new Subject<void>();
  beforeSaves(rate).subscribe();
  // F8 asks for the save and is held; the other two pass, though the rate is still missing.
  expect(['7', 'F10', 'F8'].map(isTaken)).toEqual([true, true, false]);
  rate.complete();
  vi.runAllTimers();
  expect(isTaken('F8')).toBe(true);
});

/** Clicks with the mouse: on the press a browser moves the focus, unless the page has something against it. */
function click(place: HTMLElement): void {
  for (const type of ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click']) {
    // A mouse click has a `detail` of 1 or more, while one that the keyboard causes has 0.
    const event = new MouseEvent(type, { bubbles: true, cancelable: true, detail: 1 });
    if (place.dispatchEvent(event) && type === 'mousedown') place.focus();
  }
}

it('lets a click take its turn between the keys before and after it', () => {
  const button = document.querySelector('button')!;
  const done: string[] = [];
  button.onclick = () => done.push('clicked');
  const found = new Subject<void>();
  afterSaves(() => found);
  button.focus();
  expect(isTaken('Enter')).toBe(false);
  click(input);
  // The click is held too, so the focus hasn't moved yet. In its turn it moves to the input, and
  // the "7" pressed after it is typed there.
  expect([isTaken('7'), document.activeElement]).toEqual([false, button]);
  found.complete();
  vi.runAllTimers();
  expect([done, input.value, document.activeElement]).toEqual([['clicked'], '7', input]);
});

it('keeps what is typed for a page that is on its way, unless somebody turns elsewhere', () => {
  const open = (meanwhile = () => {}) => {
    const opened = new Subject<boolean>();
    typeAhead(opened);
    expect([...'Ali'].map(isTaken)).toEqual(Array(3).fill(false));
    meanwhile();
    // Takes the focus as the opened page would, before the page is reported as open.
    input.focus();
    opened.next(true);
    vi.runAllTimers();
  };
  open();
  open(() => click(document.querySelector('button')!));
  // Only the first round has typed its text; had the click in the second not dropped it, the value
  // would be "AliAli".
  expect([input.value, isTaken('7')]).toEqual(['Ali', true]);
});

it('presses for a page all but a second press of what has opened it, in the order in which it was typed', () => {
  const [saved, opened] = [new Subject<void>(), new Subject<boolean>()];
  const done: string[] = [];
  input.onkeydown = ({ key }) => {
    done.push(key);
    if (key === 'F10') typeAhead(opened);
  };
  input.focus();
  followSave(saved).subscribe();
  ['F10', 'F4', 'A', 'Enter', 'l'].forEach(isTaken);
  saved.complete();
  // Runs the turns just until F10 has been pressed, which starts the opening while the other keys
  // still wait.
  while (!done.length) vi.advanceTimersToNextTimer();
  expect(isTaken('i')).toBe(false); // The keys before it still wait for their turns.
  vi.advanceTimersToNextTimer();
  vi.advanceTimersToNextTimer();
  opened.next(true);
  vi.runAllTimers();
  expect(done).toEqual(['F10', 'F4', 'A', 'Enter', 'l', 'i']);

  isTaken('F4');
  typeAhead(opened);
  // The first F4 repeats the key that opened the page and isn't kept for it. The one after F8 is
  // held like any other key.
  expect(['F4', 'F8', 'F4'].map(isTaken)).toEqual([true, false, false]);
  opened.next(true);
  vi.runAllTimers();
});

it('draws what a key has opened before a text comes that is meant for it', () => {
  const drawn = vi.fn();
  drawBy(drawn);
  ['Insert', 'A', 'l'].forEach(isTaken);
  // Two letters follow Insert, but one drawing is enough for both.
  expect(drawn).toHaveBeenCalledOnce();
});

it('presses what was typed for a page in turns, so that a key waits for the save that the one before it has begun', () => {
  const [opened, saved] = [new Subject<boolean>(), new Subject<void>()];
  const done: string[] = [];
  input.onkeydown = ({ key }) => {
    done.push(key);
    if (key === 'F8') followSave(saved).subscribe();
  };
  typeAhead(opened);
  ['7', 'Enter', 'F8', 'Enter'].forEach(isTaken);
  input.focus();
  opened.next(true);
  vi.runAllTimers();
  // F8 has begun a save in its turn, so the second Enter stays behind until that is answered.
  expect(done).toEqual(['7', 'Enter', 'F8']);
  saved.complete();
  vi.runAllTimers();
  expect(done).toEqual(['7', 'Enter', 'F8', 'Enter']);
});

it('forgets what was asked for after a click whose place is gone by its turn', () => {
  const found = new Subject<void>();
  const save = vi.fn();
  afterSaves(() => found);
  click(document.querySelector('button')!);
  afterSaves(save);
  // The held click can no longer reach its button, so the save asked for behind it is dropped with
  // it.
  document.querySelector('button')!.remove();
  found.complete();
  vi.runAllTimers();
  expect(save).not.toHaveBeenCalled();
});

it.each([true, false])('presses a key when its answer is there, ahead of what came after it: %s', async (works) => {
  const done: string[] = [];
  input.onkeydown = ({ key }) => void done.push(key);
  input.focus();
  const answer = Promise.resolve(works);
  pressAfter(answer, new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  expect(isTaken('7')).toBe(false);
  afterSaves(() => void done.push('saved'));
  expect(isTaken('Escape')).toBe(false);
  // Lets what hangs on the promise run first; only then are there turns for the timers to run.
  await answer;
  vi.runAllTimers();
  // If the answer is false, everything that came after the key is given up with it: the "7", the
  // command and the Escape.
  expect(done).toEqual(works ? ['Enter', '7', 'saved', 'Escape'] : []);
  expect(isTaken('8')).toBe(true);
});

it('lets Escape through to give up what a key has waited for in vain', () => {
  const key = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true });
  // Makes the key two seconds old. For a fresh one, as in the test before, Escape would wait its
  // turn as well.
  Object.defineProperty(key, 'timeStamp', { value: key.timeStamp - 2000 });
  pressAfter(new Promise(() => {}), key);
  expect([isTaken('7'), isTaken('Escape')]).toEqual([false, true]);
});
