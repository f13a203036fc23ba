import { booleanAttribute, Directive, ElementRef, inject, Input } from '@angular/core';

/** Keeps check boxes and the like as they are while they stay readable and reachable with Tab. */
@Directive({ selector: '[lgHeld]' })
export class HeldDirective {
  @Input({ transform: booleanAttribute }) lgHeld = false;

  constructor() {
    // Keys press such controls by a click event too, so it is enough to refuse clicks.
    const refuse = (event: Event) => {
      if (!this.lgHeld) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    inject<ElementRef<HTMLElement>>(ElementRef).nativeElement.addEventListener('click', refuse, true);
  }
}
