/** Focuses a cell or a field in it, and scrolls to the cell: its styles know what may cover it. */
export function focusInSight(element: HTMLElement): void {
  (element.closest('td, th') ?? element).scrollIntoView({ block: 'nearest', inline: 'nearest' });
  element.focus({ preventScroll: true });
}
