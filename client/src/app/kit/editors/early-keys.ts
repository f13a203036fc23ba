import { enterField } from './type-on';

export const earlyKeyEvent = 'lg-early-key';

/** A key that came before the answer that it needs. The answer tells whether the key has an effect then. */
export interface EarlyKey {
  key: KeyboardEvent;
  answer: Promise<boolean>;
}

/**
 * Presses a key again once its answer is there. The app hears of it, and lets all that is pressed, clicked or asked for
 * after the key wait as well: who types on need not wait for a server.
 */
export function pressAfter(answer: Promise<boolean>, key: KeyboardEvent): void {
  key.preventDefault();
  key.stopPropagation();
  const early = new CustomEvent<EarlyKey>(earlyKeyEvent, { detail: { key, answer }, cancelable: true });
  if (window.dispatchEvent(early)) void answer.then((works) => works && press(key));
}

/** Pastes a text that had to wait into whatever has the focus by now. */
export function paste(text: string): void {
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', text);
  const place = document.activeElement ?? document.body;
  const again = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
  if (place.dispatchEvent(again) && place.matches(':read-write')) edit('insertText', 'insertFromPaste', text);
}

/** Presses a key again, on whatever has the focus by now. */
export function press(event: KeyboardEvent): void {
  const { key, timeStamp, ctrlKey, altKey, metaKey, shiftKey } = event;
  const place = (document.activeElement ?? document.body) as HTMLElement;
  // The key keeps its time, by which a scanner is told from a hand.
  const again = Object.defineProperty(new KeyboardEvent('keydown', event), 'timeStamp', { value: timeStamp });
  if (!place.dispatchEvent(again) || ctrlKey || altKey || metaKey) return;
  // On a button, typing would go back to the field that had the focus before.
  const isField = document.activeElement?.matches(':read-write');
  if (key === 'Tab') leadOn(place, shiftKey ? -1 : 1);
  else if (isField && /^.$/u.test(key)) edit('insertText', 'insertText', key);
  else if (isField && key === 'Backspace') edit('delete', 'deleteContentBackward');
  else if (isField && key === 'Delete') edit('forwardDelete', 'deleteContentForward');
  else if (isField && key in steps) getSelection()!.modify(shiftKey ? 'extend' : 'move', ...steps[key]);
  else if (key in pressed && place.matches(pressed[key])) place.click();
}

/** What the keys press. */
const pressed: Record<string, string> = { Enter: 'a, button', ' ': 'button, input' };

/** Where the keys lead that move the cursor. */
const steps: Record<string, [direction: string, by: string]> = {
  ArrowLeft: ['left', 'character'],
  ArrowRight: ['right', 'character'],
  Home: ['backward', 'lineboundary'],
  End: ['forward', 'lineboundary'],
};

/**
 * Edits a field as the browser itself does, with its undo. But of a command the field is told only afterwards, and masks read
 * what is typed before it stands there.
 */
function edit(command: string, inputType: string, data?: string): void {
  const before = new InputEvent('beforeinput', { inputType, data, bubbles: true, cancelable: true });
  if (document.activeElement!.dispatchEvent(before)) document.execCommand(command, false, data);
}

export const earlyClickEvent = 'lg-early-click';

/** A place that was clicked too early. A list tells where it is by the click's turn, for its rows may move. */
export interface EarlyClick {
  now: () => Element | null;
}

/** Answers how to find a clicked place later; null if it is gone by then. */
export function placeLater({ target }: MouseEvent): EarlyClick['now'] {
  const place = target as Element;
  const detail: EarlyClick = { now: () => (place.isConnected ? place : null) };
  place.dispatchEvent(new CustomEvent(earlyClickEvent, { detail, bubbles: true }));
  return detail.now;
}

/** Repeats the events of a click, each at its place, and moves the focus as the browser does. */
export function clickAgain(events: MouseEvent[], at: (Element | null)[]): void {
  for (const [step, event] of events.entries()) {
    const again = new (event.constructor as typeof MouseEvent)(event.type, event);
    if (!at[step]?.dispatchEvent(again) || event.type !== 'mousedown') continue;
    const focused = at[step].closest<HTMLElement>(places);
    if (focused) focused.focus({ preventScroll: true });
    else (document.activeElement as HTMLElement | null)?.blur();
  }
}

/** What can be pressed, or can have the focus. */
export const places = 'a, button, input, select, textarea, [tabindex]';

/** Leads to the next place or the one before, as the browser does on Tab: it doesn't on a key that was made here. */
function leadOn(from: Element, by: 1 | -1): void {
  const reached = [...document.querySelectorAll<HTMLElement>(places)].filter(
    (place) => place.tabIndex >= 0 && !place.matches(':disabled, [inert] *') && place.getClientRects().length > 0,
  );
  const next = reached[reached.indexOf(from as HTMLElement) + by];
  if (next) enterField(next);
}
