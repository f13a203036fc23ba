import { afterNextRender, Directive, ElementRef, inject, Input } from '@angular/core';
import { isKeyboardFree } from '../free-keyboard';

/**
 * Lets the arrows lead through the commands in a layer or on a page, from one to the next, and round at the ends, to which
 * Home and End go. The present one or the first has the focus when they appear, unless it destroys something: an Enter may
 * follow at once.
 */
@Directive({ selector: '[lgArrows]' })
export class ArrowsDirective {
  /** Which commands the arrows reach; all by default. */
  @Input() lgArrows = '';
  private readonly list = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    afterNextRender(() => {
      // Unless a command has the focus, the layer around them has it.
      const layer = this.list.closest<HTMLElement>('.lg-layer');
      (layer ?? this.list).addEventListener('keydown', (event) => this.step(event));
      if (!layer && !isKeyboardFree(this.list)) return;
      const present = this.commands.find((command) => command.matches('[aria-current]'));
      const first = present ?? this.commands[0];
      if (!first?.matches('.lg-tone-red')) first?.focus({ preventScroll: !present });
    });
  }

  private get commands(): HTMLElement[] {
    return [...this.list.querySelectorAll<HTMLElement>(this.lgArrows || 'a[href], button:enabled')];
  }

  private step(event: KeyboardEvent) {
    const { commands } = this;
    const active = document.activeElement!;
    // Beside the commands there may be others, such as the star before a link.
    const beyond = (command: Element) => active.compareDocumentPosition(command) & Node.DOCUMENT_POSITION_FOLLOWING;
    const isAmong = this.list.contains(active);
    const place = isAmong ? commands.findLastIndex((command) => !beyond(command)) : -1;
    const next = {
      ArrowDown: place + 1,
      ArrowUp: (commands[place] === active ? place : place + 1) - 1,
      Home: 0,
      End: -1,
    }[event.key];
    if (next === undefined || (event.target as Element).matches('input, textarea, select')) return;
    event.preventDefault();
    commands.at(next % commands.length)?.focus();
  }
}
