/*
 * Draws the product's mark beside its name. The mark takes its background from the host's text
 * colour through currentColor, and it is hidden from screen readers because the name next to it
 * says the same.
 */
import { Component } from '@angular/core';

@Component({
  selector: 'app-logo',
  template: `
    <svg viewBox="0 0 32 32" width="40" height="40" aria-hidden="true">
      <rect width="32" height="32" rx="8" fill="currentColor" />
      <path
        d="M7 9.5h18M16 9.5V25M8 14.5h4.5M8 19h4.5M19.5 14.5H24"
        fill="none"
        stroke="var(--lg-on-brand)"
        stroke-width="2.4"
        stroke-linecap="round"
      />
    </svg>
    <span dir="ltr">Ledgora</span>
  `,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: 10px;
      color: var(--lg-brand);
      font-size: 18px;
      font-weight: 600;
    }
  `,
})
export class LogoComponent {}
