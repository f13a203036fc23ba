export type Side = 'below' | 'above' | 'start' | 'end';
export type Align = 'start' | 'center' | 'end';

const edge = 8; // The pixels that are kept free towards the window's edges.

/**
 * Puts a fixed box beside its target: on the wished side, or on the opposite one where there is more room. Below and
 * above, the box begins where the target begins in reading direction, is centred on it, or ends where it ends. A target
 * that stays `free` is not covered where neither side has room: `--lg-room` then tells the box how high it may be.
 */
export function place(box: HTMLElement, target: Element, side: Side, gap = 0, align: Align = 'center', free = false) {
  const { clientWidth: width, clientHeight: height } = document.documentElement;
  const at = target.getBoundingClientRect();
  const rtl = getComputedStyle(target).direction === 'rtl';
  const { offsetWidth: w } = box;
  let h = box.offsetHeight;
  let left: number, top: number;
  if (side === 'below' || side === 'above') {
    const room = { below: height - at.bottom, above: at.top };
    const other = side === 'below' ? 'above' : 'below';
    const chosen = room[side] < h + gap + edge && room[other] > room[side] ? other : side;
    if (free) {
      const most = room[chosen] - gap - edge;
      box.style.setProperty('--lg-room', `${most}px`);
      h = Math.min(h, most);
    }
    top = chosen === 'below' ? at.bottom + gap : at.top - gap - h;
    left = align === 'center' ? (at.left + at.right - w) / 2 : (align === 'end') === rtl ? at.left : at.right - w;
  } else {
    const wished = (side === 'end') === rtl ? 'left' : 'right';
    const room = { left: at.left, right: width - at.right };
    const other = wished === 'left' ? 'right' : 'left';
    const chosen = room[wished] < w + gap + edge && room[other] > room[wished] ? other : wished;
    left = chosen === 'left' ? at.left - gap - w : at.right + gap;
    top = at.top;
  }
  box.style.left = `${Math.max(edge, Math.min(left, width - w - edge))}px`;
  box.style.top = `${Math.max(edge, Math.min(top, height - h - edge))}px`;
}

/** Finds an element that may be given by a selector. */
export const findTarget = (target: Element | string) =>
  typeof target === 'string' ? document.querySelector(target) : target;

/** The name of the element that opened something, for screen readers: the opened box takes it over. */
export function nameOf(element: Element | null): string | null {
  // A field has the name of its label, not that of a button in it.
  const label = document.getElementById(element?.querySelector('input')?.getAttribute('aria-labelledby') ?? '');
  if (label) return label.firstChild?.textContent?.trim() || null;
  const named = element?.querySelector('[aria-label]') ?? element;
  return named?.getAttribute('aria-label') || named?.textContent?.trim() || null;
}
