export const enteredEvent = 'lg-entered';

/**
 * For an editor whose open list has taken an Enter and closed: a grid around it leads on to the next cell, as it would
 * have on the key itself.
 */
export function tellEntered(editor: Element): void {
  queueMicrotask(() => editor.dispatchEvent(new Event(enteredEvent, { bubbles: true })));
}
