import type { Routes } from '@angular/router';
import { LoginComponent } from './login.component';
import { DefaultMasterPageComponent, SimpleMasterPageComponent } from './master-pages.component';

/** Below "u": for whoever isn't signed in. The login page comes with the first bytes, the others when they are opened. */
export const signedOutPages: Routes = [
  {
    path: '',
    component: DefaultMasterPageComponent,
    children: [
      { path: 'login', component: LoginComponent },
      {
        path: 'register',
        loadComponent: () => import('./register.component').then((file) => file.RegisterComponent),
      },
      {
        path: 'forgot-password',
        loadComponent: () => import('./forgot-password.component').then((file) => file.ForgotPasswordComponent),
      },
    ],
  },
];

/** For everybody. */
export const openPages: Routes = [
  {
    path: '',
    component: SimpleMasterPageComponent,
    children: [
      {
        path: 'not-found',
        loadComponent: () => import('./page-not-found.component').then((file) => file.PageNotFoundComponent),
      },
      {
        path: 'payment-result/:result',
        loadComponent: () => import('./payment-result.component').then((file) => file.PaymentResultComponent),
      },
    ],
  },
];

/** For whoever is signed in, whatever business is open. */
export const signedInPages: Routes = [
  {
    path: 'authorized',
    loadComponent: () => import('./authorized.component').then((file) => file.AuthorizedComponent),
  },
  {
    path: 'open/:key',
    component: SimpleMasterPageComponent,
    children: [
      { path: '', loadComponent: () => import('./open-business.component').then((file) => file.OpenBusinessComponent) },
    ],
  },
  { path: 'refresh', loadComponent: () => import('./refresh.component').then((file) => file.RefreshComponent) },
];
