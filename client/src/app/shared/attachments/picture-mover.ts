/*
 * Turns pointer, wheel and resize events on the picture's parent into a `Placement`, and writes
 * that as a CSS transform. Handlers convert window coordinates to points in the area, then drag,
 * pinch or zoom; each new placement goes through `draw`, which settles it within bounds before
 * storing it. `down` records where a gesture began, and `move` and `up` measure against that
 * record. One abort signal removes all listeners, so `destroy` must be called when the picture
 * goes.
 */
import { fit, type Placement, settle, type Size, zoom } from './placement';

interface Point {
  x: number;
  y: number;
}

const distance = (a: Point, b: Point) => Math.hypot(a.x - b.x, a.y - b.y);
const middle = (a: Point, b: Point) => ({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 });

const doubleTap = { time: 500, distance: 10 };
/**
 * The slope allows strokes up to 30 degrees off the horizontal: with 60 pixels sideways, fewer
 * than about 34.6 up or down.
 */
const swipe = { time: 250, distance: 20, slope: Math.tan(Math.PI / 6) };

/**
 * Moves and zooms a picture by mouse, wheel and fingers. Only its transform changes, which browsers draw without
 * laying out the page.
 */
export class PictureMover {
  private placement: Placement;
  private readonly area: HTMLElement;
  /** The pointers that are down. */
  private readonly points = new Map<number, Point>();
  private start = { point: { x: 0, y: 0 }, x: 0, y: 0, time: 0 };
  /** The last short touch, which a second one at its place makes a double tap. */
  private tap: { point: Point; time: number } | null = null;
  private dragging = false;
  private readonly end = new AbortController();

  /**
   * The picture must already have its parent and its laid-out size, because both are read here for
   * the first fit.
   */
  constructor(
    private readonly picture: HTMLImageElement,
    /** Is told of a quick stroke over a picture that is seen whole: 1 for the next one, -1 for the one before. */
    private readonly swiped: (step: 1 | -1) => void,
  ) {
    this.area = picture.parentElement!;
    this.placement = fit(this.pictureSize, this.areaSize);
    this.draw(this.placement);
    // `passive: false` lets the wheel listener call `preventDefault`, which browsers ignore in
    // passive listeners.
    const on = <K extends keyof HTMLElementEventMap>(name: K, listener: (event: HTMLElementEventMap[K]) => void) =>
      this.area.addEventListener(name, listener, { signal: this.end.signal, passive: false });
    on('pointerdown', (event) => this.down(event));
    on('pointermove', (event) => this.move(event));
    on('pointerup', (event) => this.up(event));
    // A cancelled pointer must leave the map, or the next touch would count as a second finger.
    on('pointercancel', ({ pointerId }) => this.points.delete(pointerId));
    on('wheel', (event) => {
      event.preventDefault();
      this.zoom(event.deltaY < 0 ? 1.05 : 1 / 1.05, this.pointOf(event));
    });
    // Drawing the same placement again settles it against the new size of the area.
    window.addEventListener('resize', () => this.draw(this.placement), { signal: this.end.signal });
  }

  destroy(): void {
    this.end.abort();
  }

  zoom(factor: number, point = middle({ x: 0, y: 0 }, { x: this.areaSize.width, y: this.areaSize.height })): void {
    this.draw(zoom(this.placement, factor, point));
  }

  /**
   * Offset sizes ignore transforms, so this stays the unscaled size however far the picture is
   * zoomed.
   */
  private get pictureSize(): Size {
    return { width: this.picture.offsetWidth, height: this.picture.offsetHeight };
  }

  private get areaSize(): Size {
    return { width: this.area.clientWidth, height: this.area.clientHeight };
  }

  private pointOf({ clientX, clientY }: MouseEvent): Point {
    const { left, top } = this.area.getBoundingClientRect();
    return { x: clientX - left, y: clientY - top };
  }

  private draw(placement: Placement): void {
    this.placement = settle(placement, this.pictureSize, this.areaSize);
    const { x, y, scale } = this.placement;
    // With the translation before the scale, x and y stay in pixels of the area instead of being
    // multiplied by the scale.
    this.picture.style.transform = `translate3d(${Math.round(x)}px, ${Math.round(y)}px, 0) scale(${scale})`;
  }

  private down(event: PointerEvent): void {
    if (event.button !== 0 || (event.target as Element).closest('button')) return;
    event.preventDefault();
    this.area.setPointerCapture(event.pointerId);
    const [point, time, first] = [this.pointOf(event), performance.now(), this.tap];
    this.points.set(event.pointerId, point);
    const isAlone = this.points.size === 1;
    const isSecondTap =
      isAlone && first && time - first.time < doubleTap.time && distance(point, first.point) < doubleTap.distance;
    this.start = { point, x: this.placement.x, y: this.placement.y, time };
    this.dragging = isAlone && !isSecondTap;
    // A second tap clears the record, so a quick third one begins anew.
    this.tap = this.dragging ? this.start : null;
    if (isSecondTap) {
      const { scale } = this.placement;
      // At its own size the picture goes back to the fitted scale, otherwise to 1. Fitted at 0.25,
      // it gets the factor 4, and the next double tap 0.25.
      this.zoom((scale === 1 ? fit(this.pictureSize, this.areaSize).scale : 1) / scale, point);
    }
  }

  private move(event: PointerEvent): void {
    const last = this.points.get(event.pointerId);
    if (!last) return;
    const point = this.pointOf(event);
    const other = [...this.points].find(([id]) => id !== event.pointerId)?.[1];
    this.points.set(event.pointerId, point);
    // Fingers that were 100 pixels apart and are now 110 zoom by 1.1 about their middle. The lower
    // bound of 1 prevents a division by zero.
    if (other) this.zoom(distance(point, other) / Math.max(1, distance(last, other)), middle(point, other));
    else if (this.dragging) {
      const { start } = this;
      // Counting from the start of the drag, not from the last event, keeps the picture under the
      // pointer after it was held back at an edge.
      const [x, y] = [start.x + point.x - start.point.x, start.y + point.y - start.point.y];
      this.draw({ ...this.placement, x, y });
    }
    if (distance(point, this.start.point) >= doubleTap.distance) this.tap = null;
  }

  private up(event: PointerEvent): void {
    const point = this.pointOf(event);
    const { start } = this;
    const [dx, dy] = [point.x - start.point.x, point.y - start.point.y];
    const isSwipe =
      event.pointerType === 'touch' &&
      this.dragging &&
      this.points.size === 1 &&
      Math.abs(dx) > swipe.distance &&
      Math.abs(dy) < Math.abs(dx) * swipe.slope &&
      performance.now() - start.time < swipe.time;
    this.points.delete(event.pointerId);
    // After a pinch, the finger that stays down moves nothing until a new press.
    this.dragging = false;
    if (isSwipe && this.isWhole) this.swiped(dx < 0 ? 1 : -1);
  }

  private get isWhole(): boolean {
    const { width, height } = this.pictureSize;
    const { scale } = this.placement;
    // Half a pixel of tolerance absorbs rounding in the scaled size.
    return width * scale <= this.areaSize.width + 0.5 && height * scale <= this.areaSize.height + 0.5;
  }
}
