import 'zone.js';
import { LocationStrategy } from '@angular/common';
import { type ApplicationRef, ErrorHandler } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { provideRouter, RouteReuseStrategy, withPreloading, withRouterConfig } from '@angular/router';
import { HistorySteps } from '@core/history-steps';
import { provideLaterParts } from '@core/later-parts';
import { isMissingPart, tellMissingPart } from '@core/missing-part';
import { providePageChecks } from '@kit/page-checks';
import { provideKit } from '@kit/provide-kit';
import { PageReuseStrategy, routes } from './app.routes';
import { FetchAhead } from './fetch-ahead';
import { RootComponent } from './root.component';

/** Tells of failures to fetch what a click asks for: without a word, it would seem to do nothing. */
class Failures extends ErrorHandler {
  override handleError(error: unknown): void {
    if (isMissingPart(error)) void tellMissingPart();
    super.handleError(error);
  }
}

/** Starts the whole app at the page's current address. */
export function startApp(): Promise<ApplicationRef> {
  return bootstrapApplication(RootComponent, {
    providers: [
      providePageChecks(),
      // This keeps the browser's history right: who stays after a step back is again where he was in it.
      provideRouter(routes, withRouterConfig({ canceledNavigationResolution: 'computed' }), withPreloading(FetchAhead)),
      { provide: LocationStrategy, useExisting: HistorySteps },
      { provide: RouteReuseStrategy, useClass: PageReuseStrategy },
      provideKit(),
      provideLaterParts(),
      { provide: ErrorHandler, useClass: Failures },
    ],
  });
}

/** Fetches the screens that follow a sign-in, up to the opening of a business. */
export async function fetchNextScreen(): Promise<void> {
  await Promise.all([
    import('./signin/authorized.component'),
    import('./framed.routes'),
    import('./signin/open-business.component'),
    import('@kit/layers/message-box.component'),
  ]);
}
