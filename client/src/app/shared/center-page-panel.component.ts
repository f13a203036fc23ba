import { afterNextRender, Component, ElementRef, inject } from '@angular/core';
import { isPhone } from '@kit/phone';

/**
 * The panel of the pages outside a business; their frame keeps it in the middle of the window. Typing begins in its first
 * box; on phones that would call up the keyboard.
 */
@Component({
  selector: 'app-center-page-panel',
  template: `<section class="panel"><ng-content /></section>`,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      place-items: center;
      padding: var(--lg-pad);
    }
    .panel {
      box-sizing: border-box;
      width: 100%;
      max-width: 360px;
      padding: 28px 32px;
      border: 1px solid var(--lg-line);
      border-radius: var(--lg-radius-2);
      background: var(--lg-surface);
    }
    :host-context(.app-mobile) {
      place-items: start center;
      .panel {
        padding: 20px 16px;
      }
    }
  `,
})
export class CenterPagePanelComponent {
  constructor() {
    const panel = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterNextRender(() => isPhone() || panel.querySelector('input')?.focus());
  }
}
