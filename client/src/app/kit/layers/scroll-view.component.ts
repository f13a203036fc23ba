/*
 * Wraps projected content in a host that takes the keyboard focus and scrolls by itself, and lets
 * a parent jump to either end. `min-height: 0` lets the host shrink below its content in a flex
 * column.
 */
import { Component, ElementRef, inject, Input } from '@angular/core';
import { css, type Length } from './length';

/** Content that scrolls in itself. Without a height it fills what its flex box leaves. */
@Component({
  selector: 'lg-scroll-view',
  template: `<ng-content />`,
  host: {
    tabindex: '0',
    '[style.height]': 'css(height)',
    '[class.quiet]': '!showScrollbar',
  },
  styles: `
    :host {
      display: block;
      flex: auto;
      min-height: 0;
      overflow: auto;
      overscroll-behavior: contain;
    }
    :host.quiet {
      scrollbar-width: none;
    }
  `,
})
export class ScrollViewComponent {
  @Input() height: Length = '';
  @Input() showScrollbar = true;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly css = css;

  scrollToStart() {
    this.element.scrollTop = 0;
  }

  scrollToEnd() {
    // The browser limits this to the furthest position: 1000px of content in a 300px view ends at
    // 700.
    this.element.scrollTop = this.element.scrollHeight;
  }
}
