import { DestroyRef, DOCUMENT, inject, Injectable, NgZone } from '@angular/core';
import { place } from './place';

const delay = 400;

/**
 * One box for all short hints of the page, so that thousands of cells and buttons cost nothing. It serves elements
 * with `data-tooltip` (see `lgTooltip`) and those of class `lg-cut` whose text does not fit.
 */
@Injectable({ providedIn: 'root' })
export class Tooltips {
  private readonly document = inject(DOCUMENT);
  private readonly box = this.document.createElement('div');
  private target: HTMLElement | null = null;
  private timer = 0;

  constructor() {
    this.box.className = 'lg-tooltip';
    this.box.role = 'tooltip';
    const destroyed = inject(DestroyRef);
    const on = (type: string, listener: (event: any) => void) => {
      this.document.addEventListener(type, listener, true);
      destroyed.onDestroy(() => this.document.removeEventListener(type, listener, true));
    };
    inject(NgZone).runOutsideAngular(() => {
      on('pointerover', (event: PointerEvent) => event.pointerType !== 'touch' && this.enter(event.target, delay));
      on('focusin', ({ target }) => target.matches(':focus-visible') && this.enter(target, 0));
      // What is wrong with a text may be known only now.
      on('keyup', ({ key, target }) => key === 'Enter' && target.matches('input') && this.enter(target, 0));
      for (const type of ['focusout', 'pointerdown', 'scroll', 'keydown']) on(type, () => this.hide());
    });
    destroyed.onDestroy(() => this.hide());
  }

  private enter(element: EventTarget | null, wait: number) {
    if (!(element instanceof Element) || this.box.contains(element)) return;
    const target = element.closest<HTMLElement>('[data-tooltip], .lg-cut');
    if (target === this.target) return;
    this.hide();
    if (!target) return;
    this.target = target;
    this.timer = window.setTimeout(() => this.show(target), wait);
  }

  private show(target: HTMLElement) {
    const boxes = [target, ...target.querySelectorAll('.lg-runs > *')];
    const cut = boxes.some(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth) ? target.innerText : '';
    const text = target.dataset['tooltip'] || cut;
    if (!text || !target.isConnected) return;
    this.box.textContent = text;
    this.document.body.append(this.box);
    place(this.box, target, 'below', 4);
  }

  private hide() {
    if (!this.target) return;
    clearTimeout(this.timer);
    this.target = null;
    this.box.remove();
  }
}
