import type { Route, Routes } from '@angular/router';
import { registerTexts } from '@common/localization/texts';
import { newcomers } from '@common/texts/newcomers';
import { SignedOutPagesComponent } from './signed-out-pages.component';

registerTexts(newcomers);

/** A page in the frame of those that need no business. */
const framed = (path: string, loadComponent: Route['loadComponent']): Route => ({
  path,
  component: SignedOutPagesComponent,
  children: [{ path: '', loadComponent }],
});

/** The pages below "u", for whoever isn't signed in. */
export const signedOutPages: Routes = [
  framed('login', () => import('./login.component').then((file) => file.LoginComponent)),
  framed('register', () => import('./register.component').then((file) => file.RegisterComponent)),
  framed('forgot-password', () => import('./forgot-password.component').then((file) => file.ForgotPasswordComponent)),
];

/** The pages for everybody. */
export const openPages: Routes = [
  framed('not-found', () => import('./page-not-found.component').then((file) => file.PageNotFoundComponent)),
  framed('google-sign-in', () =>
    import('./google/google-sign-in-landing.component').then((file) => file.GoogleSignInLandingComponent),
  ),
  framed('payment-result/:result', () =>
    import('./payment-result.component').then((file) => file.PaymentResultComponent),
  ),
];

/** The pages for whoever is signed in, whatever business is open. */
export const signedInPages: Routes = [
  {
    path: 'authorized',
    loadComponent: () => import('./authorized.component').then((file) => file.AuthorizedComponent),
  },
  { path: 'refresh', loadComponent: () => import('./refresh.component').then((file) => file.RefreshComponent) },
  framed('open/:key', () => import('./open-business.component').then((file) => file.OpenBusinessComponent)),
];
