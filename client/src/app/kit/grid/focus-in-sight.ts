import type { GridLayout } from './grid-layout';

/** Focuses a cell or a field in it, and scrolls to the cell: its styles know what may cover it. */
export function focusInSight(element: HTMLElement, layout: GridLayout): void {
  const cell = element.closest('td, th') ?? element;
  const box = cell.closest('.scroll');
  const before = box?.scrollLeft;
  cell.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  if (box && box.scrollLeft !== before) {
    layout.scrolled.set(Math.abs(box.scrollLeft));
    // The column that this has cut would be covered, with an empty place in its stead: the next one takes that.
    box.scrollLeft += Math.sign(box.scrollLeft) * (layout.covers()?.start.width ?? 0);
  }
  element.focus({ preventScroll: true });
}
