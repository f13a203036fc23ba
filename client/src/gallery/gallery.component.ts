/*
 * Frames the gallery with a list of links to its pages and two switches for language and phone
 * look. Links between pages go through the router and preserve the query, while the switches are
 * plain addresses that load the application anew. That reload is needed because `view` is worked
 * out once, when this module is first run.
 */
import { Component, inject, ViewContainerRef } from '@angular/core';
import { RouterLink, RouterLinkActive, RouterOutlet } from '@angular/router';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { pages } from './pages';

/**
 * Absent or unknown settings fall back: a language other than `en` becomes `fa`, and a `phone`
 * other than `1` means desktop.
 */
const query = new URLSearchParams(location.search);

/** How the page is shown, as its address says. */
export const view = {
  language: query.get('language') === 'en' ? 'en' : 'fa',
  phone: query.get('phone') === '1',
} as const;

@Component({
  selector: 'app-root',
  imports: [RouterLink, RouterLinkActive, RouterOutlet],
  template: `
    <nav aria-label="Gallery" dir="ltr">
      @for (name of names; track name) {
        <a [routerLink]="name" queryParamsHandling="preserve" routerLinkActive="open">{{ name }}</a>
      }
      <span>
        <a [href]="other({ language: view.language === 'fa' ? 'en' : 'fa' })">{{
          view.language === 'fa' ? 'English' : 'Persian'
        }}</a>
        <a [href]="other({ phone: view.phone ? '' : '1' })">{{ view.phone ? 'Desktop' : 'Phone' }}</a>
      </span>
    </nav>
    <main><router-outlet /></main>
  `,
  styleUrl: './gallery.component.scss',
  host: { '[class.phone]': 'view.phone' },
})
export class GalleryComponent {
  protected readonly view = view;
  protected readonly names = Object.keys(pages).sort();

  constructor() {
    // Done in the root's constructor, before the outlet creates a page that might open a message
    // box.
    inject(MessageBoxService).setRootViewContainerRef(inject(ViewContainerRef));
  }

  /** This page, shown in another way. */
  protected other(change: Record<string, string>) {
    // Read afresh, so that settings not named in `change` are kept: from `/button?language=en`, a
    // change of phone to 1 gives `/button?language=en&phone=1`.
    const query = new URLSearchParams(location.search);
    for (const [name, value] of Object.entries(change)) query.set(name, value);
    return `${location.pathname}?${query}`;
  }
}
