import { BehaviorSubject, first, Observable } from 'rxjs';
import { isReachable } from './closable-window';

/** The number of saves that wait for their answers. */
const running = new BehaviorSubject(0);
/** The steps that have been asked for meanwhile, in their order, and those that go on with one that has begun. */
const waiting: (() => void)[] = [];
const next: (() => void)[] = [];
/** Whether a step is being taken, or one waits for the next turn. */
let taking = false;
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
    const sent = save.subscribe(subscriber);
    return () => {
      sent.unsubscribe();
      running.next(running.value - 1);
      if (running.value) return;
      unlock();
      // The next step waits for the next turn: the screen must show the answer first.
      giveTurn();
    };
  });
}

export const isSaving = () => running.value > 0;

/** Answers once no save is under way: only then it is known what is left unsaved. */
export function settled(): Observable<unknown> {
  return running.pipe(first((count) => !count));
}

/**
 * Takes a step at once, or in its turn when the saves that run have been answered. A step that goes on with an earlier
 * one is `following`: it comes ahead of all that has been asked for since.
 */
export function afterSaves(step: () => void, following = false): void {
  // A question that the server has raised lies above the form, and is answered at once.
  if (running.value && header && !isReachable(header)) return step();
  (following ? next : waiting).push(step);
  if (!taking) goOn();
}

/** Whether a step that is asked for now has to wait. */
export const isBusy = () => isSaving() || taking;

/** Takes one step in each turn, for the next one depends on what the screen then shows. */
function goOn(): void {
  taking = false;
  const step = running.value ? null : (next.shift() ?? waiting.shift());
  if (!step) return;
  taking = true;
  try {
    step();
  } finally {
    giveTurn();
  }
}

function giveTurn(): void {
  taking = next.length + waiting.length > 0;
  if (taking) setTimeout(goOn);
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
