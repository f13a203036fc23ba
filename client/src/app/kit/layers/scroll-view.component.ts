import { Component, ElementRef, EventEmitter, inject, Input, Output } from '@angular/core';
import { css, type Length } from './length';

/** Content that scrolls in itself. Without a height it fills what its flex box leaves. */
@Component({
  selector: 'lg-scroll-view',
  template: `<ng-content />`,
  host: {
    tabindex: '0',
    '[style.height]': 'css(height)',
    '[class.quiet]': '!showScrollbar',
    '(scroll)': 'check()',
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
  /** The end has come into sight: time for more. */
  @Output() reachEnd = new EventEmitter<void>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly css = css;
  private atEnd = false;

  scrollToStart() {
    this.element.scrollTop = 0;
  }

  scrollToEnd() {
    this.element.scrollTop = this.element.scrollHeight;
  }

  protected check() {
    const { scrollTop, clientHeight, scrollHeight } = this.element;
    const atEnd = scrollTop + clientHeight > scrollHeight - 40;
    if (atEnd && !this.atEnd) this.reachEnd.emit();
    this.atEnd = atEnd;
  }
}
