import { inject, Injectable, isDevMode, NgZone } from '@angular/core';
import { type PreloadingStrategy, type Route, Router } from '@angular/router';
import { isSending } from '@core/http-send';
import { pageRights } from '@core/page';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';
import { catchError, EMPTY, from, switchMap, type Observable } from 'rxjs';

/** Whether the user pays for each byte, and so gets only what he or she opens. */
const isCostly = () => !!(navigator as { connection?: { saveData?: boolean } }).connection?.saveData;

/**
 * The number of files that are fetched at a time. It leaves room for what is clicked: browsers open six connections to
 * a server.
 */
const lanes = 3;

/**
 * Brings the files of the pages that may be opened next, while the line has nothing else to do. They wait in the
 * browser's cache; nothing of them runs.
 */
@Injectable({ providedIn: 'root' })
export class FetchAhead implements PreloadingStrategy {
  private readonly router = inject(Router);
  private readonly sessionService = inject(SessionService);
  private readonly zone = inject(NgZone);
  private readonly known = new Set<string>();
  private readonly running = Array.from({ length: lanes }, () => Promise.resolve());

  preload(route: Route, load: () => Observable<unknown>): Observable<unknown> {
    // A build for developers has its files from this machine, and far more of them.
    if (isDevMode() || isCostly()) return EMPTY;
    // The list of a business's pages has to run: only it knows them.
    if (route.path === 'app/:key') {
      return from(this.idleLine()).pipe(
        switchMap(load),
        catchError(() => EMPTY),
      );
    }
    if (this.isNear(route.path!)) this.zone.runOutsideAngular(() => this.fetch(route));
    return EMPTY;
  }

  /**
   * Whether a page may be opened next: from the list of businesses one goes to a dashboard, and from there to all that
   * one's rights allow.
   */
  private isNear(path: string): boolean {
    const [name] = path.split('/:');
    const user = this.sessionService.getCurrentBusinessUser().value;
    if (!user) return name === PageUrl.Dashboard;
    return pageRights.has(name) && user.hasPermission(pageRights.get(name));
  }

  private fetch({ loadComponent }: Route): void {
    // The build writes into each such function the names of all files that the page needs.
    for (const [file] of String(loadComponent).matchAll(/[\w-]+\.js/g)) {
      if (this.known.has(file)) continue;
      this.known.add(file);
      const lane = this.known.size % lanes;
      this.running[lane] = this.running[lane].then(() => this.bring(file));
    }
  }

  private async bring(file: string): Promise<void> {
    await this.idleLine();
    try {
      await (await fetch(file, { priority: 'low' })).arrayBuffer();
    } catch {
      // The file is forgotten: whoever opens the page asks for it again, and is told.
      this.known.delete(file);
    }
  }

  private async idleLine(): Promise<void> {
    while (isSending() || this.router.currentNavigation()) await new Promise((done) => setTimeout(done, 50));
  }
}
