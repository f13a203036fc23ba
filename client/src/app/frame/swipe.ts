/** The pixels from the edge within which a swipe opens the drawer; the next is its least length. */
const edge = 50;
const shortest = 40;

/** Whether the drawer is open after a finger has travelled over the page. */
export function drawerAfterSwipe(
  open: boolean,
  start: number,
  travel: { x: number; y: number },
  width: number,
  rtl: boolean,
): boolean {
  if (Math.abs(travel.x) < shortest || Math.abs(travel.x) < 2 * Math.abs(travel.y)) return open;
  // The drawer stands where lines begin, so a swipe towards there closes it.
  const closing = rtl ? travel.x > 0 : travel.x < 0;
  if (open) return !closing;
  return !closing && (rtl ? start > width - edge : start < edge);
}
