/*
 * Looks up the key of the address among the known businesses and opens the page if the user owns
 * the one it names. That business goes into the session before the navigation goes on, so the page
 * finds it there. A failed lookup is left to unlessLost.
 */
import { inject, Injectable } from '@angular/core';
import { Router, type ActivatedRouteSnapshot, type CanActivate, type UrlTree } from '@angular/router';
import { catchError, map, of, type Observable } from 'rxjs';
import { BusinessService } from '../api/business.service';
import { PageUrl } from '../page-url';
import { SessionService } from '../session.service';
import { unlessLost } from './unless-lost';

/** Opens the pages of a business as a whole for its owner, and makes that business current. */
@Injectable({ providedIn: 'root' })
export class BusinessOwnerGuard implements CanActivate {
  private readonly sessionService = inject(SessionService);
  private readonly businessService = inject(BusinessService);
  private readonly router = inject(Router);

  canActivate(route: ActivatedRouteSnapshot): Observable<boolean | UrlTree> {
    const key = route.paramMap.get('key');
    if (!key) return of(false);
    const home = this.router.parseUrl(PageUrl.Home);
    return this.businessService.knownBusinesses().pipe(
      map((businesses) => {
        const owned = businesses.find(({ business, owner }) => owner && business.key === key);
        // A member who isn't the owner ends here just like somebody with an unknown key.
        if (!owned) return home;
        this.sessionService.setCurrentBusinessUser(owned);
        return true;
      }),
      catchError((failure) => unlessLost(failure, home)),
    );
  }
}
