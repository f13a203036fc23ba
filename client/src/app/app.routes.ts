import { inject } from '@angular/core';
import { BaseRouteReuseStrategy, type ActivatedRouteSnapshot, type Routes } from '@angular/router';
import { LoggedInGuard } from '@core/guards/logged-in.guard';
import { LoggedOutGuard } from '@core/guards/logged-out.guard';
import { HttpService } from '@core/http.service';
import { isSamePage } from '@core/same-page';
import { openPages, signedInPages, signedOutPages } from './signin/signin.routes';

/**
 * Asks for the list of businesses, which whatever is opened first needs next. It comes while the guard beside this asks
 * for the user.
 */
const askForBusinesses = () => {
  inject(HttpService).getAhead('business/list');
  return true;
};

/** The addresses, as `PageUrl` names them. Whatever lies behind a sign-in is loaded when it is first opened. */
export const routes: Routes = [
  { path: 'u', canActivate: [LoggedOutGuard], children: signedOutPages },
  ...openPages,
  { path: 'public', loadChildren: () => import('./public/public.routes').then((file) => file.publicRoutes) },
  {
    path: '',
    canActivate: [LoggedInGuard, askForBusinesses],
    children: [
      ...signedInPages,
      { path: '', loadChildren: () => import('./framed.routes').then((file) => file.framedRoutes) },
    ],
  },
  { path: '**', redirectTo: 'not-found' },
];

/**
 * Builds a new page for another record, year, business or filter: screens read what they work on when they are built, so
 * one that was kept would show the old one under the new address.
 */
export class PageReuseStrategy extends BaseRouteReuseStrategy {
  override shouldReuseRoute(future: ActivatedRouteSnapshot, current: ActivatedRouteSnapshot): boolean {
    return super.shouldReuseRoute(future, current) && isSamePage(future, current);
  }
}
