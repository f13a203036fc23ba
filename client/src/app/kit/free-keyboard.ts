import { isPhone } from './phone';

/** Whether nobody works elsewhere, so that a part may take the keyboard: the page has the focus, or the window around. */
export const isKeyboardFree = (part: HTMLElement) => !isPhone() && !!document.activeElement?.contains(part);

/** Finds what stands in a part in place of its rows, or the button in it. */
export const placeWithoutRows = (part: HTMLElement) =>
  part.querySelector<HTMLElement>('lg-state button') ?? part.querySelector<HTMLElement>('lg-state');
