/*
 * Makes the session fit the year key in the address before a page below it opens. A key that is
 * already current passes at once; otherwise the business is searched in the user's list, its years
 * are loaded, and both are put into the session. Whatever can't be found leads home, while a
 * broken line stops the navigation with its failure.
 */
import { inject, Injectable } from '@angular/core';
import { Router, type ActivatedRouteSnapshot, type CanActivate, type UrlTree } from '@angular/router';
import { notifyWarning } from '@kit/layers/notify';
import { catchError, map, of, switchMap, type Observable } from 'rxjs';
import { BusinessService, type BusinessAndYears } from '../api/business.service';
import type { BusinessUser } from '../models/business-user';
import { PageUrl } from '../page-url';
import { SessionService } from '../session.service';
import { unlessLost } from './unless-lost';

/**
 * Opens the pages of a financial year. When another year is current, or none after a reload, business and year are
 * restored from the address: "back" in the browser must never show one business under the address of another.
 */
@Injectable({ providedIn: 'root' })
export class BusinessYearGuard implements CanActivate {
  private readonly sessionService = inject(SessionService);
  private readonly businessService = inject(BusinessService);
  private readonly router = inject(Router);

  canActivate(route: ActivatedRouteSnapshot): Observable<boolean | UrlTree> {
    const key = route.paramMap.get('key') ?? '';
    // Steps between pages of the same year end here and load nothing.
    if (this.sessionService.getCurrentFinancialYear().value?.key === key) return of(true);
    const home = this.router.parseUrl(PageUrl.Home);
    // 'ab1y2' gives 'ab1' and '2'. 'ab1' has no number and 'ab1y1y2' has a part too many, so both
    // go home before anything is loaded.
    const [businessKey, number, ...rest] = key.split('y');
    if (number === undefined || rest.length) return of(home);
    return this.businessService
      .getBusinesses()
      .asObservable()
      .pipe(
        switchMap((businesses) => {
          this.sessionService.setBusinessList(businesses);
          const found = businesses.find(({ business }) => business.key.startsWith(businessKey));
          return found ? this.open(found, key) : of(false);
        }),
        map((opened) => opened || home),
        catchError((failure) => unlessLost(failure, home)),
      );
  }

  private open({ business }: BusinessUser, key: string): Observable<boolean> {
    return this.businessService.loadBusinessAndYears(business).pipe(
      map(({ businessUser, years }: BusinessAndYears) => {
        // Years are compared by the whole key, 'ab1y2', not by the number. If none fits, the
        // session still takes the business, with null as its year, before the warning is shown.
        const year = years.find((one) => one.key === key) ?? null;
        this.sessionService.setFinancialYearList(years);
        this.sessionService.setCurrentBusinessUser(businessUser, year);
        if (!year) {
          notifyWarning('Financial-Year-Not-Found');
          return false;
        }
        // Nothing waits for this answer: the page opens while the call may still be under way.
        this.businessService.loginToBusiness(business).subscribe();
        this.sessionService.getMessageBroadCast().next('Show-Business-Notifications');
        return true;
      }),
    );
  }
}
