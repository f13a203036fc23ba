import 'zone.js';
import type { ApplicationRef } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { provideRouter, RouteReuseStrategy, withRouterConfig } from '@angular/router';
import { providePageChecks } from '@kit/page-checks';
import { provideKit } from '@kit/provide-kit';
import { PageReuseStrategy, routes } from './app.routes';
import { RootComponent } from './root.component';

/** Starts the whole app at the page's current address. */
export function startApp(): Promise<ApplicationRef> {
  return bootstrapApplication(RootComponent, {
    providers: [
      providePageChecks(),
      // Who stays after a step back is again where he was in the browser's history.
      provideRouter(routes, withRouterConfig({ canceledNavigationResolution: 'computed' })),
      { provide: RouteReuseStrategy, useClass: PageReuseStrategy },
      provideKit(),
    ],
  });
}

/** What follows a sign-in. One after the other: between them the keys of whoever is typing are answered. */
export async function fetchNextScreen(): Promise<void> {
  await import('./signin/authorized.component');
  await import('./framed.routes');
}
