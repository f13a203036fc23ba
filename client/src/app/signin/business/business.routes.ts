import type { Routes } from '@angular/router';

/** The home page and the way to a new business. */
export const businessListPages: Routes = [
  {
    path: '',
    pathMatch: 'full',
    loadComponent: () => import('./business-list.component').then((file) => file.BusinessListComponent),
  },
  {
    path: 'new-business',
    loadComponent: () => import('./new-business.component').then((file) => file.NewBusinessComponent),
  },
];
