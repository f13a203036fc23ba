/*
 * Maps three paths to their page components, each loaded through a dynamic import of its own, so
 * that listing the routes here does not pull the pages in.
 */
import type { Routes } from '@angular/router';

/** The pages of a person's own account. */
export const accountPages: Routes = [
  {
    path: 'confirm-account',
    loadComponent: () => import('./confirm-account.component').then((file) => file.ConfirmAccountComponent),
  },
  {
    path: 'mobile-required',
    loadComponent: () => import('./mobile-required.component').then((file) => file.MobileRequiredComponent),
  },
  { path: 'profile', loadComponent: () => import('./profile.component').then((file) => file.ProfileComponent) },
];
