/*
 * Leads the empty address to the business list, and new-business to the setup form, which opens
 * only for a user whose address is confirmed; others are sent to the confirmation page.
 */
import { inject } from '@angular/core';
import { Router, type Routes } from '@angular/router';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';
import { BusinessListComponent } from './business-list.component';

/** The home page and the way to a new business. */
export const businessListPages: Routes = [
  {
    path: '',
    pathMatch: 'full',
    component: BusinessListComponent,
  },
  {
    path: 'new-business',
    canActivate: [
      () =>
        inject(SessionService).getCurrentCloudUser().value?.addressConfirmed ||
        inject(Router).parseUrl(PageUrl.ConfirmAccount),
    ],
    // Fetched when the route is opened, so the home page does not carry this code.
    loadComponent: () => import('./new-business.component').then((file) => file.NewBusinessComponent),
  },
];
