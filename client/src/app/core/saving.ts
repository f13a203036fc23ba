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
let header: Element | undefined;
let unlock = () => {};

/**
 * Follows a save of what is on the screen. From now until its answer has been taken over, the form takes no input;
 * commands and whoever leaves wait for it.
 */
export function followSave<T>(save: Observable<T>): Observable<T> {
  return new Observable((subscriber) => {
    if (!running.value) unlock = lockForm();
    running.next(running.value + 1);
    const release = hold();
    const sent = save.subscribe(subscriber);
    return () => {
      sent.unsubscribe();
      running.next(running.value - 1);
      if (!running.value) unlock();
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
  (following ? next : waiting).push(step);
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

const begin = (step: Step) => defer(() => step() ?? EMPTY).subscribe();

/** Holds up the steps. Who waits then gets the next turn, for a step depends on what the screen shows by now. */
function hold(): () => void {
  const release = () => {
    held--;
    goOn();
  };
  held++;
  return () => (next.length + waiting.length ? void setTimeout(release) : release());
}

const inputs = ['keydown', 'beforeinput', 'paste', 'cut', 'drop', 'pointerdown', 'mousedown', 'click'] as const;

/** Locks the form below the header that is in use. The focus stays where it is, or returns to the button pressed. */
function lockForm(): () => void {
  const focused = document.activeElement as HTMLElement | null;
  header = [...document.querySelectorAll('app-app-header')].findLast(isReachable);
  const form = header?.parentElement;
  if (!form) return () => {};
  const refuse = (event: Event) => {
    const target = event.target as Element;
    // These keys pass: Tab changes nothing, and commands wait for the answer by themselves.
    const isCommand = event instanceof KeyboardEvent && /^(F\d+|Escape|Tab|Shift|Control|Alt|Meta)$/.test(event.key);
    if (isCommand || header!.contains(target) || target.closest('[data-while-saving]')) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  form.classList.add('lg-saving');
  for (const type of inputs) form.addEventListener(type, refuse, true);
  return () => {
    form.classList.remove('lg-saving');
    for (const type of inputs) form.removeEventListener(type, refuse, true);
    // A button is disabled meanwhile and loses the focus, so it gets that back.
    setTimeout(() => document.activeElement === document.body && focused?.focus());
  };
}
