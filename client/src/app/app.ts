import { provideZoneChangeDetection, type ApplicationRef } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { provideRouter, RouteReuseStrategy } from '@angular/router';
import { provideKit } from '@kit/provide-kit';
import { PageReuseStrategy, routes } from './app.routes';
import { RootComponent } from './root.component';

/** Starts the whole app at the page's current address. */
export function startApp(): Promise<ApplicationRef> {
  return bootstrapApplication(RootComponent, {
    providers: [
      // The page is checked once before a frame, so a timer may come first: what needs it drawn takes `afterNextRender`.
      provideZoneChangeDetection({ eventCoalescing: true, runCoalescing: true }),
      provideRouter(routes),
      { provide: RouteReuseStrategy, useClass: PageReuseStrategy },
      provideKit(),
    ],
  });
}
