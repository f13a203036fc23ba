/*
 * Holds the rights in the route's data against those of the session's current business user.
 */
import { inject, Injectable } from '@angular/core';
import { Router, type ActivatedRouteSnapshot, type CanActivate, type UrlTree } from '@angular/router';
import { SessionService } from '../session.service';
import { turnAway } from './turn-away';

/** Opens a page for members who hold every right that its route names. */
@Injectable({ providedIn: 'root' })
export class PermissionGuard implements CanActivate {
  private readonly sessionService = inject(SessionService);
  private readonly router = inject(Router);

  canActivate({ data }: ActivatedRouteSnapshot): boolean | UrlTree {
    if (!data['permissions']?.length) throw new Error('requiredPermissions is required');
    // Without a current business user the answer is a refusal, so BusinessYearGuard has to run
    // first, on a parent route.
    const businessUser = this.sessionService.getCurrentBusinessUser().value;
    return businessUser?.hasPermission(data['permissions']) || turnAway(this.router);
  }
}
