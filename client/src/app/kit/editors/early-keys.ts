import { enterField } from './type-on';

/**
 * Keys that were pressed while an editor still waited for the answer to the one before. They belong to whatever has the
 * focus then: who types on need not wait for a server.
 */
export class EarlyKeys {
  private keys: KeyboardEvent[] = [];

  hold(event: KeyboardEvent): void {
    event.preventDefault();
    event.stopPropagation();
    this.keys.push(event);
  }

  forget(): void {
    this.keys = [];
  }

  /** Takes the keys out, and answers a function that presses them again. */
  take(): () => void {
    const keys = this.keys.splice(0);
    return () => keys.forEach(press);
  }
}

/** Presses a key again, on whatever has the focus by now. */
export function press(event: KeyboardEvent): void {
  const { key, timeStamp, ctrlKey, altKey, metaKey, shiftKey } = event;
  const place = (document.activeElement ?? document.body) as HTMLElement;
  // The key keeps its time, by which a scanner is told from a hand.
  const again = Object.defineProperty(new KeyboardEvent('keydown', event), 'timeStamp', { value: timeStamp });
  if (!place.dispatchEvent(again) || ctrlKey || altKey || metaKey) return;
  // This is the one way to type as the browser itself does, with all its events and its undo. On a button it would go
  // back to the field that had the focus before.
  const isField = document.activeElement?.matches(':read-write');
  if (isField && /^.$/u.test(key)) document.execCommand('insertText', false, key);
  else if (isField && key === 'Backspace') document.execCommand('delete');
  else if (key === 'Enter' && place.matches('a, button')) place.click();
  else if (key === 'Tab') leadOn(place, shiftKey ? -1 : 1);
}

/** Leads to the next place or the one before, as the browser does on Tab: it doesn't on a key that was made here. */
function leadOn(from: Element, by: 1 | -1): void {
  const places = [...document.querySelectorAll<HTMLElement>('a, button, input, select, textarea, [tabindex]')].filter(
    (place) => place.tabIndex >= 0 && !place.matches(':disabled, [inert] *') && place.getClientRects().length > 0,
  );
  const next = places[places.indexOf(from as HTMLElement) + by];
  if (next) enterField(next);
}
