import { inject, Injectable } from '@angular/core';
import { NavigationStart, Router } from '@angular/router';
import type { FinancialYear } from './models/financial-year';
import { PageUrl } from './page-url';

/** The mark of a navigation that leads back: `router.navigateByUrl(address, goingBack)`. */
export const goingBack = { info: 'back' };

/** Knows where the user came from, and whether the page shown was opened by going back. It begins with the app. */
@Injectable({ providedIn: 'root' })
export class WayBack {
  /** Whether the present page was reached by F10, by a Back button or by the browser's own. */
  returned = false;
  private readonly origins = new Map<string, string>();

  private readonly router = inject(Router);

  constructor() {
    const { router } = this;
    router.events.subscribe((event) => {
      if (!(event instanceof NavigationStart)) return;
      this.returned = event.navigationTrigger === 'popstate' || router.getCurrentNavigation()?.extras.info === 'back';
      // A page to which one returns keeps its own way back, or two pages would lead to each other for ever.
      if (!this.returned && event.url !== router.url) this.origins.set(event.url, router.url);
    });
  }

  /** The page of the year on which the link to the present page stood; none after a reload. */
  originIn(year: Pick<FinancialYear, 'key'>): string | undefined {
    const books = PageUrl.getAppUrl(year, '');
    const origin = this.origins.get(this.router.url);
    return origin?.startsWith(books) ? origin.slice(books.length) : undefined;
  }
}
