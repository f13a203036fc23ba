import { inject, Injectable } from '@angular/core';
import { NavigationStart, Router } from '@angular/router';

/** The mark of a navigation that leads back: `router.navigateByUrl(address, goingBack)`. */
export const goingBack = { info: 'back' };

/** Knows where the user came from, and whether the page shown was opened by going back. It begins with the app. */
@Injectable({ providedIn: 'root' })
export class WayBack {
  /** Whether the present page was reached by F10, by a Back button or by the browser's own. */
  returned = false;
  private readonly origins = new Map<string, string>();

  constructor() {
    const router = inject(Router);
    router.events.subscribe((event) => {
      if (!(event instanceof NavigationStart)) return;
      this.returned = event.navigationTrigger === 'popstate' || router.getCurrentNavigation()?.extras.info === 'back';
      // A page to which one returns keeps its own way back, or two pages would lead to each other for ever.
      if (!this.returned && event.url !== router.url) this.origins.set(event.url, router.url);
    });
  }

  /** The page from which an address was opened; none after a reload. */
  from(url: string): string | undefined {
    return this.origins.get(url);
  }
}
