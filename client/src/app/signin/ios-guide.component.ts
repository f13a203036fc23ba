import { Component, signal } from '@angular/core';
import { LiveTranslatePipe } from './live-translate.pipe';

const key = 'show-request-web-app';
/** Outside the component, since the login page and the app that takes its place show the same guide. */
const open = signal(false);

/** At start-up, while the address is still the visitor's. A device shows the guide once. */
export function openIosGuide(): void {
  if (!new URLSearchParams(location.search).has('request-web-app') || localStorage.getItem(key)) return;
  localStorage.setItem(key, '1');
  open.set(true);
}

/** Tells people with an iPhone how to put the app among their others. */
@Component({
  selector: 'app-ios-guide',
  imports: [LiveTranslatePipe],
  template: `
    @if (open()) {
      <aside id="ios-guide">
        <p>{{ 'Ios-Guide' | translate }}</p>
        <button type="button" id="ios-guide-ok" (click)="open.set(false)">{{ 'OK' | translate }}</button>
      </aside>
    }
  `,
  styles: `
    aside {
      position: fixed;
      z-index: 1000;
      inset: auto 16px calc(16px + env(safe-area-inset-bottom));
      display: flex;
      gap: 16px;
      align-items: center;
      max-width: 480px;
      margin-inline: auto;
      padding: 12px 16px;
      border-radius: var(--lg-radius);
      background: var(--lg-ink);
      color: var(--lg-surface);
      box-shadow: var(--lg-shadow);
    }
    p {
      flex: 1;
      margin: 0;
    }
    button {
      min-width: 64px;
      height: 44px;
      border: 0;
      border-radius: var(--lg-radius);
      background: var(--lg-surface);
      color: var(--lg-ink);
      font: inherit;
      font-weight: 600;
    }
  `,
})
export class IosGuideComponent {
  protected readonly open = open;
}
