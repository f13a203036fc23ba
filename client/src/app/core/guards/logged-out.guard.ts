/*
 * Asks the server for the user and opens the page when that call fails. A user who is known goes
 * into the session and is led home instead.
 */
import { inject, Injectable } from '@angular/core';
import { Router, type CanActivate, type UrlTree } from '@angular/router';
import { map, of, type Observable } from 'rxjs';
import { CloudUserService, tellNewPassword } from '../api/cloud-user.service';
import { PageUrl } from '../page-url';
import { SessionService } from '../session.service';

/** Opens the sign-in pages for whoever the server doesn't know. */
@Injectable({ providedIn: 'root' })
export class LoggedOutGuard implements CanActivate {
  private readonly router = inject(Router);
  private readonly cloudUserService = inject(CloudUserService);
  private readonly sessionService = inject(SessionService);

  canActivate(): Observable<boolean | UrlTree> {
    return this.cloudUserService
      .getCurrentUser()
      .pipe(
        map((user) => {
          this.sessionService.setCurrentCloudUser(user);
          return this.router.parseUrl(PageUrl.Home);
        }),
      )
      .handleError((failure) => {
        tellNewPassword(failure);
        // Even a call without an answer opens the page, whereas LoggedInGuard would stop the
        // navigation with the failure.
        return of(true);
      });
  }
}
