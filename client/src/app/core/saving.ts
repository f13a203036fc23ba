import { clickAgain, type EarlyKey, earlyKeyEvent, paste, placeLater, places, press } from '@kit/editors/early-keys';
import { defer, delay, EMPTY, first, from, Observable, tap } from 'rxjs';
import { isReachable } from './closable-window';
import { savesRunning as running } from './typed-work';

/** What a key, a click or a scan does. A step that answers with a stream has ended when that has. */
type Step = () => Observable<unknown> | void;

/** A key, or the text that was pasted by one. */
type Typed = KeyboardEvent | string;

/** A step that waits for its turn. */
interface Turn {
  step: Step;
  /** Whether the step may lead the focus elsewhere: what is typed after it waits as well. */
  leadsOn: boolean;
  /** What the step types, if it is typed text. */
  typed?: Typed[];
  /** What the step clicks. It is marked until then, or somebody would press it again. */
  pressed?: Element;
}

/** How a step is asked for. */
type Asked = Partial<Pick<Turn, 'leadsOn' | 'pressed'>> & { following?: boolean };

const waitingMark = 'data-waiting';
const unmark = ({ pressed }: Turn) => pressed?.removeAttribute(waitingMark);

/** The steps that have been asked for, in their order, and those that go on with one that has begun. */
const waiting: Turn[] = [];
const next: Turn[] = [];
/** The step that is being taken, until what it does has ended. */
let taken: Turn | undefined;
/** The number of saves and steps for which the next step waits. */
let held = 0;
/** How many of these are answers that only the next save needs: nobody who leaves waits for them. */
let needed = 0;
/** Whether a step is being taken: what it asks for goes on with it, and what it presses reaches a locked form. */
let stepping = false;
/** The header over the locked form. */
let header: Element | undefined;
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
      release();
    };
  });
}

/**
 * Follows an answer on which the next save depends, such as the rate of a currency. Typing goes on meanwhile; a save and
 * what else leads on wait.
 */
export function beforeSaves<T>(answer: Observable<T>): Observable<T> {
  return new Observable((subscriber) => {
    const release = hold();
    needed++;
    subscriber.add(() => {
      needed--;
      release();
    });
    return answer.subscribe(subscriber);
  });
}

/** Whether somebody may be typing on the screen: a list or a view stays in use while it changes something. */
export const isFormOpen = () =>
  [...document.querySelectorAll('form :read-write, [lgValidationGroup] :read-write')].some(isReachable);

/** Answers once no save is under way: only then it is known what is left unsaved. */
export function settled(): Observable<unknown> {
  return running.pipe(first((count) => !count));
}

/**
 * Takes a step at once, or in its turn: when the steps before it have ended, and the saves that they have begun. A step
 * that goes on with an earlier one is `following`: it comes ahead of all that has been asked for since.
 */
export function afterSaves(step: Step, { following = false, leadsOn = true, pressed }: Asked = {}): void {
  if (isCovered()) return void begin(step);
  // The page is drawn after a step in the zone of whoever has asked for it.
  const drawn = Zone.current.wrap(step, 'afterSaves');
  (following || stepping ? next : waiting).push({ step: drawn, leadsOn, pressed });
  pressed?.toggleAttribute(waitingMark, true);
  goOn();
}

/** Whether a question that a save has raised lies above the form: it is answered at once. */
const isCovered = () => running.value > 0 && !!header && !isReachable(header);

/** Forgets what has been asked for. */
export const forgetSteps = () => waiting.splice(0).forEach(unmark);

/** The milliseconds without a key in which somebody who types from a paper has looked up. */
const glance = 1000;
/** When the last key came that was typed on for a screen which never opened. */
let unseen = -Infinity;

/**
 * Forgets what has been typed for the next screen, as this one stays. What follows without a look at it goes the same way,
 * or it would be written over what is here.
 */
export function forgetTyping(): void {
  const keys = waiting.flatMap(({ typed = [] }) => typed.filter((one) => typeof one !== 'string'));
  unseen = keys.at(-1)?.timeStamp ?? unseen;
  forgetSteps();
}

/**
 * Hears the keys at a place that has the focus on a page to read. Whoever types a text there, or asks for a new record,
 * has another screen in mind: what follows without a look at this one presses nothing.
 */
export function hearReader(event: KeyboardEvent): void {
  const { key, timeStamp, ctrlKey, altKey, metaKey } = event;
  const isText = isCharacter(event) && key !== ' ' && !ctrlKey && !altKey && !metaKey;
  if (isText || key === 'F4') unseen = timeStamp;
}

/** Whether a save runs or a step waits: what is pressed now is meant for a screen that is still to come. */
export const isBusy = () => running.value + next.length + waiting.length > 0;

/** Whether a step that is asked for now must wait for others, which may change what it finds. */
export const mustWait = () => held > 0;

/** Whether a save would come too early, for an answer that it needs is on its way. */
export const lacksAnswer = () => needed > 0;

/** Whether somebody who leaves must wait, for what has been asked for may change what is unsaved. */
export const mustStay = () => held > needed;

/** Whether a save runs that takes in all that has been asked for. */
export const isSavingAll = () => running.value > 0 && !waiting.length;

function goOn(): void {
  // Typed text would get between the signs of a word that is still being composed.
  const isHeld = held > 0 || (!!composed && !next.length && !!waiting[0]?.typed);
  const turn = isHeld ? null : (next.shift() ?? waiting.shift());
  if (!turn) return;
  const release = hold();
  taken = turn;
  unmark(turn);
  begin(turn.step).add(() => {
    taken = undefined;
    release();
  });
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
  // The page is checked in a timer that is set after the first one here, so the second comes when it has been drawn.
  return () => (next.length + waiting.length ? void setTimeout(() => setTimeout(release)) : release());
}

/** Whether a key is a command of the app. */
const isCommand = (key: string) => /^F(2|4|8|10)$/.test(key);
/** Whether a key writes nothing: Escape goes back, and the browser has commands of its own. */
const isHarmless = (key: string) => /^(F\d+|Escape|Shift|Control|Alt|Meta)$/.test(key);
const isCharacter = (typed: Typed) => typeof typed !== 'string' && /^.$/u.test(typed.key);
const isPaste = ({ key, code, ctrlKey, metaKey, shiftKey }: KeyboardEvent) =>
  ctrlKey || metaKey ? code === 'KeyV' : shiftKey && key === 'Insert';

/**
 * Whether what is pressed now comes too early: while a step waits, or while a form is saved that goes on meanwhile, as
 * the counter does. It is meant for the screen that follows, and takes effect in its turn. A command waits for all.
 */
function isEarly(key = ''): boolean {
  if (stepping || isCovered()) return false;
  const leadsOn = [taken, ...next, ...waiting].some((turn) => turn?.leadsOn);
  if (leadsOn || (isCommand(key) && (key === 'F10' ? mustStay() : held))) return true;
  return running.value > 0 && !!header?.parentElement?.querySelector('[data-while-saving]');
}

/** What is typed for a page or a popup that is on its way; null while none is. */
let typedAhead: Turn[] | null = null;

/**
 * Keeps what is typed from now on for a page or a popup that is being opened, until it is told whether that has taken the
 * keyboard. Nothing else waits for that, and whoever turns elsewhere forgets it. A page that `follows` another one, which
 * never stood there, also gets what was typed for that.
 */
export function typeAhead(taken: Observable<boolean>, follows = false): void {
  const turns: Turn[] = (typedAhead = [...((follows && typedAhead) || [])]);
  // It selects the text of its first field right after the focus has come.
  taken.pipe(first(), delay(0)).subscribe((isTaken) => {
    if (typedAhead !== turns) return;
    typedAhead = null;
    if (!isTaken) return;
    waiting.unshift(...turns);
    goOn();
  });
}

/** Lets a key be pressed in its turn. A text stays in one piece with the key that ends it, such as a scanner's Enter. */
function giveTurn(key: Typed): void {
  // What still waits comes ahead of a new key, also on the way to a page.
  const turns = typedAhead && (stepping || !waiting.length) ? typedAhead : waiting;
  const typed = turns.at(-1)?.typed;
  if (typed && isCharacter(typed.at(-1)!)) return void typed.push(key);
  const keys = [key];
  const type = (one: Typed) => (typeof one === 'string' ? paste(one) : press(one));
  turns.push({ step: () => keys.forEach(type), leadsOn: true, typed: keys });
}

/** Draws what is changed on the page and not drawn yet. */
let draw: () => unknown = () => {};
export const drawBy = (way: typeof draw) => void (draw = way);

/** Whether the last press was a click or a key that writes nothing, which may have opened a popup. */
let mayOpen = false;

/** The last key that nothing has held back; none after a click. */
let reached = '';

/** When the last key was pressed that had to wait for its answer. */
let awaited = -Infinity;

/** Whether the last key has not said what it writes, as on a keyboard on the screen: its text comes by itself. */
let isMute = false;

/** Holds a key, which is pressed in its turn on what has the focus then. */
function holdKey(event: KeyboardEvent): void {
  const { key } = event;
  isMute = /^(Unidentified|Process)$/.test(key);
  if (isMute) return;
  // On a busy machine a text comes ahead of the popup for which it is meant.
  if (mayOpen && isCharacter(event)) draw();
  mayOpen = !isCharacter(event);
  if (/^(Escape|F10)$/.test(key) && key !== reached) typedAhead = null;
  // Escape gives up what a key has waited for in vain. Right behind that key it comes in its turn.
  const follows = key === 'Escape' && event.timeStamp - awaited < 1000;
  if (isHarmless(key) && !isCommand(key) && !follows) return;
  const sinceUnseen = event.timeStamp - unseen;
  // A key that takes its turn now may have been pressed before.
  const isUnseen = sinceUnseen >= 0 && sinceUnseen < glance;
  unseen = isUnseen ? event.timeStamp : -Infinity;
  if (isUnseen) return void take(event);
  // The key that has opened the page may be pressed twice. All else is meant for the page.
  if (typedAhead && (typedAhead.length || isCharacter(event) || key !== reached)) {
    if (take(event) && (!event.repeat || isCharacter(event))) giveTurn(event);
    return;
  }
  // There is no more to save while a save runs, unless something else has been asked for since.
  if ((key === 'F8' && isSavingAll()) || !isEarly(key)) return;
  if (take(event) && !(event.repeat && (key === 'Enter' || isCommand(key)))) giveTurn(event);
}

/** Keeps a key from the page. One that pastes has nothing to wait for itself: its text comes with an event of its own. */
function take(event: KeyboardEvent): boolean {
  event.stopImmediatePropagation();
  if (!isPaste(event)) event.preventDefault();
  return event.defaultPrevented;
}

/** Whether a text comes too early for what has the focus. */
const isTextEarly = () => !!typedAhead || isEarly();

/** Holds what is pasted too early, as the keys before and after it are held. */
function holdPaste(event: ClipboardEvent): void {
  if (!isTextEarly()) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  giveTurn(event.clipboardData!.getData('text'));
}

/** Lets a text that mute keys have written be typed in its turn. */
const typeLater = (keys: Iterable<string>) =>
  [...keys].forEach((key) => giveTurn(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })));

/** Holds what mute keys write too early. */
function holdWritten(event: InputEvent): void {
  const keys = event.inputType === 'deleteContentBackward' ? ['Backspace'] : (event.data ?? '');
  if (!isMute || !event.cancelable || !keys.length || !isTextEarly()) return;
  event.preventDefault();
  event.stopImmediatePropagation();
  typeLater(keys);
}

/** The field in which a word is composed too early, as it was before. Nothing keeps such a word out, so it is taken out. */
let composed: { field: HTMLInputElement; value: string; selection: [number | null, number | null] } | null = null;

function holdComposition({ type, target, data }: CompositionEvent): void {
  const field = target as HTMLInputElement;
  const { value, selectionStart, selectionEnd } = field;
  if (type === 'compositionstart') {
    composed = isTextEarly() ? { field, value, selection: [selectionStart, selectionEnd] } : null;
  } else if (composed) {
    const before = composed;
    composed = null;
    // The field hears of a word that is in time by now.
    if (!isTextEarly()) return void field.dispatchEvent(new Event('input', { bubbles: true }));
    field.value = before.value;
    field.setSelectionRange(...before.selection);
    typeLater(data);
    goOn();
  }
}

/** The events of a click that came too early, from its press on. */
let pressed: MouseEvent[] | null = null;

/**
 * Holds a click. When its turn comes and its place is gone, what was asked for after it has lost its sense too, unless
 * the same was pressed twice.
 */
function holdClick(event: MouseEvent): void {
  if (event.type === 'pointerdown') {
    typedAhead = null;
    unseen = -Infinity;
    mayOpen = true;
    reached = '';
    pressed = !event.button && isEarly() ? [] : null;
  }
  // A click without a number is a key's or the program's.
  if (!pressed || stepping || (event.type === 'click' && !event.detail)) return;
  // Without its pointerdown a browser would send no mousedown.
  if (event.type !== 'pointerdown') event.preventDefault();
  event.stopImmediatePropagation();
  pressed.push(event);
  if (event.type !== 'click') return;
  const events = pressed;
  pressed = null;
  const finds = events.map(placeLater);
  const place = (events[0].target as Element).closest(places) ?? undefined;
  const isRepeated = waiting.some((turn) => place && turn.pressed === place);
  const step = () => {
    const at = finds.map((find) => find());
    if (at[0] && isReachable(at[0])) clickAgain(events, at);
    else if (!isRepeated) forgetSteps();
  };
  afterSaves(step, { pressed: place });
}

/** Lets an editor's key wait for the answer that it needs. What was asked for after a key without effect is forgotten. */
function awaitAnswer(event: CustomEvent<EarlyKey>): void {
  const { key, answer } = event.detail;
  awaited = key.timeStamp;
  event.preventDefault();
  const act = (works: boolean) => (works ? afterSaves(() => press(key), { following: true }) : forgetSteps());
  afterSaves(() => from(answer).pipe(tap(act)));
}

// The window hears an event ahead of all that is on the page.
window.addEventListener('keydown', holdKey, true);
window.addEventListener('keydown', ({ key }) => void (reached = key), true);
window.addEventListener('paste', holdPaste, true);
window.addEventListener('beforeinput', holdWritten, true);
for (const type of ['compositionstart', 'compositionend'] as const)
  window.addEventListener(type, holdComposition, true);
window.addEventListener('input', (event) => composed && event.stopImmediatePropagation(), true);
for (const type of ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click'] as const) {
  window.addEventListener(type, holdClick, true);
}
window.addEventListener(earlyKeyEvent, (event) => awaitAnswer(event as CustomEvent<EarlyKey>));

const inputs = ['keydown', 'beforeinput', 'paste', 'cut', 'drop', 'pointerdown', 'mousedown', 'click'] as const;

/** Finds the headers of pages and popups, and the title bars of popups that have no header. */
const headers = 'app-app-header, app-popup-header, [role=dialog] > header';

/** Locks the form below the header that is in use, unless it still is. */
function lockForm(): void {
  const used = [...document.querySelectorAll(headers)].findLast(isReachable);
  if (header && header === used) return;
  unlock();
  const form = used?.parentElement;
  if (!form) return;
  header = used;
  const refuse = (event: Event) => {
    const target = event.target as Element;
    if (stepping || used.contains(target) || target.closest('[data-while-saving]')) return;
    if (event instanceof KeyboardEvent && (isHarmless(event.key) || event.key === 'Tab')) return;
    event.preventDefault();
    event.stopImmediatePropagation();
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
