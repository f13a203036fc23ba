/** From how far inside the edge a swipe opens the drawer, and how long one is at least. */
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
  // The drawer stands where lines begin; it goes there and comes from there.
  const closing = rtl ? travel.x > 0 : travel.x < 0;
  if (open) return !closing;
  return !closing && (rtl ? start > width - edge : start < edge);
}
