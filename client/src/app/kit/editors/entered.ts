export const enteredEvent = 'lg-entered';

/**
 * Tells a grid that an editor's open list has taken an Enter and closed: the grid leads on to the next cell, as it
 * would have on the key itself.
 */
export function tellEntered(editor: Element): void {
  queueMicrotask(() => editor.dispatchEvent(new Event(enteredEvent, { bubbles: true })));
}
