import { afterNextRender, Directive, ElementRef, inject } from '@angular/core';

/** Lets the arrows lead through the commands in a layer, from one to the next, and round at the ends. */
@Directive({ selector: '[lgArrows]' })
export class ArrowsDirective {
  private readonly list = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    // Unless a command has the focus, the layer around them has it.
    afterNextRender(() =>
      this.list.closest<HTMLElement>('.lg-layer')?.addEventListener('keydown', (event) => this.step(event)),
    );
  }

  private step(event: KeyboardEvent) {
    const by = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (!by || (event.target as Element).matches('input, textarea, select')) return;
    event.preventDefault();
    const buttons = [...this.list.querySelectorAll<HTMLElement>('button:enabled')];
    const place = buttons.findIndex((button) => button === document.activeElement);
    buttons.at(place < 0 && by < 0 ? -1 : (place + by) % buttons.length)?.focus();
  }
}
