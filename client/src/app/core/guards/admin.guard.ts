import { inject } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';
import { PageUrl } from '../page-url';
import { SessionService } from '../session.service';

/** The settings of a business have no right of their own: they are the owner's and the admins'. */
export const adminGuard: CanActivateFn = () =>
  inject(SessionService).getCurrentBusinessUser().value?.isAdmin() || inject(Router).parseUrl(PageUrl.Home);
