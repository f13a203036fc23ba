import { inject, Injectable } from '@angular/core';
import { Router, type ActivatedRouteSnapshot, type CanActivate, type UrlTree } from '@angular/router';
import { notifyWarning } from '@kit/layers/notify';
import { PageUrl } from '../page-url';
import { SessionService } from '../session.service';

/** Opens a page for members who hold every right that its route names. */
@Injectable({ providedIn: 'root' })
export class PermissionGuard implements CanActivate {
  private readonly sessionService = inject(SessionService);
  private readonly router = inject(Router);

  canActivate({ data }: ActivatedRouteSnapshot): boolean | UrlTree {
    if (!data['permissions']?.length) throw new Error('requiredPermissions is required');
    const businessUser = this.sessionService.getCurrentBusinessUser().value;
    if (businessUser?.hasPermission(data['permissions'])) return true;
    // Who follows a link stays where it stands; an address that is opened from outside has no page to stay on.
    if (!this.router.url.startsWith(`${PageUrl.AppHome}/`)) return this.router.parseUrl(PageUrl.Home);
    notifyWarning('Unauthorized-Access');
    return false;
  }
}
