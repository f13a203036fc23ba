import type { NgZone } from '@angular/core';

const holdTime = 500;
const slack = 10; // The pixels that a finger may move while it counts as resting: it is never quite still.
const pull = 60; // The pixels that a finger moves an item to see its commands, however many there are.

interface Actions {
  /** The width of the commands behind an item; 0 when it does not slide. */
  slideWidth?(): number;
  /** Is told of an item that was slid far enough to be deleted. */
  swept?(place: number): void;
  slid?(place: number | null): void;
  held(place: number): void;
}

/**
 * Recognises holding and swiping on the items of a list or tree. What moves while the finger moves is none of the
 * page's business.
 */
export class ListGestures {
  private start: { x: number; y: number; item: HTMLElement; id: number } | null = null;
  private timer = 0;
  private sliding = false;
  /** Whether a hold or a swipe has ended, whose click counts as none. */
  private spent = false;

  constructor(
    host: HTMLElement,
    private readonly zone: NgZone,
    private readonly actions: Actions,
  ) {
    zone.runOutsideAngular(() => {
      host.addEventListener('pointerdown', this.down);
      host.addEventListener('pointermove', this.move);
      host.addEventListener('pointerup', this.up);
      host.addEventListener('pointercancel', this.up);
      host.addEventListener('touchend', this.lift);
      host.addEventListener('click', this.click, true);
    });
  }

  private readonly down = (event: PointerEvent) => {
    this.spent = false;
    const target = event.target as Element;
    const item = target.closest<HTMLElement>('[data-place]');
    // The commands of an item that is out lie over it: a swipe there puts them away.
    const onCommands = !!target.closest('.commands');
    if (!item || event.button !== 0 || (!onCommands && target.closest('a, button, input'))) return;
    this.start = { x: event.clientX, y: event.clientY, item, id: event.pointerId };
    this.sliding = false;
    if (!onCommands) this.timer = window.setTimeout(() => this.hold(item), holdTime);
  };

  private hold(item: HTMLElement) {
    this.start = null;
    this.spent = true;
    this.zone.run(() => this.actions.held(Number(item.dataset['place'])));
  }

  private readonly move = (event: PointerEvent) => {
    if (!this.start) return;
    const { x, y, item, id } = this.start;
    const [dx, dy] = [event.clientX - x, event.clientY - y];
    if (Math.hypot(dx, dy) > slack) clearTimeout(this.timer);
    const width = event.pointerType === 'mouse' ? 0 : this.actions.slideWidth?.();
    if (!this.sliding) {
      if (!width || Math.abs(dx) < slack || Math.abs(dx) < Math.abs(dy)) return;
      this.sliding = true;
      item.setPointerCapture(id);
    }
    face(item).style.transform = `translateX(${this.distance(dx, item)}px)`;
  };

  /** The way that an item slides. It goes only towards the reading start: the commands come out at the end. */
  private distance(dx: number, item: HTMLElement) {
    return getComputedStyle(item).direction === 'rtl' ? Math.max(dx, 0) : Math.min(dx, 0);
  }

  private readonly up = (event: PointerEvent) => {
    clearTimeout(this.timer);
    const { start } = this;
    this.start = null;
    if (!start || !this.sliding) return;
    this.spent = true;
    const { item, x } = start;
    const place = Number(item.dataset['place']);
    const distance = event.type === 'pointercancel' ? 0 : Math.abs(this.distance(event.clientX - x, item));
    face(item).style.transform = '';
    this.zone.run(() => {
      if (distance > Math.max(item.offsetWidth * 0.6, this.actions.slideWidth!())) this.actions.swept?.(place);
      else this.actions.slid?.(distance > pull ? place : null);
    });
  };

  /**
   * Lets a finger that has held or swiped press nothing more when it is lifted. Its click would go to the page that has
   * opened beneath it; this event comes here all the same, for a touch belongs to the place where it began.
   */
  private readonly lift = (event: TouchEvent) => {
    if (this.spent) event.preventDefault();
    this.spent = false;
  };

  private readonly click = (event: Event) => {
    if (!this.spent) return;
    this.spent = false;
    event.stopPropagation();
    event.preventDefault();
  };
}

const face = (item: HTMLElement) => item.querySelector<HTMLElement>('.face')!;
