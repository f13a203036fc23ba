import { press } from '@kit/editors/early-keys';
import { BehaviorSubject, defer, EMPTY, first, Observable } from 'rxjs';
import { isReachable } from './closable-window';

/** What a key, a click or a scan does. A step that answers with a stream has ended when that has. */
type Step = () => Observable<unknown> | void;

/** The number of saves that wait for their answers. */
const running = new BehaviorSubject(0);
/** The steps that have been asked for, in their order, and those that go on with one that has begun. */
const waiting: Step[] = [];
const next: Step[] = [];
/** The number of saves and steps for which the next step waits. */
let held = 0;
/** Whether a step is being taken: what it asks for goes on with it, and what it presses reaches a locked form. */
let stepping = false;
/** The header over the locked form, and the place that had the focus. */
let header: Element | undefined;
let focused: HTMLElement | null = null;
let unlock = () => {};

/**
 * Follows a save of what is on the screen. From now until its answer has been taken over, and what was asked for
 * meanwhile is done, the form takes no input; commands and whoever leaves wait for it.
 */
export function followSave<T>(save: Observable<T>): Observable<T> {
  return new Observable((subscriber) => {
    if (!running.value) lockForm();
    running.next(running.value + 1);
    const release = hold();
    const sent = save.subscribe(subscriber);
    return () => {
      sent.unsubscribe();
      running.next(running.value - 1);
      // A button is disabled meanwhile and loses the focus, so it gets that back.
      if (!running.value) setTimeout(() => document.activeElement === document.body && focused?.focus());
      release();
    };
  });
}

/** Answers once no save is under way: only then it is known what is left unsaved. */
export function settled(): Observable<unknown> {
  return running.pipe(first((count) => !count));
}

/**
 * Takes a step at once, or in its turn: when the steps before it have ended, and the saves that they have begun. A step
 * that goes on with an earlier one is `following`: it comes ahead of all that has been asked for since.
 */
export function afterSaves(step: Step, following = false): void {
  // A question that the server has raised lies above the form, and is answered at once.
  if (running.value && header && !isReachable(header)) return void begin(step);
  (following || stepping ? next : waiting).push(step);
  goOn();
}

/** Forgets what has been asked for. */
export const forgetSteps = () => void waiting.splice(0);

/** Whether a save runs or a step waits: what is pressed now is meant for a screen that is still to come. */
export const isBusy = () => running.value + next.length + waiting.length > 0;

/** Whether a save runs that takes in all that has been asked for. */
export const isSavingAll = () => running.value > 0 && !waiting.length;

function goOn(): void {
  const step = held ? null : (next.shift() ?? waiting.shift());
  if (!step) return;
  const release = hold();
  begin(step).add(release);
}

function begin(step: Step) {
  const take = () => {
    stepping = true;
    try {
      return step() ?? EMPTY;
    } finally {
      stepping = false;
    }
  };
  return defer(take).subscribe();
}

/** Holds up the steps. Who waits then gets the next turn, for a step depends on what the screen shows by now. */
function hold(): () => void {
  const release = () => {
    held--;
    goOn();
    if (!isBusy()) unlock();
  };
  held++;
  return () => (next.length + waiting.length ? void setTimeout(release) : release());
}

const inputs = ['keydown', 'beforeinput', 'paste', 'cut', 'drop', 'pointerdown', 'mousedown', 'click'] as const;

/** Locks the form below the header that is in use, unless it still is. */
function lockForm(): void {
  focused = document.activeElement as HTMLElement | null;
  const used = [...document.querySelectorAll('app-app-header')].findLast(isReachable);
  if (header && header === used) return;
  unlock();
  const form = used?.parentElement;
  if (!form) return;
  header = used;
  let clicked = false;
  const refuse = (event: Event) => {
    const target = event.target as Element;
    const key = event instanceof KeyboardEvent ? event.key : '';
    // Commands wait for the answer by themselves.
    if (stepping || /^(F\d+|Escape|Shift|Control|Alt|Meta)$/.test(key)) return;
    if (used.contains(target) || target.closest('[data-while-saving]')) return;
    // What is typed after a command is meant for the screen to which that leads, unless a click would have led elsewhere
    // or a part of the form, such as the counter's picker, goes on by itself.
    clicked ||= event.type === 'pointerdown';
    const follows = waiting.length > 0 && !clicked && !form.querySelector('[data-while-saving]');
    if (key === 'Tab' && !follows) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (key && follows) waiting.push(() => press(event as KeyboardEvent));
  };
  form.classList.add('lg-saving');
  for (const type of inputs) form.addEventListener(type, refuse, true);
  unlock = () => {
    form.classList.remove('lg-saving');
    for (const type of inputs) form.removeEventListener(type, refuse, true);
    header = undefined;
    unlock = () => {};
  };
}
