import { inject, Injectable } from '@angular/core';
import { GuardsCheckEnd, Router } from '@angular/router';
import type { FinancialYear } from './models/financial-year';
import { PageUrl } from './page-url';

/** The mark of a navigation that leads back: `router.navigateByUrl(address, goingBack)`. */
export const goingBack = { info: 'back' };

/** The address of a record's view or editor: its kind, and the id unless the record is new. */
const recordPage = /^\/app\/\w+\/([\w-]+?)(?:-view)?(?:\/(\d+))?(?:\?|$)/;

/** Knows where the user came from, and whether the page shown was opened by going back. It begins with the app. */
@Injectable({ providedIn: 'root' })
export class WayBack {
  /** Whether the present page was reached by F10, by a Back button or by the browser's own. */
  returned = false;
  /** The pages since the app was opened, each with the one on which its link stood. */
  private readonly trail: { page: string; origin: string }[] = [];

  private readonly router = inject(Router);

  constructor() {
    const { router } = this;
    router.events.subscribe((event) => {
      if (!(event instanceof GuardsCheckEnd && event.shouldActivate)) return;
      const { trigger, extras } = router.getCurrentNavigation()!;
      this.returned = trigger === 'popstate' || extras.info === 'back';
      const url = event.urlAfterRedirects;
      if (url === router.url) return;
      // A page to which one returns keeps its own way back, or pages would lead to each other for ever.
      const place = this.returned ? this.trail.findLastIndex(({ page }) => page === url) : -1;
      if (place >= 0) this.trail.length = place + 1;
      else this.trail.push({ page: url, origin: this.returned ? '' : this.originOf(url, router.url) });
    });
  }

  /** Where a link stood. A record's view and its editor lead to each other, and have one way back; a new record has none. */
  private originOf(page: string, from: string): string {
    const [, kind] = recordPage.exec(page) ?? [];
    const [, kindBefore, id] = recordPage.exec(from) ?? [];
    if (!kind || kind !== kindBefore) return from;
    return (id && this.trail.at(-1)?.origin) || '';
  }

  /** The page of the year on which the link to the present page stood; none after a reload. */
  originIn(year: Pick<FinancialYear, 'key'>): string | undefined {
    const books = PageUrl.getAppUrl(year, '');
    const origin = this.trail.at(-1)?.origin;
    return origin?.startsWith(books) ? origin.slice(books.length) : undefined;
  }

  /** Leaves a record's page for the one on which it was opened, as that was; from a new record for the list. */
  leaveRecord(year: FinancialYear, list: string): void {
    const isStored = !!recordPage.exec(this.router.url)?.[2];
    const page = (isStored && this.originIn(year)) || list;
    void this.router.navigateByUrl(PageUrl.getAppUrl(year, page), goingBack);
  }
}
