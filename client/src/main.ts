import { provideZoneChangeDetection } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { provideRouter, RouteReuseStrategy } from '@angular/router';
import { registerTexts } from '@common/localization/texts';
import { start } from '@common/texts/start';
import { PageReuseStrategy, routes } from './app/app.routes';
import { RootComponent } from './app/root.component';

registerTexts(start);

bootstrapApplication(RootComponent, {
  providers: [
    provideZoneChangeDetection({ eventCoalescing: true }),
    provideRouter(routes),
    { provide: RouteReuseStrategy, useClass: PageReuseStrategy },
  ],
});
